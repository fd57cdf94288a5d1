#pragma once
// A texture made from an image, which can be swapped while it is shown.

#include <godot_cpp/classes/image.hpp>
#include <godot_cpp/classes/texture2d.hpp>

namespace godot {

class ImageTexture : public Texture2D {
	ENGINE_CLASS(ImageTexture, Texture2D)

public:
	static Ref<ImageTexture> create_from_image(const Ref<Image> &p_image);

	void set_image(const Ref<Image> &p_image); // any size and format
	void update(const Ref<Image> &p_image); // the same size, format and mipmaps as before

	int32_t get_width() const override { return _pixels()->get_width(); }
	int32_t get_height() const override { return _pixels()->get_height(); }
	bool has_alpha() const override;
	Ref<Image> get_image() const override;
	const Image *_pixels() const override { return picture.ptr(); }

	ImageTexture();
	void _copy_from(const Resource &p_other, bool p_subresources) override;

protected:
	static void _bind_methods();

private:
	Ref<Image> picture; // our own copy: later changes to the caller's image don't show
};

} // namespace godot
