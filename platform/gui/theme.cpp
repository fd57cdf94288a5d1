#include <godot_cpp/classes/theme.hpp>

#include "gui/names.h"
#include "render/bind_value.h"

#include <godot_cpp/classes/file_access.hpp>
#include <godot_cpp/classes/font_file.hpp>
#include <godot_cpp/classes/image_texture.hpp>
#include <godot_cpp/classes/style_box_empty.hpp>
#include <godot_cpp/classes/style_box_flat.hpp>

namespace godot {

ENGINE_CLASS_IMPL(Theme)

Theme::Theme() = default;
Theme::~Theme() = default;

size_t Theme::KeyHash::operator()(const Key &key) const {
	return size_t(key.name.hash()) * 0x9E3779B97F4A7C15ull ^ key.type.hash();
}

void Theme::_bind_methods() {
	BIND_VALUE(Theme, OBJECT, default_font, set_default_font, get_default_font);
	BIND_VALUE(Theme, INT, default_font_size, set_default_font_size, get_default_font_size);
}

void Theme::set_default_font(const Ref<Font> &font) {
	default_font = font;
	emit_changed();
}

Ref<Font> Theme::get_default_font() const {
	return default_font;
}

void Theme::set_default_font_size(int32_t font_size) {
	default_font_size = font_size;
	emit_changed();
}

#define SET_ITEM(m_setter, m_type, m_list)                                                          \
	void Theme::m_setter(const StringName &name, const StringName &theme_type, m_type value) {      \
		m_list[{ name, theme_type }] = value;                                                       \
		emit_changed();                                                                             \
	}
SET_ITEM(set_icon, const Ref<Texture2D> &, icons)
SET_ITEM(set_stylebox, const Ref<StyleBox> &, styles)
SET_ITEM(set_color, const Color &, colors)
SET_ITEM(set_constant, int32_t, constants)
SET_ITEM(set_font_size, int32_t, font_sizes)
#undef SET_ITEM

// The engine's own theme

namespace {

struct StyleRow {
	const char *type, *name;
	float r, g, b, a; // alpha 0: an empty box
	int radius, margin; // -1: no margins of its own
	int border; // of the focus frame
};
constexpr StyleRow kStyles[] = {
	{ "Button", "normal", 0.1f, 0.1f, 0.1f, 0.6f, 3, 4, 0 },
	{ "Button", "hover", 0.225f, 0.225f, 0.225f, 0.6f, 3, 4, 0 },
	{ "Button", "pressed", 0, 0, 0, 0.6f, 3, 4, 0 },
	{ "Button", "disabled", 0.1f, 0.1f, 0.1f, 0.3f, 3, 4, 0 },
	{ "Button", "focus", 1, 1, 1, 0.75f, 3, 4, 2 },
	{ "LineEdit", "normal", 0.1f, 0.1f, 0.1f, 0.6f, 3, 4, 0 },
	{ "LineEdit", "read_only", 0.1f, 0.1f, 0.1f, 0.3f, 3, 4, 0 },
	{ "LineEdit", "focus", 1, 1, 1, 0.75f, 3, 4, 2 },
	{ "Panel", "panel", 0.1f, 0.1f, 0.1f, 0.6f, 3, 0, 0 },
	{ "PanelContainer", "panel", 0.1f, 0.1f, 0.1f, 0.6f, 3, 0, 0 },
	{ "ScrollContainer", "panel", 0, 0, 0, 0, 0, 0, 0 },
	{ "Label", "normal", 0, 0, 0, 0, 0, 0, 0 },
	{ "Slider", "slider", 0.1f, 0.1f, 0.1f, 0.6f, 3, 4, 0 },
	{ "Slider", "grabber_area", 0.6f, 0.6f, 0.6f, 0.6f, 3, 4, 0 },
	{ "Slider", "grabber_area_highlight", 0.75f, 0.75f, 0.75f, 0.6f, 3, 4, 0 },
	{ "ScrollBar", "scroll", 0.1f, 0.1f, 0.1f, 0.3f, 10, 4, 0 }, // both margins: 8 wide
	{ "ScrollBar", "grabber", 1, 1, 1, 0.4f, 10, 4, 0 },
	{ "ScrollBar", "grabber_highlight", 1, 1, 1, 0.75f, 10, 4, 0 },
	{ "ScrollBar", "grabber_pressed", 0.75f, 0.75f, 0.75f, 0.75f, 10, 4, 0 },
};

struct ColorRow {
	const char *type, *name;
	float r, g, b, a;
};
constexpr ColorRow kColors[] = {
	{ "Control", "font_outline_color", 0, 0, 0, 1 },
	{ "Label", "font_color", 1, 1, 1, 1 },
	{ "Label", "font_shadow_color", 0, 0, 0, 0 },
	{ "Button", "font_color", 0.875f, 0.875f, 0.875f, 1 },
	{ "Button", "font_pressed_color", 1, 1, 1, 1 },
	{ "Button", "font_hover_color", 0.95f, 0.95f, 0.95f, 1 },
	{ "Button", "font_hover_pressed_color", 1, 1, 1, 1 },
	{ "Button", "font_focus_color", 0.95f, 0.95f, 0.95f, 1 },
	{ "Button", "font_disabled_color", 0.875f, 0.875f, 0.875f, 0.5f },
	{ "Button", "icon_normal_color", 1, 1, 1, 1 },
	{ "Button", "icon_pressed_color", 1, 1, 1, 1 },
	{ "Button", "icon_hover_color", 1, 1, 1, 1 },
	{ "Button", "icon_hover_pressed_color", 1, 1, 1, 1 },
	{ "Button", "icon_disabled_color", 1, 1, 1, 0.4f },
	{ "LineEdit", "font_color", 0.875f, 0.875f, 0.875f, 1 },
	{ "LineEdit", "font_uneditable_color", 0.875f, 0.875f, 0.875f, 0.5f },
	{ "LineEdit", "font_placeholder_color", 0.875f, 0.875f, 0.875f, 0.6f },
	{ "LineEdit", "caret_color", 0.95f, 0.95f, 0.95f, 1 },
	{ "LineEdit", "selection_color", 0.5f, 0.5f, 0.5f, 1 },
};

struct ConstantRow {
	const char *type, *name;
	int value;
};
constexpr ConstantRow kConstants[] = {
	{ "Label", "shadow_offset_x", 1 },
	{ "Label", "shadow_offset_y", 1 },
	{ "Label", "shadow_outline_size", 1 },
	{ "Label", "line_spacing", 3 },
	{ "Button", "h_separation", 4 },
	{ "BoxContainer", "separation", 4 },
	{ "GridContainer", "h_separation", 4 },
	{ "GridContainer", "v_separation", 4 },
	{ "FlowContainer", "h_separation", 4 },
	{ "FlowContainer", "v_separation", 4 },
	{ "LineEdit", "minimum_character_width", 4 },
	{ "LineEdit", "caret_width", 1 },
};

Ref<StyleBox> make_style(const StyleRow &row) {
	Ref<StyleBox> style;
	if (row.a == 0) {
		style = Ref<StyleBox>(memnew(StyleBoxEmpty));
	} else {
		Ref<StyleBoxFlat> flat;
		flat.instantiate();
		flat->set_corner_radius_all(row.radius);
		flat->set_border_width_all(row.border);
		flat->set_border_color(Color(row.r, row.g, row.b, row.a));
		flat->set_bg_color(Color(row.r, row.g, row.b, row.a));
		flat->set_draw_center(row.border == 0);
		style = flat;
	}
	style->set_content_margin_all(float(row.margin));
	return style;
}

Ref<Texture2D> make_knob(const Color &color) {
	constexpr int kSize = 16;
	Ref<Image> image = Image::create_empty(kSize, kSize, false, Image::FORMAT_RGBA8);
	for (int y = 0; y < kSize; y++) {
		for (int x = 0; x < kSize; x++) {
			float away = Vector2(x + 0.5f - kSize / 2.0f, y + 0.5f - kSize / 2.0f).length();
			image->set_pixel(x, y, Color(color, color.a * CLAMP(kSize / 2.0f - away, 0.0f, 1.0f)));
		}
	}
	return ImageTexture::create_from_image(image);
}

Ref<Font> load_default_font() {
	Ref<FontFile> font;
	font.instantiate();
	for (const char *path : { "res://assets/fonts/NotoSans-Black.ttf", "/usr/share/fonts/truetype/noto/NotoSans-Black.ttf", "/usr/share/fonts/truetype/dejavu/DejaVuSans-Bold.ttf" }) {
		if (FileAccess::file_exists(path) && font->load_dynamic_font(path) == OK)
			break;
	}
	return font;
}

} // namespace

const Ref<StyleBox> &Theme::_get_empty_style() {
	static const Ref<StyleBox> &style = *new Ref<StyleBox>(memnew(StyleBoxEmpty));
	return style;
}

const Ref<Theme> &Theme::_get_engine_default() {
	static const Ref<Theme> &theme = *[] {
		auto *made = new Ref<Theme>(memnew(Theme));
		Theme &t = *made->ptr();
		for (const StyleRow &row : kStyles)
			t.set_stylebox(row.name, row.type, make_style(row));
		for (const ColorRow &row : kColors)
			t.set_color(row.name, row.type, Color(row.r, row.g, row.b, row.a));
		for (const ConstantRow &row : kConstants)
			t.set_constant(row.name, row.type, row.value);
		t.set_icon("grabber", "Slider", make_knob(Color(0.75f, 0.75f, 0.75f)));
		t.set_icon("grabber_highlight", "Slider", make_knob(Color(1, 1, 1)));
		t.set_icon("grabber_disabled", "Slider", make_knob(Color(0.75f, 0.75f, 0.75f, 0.5f)));
		t.set_default_font(load_default_font());
		t.set_default_font_size(16);
		return made;
	}();
	return theme;
}

} // namespace godot
