#pragma once
// A text in the 3D world, read from +z. Font pixels × pixel size = metres.

#include <godot_cpp/classes/base_material3d.hpp>
#include <godot_cpp/classes/geometry_instance3d.hpp>
#include <godot_cpp/classes/global_constants.hpp>
#include <godot_cpp/classes/text_server.hpp>
#include <godot_cpp/variant/color.hpp>
#include <godot_cpp/variant/string.hpp>

#include <memory>

namespace godot {

class Font;

class Label3D : public GeometryInstance3D {
	ENGINE_CLASS(Label3D, GeometryInstance3D)

protected:
	static void _bind_methods();
	void _notification(int p_what);

public:
	enum DrawFlags {
		FLAG_SHADED,
		FLAG_DOUBLE_SIDED,
		FLAG_DISABLE_DEPTH_TEST,
		FLAG_FIXED_SIZE,
		FLAG_MAX,
	};

	Label3D();
	~Label3D();

	void set_text(const String &p_text); // translated when it's drawn
	String get_text() const { return text; }
	void set_font(const Ref<Font> &p_font);
	Ref<Font> get_font() const;
	void set_font_size(int32_t p_size);
	int32_t get_font_size() const { return font_size; }
	void set_outline_size(int32_t p_outline_size);
	int32_t get_outline_size() const { return outline_size; }
	void set_modulate(const Color &p_modulate);
	Color get_modulate() const { return modulate; }
	void set_outline_modulate(const Color &p_modulate);
	Color get_outline_modulate() const { return outline_modulate; }
	void set_pixel_size(float p_pixel_size);
	float get_pixel_size() const { return pixel_size; }
	void set_line_spacing(float p_line_spacing);
	float get_line_spacing() const { return line_spacing; }
	void set_horizontal_alignment(HorizontalAlignment p_alignment);
	HorizontalAlignment get_horizontal_alignment() const { return horizontal; }
	void set_vertical_alignment(VerticalAlignment p_alignment);
	VerticalAlignment get_vertical_alignment() const { return vertical; }
	void set_autowrap_mode(TextServer::AutowrapMode p_mode);
	TextServer::AutowrapMode get_autowrap_mode() const { return autowrap_mode; }
	void set_width(float p_width); // in font pixels; counts only with `autowrap_mode`
	float get_width() const { return width; }
	void set_draw_flag(Label3D::DrawFlags p_flag, bool p_enabled);
	bool get_draw_flag(Label3D::DrawFlags p_flag) const;
	void set_billboard_mode(BaseMaterial3D::BillboardMode p_mode);
	BaseMaterial3D::BillboardMode get_billboard_mode() const { return billboard; }
	void set_render_priority(int32_t p_priority);
	int32_t get_render_priority() const { return render_priority; }
	void set_outline_render_priority(int32_t p_priority);
	int32_t get_outline_render_priority() const { return outline_render_priority; }

	AABB get_aabb() const override;
	void _describe(DrawInstance &r_instance) const override;

private:
	struct Shape; // its letters as a mesh, rebuilt after a change
	std::unique_ptr<Shape> shape;
	void _changed();

	String text;
	Color modulate = Color(1, 1, 1, 1);
	Color outline_modulate = Color(0, 0, 0, 1);
	int32_t font_size = 32;
	int32_t outline_size = 12;
	float pixel_size = 0.005f;
	float line_spacing = 0;
	HorizontalAlignment horizontal = HORIZONTAL_ALIGNMENT_CENTER;
	VerticalAlignment vertical = VERTICAL_ALIGNMENT_CENTER;
	TextServer::AutowrapMode autowrap_mode = TextServer::AUTOWRAP_OFF;
	float width = 500;
	int32_t render_priority = 0;
	int32_t outline_render_priority = -1;
	BaseMaterial3D::BillboardMode billboard = BaseMaterial3D::BILLBOARD_DISABLED;
	bool flags[FLAG_MAX] = { false, true, false, false };
};

} // namespace godot
