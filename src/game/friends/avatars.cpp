#include "game/friends/avatars.h"

#include "game/friends/avatar_models.h"
#include "game/models/icons.h"
#include "game/models/models.h"
#include "game/profile/save.h"
#include "support/lasting.h"

#include <godot_cpp/classes/dir_access.hpp>
#include <godot_cpp/classes/file_access.hpp>
#include <godot_cpp/classes/hashing_context.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>

namespace godot {

namespace {

constexpr const char *kPhotoDir = "user://avatars/";
constexpr int kHashLength = 16;
constexpr int kPhotoSide = 128, kLeastSide = 16, kMostSide = 256;
constexpr int kMostPngBytes = 24000; // a picture that needs more becomes a JPEG

Dictionary &photo_textures() { // by key
	static Dictionary &textures = lasting<Dictionary>();
	return textures;
}

const AvatarPreset *preset_of(const String &key) {
	return key.begins_with("p:") ? AvatarModels::preset(key.substr(2)) : nullptr;
}

// --- A photo's size according to its header: a small file may unpack to gigabytes. Zero when the header doesn't say.

int64_t big_endian(const PackedByteArray &bytes, int64_t at, int length) {
	if (at + length > bytes.size())
		return 0;
	int64_t value = 0;
	for (int i = 0; i < length; i++)
		value = value << 8 | bytes[at + i];
	return value;
}

struct Sides {
	int64_t width = 0, height = 0;

