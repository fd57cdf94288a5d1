#pragma once
// A gradient drawn into a picture, along a line or in rings.

#include <godot_cpp/classes/texture2d.hpp>

namespace godot {

class Gradient;

class GradientTexture2D : public Texture2D {
	ENGINE_CLASS(GradientTexture2D, Texture2D)

public:
	enum Fill {
		FILL_LINEAR = 0,
		FILL_RADIAL = 1,
		FILL_SQUARE = 2,
	};

	enum Repeat {
		REPEAT_NONE = 0,
		REPEAT = 1,
		REPEAT_MIRROR = 2,
	};

	void set_gradient(const Ref<Gradient> &p_gradient);
	Ref<Gradient> get_gradient() const { return gradient; }
	void set_width(int32_t p_width);
	void set_height(int32_t p_height);
	void set_fill(GradientTexture2D::Fill p_fill);
	GradientTexture2D::Fill get_fill() const { return fill; }
	void set_fill_from(const Vector2 &p_fill_from); // both points in parts of the picture, (0, 0) top left
	Vector2 get_fill_from() const { return from; }
	void set_fill_to(const Vector2 &p_fill_to);
	Vector2 get_fill_to() const { return to; }
	void set_repeat(GradientTexture2D::Repeat p_repeat);
	GradientTexture2D::Repeat get_repeat() const { return repeat; }

	int32_t get_width() const override { return width; }
	int32_t get_height() const override { return height; }
	Ref<Image> get_image() const override;
	const Image *_pixels() const override; // drawn when it's first asked for

protected:
	static void _bind_methods();

private:
	void _redraw();
	float _offset_at(const Vector2 &p_point) const;

	Ref<Gradient> gradient;
	int32_t width = 64;
	int32_t height = 64;
	Fill fill = FILL_LINEAR;
	Repeat repeat = REPEAT_NONE;
	Vector2 from;
	Vector2 to = Vector2(1, 0);
	mutable Ref<Image> picture;
};

} // namespace godot
