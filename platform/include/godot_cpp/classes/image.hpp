#pragma once
// A picture in memory. Row 0 is the top.

#include <godot_cpp/classes/resource.hpp>
#include <godot_cpp/variant/color.hpp>
#include <godot_cpp/variant/packed_byte_array.hpp>
#include <godot_cpp/variant/rect2i.hpp>
#include <godot_cpp/variant/string.hpp>
#include <godot_cpp/variant/vector2i.hpp>

#include <cstdint>
#include <vector>

namespace godot {

class Image : public Resource {
	ENGINE_CLASS(Image, Resource)

public:
	enum Format {
		FORMAT_L8 = 0,
		FORMAT_LA8 = 1,
		FORMAT_R8 = 2,
		FORMAT_RG8 = 3,
		FORMAT_RGB8 = 4,
		FORMAT_RGBA8 = 5,
	};

	enum Interpolation {
		INTERPOLATE_NEAREST = 0,
		INTERPOLATE_BILINEAR = 1,
		INTERPOLATE_CUBIC = 2,
		INTERPOLATE_LANCZOS = 4,
	};

	enum {
		MAX_WIDTH = 16384,
		MAX_HEIGHT = 16384,
	};

	static Ref<Image> create(int32_t p_width, int32_t p_height, bool p_use_mipmaps, Image::Format p_format);
	static Ref<Image> create_empty(int32_t p_width, int32_t p_height, bool p_use_mipmaps, Image::Format p_format);
	static Ref<Image> create_from_data(int32_t p_width, int32_t p_height, bool p_use_mipmaps, Image::Format p_format, const PackedByteArray &p_data);
	static Ref<Image> load_from_file(const String &p_path); // by its content: PNG, JPEG, WebP, SVG

	int32_t get_width() const { return width; }
	int32_t get_height() const { return height; }
	Vector2i get_size() const { return Vector2i(width, height); }
	Image::Format get_format() const { return format; }
	bool has_mipmaps() const { return mipmaps; }
	bool is_empty() const { return bytes.empty(); }
	PackedByteArray get_data() const;

	void fill(const Color &p_color);
	void fill_rect(const Rect2i &p_rect, const Color &p_color);
	void set_pixel(int32_t p_x, int32_t p_y, const Color &p_color);
	Color get_pixel(int32_t p_x, int32_t p_y) const;

	void convert(Image::Format p_format);
	void resize(int32_t p_width, int32_t p_height, Image::Interpolation p_interpolation = Image::INTERPOLATE_BILINEAR);
	void shrink_x2();
	Error generate_mipmaps(bool p_renormalize = false); // smaller copies, which textures of this image are sampled from
	void fix_alpha_edges(); // nearly clear pixels take the colour of what they border on
	Ref<Image> get_region(const Rect2i &p_region) const;
	void blit_rect(const Ref<Image> &p_src, const Rect2i &p_src_rect, const Vector2i &p_dst);
	void copy_from(const Ref<Image> &p_src);

	Error load(const String &p_path);
	Error load_png_from_buffer(const PackedByteArray &p_buffer);
	Error load_jpg_from_buffer(const PackedByteArray &p_buffer);
	Error load_webp_from_buffer(const PackedByteArray &p_buffer);
	Error load_svg_from_buffer(const PackedByteArray &p_buffer, float p_scale = 1.0f);
	Error save_png(const String &p_path) const;
	PackedByteArray save_png_to_buffer() const;
	PackedByteArray save_jpg_to_buffer(float p_quality = 0.75f) const;

	// For the runtime.
	static int _pixel_size(Format p_format); // bytes; 0 = not supported
	const std::vector<uint8_t> &_get_bytes() const { return bytes; } // the full size only: the renderer makes the smaller ones
	void _copy_from(const Resource &p_other, bool p_subresources) override;
	void _take(int32_t p_width, int32_t p_height, Format p_format, std::vector<uint8_t> &&p_bytes); // for readers of all kinds

protected:
	static void _bind_methods();

private:
	Color _read(const uint8_t *p_pixel) const;
	void _write(uint8_t *p_pixel, const Color &p_color) const;
	uint8_t *_at(int32_t p_x, int32_t p_y) { return bytes.data() + (size_t(p_y) * width + p_x) * _pixel_size(format); }
	const uint8_t *_at(int32_t p_x, int32_t p_y) const { return const_cast<Image *>(this)->_at(p_x, p_y); }

	std::vector<uint8_t> bytes;
	int32_t width = 0;
	int32_t height = 0;
	Format format = FORMAT_L8;
	bool mipmaps = false;
};

} // namespace godot