	bool fit() const { return std::min(width, height) > 0 && std::max(width, height) <= kMostSide; }
};

Sides png_sides(const PackedByteArray &bytes) {
	constexpr int64_t kHeaderChunk = 0x49484452; // "IHDR"
	return big_endian(bytes, 12, 4) == kHeaderChunk ? Sides{ big_endian(bytes, 16, 4), big_endian(bytes, 20, 4) } : Sides();
}

// From segment to segment, up to the first frame. Anything unusual before that ends the search: a decoder might read it
// differently and find another frame.
Sides jpeg_sides(const PackedByteArray &bytes) {
	constexpr int kStart = 0xffd8, kBaseline = 0xffc0, kProgressive = 0xffc2, kFill = 0xffff;
	constexpr int kCodeTable = 0xffc4, kQuantTable = 0xffdb, kRestarts = 0xffdd, kFirstApp = 0xffe0, kLastApp = 0xffef, kComment = 0xfffe;
	if (big_endian(bytes, 0, 2) != kStart)
		return {};
	for (int64_t at = 2;;) {
		const int64_t marker = big_endian(bytes, at, 2), length = big_endian(bytes, at + 2, 2);
		const bool skipped = marker == kCodeTable || marker == kQuantTable || marker == kRestarts || marker == kComment || (marker >= kFirstApp && marker <= kLastApp);
		if (marker >= kBaseline && marker <= kProgressive)
			return { big_endian(bytes, at + 7, 2), big_endian(bytes, at + 5, 2) };
		if (marker == kFill)
			at++;
		else if (skipped && length >= 2)
			at += 2 + length;
		else
			return {};
	}
}

// By its content: a phone gives a picture without its file extension, and extensions can be wrong.
Ref<Image> decode(const PackedByteArray &bytes) {
	if (bytes.is_empty())
		return Ref<Image>();
	Ref<Image> picture;
	picture.instantiate();
	const Error error = bytes[0] == 0x89 ? picture->load_png_from_buffer(bytes) : bytes[0] == 0xff ? picture->load_jpg_from_buffer(bytes) : picture->load_webp_from_buffer(bytes);
	return error == OK ? picture : Ref<Image>();
}

} // namespace

void Avatars::reset_statics() {
	override_key() = String();
	photo_textures().clear();
}

// --- Keys

bool Avatars::valid_key(const String &key) {
	return preset_of(key) || !hash_of(key).is_empty();
}

String Avatars::default_key(const String &seed) {
	const std::span<const AvatarPreset> presets = AvatarModels::presets();
	return presets[uint32_t(UtilityFunctions::hash(seed)) % presets.size()].key();
}

String Avatars::my_key() {
	if (!override_key().is_empty())
		return override_key();
	return valid_key(Save::instance->avatar) ? Save::instance->avatar : default_key(Save::instance->net_token());
}

String &Avatars::override_key() {
	static String &key = lasting<String>();
	return key;
}

String Avatars::hash_of(const String &key) {
	return key.begins_with("u:") && valid_hash(key.substr(2)) ? key.substr(2) : String();
}

// --- What is drawn

Color Avatars::background(const String &key) {
	const AvatarPreset *preset = preset_of(key);
	return preset ? preset->bg : "eceff1"_c;
}

Ref<Texture2D> Avatars::texture(const String &key) {
	if (const AvatarPreset *preset = preset_of(key)) {
		const Callable build = Models::builder([preset] { return AvatarModels::bust(*preset); });
		return Icons::get(String("avatar_") + preset->id, build, AvatarModels::icon_size, AvatarModels::icon_view);
	}
	if (!photo_textures().has(key)) {
		const Ref<Image> photo = decode_photo(photo_bytes(hash_of(key)));
		if (photo.is_null()) // it may still come
			return Ref<Texture2D>();
		photo->generate_mipmaps();
		photo_textures()[key] = ImageTexture::create_from_image(photo);
	}
	return photo_textures()[key];
}

Avatars::Look Avatars::look(const String &key, const String &seed) {
	if (const Ref<Texture2D> picture = texture(key); picture.is_valid())
		return { picture, background(key) };
	const String stand_in = default_key(seed);
	return { texture(stand_in), background(stand_in) };
}

// --- Photos

bool Avatars::valid_hash(const String &hash) {
	if (hash.length() != kHashLength)
		return false;
	for (int i = 0; i < kHashLength; i++)
		if (const char32_t c = hash[i]; (c < '0' || c > '9') && (c < 'a' || c > 'f'))
			return false;
	return true;
}

String Avatars::photo_hash(const PackedByteArray &bytes) {
	Ref<HashingContext> md5;
	md5.instantiate();
	md5->start(HashingContext::HASH_MD5);
	if (!bytes.is_empty())
		md5->update(bytes);
	return md5->finish().hex_encode().left(kHashLength);
}

String Avatars::photo_path(const String &hash) {
	return valid_hash(hash) ? vformat("%s%s.img", kPhotoDir, hash) : String();
}

bool Avatars::has_photo(const String &hash) {
	return valid_hash(hash) && FileAccess::file_exists(photo_path(hash));
}

PackedByteArray Avatars::photo_bytes(const String &hash) {
	return has_photo(hash) ? FileAccess::get_file_as_bytes(photo_path(hash)) : PackedByteArray();
}

Ref<Image> Avatars::decode_photo(const PackedByteArray &bytes) {
	if (bytes.size() < 8 || bytes.size() > kMostPhotoBytes)
		return Ref<Image>();
	const bool is_png = bytes[0] == 0x89;
	if (!(is_png ? png_sides(bytes) : jpeg_sides(bytes)).fit())
		return Ref<Image>();
	const Ref<Image> photo = decode(bytes);
	return photo.is_valid() && Sides{ photo->get_width(), photo->get_height() }.fit() ? photo : Ref<Image>();
}

bool Avatars::store_photo(const String &hash, const PackedByteArray &bytes) {
	if (photo_hash(bytes) != hash || decode_photo(bytes).is_null())
		return false;
	DirAccess::make_dir_recursive_absolute(kPhotoDir);
	const Ref<FileAccess> file = FileAccess::open(photo_path(hash), FileAccess::WRITE);
	if (file.is_null())
		return false;
	file->store_buffer(bytes);
	file->close();
	if (photo_bytes(hash) == bytes)
		return true;
	DirAccess::remove_absolute(photo_path(hash)); // a full disk: half a photo would never be requested again
	return false;
}

String Avatars::import_photo(const String &path) {
	const Ref<Image> picture = decode(FileAccess::get_file_as_bytes(path));
	const int side = picture.is_valid() ? std::min(picture->get_width(), picture->get_height()) : 0;
	if (side < kLeastSide)
		return "COULD NOT OPEN THAT PICTURE";
	const Ref<Image> square = picture->get_region(Rect2i((picture->get_width() - side) / 2, (picture->get_height() - side) / 2, side, side));
	square->convert(Image::FORMAT_RGB8);
	while (square->get_width() >= 4 * kPhotoSide)
		square->shrink_x2();
	square->resize(kPhotoSide, kPhotoSide, Image::INTERPOLATE_LANCZOS);
	return save_photo(square, false);
}

String Avatars::save_photo(const Ref<Image> &image, bool temporary) {
	PackedByteArray bytes = image->save_png_to_buffer();
	if (bytes.size() > kMostPngBytes)
		bytes = image->save_jpg_to_buffer(0.85f);
	if (bytes.size() > kMostPhotoBytes)
		return "THAT PICTURE IS TOO BIG";
	const String hash = photo_hash(bytes);
	if (!store_photo(hash, bytes))
		return "COULD NOT SAVE THE PICTURE";
	if (temporary) {
		override_key() = photo_key(hash);
	} else {
		Save::instance->avatar = photo_key(hash);
		Save::instance->write_file();
	}
	return String();
}

// A round face in front of stripes of any colour
void Avatars::make_test_photo() {
	const Ref<Image> picture = Image::create_empty(kPhotoSide, kPhotoSide, false, Image::FORMAT_RGB8);
	const Color base = Color::from_hsv(float(UtilityFunctions::randf()), 0.6f, 0.9f);
	for (int y = 0; y < kPhotoSide; y++)
		for (int x = 0; x < kPhotoSide; x++)
			picture->set_pixel(x, y, Vector2(x - 64, y - 64).length() > 40 ? dim(base, x & 16 ? 0.7f : 1) : "f2c29b"_c);
	save_photo(picture, true);
}

} // namespace godot
