#pragma once
// A flat picture for materials and controls. Its signal "changed" tells them to draw again.

#include <godot_cpp/classes/texture.hpp>
#include <godot_cpp/variant/vector2.hpp>

#include <cstdint>

namespace godot {

class Image;

class Texture2D : public Texture {
	ENGINE_CLASS(Texture2D, Texture)

public:
	Texture2D() = default;
	~Texture2D();

	virtual int32_t get_width() const { return 0; }
	virtual int32_t get_height() const { return 0; }
	virtual bool has_alpha() const { return true; }
	virtual Ref<Image> get_image() const { return Ref<Image>(); } // a copy
	Vector2 get_size() const { return Vector2(float(get_width()), float(get_height())); }

	// For the renderer: upload _pixels() whenever _get_version() isn't the one that you uploaded last.
	virtual const Image *_pixels() const { return nullptr; }
	virtual uint32_t _live_gl_texture() const { return 0; } // a picture that only lives on the GPU, as a viewport's
	uint32_t _get_version() const { return version; }
	mutable uint32_t _gpu = 0; // the renderer's own number (render/mesh_data.h)

protected:
	static void _bind_methods();

	void _picture_changed(); // counts the version up and emits "changed"

private:
	uint32_t version = 1;
};

} // namespace godot
