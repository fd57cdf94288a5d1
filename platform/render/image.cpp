// Pictures in memory: their pixels, and what can be done with them.

#include <godot_cpp/classes/image.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/core/error_macros.hpp>

#include <algorithm>
#include <climits>
#include <cmath>
#include <cstring>

namespace godot {

ENGINE_CLASS_IMPL(Image)

void Image::_bind_methods() {
	ClassDB::bind_method(D_METHOD("get_width"), &Image::get_width);
	ClassDB::bind_method(D_METHOD("get_height"), &Image::get_height);
	ClassDB::bind_method(D_METHOD("get_format"), &Image::get_format);
	ClassDB::bind_method(D_METHOD("get_data"), &Image::get_data);
	ClassDB::bind_method(D_METHOD("is_empty"), &Image::is_empty);
	ClassDB::bind_method(D_METHOD("save_png", "path"), &Image::save_png);
}

int Image::_pixel_size(Format p_format) {
	switch (p_format) {
		case FORMAT_L8: return 1;
		case FORMAT_LA8: return 2;
		case FORMAT_R8: return 1;
		case FORMAT_RG8: return 2;
		case FORMAT_RGB8: return 3;
		case FORMAT_RGBA8: return 4;
		default: return 0;
	}
}

// --- making one ---

static bool is_size_fine(int64_t width, int64_t height) {
	return width > 0 && height > 0 && width <= Image::MAX_WIDTH && height <= Image::MAX_HEIGHT;
}

Ref<Image> Image::create(int32_t p_width, int32_t p_height, bool p_use_mipmaps, Image::Format p_format) {
	return create_empty(p_width, p_height, p_use_mipmaps, p_format);
}

Ref<Image> Image::create_empty(int32_t p_width, int32_t p_height, bool p_use_mipmaps, Image::Format p_format) {
	ERR_FAIL_COND_V_MSG(!is_size_fine(p_width, p_height), Ref<Image>(), "An image can't have this size.");
	ERR_FAIL_COND_V_MSG(!_pixel_size(p_format), Ref<Image>(), "Images of this format aren't supported.");
	Ref<Image> image;
	image.instantiate();
	image->_take(p_width, p_height, p_format, std::vector<uint8_t>(size_t(p_width) * p_height * _pixel_size(p_format)));
	image->mipmaps = p_use_mipmaps;
	return image;
}

Ref<Image> Image::create_from_data(int32_t p_width, int32_t p_height, bool p_use_mipmaps, Image::Format p_format, const PackedByteArray &p_data) {
	ERR_FAIL_COND_V_MSG(!is_size_fine(p_width, p_height), Ref<Image>(), "An image can't have this size.");
	ERR_FAIL_COND_V_MSG(!_pixel_size(p_format), Ref<Image>(), "Images of this format aren't supported.");
	const int64_t full = int64_t(p_width) * p_height * _pixel_size(p_format);
	int64_t expected = full;
	for (int64_t w = p_width, h = p_height; p_use_mipmaps && (w > 1 || h > 1);) {
		w = std::max<int64_t>(1, w / 2);
		h = std::max<int64_t>(1, h / 2);
		expected += w * h * _pixel_size(p_format);
	}
	ERR_FAIL_COND_V_MSG(p_data.size() != expected, Ref<Image>(), "The data doesn't have the length that size and format ask for.");
	Ref<Image> image;
	image.instantiate();
	image->_take(p_width, p_height, p_format, std::vector<uint8_t>(p_data.ptr(), p_data.ptr() + full));
	image->mipmaps = p_use_mipmaps;
	return image;
}

void Image::_take(int32_t p_width, int32_t p_height, Format p_format, std::vector<uint8_t> &&p_bytes) {
	width = p_width;
	height = p_height;
	format = p_format;
	bytes = std::move(p_bytes);
	mipmaps = false;
}

void Image::copy_from(const Ref<Image> &p_src) {
	ERR_FAIL_COND(p_src.is_null());
	bytes = p_src->bytes;
	width = p_src->width;
	height = p_src->height;
	format = p_src->format;
	mipmaps = p_src->mipmaps;
}

void Image::_copy_from(const Resource &p_other, bool p_subresources) {
	Resource::_copy_from(p_other, p_subresources);
	copy_from(Ref<Image>(const_cast<Image *>(static_cast<const Image *>(&p_other))));
}

PackedByteArray Image::get_data() const {
	PackedByteArray data;
	data.resize(bytes.size());
	if (!bytes.empty())
		memcpy(data.ptrw(), bytes.data(), bytes.size());
	return data;
}

// --- pixels ---

Color Image::_read(const uint8_t *p_pixel) const {
	auto part = [p_pixel](int i) { return p_pixel[i] / 255.0f; };
	switch (format) {
		case FORMAT_L8: return Color(part(0), part(0), part(0), 1);
		case FORMAT_LA8: return Color(part(0), part(0), part(0), part(1));
		case FORMAT_R8: return Color(part(0), 0, 0, 1);
		case FORMAT_RG8: return Color(part(0), part(1), 0, 1);
		case FORMAT_RGB8: return Color(part(0), part(1), part(2), 1);
		default: return Color(part(0), part(1), part(2), part(3));
	}
}

static uint8_t to_byte(float value) {
	return uint8_t(std::clamp(value, 0.0f, 1.0f) * 255.0f + 0.5f);
}

void Image::_write(uint8_t *p_pixel, const Color &p_color) const {
	if (format == FORMAT_L8 || format == FORMAT_LA8) {
		p_pixel[0] = to_byte(p_color.get_v());
		if (format == FORMAT_LA8)
			p_pixel[1] = to_byte(p_color.a);
		return;
	}
	for (int i = 0; i < _pixel_size(format); i++)
		p_pixel[i] = to_byte(p_color[i]);
}

void Image::fill(const Color &p_color) {
	fill_rect(Rect2i(0, 0, width, height), p_color);
}

void Image::fill_rect(const Rect2i &p_rect, const Color &p_color) {
	const Rect2i area = Rect2i(0, 0, width, height).intersection(p_rect);
	if (area.size.x <= 0 || area.size.y <= 0)
		return;
	const int step = _pixel_size(format);
	uint8_t pixel[4];
	_write(pixel, p_color);
	uint8_t *first = _at(area.position.x, area.position.y);
	for (int x = 0; x < area.size.x; x++)
		memcpy(first + x * step, pixel, step);
	for (int y = 1; y < area.size.y; y++)
		memcpy(_at(area.position.x, area.position.y + y), first, size_t(area.size.x) * step);
}

void Image::set_pixel(int32_t p_x, int32_t p_y, const Color &p_color) {
	ERR_FAIL_INDEX(p_x, width);
	ERR_FAIL_INDEX(p_y, height);
	_write(_at(p_x, p_y), p_color);
}

Color Image::get_pixel(int32_t p_x, int32_t p_y) const {
	ERR_FAIL_INDEX_V(p_x, width, Color());
	ERR_FAIL_INDEX_V(p_y, height, Color());
	return _read(_at(p_x, p_y));
}

void Image::convert(Image::Format p_format) {
	ERR_FAIL_COND_MSG(!_pixel_size(p_format), "Images of this format aren't supported.");
	if (p_format == format || is_empty()) {
		format = p_format;
		return;
	}
	Image target; // only for its format
	target.format = p_format;
	const int from = _pixel_size(format), to = _pixel_size(p_format);
	const size_t count = size_t(width) * height;
	std::vector<uint8_t> converted(count * to);
	for (size_t i = 0; i < count; i++)
		target._write(&converted[i * to], _read(&bytes[i * from]));
	bytes = std::move(converted);
	format = p_format;
}

// --- cutting and turning ---

Ref<Image> Image::get_region(const Rect2i &p_region) const {
	ERR_FAIL_COND_V_MSG(!is_size_fine(p_region.size.x, p_region.size.y), Ref<Image>(), "An image can't have this size.");
	Ref<Image> part = create_empty(p_region.size.x, p_region.size.y, false, format);
	part->blit_rect(Ref<Image>(const_cast<Image *>(this)), p_region, Vector2i());
	return part;
}

void Image::blit_rect(const Ref<Image> &p_src, const Rect2i &p_src_rect, const Vector2i &p_dst) {
	ERR_FAIL_COND_MSG(p_src.is_null(), "There is no image.");
	ERR_FAIL_COND_MSG(p_src->format != format, "Both images must have the same format.");
	Rect2i area = Rect2i(0, 0, p_src->width, p_src->height).intersection(p_src_rect);
	const Vector2i shift = p_dst - p_src_rect.position; // from the source to here
	area = Rect2i(area.position + shift, area.size).intersection(Rect2i(0, 0, width, height));
	if (area.size.x <= 0 || area.size.y <= 0)
		return;
	for (int y = area.position.y; y < area.position.y + area.size.y; y++)
		memmove(_at(area.position.x, y), p_src->_at(area.position.x - shift.x, y - shift.y), size_t(area.size.x) * _pixel_size(format));
}

// --- size ---

void Image::shrink_x2() {
	ERR_FAIL_COND(is_empty());
	const int step = _pixel_size(format);
	const int32_t new_width = std::max(1, width / 2), new_height = std::max(1, height / 2);
	std::vector<uint8_t> half(size_t(new_width) * new_height * step);
	uint8_t *out = half.data();
	for (int y = 0; y < new_height; y++) {
		const int y2 = std::min(y * 2 + 1, height - 1);
		for (int x = 0; x < new_width; x++) {
			const int x2 = std::min(x * 2 + 1, width - 1);
			const uint8_t *from[] = { _at(x * 2, y * 2), _at(x2, y * 2), _at(x * 2, y2), _at(x2, y2) };
			for (int i = 0; i < step; i++)
				*out++ = uint8_t((from[0][i] + from[1][i] + from[2][i] + from[3][i] + 2) / 4);
		}
	}
	const bool had_mipmaps = mipmaps;
	_take(new_width, new_height, format, std::move(half));
	mipmaps = had_mipmaps;
}

Error Image::generate_mipmaps(bool) {
	ERR_FAIL_COND_V(is_empty(), ERR_UNCONFIGURED);
	mipmaps = true;
	return OK;
}

void Image::fix_alpha_edges() {
	constexpr int kReach = 4, kNearlyClear = 20;
	if (format != FORMAT_RGBA8)
		return;
	const std::vector<uint8_t> before = bytes;
	const auto old = [&](int x, int y) { return &before[(size_t(y) * width + x) * 4]; };
	for (int y = 0; y < height; y++) {
		for (int x = 0; x < width; x++) {
			if (old(x, y)[3] >= kNearlyClear)
				continue;
			int nearest = INT_MAX;
			for (int y2 = std::max(y - kReach, 0); y2 <= std::min(y + kReach, height - 1); y2++) {
				for (int x2 = std::max(x - kReach, 0); x2 <= std::min(x + kReach, width - 1); x2++) {
					const int distance = (x2 - x) * (x2 - x) + (y2 - y) * (y2 - y);
					if (distance >= nearest || old(x2, y2)[3] < kNearlyClear)
						continue;
					nearest = distance;
					std::copy_n(old(x2, y2), 3, _at(x, y));
				}
			}
		}
	}
}

namespace {

// How much each old pixel of a line gives to one new pixel.
struct Share {
	int first = 0;
	std::vector<float> parts;
};

float kernel(Image::Interpolation interpolation, float x) {
	x = std::abs(x);
	switch (interpolation) {
		case Image::INTERPOLATE_CUBIC:
			return x < 1 ? 1 + x * x * (1.5f * x - 2.5f) : x < 2 ? 2 + x * (-4 + x * (2.5f - 0.5f * x)) : 0;
		case Image::INTERPOLATE_LANCZOS: {
			const float turn = float(Math_PI) * x;
			return x < 1e-5f ? 1 : x < 3 ? 3 * std::sin(turn) * std::sin(turn / 3) / (turn * turn) : 0;
		}
		default:
			return std::max(0.0f, 1 - x);
	}
}

std::vector<Share> shares(Image::Interpolation interpolation, int from, int to) {
	const float scale = float(from) / to;
	const float spread = std::max(1.0f, scale); // a smaller picture takes in all the old pixels
	const float reach = spread * (interpolation == Image::INTERPOLATE_LANCZOS ? 3 : interpolation == Image::INTERPOLATE_CUBIC ? 2 : 1);
	std::vector<Share> all(to);
	for (int i = 0; i < to; i++) {
		const float middle = (i + 0.5f) * scale - 0.5f;
		Share &share = all[i];
		if (interpolation == Image::INTERPOLATE_NEAREST) {
			share.first = std::min(from - 1, int((i + 0.5f) * scale));
			share.parts = { 1 };
			continue;
		}
		share.first = std::clamp(int(std::ceil(middle - reach)), 0, from - 1);
		const int last = std::clamp(int(std::floor(middle + reach)), share.first, from - 1);
		float sum = 0;
		for (int j = share.first; j <= last; j++) {
			share.parts.push_back(kernel(interpolation, (j - middle) / spread));
			sum += share.parts.back();
		}
		for (float &part : share.parts)
			part /= sum;
	}
	return all;
}

} // namespace

void Image::resize(int32_t p_width, int32_t p_height, Image::Interpolation p_interpolation) {
	ERR_FAIL_COND(is_empty());
	ERR_FAIL_COND_MSG(!is_size_fine(p_width, p_height), "An image can't have this size.");
	if (p_width == width && p_height == height)
		return;
	const int step = _pixel_size(format);

	// across first: new_width × height
	const std::vector<Share> columns = shares(p_interpolation, width, p_width);
	std::vector<float> narrow(size_t(p_width) * height * step);
	std::vector<float> line(size_t(width) * step);
	float *out = narrow.data();
	for (int y = 0; y < height; y++) {
		const uint8_t *from = _at(0, y);
		for (int x = 0; x < width; x++, from += step)
			for (int i = 0; i < step; i++)
				line[x * step + i] = from[i];
		for (const Share &share : columns) {
			float sum[4] = {};
			const float *pixel = &line[size_t(share.first) * step];
			for (float part : share.parts)
				for (int i = 0; i < step; i++)
					sum[i] += *pixel++ * part;
			out = std::copy_n(sum, step, out);
		}
	}

	// then down
	const std::vector<Share> rows = shares(p_interpolation, height, p_height);
	const size_t pitch = size_t(p_width) * step;
	std::vector<uint8_t> resized(pitch * p_height);
	std::vector<float> sums(pitch);
	for (int y = 0; y < p_height; y++) {
		std::fill(sums.begin(), sums.end(), 0.0f);
		const float *from = &narrow[rows[y].first * pitch];
		for (float part : rows[y].parts)
			for (float &sum : sums)
				sum += *from++ * part;
		for (size_t x = 0; x < pitch; x++)
			resized[y * pitch + x] = uint8_t(std::clamp(sums[x], 0.0f, 255.0f) + 0.5f);
	}
	const bool had_mipmaps = mipmaps;
	_take(p_width, p_height, format, std::move(resized));
	mipmaps = had_mipmaps;
}

} // namespace godot
