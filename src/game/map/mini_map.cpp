#include "game/map/mini_map.h"

#include "game/data/farm_data.h"
#include "game/data/regions.h"
#include "game/hud/lang.h"
#include "game/hud/ui.h"
#include "game/map/map_plot.h"
#include "game/map/shared_map.h"
#include "game/people/player.h"
#include "game/stations/truck_depot.h"
#include "game/world/world.h"
#include "support/lasting.h"
#include "support/maths.h"
#include "support/records.h"

#include <godot_cpp/classes/input_event_mouse_button.hpp>
#include <godot_cpp/classes/input_event_screen_drag.hpp>
#include <godot_cpp/classes/input_event_screen_touch.hpp>
#include <godot_cpp/classes/time.hpp>

#include <algorithm>

namespace godot {

namespace {

constexpr float kCardWidth = 112, kCardPitch = 120, kMargin = 8;
const Vector2 kArrowSize(46, 70), kToggleSize(64, 26);
constexpr float kLookEvery_s = 0.2f;
constexpr float kScrollHold_s = 3, kPageHold_s = 4, kTripHold_s = 0.5f; // after a trip: a quick second tap is for the same card
constexpr float kWheelStep = 60, kDragFrom = 14, kTruckReach = 26; // pixels

} // namespace

const Dictionary &MiniMap::region_labels() {
	static const Dictionary &labels = lasting([] {
		Dictionary table;
		for (const Region &region : Region::all())
			table[region.id] = region.label;
		return table;
	}());
	return labels;
}

// --- Layout

int MiniMap::columns() const {
	return int(regions.size() + 1) / 2;
}

Rect2 MiniMap::card_rect(int region) const {
	const float height = (get_size().y - 3 * kMargin) / 2;
	return Rect2(region % columns() * kCardPitch + kMargin - scroll, region / columns() * (height + kMargin) + kMargin, kCardWidth, height);
}

float MiniMap::max_scroll() const {
	return std::max(0.0f, columns() * kCardPitch + kMargin - get_size().x);
}

int MiniMap::region_here() const {
	return Region::at(world->player->get_position().x);
}

float MiniMap::across(int region, float x) const {
	return (x - Region::all()[region].x) / (2 * FarmData::kHalfRegion) + 0.5f;
}

float MiniMap::scroll_target(int region) const {
	return region < 0 ? scroll : std::clamp(region % columns() * kCardPitch + kMargin + kCardWidth / 2 - get_size().x / 2, 0.0f, max_scroll());
}

Rect2 MiniMap::arrow_rect(Side side) const {
	return Rect2(Vector2(side == SIDE_LEFT ? 2 : get_size().x - kArrowSize.x - 2, (get_size().y - kArrowSize.y) / 2), kArrowSize);
}

Rect2 MiniMap::toggle_rect() const {
	return Rect2(Vector2(get_size().x - kToggleSize.x - kMargin - 2, 10), kToggleSize);
}

bool MiniMap::can_page(Side side) const {
	return side == SIDE_LEFT ? scroll > 1 : scroll < max_scroll() - 1;
}

Vector2 MiniMap::truck_point(const Truck &truck) const {
	const Rect2 card = card_rect(truck.region);
	return card.position + card.size * Vector2(std::clamp(across(truck.region, truck.dock.x), 0.12f, 0.88f), 0.44f);
}

Vector2 MiniMap::map_point(const Vector2 &place) const {
	const Rect2 land = SharedMap::map_rect().grow(SharedMap::kRoadWidth), room = Rect2(Vector2(), get_size()).grow(-kMargin);
	return room.position + (place - land.position) / land.size * room.size;
}

Rect2 MiniMap::plot_rect(int slot) const {
	const Vector2 origin = from_above(SharedMap::slot_origin(slot)), start = map_point(origin + SharedMap::home_rect().position);
	return Rect2(start, map_point(origin + SharedMap::home_rect().get_end()) - start);
}

// --- The frame

bool MiniMap::shared_on() const {
	return world->shared_map && world->shared_map->on;
}

bool MiniMap::has_toggle() const {
	return shared_on() && world->player->at_home();
}

bool MiniMap::map_shown() const {
	return shared_on() && (map_view || !world->player->at_home());
}

void MiniMap::_ready() {
	set_mouse_filter(MOUSE_FILTER_STOP);
	set_clip_contents(true);
	cards = shapes.node();
	cards->set_draw_behind_parent(true);
	add_child(cards);
	for (MeshInstance2D **layer : { &glows, &trucks }) {
		*layer = shapes.node();
		cards->add_child(*layer);
	}
	for (Ref<ArrayMesh> *mesh : { &ground, &markers }) {
		MeshInstance2D *shown = shapes.node();
		shown->set_draw_behind_parent(mesh == &ground);
		add_child(shown);
		*mesh = shown->get_mesh();
	}
	for (const Region &region : Region::all())
		regions.push_back(region.id);
	_look();
}

void MiniMap::_process(double delta) {
	hold_timer = std::max(0.0f, hold_timer - float(delta));
	if (touch_index < 0 && hold_timer == 0 && !map_shown())
		if (const float to_go = scroll_target(region_here()) - scroll; std::abs(to_go) > 0.5f)
			_scroll_to(scroll + to_go * std::min(1.0f, 6 * float(delta)), 0);
	redraw_timer += float(delta);
	if (seen.map != map_shown()) { // the farmer has crossed the edge of his plot: the other view comes up by itself
		UI::hold_taps(this);
		_look();
	} else if (redraw_timer >= kLookEvery_s) {
		_look();
	}
	if (touch_index >= 0 && UI::is_held(this)) // what the finger was meant for has gone, or it is one of two that pinch
		press_counts = false;
}

// A redraw makes the engine process the whole HUD again, so nothing is redrawn while the farm looks the same.
void MiniMap::_look() {
	redraw_timer = 0;
	std::swap(seen, seen_before); // both keep their memory
	seen.map = map_shown();
	seen.toggle = has_toggle();
	seen.arabic = Lang::arabic();
	_look_at_cards();
	_look_at_trucks();
	if (seen.map || seen != seen_before)
		queue_redraw();
	_blink();
}

void MiniMap::_look_at_cards() {
	seen.cards.clear();
	const int here = region_here();
	for (int i = 0; i < int(regions.size()); i++)
		seen.cards.push_back({ world->open_regions.has(regions[i]), world->is_mortgaged(regions[i]), i == here, {} });
	for (int i = 0; i < world->extras.size(); i++) {
		const Dictionary extra = world->extras[i];
		if (!extra.has(KEY("region"))) // hundreds are helpers
			continue;
		const size_t region = std::ranges::find(regions, read_text(extra, KEY("region"))) - regions.begin();
		const int slot = read_int(extra, KEY("slot"));
		if (region < regions.size() && slot >= 0 && slot < FarmData::kMostSlots)
			seen.cards[region].used_slots |= 1u << slot;
	}
}

void MiniMap::_look_at_trucks() {
	seen.trucks.clear();
	for (const std::vector<TruckDepot *> *list : { &world->depots, &world->docks })
		for (const TruckDepot *depot : *list)
			if (const int region = depot->zone.is_valid() ? Region::at(depot->zone->pos.x) : -1; region >= 0) {
				const bool waits = depot->get_state() == TruckCore::WAIT && !seen.cards[region].mortgaged;
				seen.trucks.push_back({ region, depot->zone->pos, !depot->kinds.is_empty(), waits });
			}
}

void MiniMap::_blink() {
	const bool lit = Time::get_singleton()->get_ticks_msec() % 1000 < 600;
	glows->set_visible(lit && std::ranges::any_of(seen.trucks, [this](const Truck &truck) { return truck.waits && _is_in_sight(truck.region); }));
}

bool MiniMap::_is_in_sight(int region) const {
	const Rect2 card = card_rect(region);
	return card.get_end().x >= 0 && card.position.x <= get_size().x;
}

void MiniMap::_scroll_to(float pixels, float hold_s) {
	scroll = std::clamp(pixels, 0.0f, max_scroll());
	hold_timer = hold_s;
	queue_redraw();
}

// --- Touches

void MiniMap::_gui_input(const Ref<InputEvent> &event) {
	if (const Ref<InputEventMouseButton> button = event; button.is_valid()) {
		const MouseButton index = button->get_button_index();
		const bool back = index == MOUSE_BUTTON_WHEEL_UP || index == MOUSE_BUTTON_WHEEL_LEFT;
		if (!button->is_pressed() || (!back && index != MOUSE_BUTTON_WHEEL_DOWN && index != MOUSE_BUTTON_WHEEL_RIGHT))
			return;
		accept_event();
		const float step = kWheelStep * UI::notches(**button);
		_scroll_to(scroll + (back ? -step : step), kScrollHold_s);
	} else if (const Ref<InputEventScreenTouch> touch = event; touch.is_valid()) {
		accept_event();
		press_counts &= !touch->is_canceled(); // the system took it for something else, such as a step back
		_touch(touch->get_index(), touch->is_pressed(), touch->get_position());
	} else if (const Ref<InputEventScreenDrag> drag = event; drag.is_valid() && drag->get_index() == touch_index) {
		accept_event();
		const Vector2 moved = drag->get_position() - press_at;
		dragged |= moved.length() > UI::kTapTravel || (std::abs(moved.x) > kDragFrom && !map_shown());
		if (dragged && !map_shown())
			_scroll_to(press_scroll - moved.x, kScrollHold_s);
	}
}

void MiniMap::_touch(int index, bool pressed, const Vector2 &at) {
	if (pressed && (touch_index < 0 || touch_index == index)) { // the same finger again: its release was lost, as in a pause
		touch_index = index;
		press_counts = UI::is_meant(this, at);
		press_at = at;
		press_scroll = scroll;
		dragged = false;
	} else if (pressed) {
		press_counts = false; // two fingers pinch
	} else if (index == touch_index) {
		touch_index = -1;
		if (dragged || !press_counts || UI::is_held(this) || seen.map != map_shown())
			return;
		UI::note_tap(this, at);
		_tap(at);
		_look();
	}
}

void MiniMap::_tap(const Vector2 &at) {
	if (has_toggle() && toggle_rect().grow(6).has_point(at)) {
		map_view = !map_view;
		return;
	}
	if (map_shown())
		return _tap_map(at);
	for (Side side : { SIDE_LEFT, SIDE_RIGHT })
		if (can_page(side) && arrow_rect(side).grow(6).has_point(at)) {
			const float page = std::floor((get_size().x - kMargin - 2 * kArrowSize.x) / kCardPitch) * kCardPitch;
			return _scroll_to(scroll + (side == SIDE_LEFT ? -page : page), kPageHold_s);
		}
	hold_timer = std::max(hold_timer, kTripHold_s);
	for (const Truck &truck : seen.trucks)
		if (truck_point(truck).distance_to(at) < kTruckReach)
			return world->teleport(truck.dock, "TRADER TRUCK");
	for (size_t i = 0; i < regions.size(); i++)
		if (card_rect(int(i)).grow(2).has_point(at))
			return world->travel(regions[i]);
}

void MiniMap::_tap_map(const Vector2 &at) {
	int slot = 0;
	while (slot < SharedMap::kSlots && !plot_rect(slot).grow(3).has_point(at))
		slot++;
	if (slot == SharedMap::my_slot()) {
		map_view = false;
		UI::hold_taps(this); // the cards take its place
		world->travel("eggs");
	} else if (slot < SharedMap::kSlots) {
		const int member = read_int(SharedMap::slots(), slot);
		const Vector3 plot = SharedMap::slot_origin(slot) - SharedMap::slot_origin(SharedMap::my_slot());
		world->teleport(plot + MapPlot::entrance(), member ? SharedMap::member_name(member) : String("EMPTY PLOT"));
	}
}

} // namespace godot
