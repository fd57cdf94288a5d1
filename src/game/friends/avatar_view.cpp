#include "game/friends/avatar_view.h"

#include "game/friends/avatars.h"
#include "game/net/net.h"
#include "game/net/voice_chat.h"
#include "support/color.h"
#include "support/joints.h"

#include <godot_cpp/variant/callable_method_pointer.hpp>

#include <algorithm>

namespace godot {

namespace {

const Color kGlow = "c5f542"_c;
constexpr int kCorners = 48; // for round shapes
constexpr float kRedraw_s = 1.5f;

} // namespace

AvatarView *AvatarView::setup(const String &p_key, const String &p_seed, const Color &p_ring, int p_peer) {
	key = p_key;
	seed = p_seed;
	ring = p_ring;
	peer = p_peer;
	return this;
}

void AvatarView::_ready() {
	set_mouse_filter(MOUSE_FILTER_IGNORE);
	Net::instance->connect("avatar_ready", callable_mp(this, &AvatarView::_on_avatar_ready));
	refresh();
}

void AvatarView::set_key(const String &p_key) {
	if (p_key == key)
		return;
	key = p_key;
	refresh();
}

void AvatarView::_on_avatar_ready(const String &hash) {
	if (key == Avatars::photo_key(hash))
		refresh();
}

void AvatarView::refresh() {
	const Avatars::Look look = Avatars::look(key, seed);
	const Callable redraw = callable_mp(this, &AvatarView::_on_texture_changed);
	if (texture.is_valid())
		texture->disconnect("changed", redraw);
	texture = look.texture;
	background = look.background;
	if (texture.is_valid())
		texture->connect("changed", redraw);
	redraw_s = kRedraw_s;
	set_process(true);
	queue_redraw();
}

void AvatarView::_process(double delta) {
	clock += delta;
	redraw_s -= float(delta);
	const bool talks = peer != 0 && Net::instance->voice->is_talking(peer);
	if (talks || talking || redraw_s > 0) {
		talking = talks;
		queue_redraw();
	} else if (peer == 0) {
		set_process(false);
	}
}

void AvatarView::_draw() {
	const Vector2 middle = get_size() / 2;
	const float half = std::min(middle.x, middle.y), radius = 0.87f * half;
	const float width = ring_width < 0 ? std::max(2.0f, 0.07f * radius) : ring_width;
	if (radius <= width) // not laid out yet
		return;
	if (talking)
		draw_circle(middle, half, Color(kGlow, 0.55f + 0.2f * wave(clock * 9)));
	draw_circle(middle, radius, background);
	if (texture.is_valid())
		_draw_picture(middle, radius - width / 2);
	if (const float drawn = talking ? std::max(width, 5.0f) : width; drawn > 0)
		draw_arc(middle, radius - drawn / 2, 0, Math_TAU, kCorners, talking ? kGlow : ring, drawn, true);
}

void AvatarView::_draw_picture(const Vector2 &middle, float radius) {
	PackedVector2Array corners, places; // on the screen, and in the picture
	for (int i = 0; i < kCorners; i++) {
		const Vector2 direction = Vector2::from_angle(i * Math_TAU / kCorners);
		corners.push_back(middle + direction * radius);
		places.push_back(Vector2(0.5f, 0.5f) + direction / 2);
	}
	draw_colored_polygon(corners, Color(1, 1, 1), places, texture);
}

} // namespace godot
