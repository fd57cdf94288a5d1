#pragma once

#include <godot_cpp/classes/canvas_item.hpp>
#include <godot_cpp/classes/text_server.hpp>

#include <utility>

namespace godot {

class Theme;

// A rectangle of the interface. Each edge lies at the parent's size × anchor + offset; containers place their children
// themselves.
class Control : public CanvasItem {
	ENGINE_CLASS(Control, CanvasItem)

protected:
	static void _bind_methods();
	void _notification(int what);

public:
	enum GrowDirection { GROW_DIRECTION_BEGIN, GROW_DIRECTION_END, GROW_DIRECTION_BOTH };
	enum FocusMode { FOCUS_NONE, FOCUS_CLICK, FOCUS_ALL };
	enum MouseFilter { MOUSE_FILTER_STOP, MOUSE_FILTER_PASS, MOUSE_FILTER_IGNORE };
	enum SizeFlags {
		SIZE_SHRINK_BEGIN = 0,
		SIZE_FILL = 1,
		SIZE_EXPAND = 2,
		SIZE_EXPAND_FILL = 3,
		SIZE_SHRINK_CENTER = 4,
		SIZE_SHRINK_END = 8,
	};
	enum LayoutPreset {
		PRESET_TOP_LEFT, PRESET_TOP_RIGHT, PRESET_BOTTOM_LEFT, PRESET_BOTTOM_RIGHT, PRESET_CENTER_LEFT, PRESET_CENTER_TOP,
		PRESET_CENTER_RIGHT, PRESET_CENTER_BOTTOM, PRESET_CENTER, PRESET_LEFT_WIDE, PRESET_TOP_WIDE, PRESET_RIGHT_WIDE,
		PRESET_BOTTOM_WIDE, PRESET_VCENTER_WIDE, PRESET_HCENTER_WIDE, PRESET_FULL_RECT,
	};
	enum LayoutPresetMode { PRESET_MODE_MINSIZE, PRESET_MODE_KEEP_WIDTH, PRESET_MODE_KEEP_HEIGHT, PRESET_MODE_KEEP_SIZE };
	enum LayoutDirection {
		LAYOUT_DIRECTION_INHERITED, LAYOUT_DIRECTION_APPLICATION_LOCALE, LAYOUT_DIRECTION_LTR, LAYOUT_DIRECTION_RTL, LAYOUT_DIRECTION_SYSTEM_LOCALE,
		LAYOUT_DIRECTION_LOCALE = LAYOUT_DIRECTION_APPLICATION_LOCALE,
	};
	enum TextDirection { TEXT_DIRECTION_AUTO, TEXT_DIRECTION_LTR, TEXT_DIRECTION_RTL, TEXT_DIRECTION_INHERITED };

	static constexpr int NOTIFICATION_RESIZED = 40;
	static constexpr int NOTIFICATION_MOUSE_ENTER = 41;
	static constexpr int NOTIFICATION_MOUSE_EXIT = 42;
	static constexpr int NOTIFICATION_FOCUS_ENTER = 43;
	static constexpr int NOTIFICATION_FOCUS_EXIT = 44;
	static constexpr int NOTIFICATION_THEME_CHANGED = 45;
	static constexpr int NOTIFICATION_SCROLL_BEGIN = 47;
	static constexpr int NOTIFICATION_SCROLL_END = 48;
	static constexpr int NOTIFICATION_LAYOUT_DIRECTION_CHANGED = 49;

	Control();
	~Control();

	virtual void _gui_input(const Ref<InputEvent> &event) {}
	virtual Vector2 _get_minimum_size() const { return Vector2(); }
	virtual bool _has_point(const Vector2 &point) const;

	// ---- place and size. Outside the tree the parent counts as size 0.
	void set_anchor(Side side, float anchor, bool keep_offset = false, bool push_opposite_anchor = true);
	float get_anchor(Side side) const { return anchors[side]; }
	void set_offset(Side side, float offset);
	float get_offset(Side side) const { return offsets[side]; }
	void set_anchors_preset(LayoutPreset preset, bool keep_offsets = false);
	void set_offsets_preset(LayoutPreset preset, LayoutPresetMode resize_mode = PRESET_MODE_MINSIZE, int32_t margin = 0);
	void set_anchors_and_offsets_preset(LayoutPreset preset, LayoutPresetMode resize_mode = PRESET_MODE_MINSIZE, int32_t margin = 0);
	void set_position(const Vector2 &position, bool keep_offsets = false);
	Vector2 get_position() const { return position; }
	void set_size(const Vector2 &size, bool keep_offsets = false);
	Vector2 get_size() const { return size; }
	void reset_size() { set_size(Vector2()); }
	void set_global_position(const Vector2 &position, bool keep_offsets = false);
	Vector2 get_global_position() const;
	Rect2 get_rect() const;
	Rect2 get_global_rect() const; // its scale included
	void set_h_grow_direction(GrowDirection direction);
	GrowDirection get_h_grow_direction() const { return grow[0]; }
	void set_v_grow_direction(GrowDirection direction);
	GrowDirection get_v_grow_direction() const { return grow[1]; }
	void set_rotation(float radians);
	float get_rotation() const { return rotation; }
	void set_rotation_degrees(float degrees) { set_rotation(float(Math::deg_to_rad(degrees))); }
	float get_rotation_degrees() const { return float(Math::rad_to_deg(rotation)); }
	void set_scale(const Vector2 &scale);
	Vector2 get_scale() const { return scale; }
	void set_pivot_offset(const Vector2 &pivot_offset);
	Vector2 get_pivot_offset() const { return pivot_offset; }
	Control *get_parent_control() const;

