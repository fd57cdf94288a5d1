#include "game/hud/ui.h"

#include "game/hud/flat_shapes.h"
#include "game/hud/lang.h"
#include "game/models/models.h"
#include "game/profile/save.h"
#include "game/sound/sfx.h"
#include "support/fn_callable.h"
#include "support/lasting.h"
#include "support/weak_node.h"

#include <godot_cpp/classes/font.hpp>
#include <godot_cpp/classes/grid_container.hpp>
#include <godot_cpp/classes/property_tweener.hpp>
#include <godot_cpp/classes/resource_loader.hpp>
#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/classes/style_box_empty.hpp>
#include <godot_cpp/classes/tween.hpp>

#include <algorithm>

namespace godot {

namespace {

struct LabelIcon {
	const char *label;
	const char *icon;
};
// clang-format off
constexpr LabelIcon kIconForLabel[] = {
	{ "MARKET", "market" },       { "CLOSE", "close" },     { "VISIT", "home" },
	{ "BANK", "bank" },           { "COLLECT", "collect" }, { "HOST", "friends" },
	{ "BOOST", "boost" },         { "SKIP", "skip" },       { "JOIN", "resume" },
	{ "STYLE", "style" },         { "OUTFITS", "style" },   { "SOUND", "sound" },
	{ "DECOR", "decor" },         { "PETS", "pets" },       { "MUSIC", "music" },
	{ "GOALS", "goals" },         { "BUY", "market" },      { "VIBRATION", "vibrate" },
	{ "RESUME", "resume" },       { "SELL", "sell" },       { "MY PROFILE", "friends" },
	{ "PLAY", "resume" },         { "BUILD", "build" },     { "SEND", "chat" },
	{ "CONTINUE", "resume" },     { "MORE", "more" },       { "LEAVE", "exit" },
	{ "KEEP PLAYING", "resume" }, { "FRIENDS", "friends" }, { "EDIT", "style" },
	{ "HOW TO PLAY", "help" },    { "TRADE", "friends" },   { "SAVE GAME", "save" },
	{ "SAVE & MENU", "home" },    { "MENU", "home" },       { "NEW FARM", "new" },
	{ "DEALS", "star" },
};
// clang-format on

constexpr const char *kWaysOut[] = { "BACK", "CLOSE", "RESUME" };

constexpr const char *kKindGlyphs[] = { "info", "check", "bang", "cross" };

struct ChipSize {
	int radius, border, shadow;
	float margin_x, margin_y, height, icon;
	int text_font, count_font;
};
constexpr ChipSize kWideChip = { 26, 5, 8, 20, 9, 64, 44, 28, 24 };
constexpr ChipSize kUprightChip = { 20, 4, 6, 14, 4, 48, 32, 22, 20 };

const Color kOutline(0.08f, 0.10f, 0.18f);

struct Kept {
	Ref<Theme> theme;
	Dictionary icon_cache; // name: texture, or null when it couldn't be loaded
	Ref<RegEx> left_to_right_runs;
};
Kept &kept() {
	static Kept &things = lasting<Kept>();
	return things;
}

template <class T>
T *untouchable() {
	T *control = memnew(T);
	control->set_mouse_filter(Control::MOUSE_FILTER_IGNORE);
	return control;
}

template <class T>
T *box_container(int separation, BoxContainer::AlignmentMode alignment) {
	T *box = untouchable<T>();
	box->add_theme_constant_override(INTERNED("separation"), separation);
	box->set_alignment(alignment);
	return box;
}

void set_lettering(Control *control, int font_size, const Color &outline_color, int outline) {
	if (const Ref<Font> font = Models::font(); font.is_valid())
		control->add_theme_font_override(INTERNED("font"), font);
	control->add_theme_font_size_override(INTERNED("font_size"), font_size);
	control->add_theme_color_override(INTERNED("font_outline_color"), outline_color);
	control->add_theme_constant_override(INTERNED("outline_size"), outline);
}

Control *chip_icon(int kind, const Variant &icon, const ChipSize &size) {
	Control *own = live_in<Control>(icon);
	if (!own)
		return UI::icon_tile(UI::kind_colors[kind], live_in<Texture2D>(icon), kKindGlyphs[kind], size.icon);
	if (UI::portrait)
		own->set_custom_minimum_size(own->get_custom_minimum_size().min(Vector2(size.icon, size.icon)));
	return own;
}

} // namespace

void UI::reset_statics() {
	kept() = Kept();
	_forget_taps();
}

Ref<Theme> UI::theme() {
	Ref<Theme> &shared = kept().theme;
	if (shared.is_null()) {
		shared.instantiate();
		shared->set_default_font(Models::font());
		shared->set_default_font_size(34);
		shared->set_font_size("font_size", "TooltipLabel", 22);
		shared->set_constant("caret_width", "LineEdit", 3); // a thinner one falls between the pixels of a small window
	}
	return shared;
}

Ref<StyleBoxFlat> UI::style_box(const Color &bg, int radius, const Color &border, int border_width, int shadow) {
	Ref<StyleBoxFlat> box;
	box.instantiate();
	box->set_bg_color(bg);
	box->set_corner_radius_all(radius);
	if (border_width > 0) {
		box->set_border_color(border);
		box->set_border_width_all(border_width);
	}
	if (shadow > 0) {
		box->set_shadow_color(Color(0, 0, 0, 0.35f));
		box->set_shadow_size(shadow);
		box->set_shadow_offset(Vector2(0, 0.6f * shadow));
	}
	return padded(box, 18, 18, 8, 8);
}

Ref<StyleBoxFlat> UI::padded(const Ref<StyleBoxFlat> &box, float left, float right, float top, float bottom) {
	box->set_content_margin(SIDE_LEFT, left);
	box->set_content_margin(SIDE_RIGHT, right);
	box->set_content_margin(SIDE_TOP, top);
	box->set_content_margin(SIDE_BOTTOM, bottom);
	return box;
}

Ref<StyleBoxFlat> UI::lipped(const Ref<StyleBoxFlat> &box, int top, int bottom) {
	box->set_border_width(SIDE_TOP, top);
	box->set_border_width(SIDE_BOTTOM, bottom);
	return box;
}

PanelContainer *UI::card(const Ref<StyleBox> &style) {
	auto *card = untouchable<PanelContainer>();
	card->add_theme_stylebox_override(INTERNED("panel"), style);
	return card;
}

Panel *UI::plate(const Ref<StyleBox> &style, const Rect2 &rect) {
	auto *plate = untouchable<Panel>();
	plate->add_theme_stylebox_override(INTERNED("panel"), style);
	plate->set_position(rect.position);
	plate->set_size(rect.size);
	return plate;
}

HBoxContainer *UI::row(int separation, BoxContainer::AlignmentMode alignment) {
	return box_container<HBoxContainer>(separation, alignment);
}

VBoxContainer *UI::column(int separation, BoxContainer::AlignmentMode alignment) {
	return box_container<VBoxContainer>(separation, alignment);
}

GridContainer *UI::grid(int columns, int separation) {
	auto *grid = untouchable<GridContainer>();
	grid->set_columns(columns);
	grid->add_theme_constant_override(INTERNED("h_separation"), separation);
	grid->add_theme_constant_override(INTERNED("v_separation"), separation);
	return grid;
}

Control *UI::holder(const Vector2 &min_size) {
	auto *holder = untouchable<Control>();
	holder->set_custom_minimum_size(min_size);
	return holder;
}

void UI::place(Control *control, Control::LayoutPreset anchor, const Rect2 &offsets) {
	control->set_anchors_preset(anchor);
	control->set_offset(SIDE_LEFT, offsets.position.x);
	control->set_offset(SIDE_TOP, offsets.position.y);
	control->set_offset(SIDE_RIGHT, offsets.get_end().x);
	control->set_offset(SIDE_BOTTOM, offsets.get_end().y);
}

void UI::dismiss(Node *node) {
	node->set_process_mode(Node::PROCESS_MODE_DISABLED); // else a second tap in this frame would still press them
	node->queue_free();
}

void UI::free_children(Node *parent) {
	for (int i = 0; i < parent->get_child_count(); i++)
		dismiss(parent->get_child(i));
}

void UI::remove_children(Node *parent) {
	while (parent->get_child_count() > 0) {
		Node *child = parent->get_child(0);
		parent->remove_child(child);
		child->queue_free(); // it may be the button that is being pressed
	}
}

void UI::reverse_in_arabic(Node *row) {
	if (!Lang::arabic())
		return;
	for (int i = 1; i < row->get_child_count(); i++)
		row->move_child(row->get_child(i), 0);
}

Label *UI::label(const String &text, int font_size, const Color &color, int outline) {
	auto *label = untouchable<Label>();
	label->set_text(text);
	set_lettering(label, font_size, kOutline, outline);
	label->add_theme_color_override(INTERNED("font_color"), color);
	label->set_horizontal_alignment(HORIZONTAL_ALIGNMENT_CENTER);
	label->set_vertical_alignment(VERTICAL_ALIGNMENT_CENTER);
	return label;
}

Label *UI::raw_label(const String &text, int font_size, const Color &color, int outline) {
	Label *raw = label(String(), font_size, color, outline);
	raw->set_auto_translate_mode(Node::AUTO_TRANSLATE_MODE_DISABLED);
	raw->set_text(text);
	return raw;
}

Label *UI::wrapped(Label *label, float min_width) {
	label->set_autowrap_mode(TextServer::AUTOWRAP_WORD_SMART);
	label->set_custom_minimum_size(Vector2(min_width, 0));
	// Lines break at the current width: without one, a card that is measured before its layout has one letter per line.
	label->set_size(Vector2(min_width, 0));
	return label;
}

void UI::recolor(Label *label, const Color &color) {
	if (label->get_theme_color(INTERNED("font_color")) != color)
		label->add_theme_color_override(INTERNED("font_color"), color);
}

HorizontalAlignment UI::reading_side() {
	return Lang::arabic() ? HORIZONTAL_ALIGNMENT_RIGHT : HORIZONTAL_ALIGNMENT_LEFT;
}

void UI::mirror_in_arabic(Control *control) {
	control->set_layout_direction(Lang::arabic() ? Control::LAYOUT_DIRECTION_RTL : Control::LAYOUT_DIRECTION_LTR);
}

String UI::bidi(const String &text) {
	if (!Lang::arabic() || text.is_empty())
		return text;
	Ref<RegEx> &runs = kept().left_to_right_runs;
	if (runs.is_null())
		runs = RegEx::create_from_string(R"([-+]?\$?[0-9][0-9.,:/KMBH%]*\$?|[A-Za-z][A-Za-z0-9'._&-]*(?: [A-Za-z0-9][A-Za-z0-9'._&-]*)*)");
	return Lang::isolated(text.replace(String::chr(0x2066), "").replace(String::chr(0x2069), ""), runs);
}

float UI::text_width(const String &text, int font_size) {
	const Ref<Font> font = Models::font();
	return font.is_valid() ? font->get_string_size(text, HORIZONTAL_ALIGNMENT_LEFT, -1, font_size).x : 0;
}

int UI::fitting_size(const String &text, float width, int largest, int smallest) {
	int size = largest;
	while (size > smallest && text_width(text, size) > width)
		size--;
	return size;
}

Button *UI::button(const String &text, const Color &color, int font_size, const Vector2 &min_size) {
	auto *button = memnew(Button);
	button->set_text(text);
	button->set_custom_minimum_size(min_size);
	set_lettering(button, font_size, Color(kOutline, 0.8f), 10);
	set_font_color(button, white);
	button->add_theme_color_override(INTERNED("font_pressed_color"), dim(white, 0.9f));
	set_faces(button, lipped(style_box(color, 30, dim(color, 0.65f), 6, 8), 2, 12), lipped(style_box(dim(color, 0.9f), 30, dim(color, 0.6f), 6, 2), 8, 6));
	on_press(button, [] { Sfx::instance->play("ui_tap"); });

	const String key = text.get_slice(":", 0);
	for (const LabelIcon &entry : kIconForLabel)
		if (key == entry.label)
			set_icon(button, entry.icon, font_size);
	if (std::ranges::any_of(kWaysOut, [&](const char *word) { return text == word; }))
		way_out(button);
	return button;
}

Button *UI::way_out(Button *button) {
	button->add_to_group(INTERNED("ways_out"));
	return button;
}

bool UI::leave(Node *card) {
	const Array ways = card->get_tree()->get_nodes_in_group(INTERNED("ways_out"));
	for (int i = ways.size(); i-- > 0;) {
		Button *way = Object::cast_to<Button>(ways[i]);
		if (!card->is_ancestor_of(way) || !way->is_visible_in_tree() || !way->can_process() || way->is_disabled())
			continue;
		way->emit_signal(INTERNED("pressed"));
		return true;
	}
	return false;
}

Button *UI::lang_button(int font_size, const Vector2 &min_size) {
	const auto other_language = [] { return Lang::arabic() ? String("ENGLISH") : String::utf8("العربية"); };
	Button *toggle = button(String(), "6d4c41"_c, font_size, min_size);
	set_icon(toggle, "lang", font_size);
	toggle->set_auto_translate_mode(Node::AUTO_TRANSLATE_MODE_DISABLED);
	toggle->set_text(other_language());
	return on_press(toggle, [=] {
		Save::instance->set_lang(Lang::arabic() ? "en" : "ar");
		toggle->set_text(other_language());
	});
}

Button *UI::on_press(Button *button, std::function<void()> action) {
	button->connect(INTERNED("pressed"), fn(button, std::move(action)));
	return button;
}

void UI::set_faces(Button *button, const Ref<StyleBox> &resting, const Ref<StyleBox> &pressed) {
	button->add_theme_stylebox_override(INTERNED("normal"), resting);
	button->add_theme_stylebox_override(INTERNED("hover"), resting);
	button->add_theme_stylebox_override(INTERNED("pressed"), pressed);
	button->add_theme_stylebox_override(INTERNED("focus"), Ref<StyleBox>(memnew(StyleBoxEmpty)));
	button->set_focus_mode(Control::FOCUS_NONE); // or the keys that walk the farmer would move the focus, and Space press it again
	_take_only_meant_taps(button);
}

void UI::set_font_color(Button *button, const Color &color) {
	for (const StringName &state : { INTERNED("font_color"), INTERNED("font_hover_color"), INTERNED("font_pressed_color"), INTERNED("font_focus_color") })
		button->add_theme_color_override(state, color);
}

void UI::set_disabled_look(Button *button, const Ref<StyleBox> &face, const Color &font) {
	button->add_theme_stylebox_override(INTERNED("disabled"), face);
	button->add_theme_color_override(INTERNED("font_disabled_color"), font);
}

void UI::set_icon(Button *button, const String &name, int size) {
	button->set_button_icon(icon(name));
	button->set_expand_icon(true);
	button->add_theme_constant_override(INTERNED("icon_max_width"), size * 13 / 10);
	button->add_theme_constant_override(INTERNED("h_separation"), size * 3 / 10);
}

Ref<Texture2D> UI::icon(const String &name) {
	Dictionary &cache = kept().icon_cache;
	if (!cache.has(name))
		cache[name] = ResourceLoader::get_singleton()->load(vformat("res://assets/icons/%s.svg", name));
	return live_in<Texture2D>(cache[name]);
}

TextureRect *UI::picture(const Ref<Texture2D> &texture, const Vector2 &min_size) {
	auto *picture = untouchable<TextureRect>();
	picture->set_expand_mode(TextureRect::EXPAND_IGNORE_SIZE);
	picture->set_stretch_mode(TextureRect::STRETCH_KEEP_ASPECT_CENTERED);
	picture->set_texture(texture);
	picture->set_custom_minimum_size(min_size);
	picture->add_to_group(INTERNED("pictures")); // Icons draws those in sight first
	return picture;
}

PanelContainer *UI::icon_tile(const Color &color, const Ref<Texture2D> &texture, const String &glyph_name, float size) {
	const float margin = 0.14f * size;
	PanelContainer *tile = card(padded(style_box(color, int(0.5f * size)), margin, margin, margin, margin));
	tile->set_custom_minimum_size(Vector2(size, size));
	tile->add_child(texture.is_valid() ? picture(texture) : glyph(glyph_name, 0.72f * size, white));
	return tile;
}

Control *UI::glyph(const String &name, float size, const Color &color) {
	Control *canvas = holder(Vector2(size, size));
	canvas->connect(INTERNED("draw"), fn(canvas, [=] { draw_glyph(canvas, name, color); }));
	return canvas;
}

Control *UI::cash_icon(float scale) {
	const auto scaled = [=](float x, float y, float width, float height) { return Rect2(Vector2(x, y) * scale, Vector2(width, height) * scale); };
	const auto bill = [=](const Color &color) { return style_box(color, int(8 * scale), "1b5e20"_c, int(3 * scale)); };
	Control *cash = holder(Vector2(78, 52) * scale);
	FlatShapes shapes;
	shapes.box(bill("2e7d32"_c), scaled(0, 8, 70, 42));
	shapes.box(bill("43a047"_c), scaled(6, 2, 70, 42));
	shapes.circle(scaled(41, 23, 0, 0).position, 12 * scale, "a5d6a7"_c);
	cash->add_child(shapes.node());
	return cash;
}

PanelContainer *UI::chip(int kind, const Variant &icon, const String &text, float width, bool raw) {
	const ChipSize &size = portrait ? kUprightChip : kWideChip;
	kind = std::clamp(kind, 0, int(std::size(kind_colors)) - 1);

	PanelContainer *chip = card(padded(style_box(col_paper, size.radius, kind_colors[kind], size.border, size.shadow), size.margin_x, size.margin_x, size.margin_y, size.margin_y));
	chip->set_custom_minimum_size(Vector2(0, size.height));
	chip->set_h_size_flags(Control::SIZE_SHRINK_CENTER);
	HBoxContainer *line = add(chip, row(12));

	Control *sign = add(line, chip_icon(kind, icon, size));
	sign->set_v_size_flags(Control::SIZE_SHRINK_CENTER);

	const String shown = raw ? text : bidi(Lang::t(text));
	const float room = width - 122 - sign->get_custom_minimum_size().x;
	Label *words = add(line, wrapped(raw_label(shown, size.text_font, col_slate), std::min(text_width(shown, size.text_font) + 4, room)));
	words->set_horizontal_alignment(reading_side());
	words->set_h_size_flags(Control::SIZE_EXPAND_FILL);

	Label *count = add(line, raw_label(String(), size.count_font, kind_colors[kind]));
	count->hide();
	count->set_v_size_flags(Control::SIZE_SHRINK_CENTER);

	reverse_in_arabic(line);
	chip->set_meta(INTERNED("text"), words);
	chip->set_meta(INTERNED("count"), count);
	return chip;
}

void UI::pop(Control *control, float from) {
	control->set_pivot_offset(control->get_size() / 2);
	control->set_scale(Vector2(from, from));
	// from(): a container that sorts before the tween's first step resets the scale
	control->create_tween()->tween_property(control, "scale", Vector2(1, 1), 0.18)->from(Vector2(from, from))->set_trans(Tween::TRANS_BACK)->set_ease(Tween::EASE_OUT);
}

} // namespace godot
