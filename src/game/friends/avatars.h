#pragma once

#include <godot_cpp/classes/image.hpp>
#include <godot_cpp/classes/ref_counted.hpp>
#include <godot_cpp/classes/texture2d.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

// The players' pictures. A key is "p:" and the id of a preset, or "u:" and the hash of a photo's file.
class Avatars : public RefCounted {
	GDCLASS(Avatars, RefCounted)

public:
	struct Look {
		Ref<Texture2D> texture; // a bust's is clear at first, and emits "changed" when it is drawn
		Color background;
	};

	// ---- Keys
	static bool valid_key(const String &key);
	static String default_key(const String &seed); // the same for every player; the seed is a player's token
	static String my_key();
	static String &override_key(); // mine for this run only, when it isn't empty
	static String photo_key(const String &hash) { return "u:" + hash; }
	static String hash_of(const String &key); // empty unless that is a valid photo key

	// ---- What is drawn
	static Color background(const String &key);
	static Ref<Texture2D> texture(const String &key); // null without a picture
	static Look look(const String &key, const String &seed); // the seed's preset stands in for a missing picture

	// ---- Photos: a PNG or JPEG file, kept under the hash of its bytes
	static constexpr int kMostPhotoBytes = 40000;
	static bool valid_hash(const String &hash); // 16 of 0-9 and a-f: nothing else may name a file
	static String photo_hash(const PackedByteArray &bytes);
	static String photo_path(const String &hash); // empty for what is no hash
	static bool has_photo(const String &hash);
	static PackedByteArray photo_bytes(const String &hash); // empty when there is none
	static Ref<Image> decode_photo(const PackedByteArray &bytes); // null unless it is within the limits
	static bool store_photo(const String &hash, const PackedByteArray &bytes);
	// These two make it my picture, and return why that failed, or nothing.
	static String import_photo(const String &path);
	static String save_photo(const Ref<Image> &image, bool temporary);
	static void make_test_photo();

	static void reset_statics();

protected:
	static void _bind_methods() {}
};

} // namespace godot