	// ---- minimum size: right at once after any change
	void set_custom_minimum_size(const Vector2 &size);
	Vector2 get_custom_minimum_size() const { return custom_minimum_size; }
	Vector2 get_minimum_size() const;
	Vector2 get_combined_minimum_size() const;
	void update_minimum_size();
	void set_h_size_flags(SizeFlags flags);
	SizeFlags get_h_size_flags() const { return size_flags[0]; }
	void set_v_size_flags(SizeFlags flags);
	SizeFlags get_v_size_flags() const { return size_flags[1]; }
	void set_stretch_ratio(float ratio);
	float get_stretch_ratio() const { return stretch_ratio; }

	// ---- pointer and focus
	void set_mouse_filter(MouseFilter filter);
	MouseFilter get_mouse_filter() const { return mouse_filter; }
	void set_clip_contents(bool enable);
	bool is_clipping_contents() { return clipping; }
	void set_focus_mode(FocusMode mode);
	FocusMode get_focus_mode() const { return focus_mode; }
	bool has_focus() const;
	void grab_focus();
	void release_focus();
	void accept_event();
	void set_tooltip_text(const String &hint) { tooltip_text = hint; }
	String get_tooltip_text() const { return tooltip_text; }

	// ---- direction
	void set_layout_direction(LayoutDirection direction);
	LayoutDirection get_layout_direction() const { return layout_direction; }
	bool is_layout_rtl() const;
	void set_auto_translate(bool enable);

	// ---- look
	void set_theme(const Ref<Theme> &theme);
	Ref<Theme> get_theme() const;
	void add_theme_icon_override(const StringName &name, const Ref<Texture2D> &texture);
	void add_theme_stylebox_override(const StringName &name, const Ref<StyleBox> &stylebox);
	void add_theme_font_override(const StringName &name, const Ref<Font> &font);
	void add_theme_font_size_override(const StringName &name, int32_t font_size);
	void add_theme_color_override(const StringName &name, const Color &color);
	void add_theme_constant_override(const StringName &name, int32_t constant);
	Ref<Texture2D> get_theme_icon(const StringName &name, const StringName &theme_type = StringName()) const;
	Ref<StyleBox> get_theme_stylebox(const StringName &name, const StringName &theme_type = StringName()) const;
	Ref<Font> get_theme_font(const StringName &name, const StringName &theme_type = StringName()) const;
	int32_t get_theme_font_size(const StringName &name, const StringName &theme_type = StringName()) const;
	Color get_theme_color(const StringName &name, const StringName &theme_type = StringName()) const;
	int32_t get_theme_constant(const StringName &name, const StringName &theme_type = StringName()) const;
	Ref<Font> get_theme_default_font() const;
	int32_t get_theme_default_font_size() const;

	// ---- the runtime's side
	Transform2D get_transform() const override;
	void _attach() override;
	void _detach() override;
	void _resource_changed(const Resource *resource) override;
	// What the class itself does with an event, after the signal and _gui_input.
	virtual void _handle_input(const Ref<InputEvent> &event) {}
	void _parent_resized() { _place(); }
	void _place(); // works out its rectangle from anchors, offsets and minimum size
	void _set_rect(const Rect2 &rect); // for containers: this place and size, no turn, no scale
	void _check_minimum_size(bool has_turn); // the deferred part of update_minimum_size
	void _shown_or_hidden() override;
	void _copy_to(Node *copy) const override; // theme overrides, for duplicate()
	bool _takes_pointer() const { return mouse_filter != MOUSE_FILTER_IGNORE; }
	uint8_t _layout_rounds = 0; // in this frame; too many and it has to wait for the next one
	uint64_t _layout_frame = 0;
	bool _size_check_due = false;

protected:
	virtual void _theme_changed() {} // drop what was worked out from fonts and styles
	float _mirrored(float x, float width) const { return is_layout_rtl() ? size.x - x - width : x; }

private:
	template <class T>
	using Named = std::vector<std::pair<StringName, T>>;

	float anchors[4] = {}, offsets[4] = {};
	Vector2 position, size, pivot_offset;
	Vector2 scale = Vector2(1, 1);
	float rotation = 0;
	Vector2 custom_minimum_size;
	mutable Vector2 minimum_size; // combined
	mutable bool minimum_known = false;
	Vector2 announced_minimum; // the last one that others heard of
	GrowDirection grow[2] = { GROW_DIRECTION_END, GROW_DIRECTION_END };
	SizeFlags size_flags[2] = { SIZE_FILL, SIZE_FILL };
	float stretch_ratio = 1;
	MouseFilter mouse_filter = MOUSE_FILTER_STOP;
	FocusMode focus_mode = FOCUS_NONE;
	LayoutDirection layout_direction = LAYOUT_DIRECTION_INHERITED;
	String tooltip_text;

	Ref<Theme> theme;
	Named<Ref<Texture2D>> icons;
	Named<Ref<StyleBox>> styles;
	Named<Ref<Font>> fonts;
	Named<int32_t> font_sizes, constants;
	Named<Color> colors;

	Rect2 _parent_rect() const;
	void _offsets_from(const Rect2 &rect);
	void _anchors_from(const Rect2 &rect);
	void _set_anchor_property(int side, float anchor) { set_anchor(Side(side), anchor, true); }
	void _set_position_property(const Vector2 &to) { set_position(to); }
	void _set_size_property(const Vector2 &to) { set_size(to); }
	void _set_global_position_property(const Vector2 &to) { set_global_position(to); }
	void _look_changed(bool below);
};

} // namespace godot
