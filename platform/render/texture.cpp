// Textures, gradients, and picture files as resources.

#include <godot_cpp/classes/gradient.hpp>
#include <godot_cpp/classes/gradient_texture2d.hpp>
#include <godot_cpp/classes/image_texture.hpp>
#include <godot_cpp/classes/texture.hpp>
#include <godot_cpp/classes/texture2d.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/core/error_macros.hpp>
#include <godot_cpp/variant/callable_method_pointer.hpp>

#include "render/bind_value.h"
#include "render/mesh_data.h"

#include <algorithm>
#include <cmath>

namespace godot {

ENGINE_CLASS_IMPL(Texture)
ENGINE_CLASS_IMPL(Texture2D)
ENGINE_CLASS_IMPL(ImageTexture)
ENGINE_CLASS_IMPL(Gradient)
ENGINE_CLASS_IMPL(GradientTexture2D)

// --- Texture2D ---

Texture2D::~Texture2D() {
	retire_gpu(GpuKind::TEXTURE, _gpu);
}

void Texture2D::_bind_methods() {
	ClassDB::bind_method(D_METHOD("get_width"), &Texture2D::get_width);
	ClassDB::bind_method(D_METHOD("get_height"), &Texture2D::get_height);
	ClassDB::bind_method(D_METHOD("get_size"), &Texture2D::get_size);
	ClassDB::bind_method(D_METHOD("get_image"), &Texture2D::get_image);
}

void Texture2D::_picture_changed() {
	version++;
	emit_changed();
}

// --- ImageTexture ---

ImageTexture::ImageTexture() {
	picture.instantiate();
}

void ImageTexture::_bind_methods() {
	ClassDB::bind_method(D_METHOD("set_image", "image"), &ImageTexture::set_image);
	ClassDB::bind_method(D_METHOD("update", "image"), &ImageTexture::update);
}

Ref<ImageTexture> ImageTexture::create_from_image(const Ref<Image> &p_image) {
	ERR_FAIL_COND_V_MSG(p_image.is_null() || p_image->is_empty(), Ref<ImageTexture>(), "There is no image.");
	Ref<ImageTexture> texture;
	texture.instantiate();
	texture->set_image(p_image);
	return texture;
}

void ImageTexture::set_image(const Ref<Image> &p_image) {
	ERR_FAIL_COND_MSG(p_image.is_null() || p_image->is_empty(), "There is no image.");
	picture->copy_from(p_image);
	_picture_changed();
}

void ImageTexture::update(const Ref<Image> &p_image) {
	ERR_FAIL_COND_MSG(p_image.is_null() || p_image->is_empty(), "There is no image.");
	ERR_FAIL_COND_MSG(p_image->get_size() != picture->get_size() || p_image->get_format() != picture->get_format() || p_image->has_mipmaps() != picture->has_mipmaps(), "The new image must have the texture's size, format and mipmaps.");
	set_image(p_image);
}

bool ImageTexture::has_alpha() const {
	return picture->get_format() == Image::FORMAT_RGBA8 || picture->get_format() == Image::FORMAT_LA8;
}

Ref<Image> ImageTexture::get_image() const {
	if (picture->is_empty())
		return Ref<Image>();
	Ref<Image> copy;
	copy.instantiate();
	copy->copy_from(picture);
	return copy;
}

void ImageTexture::_copy_from(const Resource &p_other, bool p_subresources) {
	Texture2D::_copy_from(p_other, p_subresources);
	picture->copy_from(static_cast<const ImageTexture &>(p_other).picture);
	_picture_changed();
}

// --- Gradient ---

Gradient::Gradient() : points{ { 0, Color(0, 0, 0, 1) }, { 1, Color(1, 1, 1, 1) } } {}

void Gradient::_bind_methods() {
	BIND_VALUE(Gradient, INT, interpolation_mode, set_interpolation_mode, get_interpolation_mode);
	BIND_VALUE(Gradient, PACKED_FLOAT32_ARRAY, offsets, set_offsets, get_offsets);
	BIND_VALUE(Gradient, PACKED_COLOR_ARRAY, colors, set_colors, get_colors);
	ClassDB::bind_method(D_METHOD("sample", "offset"), &Gradient::sample);
}

void Gradient::_points_changed() {
	std::stable_sort(points.begin(), points.end(), [](const Point &a, const Point &b) { return a.offset < b.offset; });
	emit_changed();
}

void Gradient::add_point(float p_offset, const Color &p_color) {
	points.push_back({ p_offset, p_color });
	_points_changed();
}

void Gradient::set_offset(int32_t p_point, float p_offset) {
	ERR_FAIL_INDEX(p_point, get_point_count());
	points[p_point].offset = p_offset;
	_points_changed();
}

void Gradient::set_color(int32_t p_point, const Color &p_color) {
	ERR_FAIL_INDEX(p_point, get_point_count());
	points[p_point].color = p_color;
	emit_changed();
}

// Either list sets the number of points. Until the other list follows, they stay in the order given.
void Gradient::set_offsets(const PackedFloat32Array &p_offsets) {
	points.resize(p_offsets.size());
	for (size_t i = 0; i < points.size(); i++)
		points[i].offset = p_offsets[i];
	emit_changed();
}

void Gradient::set_colors(const PackedColorArray &p_colors) {
	points.resize(p_colors.size());
	for (size_t i = 0; i < points.size(); i++)
		points[i].color = p_colors[i];
	emit_changed();
}

PackedFloat32Array Gradient::get_offsets() const {
	PackedFloat32Array offsets;
	for (const Point &point : points)
		offsets.push_back(point.offset);
	return offsets;
}

PackedColorArray Gradient::get_colors() const {
	PackedColorArray colors;
	for (const Point &point : points)
		colors.push_back(point.color);
	return colors;
}

void Gradient::set_interpolation_mode(Gradient::InterpolationMode p_mode) {
	mode = p_mode;
	emit_changed();
}

Color Gradient::sample(float p_offset) {
	if (points.empty())
		return Color(0, 0, 0, 1);
	const Point *before = nullptr, *after = nullptr; // the nearest on either side
	for (const Point &point : points) {
		if (point.offset <= p_offset && (!before || point.offset >= before->offset))
			before = &point;
		if (point.offset > p_offset && (!after || point.offset < after->offset))
			after = &point;
	}
	if (!before)
		return after->color;
	if (!after || mode == GRADIENT_INTERPOLATE_CONSTANT)
		return before->color;
	return before->color.lerp(after->color, (p_offset - before->offset) / (after->offset - before->offset));
}

// --- GradientTexture2D ---

void GradientTexture2D::_bind_methods() {
	BIND_VALUE(GradientTexture2D, OBJECT, gradient, set_gradient, get_gradient);
	BIND_VALUE(GradientTexture2D, INT, width, set_width, get_width);
	BIND_VALUE(GradientTexture2D, INT, height, set_height, get_height);
	BIND_VALUE(GradientTexture2D, INT, fill, set_fill, get_fill);
	BIND_VALUE(GradientTexture2D, VECTOR2, fill_from, set_fill_from, get_fill_from);
	BIND_VALUE(GradientTexture2D, VECTOR2, fill_to, set_fill_to, get_fill_to);
	BIND_VALUE(GradientTexture2D, INT, repeat, set_repeat, get_repeat);
}

void GradientTexture2D::_redraw() {
	picture.unref();
	_picture_changed();
}

void GradientTexture2D::set_gradient(const Ref<Gradient> &p_gradient) {
	if (gradient == p_gradient)
		return;
	const Callable redraw = callable_mp(this, &GradientTexture2D::_redraw);
	if (gradient.is_valid())
		gradient->disconnect("changed", redraw);
	gradient = p_gradient;
	if (gradient.is_valid())
		gradient->connect("changed", redraw);
	_redraw();
}

void GradientTexture2D::set_width(int32_t p_width) {
	ERR_FAIL_COND(p_width <= 0 || p_width > Image::MAX_WIDTH);
	width = p_width;
	_redraw();
}

void GradientTexture2D::set_height(int32_t p_height) {
	ERR_FAIL_COND(p_height <= 0 || p_height > Image::MAX_HEIGHT);
	height = p_height;
	_redraw();
}

void GradientTexture2D::set_fill(GradientTexture2D::Fill p_fill) {
	fill = p_fill;
	_redraw();
}

void GradientTexture2D::set_fill_from(const Vector2 &p_fill_from) {
	from = p_fill_from;
	_redraw();
}

void GradientTexture2D::set_fill_to(const Vector2 &p_fill_to) {
	to = p_fill_to;
	_redraw();
}

void GradientTexture2D::set_repeat(GradientTexture2D::Repeat p_repeat) {
	repeat = p_repeat;
	_redraw();
}

// Where a point of the picture lies on the gradient.
float GradientTexture2D::_offset_at(const Vector2 &p_point) const {
	const Vector2 way = to - from, gone = p_point - from;
	if (way == Vector2())
		return 0;
	float offset = 0;
	switch (fill) {
		case FILL_LINEAR: offset = gone.dot(way) / way.length_squared(); break;
		case FILL_RADIAL: offset = gone.length() / way.length(); break;
		case FILL_SQUARE: offset = std::max(std::abs(gone.x), std::abs(gone.y)) / std::max(std::abs(way.x), std::abs(way.y)); break;
	}
	switch (repeat) {
		case REPEAT_NONE: return std::clamp(offset, 0.0f, 1.0f);
		case REPEAT: return offset - std::floor(offset);
		case REPEAT_MIRROR: return 1 - std::abs(1 - (offset - 2 * std::floor(offset / 2)));
	}
	return offset;
}

const Image *GradientTexture2D::_pixels() const {
	if (picture.is_valid())
		return picture.ptr();
	constexpr int kSteps = 1024; // the gradient is read once into a table
	std::vector<uint32_t> colors(kSteps + 1);
	for (int i = 0; i <= kSteps; i++)
		colors[i] = pack_color(gradient.is_valid() ? gradient->sample(float(i) / kSteps) : Color(0, 0, 0, 1));

	std::vector<uint8_t> bytes(size_t(width) * height * 4);
	uint8_t *out = bytes.data();
	for (int y = 0; y < height; y++) {
		for (int x = 0; x < width; x++, out += 4) {
			const Vector2 point(width > 1 ? float(x) / (width - 1) : 0, height > 1 ? float(y) / (height - 1) : 0);
			const uint32_t color = colors[int(_offset_at(point) * kSteps + 0.5f)];
			for (int i = 0; i < 4; i++)
				out[i] = uint8_t(color >> (8 * i));
		}
	}
	picture.instantiate();
	picture->_take(width, height, Image::FORMAT_RGBA8, std::move(bytes));
	return picture.ptr();
}

Ref<Image> GradientTexture2D::get_image() const {
	_pixels();
	Ref<Image> copy;
	copy.instantiate();
	copy->copy_from(picture);
	return copy;
}

} // namespace godot
