#pragma once
// The picture of a viewport, as it was drawn last.

#include <godot_cpp/classes/texture2d.hpp>
#include <godot_cpp/core/object_id.hpp>

namespace godot {

class Viewport;

class ViewportTexture : public Texture2D {
	ENGINE_CLASS(ViewportTexture, Texture2D)

protected:
	static void _bind_methods() {}

public:
	int32_t get_width() const override;
	int32_t get_height() const override;
	Ref<Image> get_image() const override; // upright; waits for the GPU

	uint32_t _live_gl_texture() const override; // also tells the viewport that it is looked at
	void _set_viewport(Viewport *p_viewport);

private:
	Viewport *_viewport() const; // null when it's gone
	ObjectID viewport;
};

} // namespace godot
