#include "game/map/mini_map.h"

#include "game/data/farm_data.h"
#include "game/data/regions.h"
#include "game/friends/ghost.h"
#include "game/hud/hud.h"
#include "game/hud/lang.h"
#include "game/hud/ui.h"
#include "game/map/shared_map.h"
#include "game/models/models.h"
#include "game/people/player.h"
#include "game/world/world.h"
#include "support/maths.h"
#include "support/records.h"

#include <algorithm>
#include <utility>

namespace godot {

namespace {

constexpr float kStripWidth = 52; // behind a signpost

Color own_green() { return "5a9e34"_c; }
Color own_gold() { return "ffd54f"_c; }
Color farmer_red() { return "ff5252"_c; }
Color truck_orange() { return "ffa726"_c; }
Color truck_ink() { return Color(0.08f, 0.08f, 0.1f); }

std::vector<Vector2> shifted(std::vector<Vector2> points, const Vector2 &by) {
	for (Vector2 &point : points)
		point += by;
	return points;
}

} // namespace

void MiniMap::_draw() {
	cards->set_visible(!seen.map);
	if (seen.map)
		_draw_map();
	else
		_draw_farm();
	if (seen.toggle)
		_draw_toggle();
	shapes.put_into(ground);
	dots.put_into(markers);
	_draw_names();
}

// --- The farm view

// The cards glide with every step from region to region: as long as they look the same, only their mesh moves.
void MiniMap::_draw_farm() {
	const float gone = std::exchange(scroll, 0.0f);
	const bool new_cards = drawn.cards != seen.cards || drawn_size != get_size();
	if (new_cards) {
		_draw_cards();
		shapes.put_into(cards->get_mesh());
	}
	if (new_cards || drawn.trucks != seen.trucks) {
		_draw_glows();
		shapes.put_into(glows->get_mesh());
		for (const Truck &truck : seen.trucks)
			_draw_truck(truck);
		_draw_farmer();
		shapes.put_into(trucks->get_mesh());
	}
	drawn = seen;
	drawn_size = get_size();
	scroll = gone;
	cards->set_position(Vector2(-scroll, 0));
	for (int region = 0; region < int(seen.cards.size()); region++)
		if (_is_in_sight(region))
			_name_card(region);
	for (const Truck &truck : seen.trucks)
		if (truck.waits && _is_in_sight(truck.region))
			_mark_truck(truck);
	_draw_arrows();
}

void MiniMap::_draw_cards() {
	for (int region = 0; region < int(seen.cards.size()); region++)
		_draw_card(region);
	_draw_house();
}

// Behind the trucks that wait. They blink, so they have a mesh of their own that is only shown and hidden.
void MiniMap::_draw_glows() {
	for (const Truck &truck : seen.trucks)
		if (truck.waits)
			shapes.circle(truck_point(truck), 16, Color(1, 0.92f, 0.3f, 0.45f));
}

void MiniMap::_draw_farmer() {
	for (int region = 0; region < int(seen.cards.size()); region++)
		if (seen.cards[region].here)
			return _draw_dot(shapes, card_rect(region).position + Vector2(98, 14), 7.5f, 2.5f, farmer_red());
}

void MiniMap::_draw_card(int region) {
	const Card &card = seen.cards[region];
	const Rect2 rect = card_rect(region);
	const Color color = !card.owned ? "3c4a52"_c : card.mortgaged ? "c62828"_c : own_green();
	shapes.box(card.here ? UI::style_box(color.lightened(0.18f), 16, own_gold(), 4) : UI::lipped(UI::style_box(color, 16, dim(color, 0.7f), 2), 2, 6), rect);
	shapes.rect(Rect2(rect.position + Vector2(5, 5), Vector2(rect.size.x - 10, 0.32f * rect.size.y)), Color(1, 1, 1, 0.08f)); // a shine
	for (int slot = 0; slot < FarmData::ext_slots(regions[region]); slot++)
		if (const bool used = card.used_slots >> slot & 1; used || card.owned)
			shapes.rect(Rect2(rect.position + Vector2(10 + 14 * slot, 10), Vector2(10, 10)), used ? "fff59d"_c : Color(1, 1, 1, 0.22f));
}

void MiniMap::_name_card(int region) {
	const Rect2 card = card_rect(region);
	const String text = Lang::t(Region::all()[region].label);
	const int size = UI::fitting_size(text, card.size.x - 8, 24, 14);
	const float half = UI::text_width(text, size) / 2, middle = card.get_center().x;
	if (!_is_covered(middle - half, middle + half))
		_name(text, card, card.get_end().y - 12, size, 5, Color(1, 1, 1, seen.cards[region].owned ? 1 : 0.55f));
}

void MiniMap::_draw_house() {
	const int region = Region::at(World::house_pos().x);
	const Rect2 card = card_rect(region);
	const Vector2 middle = card.position + card.size * Vector2(across(region, World::house_pos().x), 0.42f);
	const float size = std::clamp(0.3f * card.size.y, 14.0f, 22.0f);
	const Color ink(0.1f, 0.08f, 0.06f);
	const Rect2 body(middle + Vector2(-0.5f, -0.15f) * size, Vector2(1, 0.7f) * size);
	shapes.rect(body.grow(1.5f), ink);
	shapes.rect(body, "fff1d6"_c);
	const std::vector<Vector2> roof = shifted({ Vector2(-0.72f, -0.12f) * size, Vector2(0, -0.78f) * size, Vector2(0.72f, -0.12f) * size }, middle);
	shapes.polygon(roof, "d84315"_c);
	shapes.line(roof, 1.5f, ink, true);
	shapes.rect(Rect2(middle + Vector2(-0.12f, 0.18f) * size, Vector2(0.24f, 0.37f) * size), "6d4c41"_c); // door
}

void MiniMap::_draw_truck(const Truck &truck) {
	const Vector2 at = truck_point(truck);
	const Color paint = dim(truck.one_good ? truck_orange() : "42a5f5"_c, truck.waits ? 1 : 0.65f);
	const Rect2 body(at + Vector2(-11.2f, -8), Vector2(14.4f, 11.2f)), cab(at + Vector2(3.2f, -4.8f), Vector2(8, 8));
	shapes.rect(body.grow(2), truck_ink());
	shapes.rect(cab.grow(2), truck_ink());
	shapes.rect(body, paint);
	shapes.rect(cab, paint.lightened(0.25f));
	shapes.rect(Rect2(at + Vector2(6.4f, -3.2f), Vector2(3.2f, 3.2f)), "e3f2fd"_c); // window
	for (float x : { -6.4f, 6.4f }) {
		shapes.circle(at + Vector2(x, 4.8f), 3.52f, truck_ink());
		shapes.circle(at + Vector2(x, 4.8f), 1.44f, "bdbdbd"_c);
	}
}

void MiniMap::_mark_truck(const Truck &truck) {
	const Vector2 at = truck_point(truck);
	const Rect2 mark(at.x - 6.4f, at.y - 12.8f, UI::text_width("!", 24), 0);
	if (!_is_covered(mark.position.x, mark.get_end().x))
		_name("!", mark, mark.position.y, 24, 5, "ffeb3b"_c, truck_ink());
}

void MiniMap::_draw_arrows() {
	for (Side side : { SIDE_LEFT, SIDE_RIGHT })
		if (can_page(side))
			_draw_arrow(side);
}

void MiniMap::_draw_arrow(Side side) {
	const Color grain = dim(Hud::col_wood, 0.82f);
	shapes.box(UI::style_box(Hud::col_wood_deep, 10, grain, 2), Rect2(side == SIDE_LEFT ? 0 : get_size().x - kStripWidth, 0, kStripWidth, get_size().y));

	const Rect2 rect = arrow_rect(side);
	const float sign = side == SIDE_LEFT ? -1 : 1;
	const float base = rect.get_center().x - sign * rect.size.x / 2, tip = base + sign * rect.size.x;
	const float top = rect.position.y + 8, middle = rect.get_center().y, bottom = rect.get_end().y - 8;
	const std::vector<Vector2> board = { { base, top }, { tip - 16 * sign, top }, { tip, middle }, { tip - 16 * sign, bottom }, { base, bottom } };
	shapes.polygon(shifted(board, { 0, 5 }), Hud::col_wood_deep); // its shadow
	shapes.polygon(board, Hud::col_wood);
	for (float down : { 0.32f, 0.68f })
		shapes.line({ { base + 6 * sign, Math::lerp(top, bottom, down) }, { tip - 20 * sign, Math::lerp(top, bottom, down) } }, 2, grain);
	shapes.line(board, 4, Hud::col_wood_dark, true);
	shapes.circle({ base + 8 * sign, top + 8 }, 2.5f, Hud::col_wood_dark); // a nail
	shapes.line(shifted({ { -6 * sign, -11 }, { 6 * sign, 0 }, { -6 * sign, 11 } }, { Math::lerp(base, tip, 0.48f), middle }), 5, Hud::col_board_paper);
}

// --- The map view

void MiniMap::_draw_map() {
	const Rect2 all(Vector2(), get_size());
	shapes.box(UI::style_box(Color(0.06f, 0.08f, 0.11f, 0.78f), 20, Color(1, 1, 1, 0.12f), 2), all);
	shapes.rect(all.grow(-8), "5b6168"_c); // what stays visible of it are the roads
	const Dictionary members = SharedMap::slots();
	for (int slot = 0; slot < SharedMap::kSlots; slot++)
		_draw_plot(slot, read_int(members, slot));

	for (const SharedMap::Truck &truck : world->shared_map->trucks)
		if (const Node3D *node = truck.node.get()) {
			const Rect2 body(map_point(from_above(node->get_position())) - Vector2(4, 3), Vector2(8, 6));
			dots.rect(body.grow(1), truck_ink());
			dots.rect(body, truck_orange());
		}

	const Vector3 home = SharedMap::slot_origin(SharedMap::my_slot());
	for (const auto &[member, ghost] : world->ghosts)
		_draw_dot(dots, map_point(from_above(home + ghost->get_position())), 4.5f, 1.5f, Hud::player_color(member));
	_draw_dot(dots, map_point(from_above(home + world->player->get_position())), 6, 2, farmer_red());
}

void MiniMap::_draw_plot(int slot, int member) {
	const Rect2 plot = plot_rect(slot);
	const bool mine = slot == SharedMap::my_slot();
	const Color color = mine ? own_green() : member ? dim(SharedMap::member_color(member), 0.75f) : "4c6a3c"_c;
	shapes.box(UI::style_box(color, 6, mine ? own_gold() : dim(color, 0.7f), mine ? 2 : 1), plot);
	if (!mine && !member)
		return;
	const String name = mine ? Lang::t("YOU") : SharedMap::member_name(member);
	const int size = UI::fitting_size(name, plot.size.x - 6, 16, 9);
	_name(name, plot, plot.get_center().y + 0.35f * size, size, 4, Color(1, 1, 1));
}

// --- In both

// It names the view that a tap switches to.
void MiniMap::_draw_toggle() {
	const Rect2 rect = toggle_rect();
	shapes.box(UI::style_box(map_view ? "2e7d32"_c : "3949ab"_c, 10, Color(1, 1, 1), 2), rect);
	_name(Lang::t(map_view ? "FARM" : "MAP"), rect, rect.get_end().y - 7, 15, 0, Color(1, 1, 1));
}

void MiniMap::_draw_dot(FlatShapes &layer, const Vector2 &at, float radius, float rim, const Color &color) {
	layer.circle(at, radius + rim, Color(0.1f, 0.1f, 0.1f));
	layer.circle(at, radius, color);
}

// Letters lie over all shapes, so none may stand where a signpost does.
bool MiniMap::_is_covered(float from, float to) const {
	return (can_page(SIDE_LEFT) && from < kStripWidth) || (can_page(SIDE_RIGHT) && to > get_size().x - kStripWidth);
}

void MiniMap::_name(const String &text, const Rect2 &over, float baseline, int font_size, int outline, const Color &color, const Color &edge) {
	names.push_back({ text, Vector2(over.position.x, baseline), over.size.x, font_size, outline, color, edge });
}

// All edges, then all letters: the engine draws consecutive texts of one size with one call.
void MiniMap::_draw_names() {
	std::ranges::stable_sort(names, {}, &Name::font_size);
	for (const Name &name : names)
		if (name.outline > 0)
			draw_string_outline(Models::font(), name.start, name.text, HORIZONTAL_ALIGNMENT_CENTER, name.width, name.font_size, name.outline, name.edge);
	for (const Name &name : names)
		draw_string(Models::font(), name.start, name.text, HORIZONTAL_ALIGNMENT_CENTER, name.width, name.font_size, name.color);
	names.clear();
}

} // namespace godot
