// What the title and the loading screen have in common.

#include "game/screens/menu.h"

#include "game/hud/ui.h"
#include "game/models/models.h"
#include "game/screens/title_scene.h"
#include "support/fn_callable.h"

#include <godot_cpp/classes/center_container.hpp>
#include <godot_cpp/classes/color_rect.hpp>
#include <godot_cpp/classes/gradient.hpp>
#include <godot_cpp/classes/gradient_texture2d.hpp>
#include <godot_cpp/classes/property_tweener.hpp>
#include <godot_cpp/classes/tween.hpp>

namespace godot {

namespace {

const Color kWood = "8d5a32"_c, kDarkWood = "4e2c14"_c;
constexpr float kSignSide = 46, kSignTop = 26; // margins, at scale 1
constexpr double kSway = 0.0244346; // radians
constexpr float kUprightWidth = 720, kCardSide = 28;

void add_shade(Control *parent, Control::LayoutPreset preset, Side open_side, float offset, float top_alpha, float bottom_alpha) {
	Ref<Gradient> gradient;
	gradient.instantiate();
	gradient->set_color(0, Color(0.02f, 0.04f, 0.03f, top_alpha));
	gradient->set_color(1, Color(0.02f, 0.04f, 0.03f, bottom_alpha));
	Ref<GradientTexture2D> texture;
	texture.instantiate();
	texture->set_gradient(gradient);
	texture->set_fill_from(Vector2(0, 0));
	texture->set_fill_to(Vector2(0, 1));

	TextureRect *shade = UI::picture(texture);
	shade->set_stretch_mode(TextureRect::STRETCH_SCALE);
	shade->set_anchors_preset(preset);
	shade->set_offset(open_side, offset);
	parent->add_child(shade);
}

Ref<StyleBoxFlat> with_shadow(const Ref<StyleBoxFlat> &box, float alpha, float size, float drop) {
	box->set_shadow_color(Color(0, 0, 0, alpha));
	box->set_shadow_size(int(size));
	box->set_shadow_offset(Vector2(0, drop));
	return box;
}

// Seams and nails. `canvas` lies inside the sign's margins.
void draw_wood(Control *canvas, const Vector2 &size, float s) {
	const Vector2 corner = Vector2(-kSignSide, -kSignTop) * s;
	for (const float y : { size.y / 3, size.y * 2 / 3 }) {
		const Vector2 from = corner + Vector2(12 * s, y), to = corner + Vector2(size.x - 12 * s, y), lower(0, 3 * s);
		canvas->draw_line(from, to, kDarkWood.lerp(kWood, 0.45f), 3 * s);
		canvas->draw_line(from + lower, to + lower, kWood.lightened(0.12f), 2 * s);
	}
	for (const float y : { 28 * s, size.y - 28 * s })
		for (const float x : { 30 * s, size.x - 30 * s }) {
			canvas->draw_circle(corner + Vector2(x, y), 9 * s, kDarkWood);
			canvas->draw_circle(corner + Vector2(x - 2 * s, y - 2 * s), 5 * s, "c9a27a"_c);
		}
}

PanelContainer *wooden_sign(float s) {
	const Ref<StyleBoxFlat> style = with_shadow(UI::style_box(kWood, int(34 * s), kDarkWood, int(8 * s)), 0.45f, 20 * s, 12 * s);
	PanelContainer *sign = UI::card(UI::padded(style, kSignSide * s, kSignSide * s, kSignTop * s, 44 * s));
	Control *wood = UI::add(sign, UI::holder());
	wood->connect("draw", fn(wood, [wood, sign, s] { draw_wood(wood, sign->get_size(), s); }));
	sign->connect("resized", fn(wood, [wood] { wood->queue_redraw(); }));

	const int outline = int(26 * s);
	Label *title = UI::add(sign, UI::raw_label("KESTOVA", int(92 * s), "ffd54f"_c, outline));
	title->add_theme_color_override("font_outline_color", "3e2210"_c);
	title->add_theme_color_override("font_shadow_color", Color(0, 0, 0, 0.4f));
	title->add_theme_constant_override("shadow_offset_x", 0);
	title->add_theme_constant_override("shadow_offset_y", int(8 * s));
	title->add_theme_constant_override("shadow_outline_size", outline);
	return sign;
}

PanelContainer *ribbon(float s) {
	const Ref<StyleBoxFlat> style = with_shadow(UI::style_box("43a047"_c, int(22 * s), "1b5e20"_c, int(5 * s)), 0.35f, 10 * s, 6 * s);
	PanelContainer *band = UI::card(UI::padded(style, 34 * s, 34 * s, 6 * s, 8 * s));
	band->add_child(UI::label(U"GROW • BUILD • TRADE", int(30 * s), UI::white, int(8 * s)));
	return band;
}

} // namespace

Control *Menu::title_root(CanvasLayer *screen) {
	Control *all = memnew(Control);
	all->set_anchors_preset(Control::PRESET_FULL_RECT);
	UI::mirror_in_arabic(all);
	all->set_theme(UI::theme());
	screen->add_child(all);
	all->add_child(TitleScene::backdrop(screen->get_parent())); // the little farm stands beside the screens, and outlives them
	shades(all);
	return all;
}

void Menu::shades(Control *parent) {
	add_shade(parent, Control::PRESET_TOP_WIDE, SIDE_BOTTOM, 460, 0.55f, 0);
	add_shade(parent, Control::PRESET_BOTTOM_WIDE, SIDE_TOP, -820, 0, 0.7f);
}

CenterContainer *Menu::logo_band(Control *parent, float bottom) {
	CenterContainer *band = memnew(CenterContainer);
	band->set_anchors_preset(Control::PRESET_TOP_WIDE);
	band->set_offset(SIDE_TOP, 120);
	band->set_offset(SIDE_BOTTOM, bottom);
	return UI::add(parent, band);
}

VBoxContainer *Menu::logo(float scale) {
	VBoxContainer *both = UI::column(int(-30 * scale));
	both->add_child(wooden_sign(scale));
	UI::add(both, memnew(CenterContainer))->add_child(ribbon(scale));
	return both;
}

void Menu::sway(Control *control) {
	const Ref<Tween> rocking = control->create_tween()->set_loops();
	for (const double angle : { kSway, -kSway })
		rocking->tween_property(control, "rotation", angle, 1.8)->set_trans(Tween::TRANS_SINE);
}

void Menu::keep_pivot_centred(Control *control) {
	control->set_pivot_offset(control->get_size() / 2);
	control->connect("resized", fn(control, [control] { control->set_pivot_offset(control->get_size() / 2); }));
}

PanelContainer *Menu::bottom_card(Control *parent) {
	const Ref<StyleBoxFlat> style = UI::padded(UI::style_box(Color(0.05f, 0.08f, 0.06f, 0.74f), 44, Color(1, 1, 1, 0.16f), 2), 36, 36, 30, 22);
	PanelContainer *made = UI::card(with_shadow(style, 0.3f, 24, 0));
	UI::add(parent, made, Control::PRESET_BOTTOM_LEFT, Rect2(kCardSide, -kCardMargin, 0, 0));
	made->set_v_grow_direction(Control::GROW_DIRECTION_BEGIN);
	// As wide as an upright screen, so that a wide one shows the farmer beside it; and smaller where it would be too high.
	const Callable fit = fn(made, [parent, made] {
		const Vector2 room = parent->get_size(), size = made->get_size();
		made->set_offset(SIDE_RIGHT, (room.x > room.y ? kUprightWidth : room.x) - kCardSide);
		const float scale = MIN(1, (room.y - 2 * kCardMargin) / MAX(size.y, 1));
		made->set_pivot_offset(Vector2(size.x / 2, size.y));
		made->set_scale(Vector2(scale, scale));
	});
	fit.call();
	parent->connect("resized", fit);
	made->connect("resized", fit);
	return made;
}

Panel *Menu::progress_bar(float fraction, float height, bool stripes) {
	const int radius = int(height / 2);
	Panel *track = UI::plate(UI::style_box(Color(1, 1, 1, 0.12f), radius, Color(0, 0, 0, 0.35f), 2));
	track->set_custom_minimum_size(Vector2(0, height));

	Panel *fill = UI::add(track, UI::plate(UI::style_box("9ccc3c"_c, radius)));
	fill->set_anchor(SIDE_BOTTOM, 1, true);
	fill->set_anchor(SIDE_RIGHT, MAX(fraction, 0.04f), true); // it never looks empty
	if (stripes)
		fill->set_material(Models::shader_material("res://shaders/stripes.gdshader"));

	ColorRect *gloss = UI::add(fill, memnew(ColorRect));
	gloss->set_color(Color(1, 1, 1, 0.22f));
	gloss->set_mouse_filter(Control::MOUSE_FILTER_IGNORE);
	gloss->set_anchor(SIDE_RIGHT, 1, true);
	gloss->set_offset(SIDE_LEFT, height / 2);
	gloss->set_offset(SIDE_RIGHT, -height / 2);
	gloss->set_offset(SIDE_TOP, 0.18f * height);
	gloss->set_offset(SIDE_BOTTOM, 0.36f * height);
	return track;
}

} // namespace godot
