#pragma once

#include <godot_cpp/classes/global_constants.hpp>
#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/variant/color.hpp>
#include <godot_cpp/variant/packed_color_array.hpp>
#include <godot_cpp/variant/packed_vector2_array.hpp>
#include <godot_cpp/variant/rect2.hpp>
#include <godot_cpp/variant/transform2d.hpp>

namespace godot {

struct Drawing;
class CanvasLayer;
class Font;
class Material;
class Resource;
class StyleBox;
class Texture2D;

// Whatever is drawn in two dimensions. Draws when something changed; the picture then stays.
class CanvasItem : public Node {
	ENGINE_CLASS(CanvasItem, Node)

protected:
	static void _bind_methods();

public:
	enum TextureFilter {
		TEXTURE_FILTER_PARENT_NODE, TEXTURE_FILTER_NEAREST, TEXTURE_FILTER_LINEAR, TEXTURE_FILTER_NEAREST_WITH_MIPMAPS, TEXTURE_FILTER_LINEAR_WITH_MIPMAPS,
	};
	enum TextureRepeat { TEXTURE_REPEAT_PARENT_NODE, TEXTURE_REPEAT_DISABLED, TEXTURE_REPEAT_ENABLED, TEXTURE_REPEAT_MIRROR };

	static constexpr int NOTIFICATION_DRAW = 30;
	static constexpr int NOTIFICATION_VISIBILITY_CHANGED = 31;
	static constexpr int NOTIFICATION_ENTER_CANVAS = 32;
	static constexpr int NOTIFICATION_EXIT_CANVAS = 33;
	static constexpr int NOTIFICATION_TRANSFORM_CHANGED = 2000;

	CanvasItem();
	~CanvasItem();

	virtual void _draw() {}

	void queue_redraw();
	void set_visible(bool visible);
	bool is_visible() const { return visible; }
	bool is_visible_in_tree() const;
	void show() { set_visible(true); }
	void hide() { set_visible(false); }
	void set_modulate(const Color &modulate);
	Color get_modulate() const { return modulate; }
	void set_self_modulate(const Color &modulate);
	Color get_self_modulate() const { return self_modulate; }
	void set_z_index(int32_t z_index);
	int32_t get_z_index() const { return z_index; }
	void set_z_as_relative(bool enable);
	bool is_z_relative() const { return z_relative; }
	void set_draw_behind_parent(bool enable);
	bool is_draw_behind_parent_enabled() const { return behind_parent; }
	void set_as_top_level(bool enable); // placed and drawn as if it had no parent
	bool is_set_as_top_level() const { return top_level; }
	void set_material(const Ref<Material> &material);
	Ref<Material> get_material() const;
	void set_texture_filter(TextureFilter mode);
	TextureFilter get_texture_filter() const { return texture_filter; }
	void set_texture_repeat(TextureRepeat mode);
	TextureRepeat get_texture_repeat() const { return texture_repeat; }

	// Only inside _draw or a handler of the signal "draw". A width below 0 is a hair line.
	void draw_line(const Vector2 &from, const Vector2 &to, const Color &color, float width = -1.0, bool antialiased = false);
	void draw_polyline(const PackedVector2Array &points, const Color &color, float width = -1.0, bool antialiased = false);
	void draw_arc(const Vector2 &center, float radius, float start_angle, float end_angle, int32_t point_count, const Color &color, float width = -1.0, bool antialiased = false);
	void draw_rect(const Rect2 &rect, const Color &color, bool filled = true, float width = -1.0, bool antialiased = false);
	void draw_circle(const Vector2 &position, float radius, const Color &color, bool filled = true, float width = -1.0, bool antialiased = false);
	void draw_texture(const Ref<Texture2D> &texture, const Vector2 &position, const Color &modulate = Color(1, 1, 1, 1));
	void draw_texture_rect(const Ref<Texture2D> &texture, const Rect2 &rect, bool tile, const Color &modulate = Color(1, 1, 1, 1), bool transpose = false);
	void draw_texture_rect_region(const Ref<Texture2D> &texture, const Rect2 &rect, const Rect2 &src_rect, const Color &modulate = Color(1, 1, 1, 1), bool transpose = false, bool clip_uv = true);
	void draw_style_box(const Ref<StyleBox> &style_box, const Rect2 &rect);
	void draw_polygon(const PackedVector2Array &points, const PackedColorArray &colors, const PackedVector2Array &uvs = PackedVector2Array(), const Ref<Texture2D> &texture = nullptr);
	void draw_colored_polygon(const PackedVector2Array &points, const Color &color, const PackedVector2Array &uvs = PackedVector2Array(), const Ref<Texture2D> &texture = nullptr);
	// `pos`: the left end of the baseline.
	void draw_string(const Ref<Font> &font, const Vector2 &pos, const String &text, HorizontalAlignment alignment = HORIZONTAL_ALIGNMENT_LEFT, float width = -1, int32_t font_size = 16, const Color &modulate = Color(1, 1, 1, 1)) const;
	void draw_string_outline(const Ref<Font> &font, const Vector2 &pos, const String &text, HorizontalAlignment alignment = HORIZONTAL_ALIGNMENT_LEFT, float width = -1, int32_t font_size = 16, int32_t size = 1, const Color &modulate = Color(1, 1, 1, 1)) const;
	void draw_set_transform_matrix(const Transform2D &xform);

	virtual Transform2D get_transform() const { return Transform2D(); } // in the parent
	Transform2D get_global_transform() const; // in its canvas
	Transform2D get_global_transform_with_canvas() const; // in the viewport
	Transform2D get_canvas_transform() const; // of its canvas layer
	Ref<InputEvent> make_input_local(const Ref<InputEvent> &event) const;

	// ---- the runtime's side
	void _attach() override;
	void _detach() override;
	void _children_changed() override;
	CanvasItem *_parent_item() const; // null for a top one
	CanvasLayer *_layer() const; // null: the viewport's own canvas
	void _draw_now(); // runs everything that draws
	void _update_visibility(); // after a layer was shown or hidden
	virtual void _shown_or_hidden() {} // by its own flag, not by a parent's
	// A style box, font or texture changed: items that show it are measured and drawn again.
	virtual void _resource_changed(const Resource *resource);
	bool _is_clipping() const { return clipping; }
	bool _is_control() const { return is_control; }

protected:
	bool clipping = false; // children are cut off at this control's rectangle
	bool is_control = false; // set by Control: a cast that costs nothing
	Drawing *_draws(const char *call) const; // null and an error line outside drawing

private:
	friend class CanvasWalk;

	std::unique_ptr<Drawing> drawing; // null: nothing drawn yet
	Color modulate = Color(1, 1, 1, 1), self_modulate = Color(1, 1, 1, 1);
	Ref<Material> material;
	int32_t z_index = 0;
	TextureFilter texture_filter = TEXTURE_FILTER_PARENT_NODE;
	TextureRepeat texture_repeat = TEXTURE_REPEAT_PARENT_NODE;
	bool visible = true;
	bool seen = false; // inside the tree, and it and all above it are visible
	bool z_relative = true;
	bool behind_parent = false;
	bool top_level = false;
	bool redraw_due = true;
	bool redraw_listed = false;
	bool is_root = false; // among its canvas's top items

	void _show_below(bool parent_seen, bool notify);
	void _join_canvas();
	void _leave_canvas();
};

} // namespace godot
