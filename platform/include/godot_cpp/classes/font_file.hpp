#pragma once

#include <godot_cpp/classes/font.hpp>
#include <godot_cpp/variant/packed_byte_array.hpp>

namespace godot {

// A font from a TTF or OTF file.
class FontFile : public Font {
	ENGINE_CLASS(FontFile, Font)

protected:
	static void _bind_methods();

public:
	Error load_dynamic_font(const String &path);
	void set_data(const PackedByteArray &data);
	void set_generate_mipmaps(bool enable) { generate_mipmaps = enable; }
	bool get_generate_mipmaps() const { return generate_mipmaps; }

	void _copy_from(const Resource &other, bool subresources) override;

private:
	bool generate_mipmaps = false;
};

} // namespace godot
