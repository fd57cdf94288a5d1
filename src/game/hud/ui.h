#pragma once

#include "support/color.h"

#include <godot_cpp/classes/button.hpp>
#include <godot_cpp/classes/h_box_container.hpp>
#include <godot_cpp/classes/label.hpp>
#include <godot_cpp/classes/panel.hpp>
#include <godot_cpp/classes/panel_container.hpp>
#include <godot_cpp/classes/ref_counted.hpp>
#include <godot_cpp/classes/style_box_flat.hpp>
#include <godot_cpp/classes/texture2d.hpp>
#include <godot_cpp/classes/texture_rect.hpp>
#include <godot_cpp/classes/theme.hpp>
#include <godot_cpp/classes/v_box_container.hpp>
#include <godot_cpp/core/class_db.hpp>

#include <functional>

namespace godot {

class GridContainer;
class InputEventMouseButton;

// The look of every screen: builders of controls, which the caller adds to its tree. All but buttons let touches through.
// ui_taps.cpp decides which taps on them count, ui_glyphs.cpp draws the signs.
class UI : public RefCounted {
	GDCLASS(UI, RefCounted)

public:
	inline static const Color white = Color(1, 1, 1);
	inline static const Color clear = Color(0, 0, 0, 0);
	inline static const Color col_paper = "fffaf0"_c;
	inline static const Color col_slate = "37474f"_c;
	inline static const Color kind_colors[] = { "3949ab"_c, "43a047"_c, "ffa000"_c, "e53935"_c }; // by toast kind
	inline static bool portrait = false; // chips are smaller then

	static Ref<Theme> theme();
	static void reset_statics();

	// Boxes. Margins are 18 at the sides and 8 above and below, unless padded() says otherwise.
	static Ref<StyleBoxFlat> style_box(const Color &bg, int radius, const Color &border = clear, int border_width = 0, int shadow = 0);
	static Ref<StyleBoxFlat> padded(const Ref<StyleBoxFlat> &box, float left, float right, float top, float bottom);
	static Ref<StyleBoxFlat> lipped(const Ref<StyleBoxFlat> &box, int top, int bottom); // with other widths for these two borders
	static PanelContainer *card(const Ref<StyleBox> &style);
	static Panel *plate(const Ref<StyleBox> &style, const Rect2 &rect = Rect2());
	static HBoxContainer *row(int separation, BoxContainer::AlignmentMode alignment = BoxContainer::ALIGNMENT_BEGIN);
	static VBoxContainer *column(int separation, BoxContainer::AlignmentMode alignment = BoxContainer::ALIGNMENT_BEGIN);
	static GridContainer *grid(int columns, int separation);
	static Control *holder(const Vector2 &min_size = Vector2()); // draws nothing and places nothing

	// row = UI::add(card, UI::row(8));
	template <class T>
	static T *add(Node *parent, T *child) {
		parent->add_child(child);
		return child;
	}

	// The same, placed relative to an anchor of the parent, or filling it.
	template <class T>
	static T *add(Node *parent, T *child, Control::LayoutPreset anchor, const Rect2 &offsets = Rect2()) {
		place(child, anchor, offsets);
		return add(parent, child);
	}
	static void place(Control *control, Control::LayoutPreset anchor, const Rect2 &offsets);
	static void dismiss(Node *node); // frees it at the end of the frame; until then none of its buttons reacts
	static void free_children(Node *parent); // dismisses them
	static void remove_children(Node *parent); // the same, but they leave it at once
	static void reverse_in_arabic(Node *row);

	// Texts
	static Label *label(const String &text, int font_size, const Color &color = white, int outline = 0);
	static Label *raw_label(const String &text, int font_size, const Color &color = white, int outline = 0); // shown untranslated
	static Label *wrapped(Label *label, float min_width);
	static void recolor(Label *label, const Color &color); // costs nothing when it already has that colour
	static HorizontalAlignment reading_side(); // where a line begins in the current language
	static void mirror_in_arabic(Control *control); // with everything in it
	static String bidi(const String &text); // keeps numbers and Latin words left to right in Arabic
	static float text_width(const String &text, int font_size);
	static int fitting_size(const String &text, float width, int largest, int smallest); // font size

	// Buttons
	static Button *button(const String &text, const Color &color, int font_size, const Vector2 &min_size);
	static Button *lang_button(int font_size, const Vector2 &min_size);
	static Button *on_press(Button *button, std::function<void()> action); // for as long as the button lives
	static void set_faces(Button *button, const Ref<StyleBox> &resting, const Ref<StyleBox> &pressed);
	static void set_font_color(Button *button, const Color &color); // at rest, under the mouse and pressed
	static void set_disabled_look(Button *button, const Ref<StyleBox> &face, const Color &font);
	static void set_icon(Button *button, const String &name, int size);
	static String topic(const Node *row); // its first line, without the numbers that aren't part of a name: those change
	static void hold_taps(Control *card); // for a moment: it came up by itself, and a finger may be aimed at what was there before
	static bool is_held(const Node *control); // by that, directly or through a parent
	// For controls that take taps but aren't buttons: ask is_meant at each press, and note each tap.
	static bool is_meant(const Control *taker, const Vector2 &at, const String &words = String());
	static void note_tap(const Control *taker, const Vector2 &at, const String &words = String());
	static constexpr float kTapTravel = 24; // a finger that slips farther hasn't tapped
	static float notches(const InputEventMouseButton &wheel); // how far it has turned; a touchpad reports small parts of one
	static Button *way_out(Button *button); // marks its card's way out, for Escape; BACK, CLOSE and RESUME are known as such
	static bool leave(Node *card); // presses the last way out in it; false when there is none

	// Pictures
	static Ref<Texture2D> icon(const String &name); // null when there is no such file
	static TextureRect *picture(const Ref<Texture2D> &texture, const Vector2 &min_size = Vector2());
	static PanelContainer *icon_tile(const Color &color, const Ref<Texture2D> &texture, const String &glyph, float size);
	static Control *glyph(const String &name, float size, const Color &color);
	static void draw_glyph(Control *control, const String &name, const Color &color);
	static Control *cash_icon(float scale);

	// The card of a toast. `icon`: a control, a texture or nothing. Its labels are in the metadata "text" and "count".
	static PanelContainer *chip(int kind, const Variant &icon, const String &text, float width, bool raw = false);

	static void pop(Control *control, float from);

protected:
	static void _bind_methods() {}

private:
	static void _take_only_meant_taps(Button *button);
	static void _forget_taps();
};

} // namespace godot
