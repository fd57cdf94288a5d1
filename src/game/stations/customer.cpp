#include "game/stations/customer.h"

#include "game/models/models.h"
#include "game/models/signs.h"
#include "game/people/stack_carrier.h"
#include "game/stations/item.h"
#include "support/motion.h"
#include "support/random.h"
#include "support/records.h"

#include <godot_cpp/classes/quad_mesh.hpp>

#include <algorithm>

namespace godot {

namespace {

struct Look {
	const char *shirt, *pants, *hair, *style;
	const char *cap = nullptr;
	bool beard = false;
};
// clang-format off
constexpr Look kLooks[] = {
	{ "ef5350", "37474f", "d84315", "bun" },
	{ "ffca28", "3e2723", "4e342e", "short" },
	{ "ec407a", "5c6bc0", "6d4c41", "long" },
	{ "eeeeee", "6d4c41", "ffb300", "short" },
	{ "26a69a", "263238", "212121", "cap",   "3949ab" },
	{ "8d6e63", "1a237e", "bdbdbd", "short", nullptr, true },
	{ "7e57c2", "424242", "f4511e", "long" },
};
// clang-format on
constexpr const char *kSkins[] = { "f1c27d", "e0ac69", "c68642", "ffdbac", "8d5524" };

constexpr int kPoolSize = 8;
const Vector3 kFaceLow(0, 2.25f, 0), kInBubble(0, 2.85f, 0);
const Vector3 kFaceOnBubble(0.45f, 3.4f, 0); // at its corner: the bubble would cover it, and above it is the stall's price
const Vector3 kWhole(1, 1, 1);

Color waiting_color(bool vip) {
	return vip ? Color(0.55f, 0.38f, 0.05f, 0.95f) : Color(0.13f, 0.15f, 0.22f, 0.92f);
}

Dictionary any_look(bool vip) {
	const Look &row = one_of(kLooks);
	Dictionary look = dictionary_of({ { "shirt", Color::html(vip ? "6a1b9a" : row.shirt) }, { "pants", Color::html(row.pants) },
			{ "hair", Color::html(row.hair) }, { "style", vip ? "short" : row.style } });
	if (row.cap)
		look["cap"] = Color::html(row.cap);
	if (row.beard)
		look["beard"] = true;
	look["skin"] = Color::html(one_of(kSkins));
	return look;
}

Ref<StandardMaterial3D> &kept_icon_material() {
	static Ref<StandardMaterial3D> &material = lasting<Ref<StandardMaterial3D>>();
	return material;
}

// Drawn over the bubble, and like the bubble over everything else
Ref<StandardMaterial3D> icon_material() {
	Ref<StandardMaterial3D> &material = kept_icon_material();
	if (material.is_null()) {
		material = Models::plain_material()->duplicate();
		material->set_flag(BaseMaterial3D::FLAG_DISABLE_DEPTH_TEST, true);
		material->set_transparency(BaseMaterial3D::TRANSPARENCY_ALPHA); // only blended surfaces have a priority
		material->set_render_priority(2);
	}
	return material;
}

} // namespace

void Customer::_bind_methods() {
	ClassDB::bind_method(D_METHOD("setup", "product", "amount", "is_vip"), &Customer::setup, DEFVAL(false));
	ClassDB::bind_method(D_METHOD("reuse", "amount", "as_vip"), &Customer::reuse, DEFVAL(false));
	ClassDB::bind_method(D_METHOD("change_order", "k"), &Customer::change_order);
	ClassDB::bind_method(D_METHOD("_make_bubble"), &Customer::_make_bubble);
	ClassDB::bind_method(D_METHOD("_add_crown"), &Customer::_add_crown);
	ClassDB::bind_method(D_METHOD("mood_mult"), &Customer::mood_mult);
	ClassDB::bind_method(D_METHOD("pop_text", "t"), &Customer::pop_text);
	ClassDB::bind_method(D_METHOD("show_bubble", "on"), &Customer::show_bubble);
	ClassDB::bind_method(D_METHOD("receive", "it"), &Customer::receive);
	ClassDB::bind_method(D_METHOD("mood_changed", "m"), &Customer::mood_changed);
	ClassDB::bind_method(D_METHOD("lift_face", "up"), &Customer::lift_face);
	ClassDB::bind_method(D_METHOD("gone"), &Customer::gone);
}

void Customer::reset_statics() {
	kept_icon_material().unref();
}

// --- Coming

Customer::Customer() {
	mind.instantiate();
	set_brain(mind);
}

void Customer::setup(const String &product, int amount, bool is_vip) {
	build(any_look(is_vip));
	speed = 3.3f;
	stack->capacity = 99;
	stack->max_cols = 1;
	stack->max_shown = 4;
	stack->no_sign = true;
	mind->kind = product;
	take_order(amount, is_vip);
	_make_bubble();
	face_label = Models::label(":)", 34, "3ddc84"_c, { 0, 2.5f, 0 }, this, true, 8);
	face_label->set_render_priority(3); // over the bubble
	face_label->set_outline_render_priority(2);
}

void Customer::reuse(int amount, bool as_vip) {
	mind->reset();
	take_order(amount, as_vip);
	restore_face();
	face_label->set_font_size(56);
	mood_changed(1);
	show_order(waiting_color(as_vip));
	bubble->set_scale(kWhole);
	bubble->hide();
	set_scale(kWhole);
	velocity = Vector3();
	path.clear();
}

void Customer::grow() {
	rescale(this, kWhole * 0.05f, kWhole, 0.3);
}

void Customer::take_order(int amount, bool vip) {
	mind->vip = vip;
	mind->want = vip ? amount + 2 : amount;
	if (vip)
		_add_crown();
	else if (crown)
		crown->hide();
}

void Customer::_add_crown() {
	if (!crown) {
		crown = Models::baked_mesh("crown", Models::fn_node(Models::crown), false, false);
		crown->set_position({ 0, 0.22f, 0 });
		model->get_node<Node3D>("Body/Head")->add_child(crown);
	}
	crown->show();
}

// --- The order

void Customer::_make_bubble() {
	bubble = Models::pivot(this, { 0, 2.75f, 0 }, Vector3());
	bubble->hide();
	mind->set_bubble(bubble);

	bubble_paint.instantiate();
	bubble_paint->set_shading_mode(BaseMaterial3D::SHADING_MODE_UNSHADED);
	bubble_paint->set_transparency(BaseMaterial3D::TRANSPARENCY_ALPHA);
	bubble_paint->set_billboard_mode(BaseMaterial3D::BILLBOARD_ENABLED);
	bubble_paint->set_flag(BaseMaterial3D::FLAG_DISABLE_DEPTH_TEST, true);
	bubble_paint->set_render_priority(1);
	Ref<QuadMesh> quad;
	quad.instantiate();
	quad->set_size({ 1.15f, 0.62f });
	Models::part(quad, Color(1, 1, 1), Vector3(), bubble, false)->set_material_override(bubble_paint);

	icon = Item::model_of(mind->kind);
	icon->set_name("Icon");
	icon->set_material_override(icon_material());
	icon->set_position({ -0.22f, -0.08f, 0.15f });
	icon->set_rotation_degrees({ 30, 20, 0 });
	icon->set_scale(kWhole * 0.55f);
	bubble->add_child(icon);

	count_label = Models::label("", 52, Color(1, 1, 1), { 0.24f, 0, 0.2f }, bubble, true, 10);
	count_label->set_render_priority(3);
	count_label->set_outline_render_priority(2);
	show_order(waiting_color(mind->vip));
}

void Customer::show_order(const Color &paint) {
	write_sign(count_label, itos(std::max(0, mind->want - mind->got)));
	bubble_paint->set_albedo(paint);
}

void Customer::want_only(int n) {
	mind->want = n;
	show_order(waiting_color(mind->vip));
}

void Customer::change_order(const String &k) {
	mind->kind = k;
	mind->wait += 6;
	MeshInstance3D *good = Item::model_of(k);
	icon->set_mesh(good->get_mesh());
	memdelete(good);
	rescale(bubble, kWhole * 1.25f, kWhole, 0.2);
}

void Customer::receive(ItemCore *it) {
	ERR_FAIL_NULL(it);
	mind->got++;
	stack->add(it);
	show_order(mind->got >= mind->want ? Color(0.1f, 0.6f, 0.7f, 0.95f) : waiting_color(false));
	rescale(bubble, kWhole * 1.25f, kWhole, 0.15);
}

// --- The face

void Customer::mood_changed(float m) {
	face_label->set_text(m >= 1 ? ":)" : m >= 0.7f ? ":|" : ":(");
	face_label->set_modulate(m >= 1 ? "3ddc84"_c : m >= 0.7f ? "f2b73a"_c : "f26f6f"_c);
}

void Customer::lift_face(bool up) {
	face_label->set_position(up ? kFaceOnBubble : kFaceLow);
}

void Customer::pop_text(const String &t) {
	if (rising_text.is_valid())
		restore_face();
	else if (face_label->get_position() == kFaceOnBubble)
		face_label->set_position(kInBubble);
	face_label->set_text(t);
	face_label->set_font_size(64);
	rising_text = float_away(face_label, 3.4f, 0.9, 0.5, 0.4);
}

void Customer::restore_face() {
	if (rising_text.is_valid())
		rising_text->kill();
	rising_text.unref();
	face_label->set_scale(kWhole);
	lift_face(false);
}

// --- Going

void Customer::gone() {
	while (ItemCore *good = stack->take())
		good->queue_free();
	if (!pool || pool->size() >= kPoolSize || is_queued_for_deletion()) {
		queue_free();
		return;
	}
	get_parent()->remove_child(this);
	pool->append(this);
}

} // namespace godot
