#pragma once

#include <godot_cpp/classes/control.hpp>

namespace godot {

class TextureRect : public Control {
	ENGINE_CLASS(TextureRect, Control)

protected:
	static void _bind_methods();
	void _notification(int what);

public:
	enum ExpandMode {
		EXPAND_KEEP_SIZE, EXPAND_IGNORE_SIZE, EXPAND_FIT_WIDTH, EXPAND_FIT_WIDTH_PROPORTIONAL, EXPAND_FIT_HEIGHT, EXPAND_FIT_HEIGHT_PROPORTIONAL,
	};
	enum StretchMode {
		STRETCH_SCALE, STRETCH_TILE, STRETCH_KEEP, STRETCH_KEEP_CENTERED, STRETCH_KEEP_ASPECT, STRETCH_KEEP_ASPECT_CENTERED, STRETCH_KEEP_ASPECT_COVERED,
	};

	TextureRect();
	~TextureRect();

	void set_texture(const Ref<Texture2D> &texture);
	Ref<Texture2D> get_texture() const;
	void set_expand_mode(ExpandMode mode);
	ExpandMode get_expand_mode() const { return expand_mode; }
	void set_stretch_mode(StretchMode mode);
	StretchMode get_stretch_mode() const { return stretch_mode; }
	void set_flip_h(bool enable);
	bool is_flipped_h() const { return flip_h; }
	void set_flip_v(bool enable);
	bool is_flipped_v() const { return flip_v; }

	Vector2 _get_minimum_size() const override;
	void _resource_changed(const Resource *resource) override;

private:
	Ref<Texture2D> texture;
	ExpandMode expand_mode = EXPAND_KEEP_SIZE;
	StretchMode stretch_mode = STRETCH_SCALE;
	bool flip_h = false, flip_v = false;
};

} // namespace godot
