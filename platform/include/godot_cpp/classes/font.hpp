#pragma once

#include <godot_cpp/classes/global_constants.hpp>
#include <godot_cpp/classes/resource.hpp>
#include <godot_cpp/classes/text_server.hpp>
#include <godot_cpp/variant/vector2.hpp>

#include <memory>

namespace godot {

class FontFace;
struct FontStack;

class Font : public Resource {
	ENGINE_CLASS(Font, Resource)

protected:
	static void _bind_methods();

public:
	Font();
	~Font();

	void set_fallbacks(const TypedArray<Font> &fallbacks); // asked in order for the characters that this one lacks
	TypedArray<Font> get_fallbacks() const { return fallbacks; }
	// The largest of the font and its fallbacks.
	float get_height(int32_t font_size = 16) const;
	Vector2 get_string_size(const String &text, HorizontalAlignment alignment = HORIZONTAL_ALIGNMENT_LEFT, float width = -1, int32_t font_size = 16) const;
	Vector2 get_char_size(int64_t character, int32_t font_size) const;

	// ---- the runtime's side (gui/text_shaping.h)
	const FontStack &_stack() const; // this face and those of the fallbacks

protected:
	std::shared_ptr<FontFace> face; // null: nothing loaded
	void _faces_changed();

private:
	TypedArray<Font> fallbacks;
	mutable std::unique_ptr<FontStack> stack;
	void _collect(std::vector<std::shared_ptr<FontFace>> &faces, int depth) const;
};

} // namespace godot
