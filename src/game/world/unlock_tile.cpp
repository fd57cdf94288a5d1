#include "game/world/unlock_tile.h"

#include "game/hud/lang.h"
#include "game/hud/ui.h"
#include "game/models/models.h"
#include "game/people/player.h"
#include "game/sound/sfx.h"
#include "game/world/world.h"
#include "support/color.h"
#include "support/lasting.h"
#include "support/money_text.h"
#include "support/recent_store.h"

#include <godot_cpp/classes/callback_tweener.hpp>
#include <godot_cpp/classes/label3d.hpp>
#include <godot_cpp/classes/mesh_instance3d.hpp>
#include <godot_cpp/classes/property_tweener.hpp>
#include <godot_cpp/classes/tween.hpp>

#include <algorithm>
#include <cmath>

namespace godot {

namespace {

constexpr float kWait_s = 0.3f;
constexpr float kStep_s = 0.03f;
constexpr int kTitleFont = 42, kSmallestTitleFont = 24, kNoteFont = 30;
constexpr float kTitleWidth = 215;
constexpr int kTitleLayer = 2, kNearPriceLayer = 4, kNearTitleLayer = 6; // of the letters; their outlines lie one lower
constexpr int kSteps = 40; // for a whole price
constexpr int kMostUnusedPlates = 16; // kept, because the tile of the next level has the same

Vector3 all(float scale) {
	return Vector3(scale, scale, scale);
}

void trickle(bool on, float pitch = 1) {
	Sfx::instance->loop(WORD("build_trickle"), on, pitch);
}

void put_on_layer(Label3D *label, int layer) {
	label->set_outline_render_priority(layer - 1);
	label->set_render_priority(layer);
}

float scale_for_price(const String &text) {
	constexpr float kScales[] = { 1, 0.8f, 0.62f, 0.54f }; // from four characters on
	return kScales[std::clamp(int(text.length()) - 4, 0, 3)];
}

RecentStore<Mesh> &plates() {
	static RecentStore<Mesh> &kept = lasting(RecentStore<Mesh>(kMostUnusedPlates));
	return kept;
}

} // namespace

void UnlockTile::reset_statics() {
	plates().clear();
}

void UnlockTile::setup(const Dictionary &p_d, int p_lvl, int64_t p_price, const String &p_title, int64_t already_paid) {
	d = p_d;
	lvl = p_lvl;
	price = p_price;
	title = p_title;
	tile_scale = lvl == 0 && !sells_land() ? 1.3f : 1.0f;
	paid = std::max<int64_t>(0, std::min(already_paid, price - 1)); // only a payment completes it
}

void UnlockTile::_ready() {
	add_plate();
	add_labels();
	if (lvl < 1) {
		add_frame();
	} else {
		Label3D *up = Models::label("UP", 40, "c5f542"_c, { 0.85f, 0.12f, 0.2f }, this, false, 12); // further back the title would cover it
		Models::show_when_near(up, "up_label");
	}
	set_process(frame != nullptr);
	_refresh();

	set_scale(all(0.01f));
	create_tween()->tween_property(this, "scale", all(tile_scale), 0.5)->set_trans(Tween::TRANS_BACK)->set_ease(Tween::EASE_OUT);
}

void UnlockTile::_notification(int what) {
	if (what == NOTIFICATION_TRANSLATION_CHANGED)
		set_title(title);
}

void UnlockTile::add_plate() {
	const String kind = entry().kind(), key = vformat("tileplate_%s_%s", entry().id(), kind);
	Ref<Mesh> look = plates().get(key);
	if (look.is_null()) {
		Node3D *whole = memnew(Node3D);
		Models::box({ 2.6f, 0.06f, 2.6f }, "fafafa"_c, { 0, 0.03f, 0 }, whole, false);
		Models::box({ 2.4f, 0.08f, 2.4f }, "8fcf73"_c, { 0, 0.04f, 0 }, whole, false);
		Node3D *preview = _preview(kind);
		preview->set_position({ 0, 0.1f, -0.25f });
		whole->add_child(preview);
		Node3D *bill = Models::bill();
		bill->set_position({ -0.84f, 0.1f, 0.78f });
		bill->set_scale({ 1.1f, 1, 1.1f });
		whole->add_child(bill);
		look = Models::merge_all(whole);
		look->set_name(key);
		plates().add(key, look);
		memdelete(whole);
	}
	Models::part(look, Color(), Vector3(), this, false)->set_material_override(Models::farm_material(false));

	MeshInstance3D *bar = Models::box({ 2.4f, 0.09f, 2.4f }, "4dd0e1"_c, { 0, 0.045f, 0 }, this, false);
	bar->set_material_override(Models::material("4dd0e1"_c, 0.5f, true));
	fill = bar;
}

void UnlockTile::add_labels() {
	price_label = Models::label("", 64, "ffffff"_c, { 1.1f, 0.25f, 0.88f }, this, false, 14); // above the banknote of the next tile, which may reach under it
	price_label->set_horizontal_alignment(HORIZONTAL_ALIGNMENT_RIGHT);

	title_label = Models::label(String(), kTitleFont, Color(), Vector3(), this, true, 14);
	title_label->set_scale(all(1 / tile_scale));
	place_title();
	title_label->set_modulate(lvl < 1 ? "fff59d"_c : "c5f542"_c);
	for (Label3D *line : { price_label, title_label })
		line->set_visibility_range_end(0); // as far as the tile
	set_near(false);
}

void UnlockTile::add_frame() {
	const Color yellow = "ffeb3b"_c;
	frame_paint.instantiate();
	frame_paint->set_shading_mode(BaseMaterial3D::SHADING_MODE_UNSHADED);
	frame_paint->set_transparency(BaseMaterial3D::TRANSPARENCY_ALPHA);
	frame_paint->set_albedo(yellow);

	frame = memnew(Node3D);
	frame->set_meta("mat", frame_paint);
	for (float z : { 1.52f, -1.52f })
		Models::box({ 3.24f, 0.05f, 0.16f }, yellow, { 0, 0.03f, z }, frame, false)->set_material_override(frame_paint);
	for (float x : { 1.52f, -1.52f })
		Models::box({ 0.16f, 0.05f, 3.24f }, yellow, { x, 0.03f, 0 }, frame, false)->set_material_override(frame_paint);
	add_child(frame);
}

void UnlockTile::_process(double delta) {
	if (!frame || done)
		return;
	pulse_t += delta;
	if (!World::in_view(get_global_position(), 4))
		return;
	const float pulse = 0.5f * std::sin(3 * pulse_t) + 0.5f;
	frame->set_scale(all(1 + 0.05f * pulse));
	frame_paint->set_albedo(Color(frame_paint->get_albedo(), 0.45f + 0.5f * pulse));
}

void UnlockTile::on_stand(World *world, float dt) {
	if (done)
		return;
	stand_t += dt;
	if (stand_t < kWait_s || world->money <= 0 || world->player->pace >= kWalks)
		return;
	pay_t += dt;
	const int64_t before = paid;
	const int64_t whole_step = std::max<int64_t>(1, (price + kSteps - 1) / kSteps);
	for (; pay_t >= kStep_s && world->money > 0 && remaining() > 0; pay_t -= kStep_s) {
		const int64_t step = std::min({ whole_step, world->money, remaining() });
		paid += step;
		world->pay(step, get_global_position() + Vector3(0, 0.1f, 0));
	}
	if (paid > before) {
		trickle(true, 0.9f + 0.25f * paid / price);
		_refresh();
	}
	if (paid >= price)
		complete();
}

void UnlockTile::on_leave() {
	if (stand_t > 0)
		trickle(false);
	stand_t = pay_t = 0;
	set_held(false);
}

void UnlockTile::place_title() {
	title_label->set_vertical_alignment(note ? VERTICAL_ALIGNMENT_TOP : VERTICAL_ALIGNMENT_BOTTOM);
	title_label->set_position((note ? Vector3(0, 0, half() + 0.4f) : Vector3(0, 1.75f, 0.3f)) / tile_scale);
	set_title(title);
}

// On the ground in front of the tile, with the title below, where they hide neither the farmer nor what is behind him
void UnlockTile::set_held(bool on) {
	if (on == is_held())
		return;
	if (on) {
		note = Models::label("STEP OFF AND BACK ON TO BUY", kNoteFont, "80d8ff"_c, Vector3(0, 0, half() + 0.2f) / tile_scale, this, true, 14);
		note->set_scale(all(1 / tile_scale));
		note->set_visibility_range_end(0);
		put_on_layer(note, kNearTitleLayer);
	} else {
		note->queue_free();
		note = nullptr;
	}
	place_title();
}

void UnlockTile::set_near(bool on) {
	put_on_layer(title_label, on ? kNearTitleLayer : kTitleLayer);
	put_on_layer(price_label, on ? kNearPriceLayer : Models::kFlatLayer);
}

void UnlockTile::complete() {
	if (done)
		return;
	done = true;
	trickle(false);
	const Ref<Tween> pop = create_tween();
	pop->tween_property(this, "scale", all(1.2f * tile_scale), 0.12);
	pop->tween_property(this, "scale", all(0.01f), 0.25);
	pop->tween_callback(Callable(this, "queue_free"));
	emit_signal("completed", this);
}

void UnlockTile::set_title(const String &t) {
	title = t;
	if (!title_label)
		return;
	String words = Lang::t(t);
	if (note)
		words = words.replace("\n", " "); // a second line would lie on the title of the tile in front
	title_label->set_text(words);
	title_label->set_font_size(UI::fitting_size(words, kTitleWidth, kTitleFont, kSmallestTitleFont)); // never wrapped: a second line would cover the price of the tile behind
}

// The bar grows from the front edge to the back.
void UnlockTile::_refresh() {
	const float share = price > 0 ? std::clamp(float(paid) / price, 0.0f, 1.0f) : 1;
	fill->set_visible(share > 0);
	fill->set_scale({ 1, 1, std::max(0.001f, share) });
	fill->set_position({ 0, 0.045f, 1.2f - 1.2f * share });

	const String text = "$" + money_text(remaining());
	price_label->set_text(text);
	price_label->set_scale(all(scale_for_price(text)));
}

void UnlockTile::_bind_methods() {
	ClassDB::bind_method(D_METHOD("setup", "d", "lvl", "c", "t", "already_paid"), &UnlockTile::setup, DEFVAL(0));
	ClassDB::bind_method(D_METHOD("half"), &UnlockTile::half);
	ClassDB::bind_method(D_METHOD("remaining"), &UnlockTile::remaining);
	ClassDB::bind_method(D_METHOD("on_stand", "world", "dt"), &UnlockTile::on_stand);
	ClassDB::bind_method(D_METHOD("on_leave"), &UnlockTile::on_leave);
	ADD_SIGNAL(MethodInfo("completed", PropertyInfo(Variant::OBJECT, "tile")));
}

} // namespace godot
