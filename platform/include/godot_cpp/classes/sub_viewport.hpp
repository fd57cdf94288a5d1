#pragma once
// A picture that is drawn off the screen, for textures and images.

#include <godot_cpp/classes/viewport.hpp>
#include <godot_cpp/variant/vector2i.hpp>

namespace godot {

class SubViewport : public Viewport {
	ENGINE_CLASS(SubViewport, Viewport)

protected:
	static void _bind_methods();

public:
	enum ClearMode {
		CLEAR_MODE_ALWAYS,
	};
	enum UpdateMode {
		UPDATE_DISABLED,
		UPDATE_ONCE, // the next frame; setting it again draws again
		UPDATE_WHEN_VISIBLE, // while something shows its texture
		UPDATE_WHEN_PARENT_VISIBLE,
		UPDATE_ALWAYS,
	};

	void set_size(const Vector2i &p_size); // pixels
	Vector2i get_size() const { return size; }
	void set_size_2d_override(const Vector2i &p_size); // canvas units, (0, 0) = as many as pixels
	Vector2i get_size_2d_override() const { return size_2d; }
	void set_size_2d_override_stretch(bool p_enable); // the canvas fills the picture
	bool is_size_2d_override_stretch_enabled() const { return stretch_2d; }
	void set_update_mode(SubViewport::UpdateMode p_mode) { update_mode = p_mode; }
	SubViewport::UpdateMode get_update_mode() const { return update_mode; }
	void set_clear_mode(SubViewport::ClearMode p_mode) { clear_mode = p_mode; }
	SubViewport::ClearMode get_clear_mode() const { return clear_mode; }

	Vector2i _get_pixels() const override { return size; }
	Vector2 _get_canvas_size() const override;
	float _get_canvas_scale() const override;
	bool _is_due() const override;
	void _drawn() override;

private:
	Vector2i size = Vector2i(512, 512);
	Vector2i size_2d;
	bool stretch_2d = false;
	UpdateMode update_mode = UPDATE_WHEN_VISIBLE;
	ClearMode clear_mode = CLEAR_MODE_ALWAYS;
};

} // namespace godot
