// Reads and writes picture files. The bytes may come from other players: bad ones give an
// error code and leave the image as it was.

#include <godot_cpp/classes/file_access.hpp>
#include <godot_cpp/classes/image.hpp>
#include <godot_cpp/classes/image_texture.hpp>
#include <godot_cpp/classes/project_settings.hpp>
#include <godot_cpp/core/error_macros.hpp>

#include "render/image_files.h"
#include "system/loaders.h"

#include <librsvg/rsvg.h>
#include <png.h>
#include <webp/decode.h>

#include <csetjmp>
#include <cstdio>
#include <cstring>

#include <jerror.h>
#include <jpeglib.h>

namespace godot {

// A few bytes can claim a picture that fills the memory.
static bool is_size_fine(int64_t width, int64_t height) {
	constexpr int64_t kMostPixels = 64 << 20;
	return width > 0 && height > 0 && width <= Image::MAX_WIDTH && height <= Image::MAX_HEIGHT && width * height <= kMostPixels;
}

// --- PNG ---

Error Image::load_png_from_buffer(const PackedByteArray &p_buffer) {
	png_image png = {};
	png.version = PNG_IMAGE_VERSION;
	if (p_buffer.is_empty() || !png_image_begin_read_from_memory(&png, p_buffer.ptr(), p_buffer.size()))
		return ERR_FILE_CORRUPT;
	if (!is_size_fine(png.width, png.height)) {
		png_image_free(&png);
		return ERR_FILE_CORRUPT;
	}
	constexpr Format kFormats[] = { FORMAT_L8, FORMAT_LA8, FORMAT_RGB8, FORMAT_RGBA8 };
	png.format &= PNG_FORMAT_FLAG_ALPHA | PNG_FORMAT_FLAG_COLOR; // 8 bits, no palette
	const Format read = kFormats[png.format];
	std::vector<uint8_t> pixels(PNG_IMAGE_SIZE(png));
	if (!png_image_finish_read(&png, nullptr, pixels.data(), 0, nullptr))
		return ERR_FILE_CORRUPT;
	_take(png.width, png.height, read, std::move(pixels));
	return OK;
}

PackedByteArray Image::save_png_to_buffer() const {
	ERR_FAIL_COND_V_MSG(is_empty(), PackedByteArray(), "The image is empty.");
	if (format == FORMAT_R8 || format == FORMAT_RG8) {
		Ref<Image> copy;
		copy.instantiate();
		copy->copy_from(Ref<Image>(const_cast<Image *>(this)));
		copy->convert(FORMAT_RGB8);
		return copy->save_png_to_buffer();
	}
	png_image png = {};
	png.version = PNG_IMAGE_VERSION;
	png.width = width;
	png.height = height;
	png.format = (format == FORMAT_LA8 || format == FORMAT_RGBA8 ? PNG_FORMAT_FLAG_ALPHA : 0) | (format == FORMAT_RGB8 || format == FORMAT_RGBA8 ? PNG_FORMAT_FLAG_COLOR : 0);
	png_alloc_size_t length = PNG_IMAGE_PNG_SIZE_MAX(png);
	PackedByteArray file;
	file.resize(length);
	ERR_FAIL_COND_V_MSG(!png_image_write_to_memory(&png, file.ptrw(), &length, 0, bytes.data(), 0, nullptr), PackedByteArray(), png.message);
	file.resize(length);
	return file;
}

Error Image::save_png(const String &p_path) const {
	const PackedByteArray file = save_png_to_buffer();
	if (file.is_empty())
		return ERR_INVALID_DATA;
	Ref<FileAccess> out = FileAccess::open(p_path, FileAccess::WRITE);
	ERR_FAIL_COND_V_MSG(out.is_null(), ERR_CANT_OPEN, String("Can't write ") + p_path);
	return out->store_buffer(file) ? OK : ERR_FILE_CANT_WRITE;
}

// --- JPEG ---

namespace {

// The library reports errors by longjmp: no object with a destructor may live in the functions between.
struct JpegErrors {
	jpeg_error_mgr base; // first: the library hands back its address
	jmp_buf way_out;
};

void jpeg_fail(j_common_ptr info) {
	longjmp(reinterpret_cast<JpegErrors *>(info->err)->way_out, 1);
}

void jpeg_warn(j_common_ptr info, int level) {
	// a file that was cut short would be filled up with grey
	if (level < 0 && info->err->msg_code == JWRN_JPEG_EOF)
		jpeg_fail(info);
}

void set_errors(JpegErrors &errors) {
	jpeg_std_error(&errors.base);
	errors.base.error_exit = jpeg_fail;
	errors.base.emit_message = jpeg_warn;
}

// A small file with very many passes would keep us busy for minutes.
void count_scans(j_common_ptr info) {
	if (reinterpret_cast<j_decompress_ptr>(info)->input_scan_number > 100)
		jpeg_fail(info);
}

bool read_jpeg(jpeg_decompress_struct &jpeg, JpegErrors &errors, jpeg_progress_mgr &progress, const uint8_t *file, size_t length, std::vector<uint8_t> &r_pixels) {
	if (setjmp(errors.way_out))
		return false;
	jpeg_create_decompress(&jpeg);
	progress.progress_monitor = count_scans;
	jpeg.progress = &progress;
	jpeg_mem_src(&jpeg, file, length);
	jpeg_read_header(&jpeg, TRUE);
	if (!is_size_fine(jpeg.image_width, jpeg.image_height))
		return false;
	jpeg.out_color_space = jpeg.num_components == 1 ? JCS_GRAYSCALE : JCS_RGB;
	jpeg_start_decompress(&jpeg);
	const size_t pitch = size_t(jpeg.output_width) * jpeg.output_components;
	r_pixels.resize(pitch * jpeg.output_height);
	while (jpeg.output_scanline < jpeg.output_height) {
		JSAMPROW row = &r_pixels[jpeg.output_scanline * pitch];
		jpeg_read_scanlines(&jpeg, &row, 1);
	}
	jpeg_finish_decompress(&jpeg);
	return true;
}

bool write_jpeg(jpeg_compress_struct &jpeg, JpegErrors &errors, const Image &image, int quality, unsigned char *&r_file, unsigned long &r_length) {
	if (setjmp(errors.way_out))
		return false;
	jpeg_create_compress(&jpeg);
	jpeg_mem_dest(&jpeg, &r_file, &r_length);
	jpeg.image_width = image.get_width();
	jpeg.image_height = image.get_height();
	jpeg.input_components = Image::_pixel_size(image.get_format());
	jpeg.in_color_space = jpeg.input_components == 1 ? JCS_GRAYSCALE : JCS_RGB;
	jpeg_set_defaults(&jpeg);
	jpeg_set_quality(&jpeg, quality, TRUE);
	jpeg_start_compress(&jpeg, TRUE);
	const size_t pitch = size_t(jpeg.image_width) * jpeg.input_components;
	while (jpeg.next_scanline < jpeg.image_height) {
		JSAMPROW row = const_cast<uint8_t *>(&image._get_bytes()[jpeg.next_scanline * pitch]);
		jpeg_write_scanlines(&jpeg, &row, 1);
	}
	jpeg_finish_compress(&jpeg);
	return true;
}

} // namespace

Error Image::load_jpg_from_buffer(const PackedByteArray &p_buffer) {
	jpeg_decompress_struct jpeg = {};
	jpeg_progress_mgr progress = {};
	JpegErrors errors;
	set_errors(errors);
	jpeg.err = &errors.base;
	std::vector<uint8_t> pixels;
	const bool is_read = !p_buffer.is_empty() && read_jpeg(jpeg, errors, progress, p_buffer.ptr(), p_buffer.size(), pixels);
	const int parts = jpeg.output_components;
	if (is_read)
		_take(jpeg.output_width, jpeg.output_height, parts == 1 ? FORMAT_L8 : FORMAT_RGB8, std::move(pixels));
	jpeg_destroy_decompress(&jpeg);
	return is_read ? OK : ERR_FILE_CORRUPT;
}

PackedByteArray Image::save_jpg_to_buffer(float p_quality) const {
	ERR_FAIL_COND_V_MSG(is_empty(), PackedByteArray(), "The image is empty.");
	ERR_FAIL_COND_V_MSG(!(p_quality >= 0 && p_quality <= 1), PackedByteArray(), "The quality runs from 0 to 1.");
	Ref<Image> plain;
	plain.instantiate();
	plain->copy_from(Ref<Image>(const_cast<Image *>(this)));
	if (format != FORMAT_L8)
		plain->convert(FORMAT_RGB8);

	jpeg_compress_struct jpeg = {};
	JpegErrors errors;
	set_errors(errors);
	jpeg.err = &errors.base;
	unsigned char *written = nullptr;
	unsigned long length = 0;
	const bool is_written = write_jpeg(jpeg, errors, **plain, int(p_quality * 100 + 0.5f), written, length);
	jpeg_destroy_compress(&jpeg);
	PackedByteArray file;
	if (is_written) {
		file.resize(length);
		memcpy(file.ptrw(), written, length);
	}
	free(written);
	ERR_FAIL_COND_V_MSG(!is_written, PackedByteArray(), "The image can't be written as JPEG.");
	return file;
}

// --- WebP ---

Error Image::load_webp_from_buffer(const PackedByteArray &p_buffer) {
	WebPBitstreamFeatures features;
	if (p_buffer.is_empty() || WebPGetFeatures(p_buffer.ptr(), p_buffer.size(), &features) != VP8_STATUS_OK || !is_size_fine(features.width, features.height))
		return ERR_FILE_CORRUPT;
	const int step = features.has_alpha ? 4 : 3;
	std::vector<uint8_t> pixels(size_t(features.width) * features.height * step);
	const auto decode = features.has_alpha ? WebPDecodeRGBAInto : WebPDecodeRGBInto;
	if (!decode(p_buffer.ptr(), p_buffer.size(), pixels.data(), pixels.size(), features.width * step))
		return ERR_FILE_CORRUPT;
	_take(features.width, features.height, features.has_alpha ? FORMAT_RGBA8 : FORMAT_RGB8, std::move(pixels));
	return OK;
}

// --- SVG ---

// The drawing library keeps colours multiplied by alpha, in blue, green, red order.
static void straighten(std::vector<uint8_t> &r_pixels) {
	for (size_t i = 0; i < r_pixels.size(); i += 4) {
		uint8_t *pixel = &r_pixels[i];
		std::swap(pixel[0], pixel[2]);
		const int alpha = pixel[3];
		for (int part = 0; alpha && part < 3; part++)
			pixel[part] = uint8_t(std::min(255, (pixel[part] * 255 + alpha / 2) / alpha));
	}
}

Error Image::load_svg_from_buffer(const PackedByteArray &p_buffer, float p_scale) {
	if (p_buffer.is_empty() || !(p_scale > 0))
		return ERR_INVALID_PARAMETER;
	GError *fault = nullptr;
	RsvgHandle *svg = rsvg_handle_new_from_data(p_buffer.ptr(), p_buffer.size(), &fault);
	if (!svg) {
		g_error_free(fault);
		return ERR_FILE_CORRUPT;
	}
	double natural_width = 0, natural_height = 0;
	if (!rsvg_handle_get_intrinsic_size_in_pixels(svg, &natural_width, &natural_height)) {
		gboolean has_box = FALSE;
		RsvgRectangle box = {};
		rsvg_handle_get_intrinsic_dimensions(svg, nullptr, nullptr, nullptr, nullptr, &has_box, &box);
		natural_width = box.width;
		natural_height = box.height;
	}
	const double wide = natural_width > 0 ? std::min(std::ceil(natural_width * p_scale), 1e6) : 0;
	const double high = natural_height > 0 ? std::min(std::ceil(natural_height * p_scale), 1e6) : 0;
	const int new_width = int(wide), new_height = int(high);
	bool is_drawn = false;
	if (is_size_fine(new_width, new_height)) {
		std::vector<uint8_t> pixels(size_t(new_width) * new_height * 4);
		cairo_surface_t *surface = cairo_image_surface_create_for_data(pixels.data(), CAIRO_FORMAT_ARGB32, new_width, new_height, new_width * 4);
		cairo_t *pen = cairo_create(surface);
		const RsvgRectangle whole = { 0, 0, wide, high };
		is_drawn = rsvg_handle_render_document(svg, pen, &whole, nullptr);
		cairo_destroy(pen);
		cairo_surface_finish(surface);
		cairo_surface_destroy(surface);
		if (is_drawn) {
			straighten(pixels);
			_take(new_width, new_height, FORMAT_RGBA8, std::move(pixels));
		}
	}
	g_object_unref(svg);
	return is_drawn ? OK : ERR_FILE_CORRUPT;
}

// --- files ---

Error Image::load(const String &p_path) {
	if (!FileAccess::file_exists(p_path))
		return ERR_FILE_NOT_FOUND;
	const PackedByteArray file = FileAccess::get_file_as_bytes(p_path);
	const String ending = p_path.get_extension().to_lower(); // what the file holds doesn't count
	if (ending == "png")
		return load_png_from_buffer(file);
	if (ending == "jpg" || ending == "jpeg")
		return load_jpg_from_buffer(file);
	if (ending == "webp")
		return load_webp_from_buffer(file);
	if (ending == "svg")
		return load_svg_from_buffer(file);
	return ERR_FILE_UNRECOGNIZED;
}

Ref<Image> Image::load_from_file(const String &p_path) {
	Ref<Image> image;
	image.instantiate();
	const Error error = image->load(p_path);
	ERR_FAIL_COND_V_MSG(error != OK, Ref<Image>(), String("Can't load the image ") + p_path);
	return image;
}

// Loads it the way the project's defaults import it.
static Ref<Resource> load_texture(const String &path) {
	Ref<Image> image = Image::load_from_file(path);
	if (image.is_null())
		return Ref<Resource>();
	const Dictionary defaults = ProjectSettings::get_singleton()->get_setting("importer_defaults/texture", Dictionary());
	if (bool(defaults.get("process/fix_alpha_border", true)))
		image->fix_alpha_edges();
	if (bool(defaults.get("mipmaps/generate", false)))
		image->generate_mipmaps();
	return ImageTexture::create_from_image(image);
}

void register_image_loaders() {
	for (const char *ending : { "png", "jpg", "jpeg", "webp", "svg" })
		add_resource_loader(ending, load_texture);
}

} // namespace godot
