#include "gui/canvas.h"
#include "gui/text_shaping.h"

#include <godot_cpp/classes/file_access.hpp>
#include <godot_cpp/classes/font_file.hpp>

#include "system/loaders.h"
#include "render/bind_value.h"

namespace godot {

ENGINE_CLASS_IMPL(TextServer)
ENGINE_CLASS_IMPL(Font)
ENGINE_CLASS_IMPL(FontFile)

Font::Font() = default;
Font::~Font() = default;

void Font::_bind_methods() {
	BIND_VALUE(Font, ARRAY, fallbacks, set_fallbacks, get_fallbacks);
}

void Font::set_fallbacks(const TypedArray<Font> &to) {
	fallbacks = to;
	_faces_changed();
}

void Font::_faces_changed() {
	bool was_used = stack != nullptr;
	stack.reset();
	emit_changed();
	if (was_used)
		canvas::resource_changed(this);
}

void Font::_collect(std::vector<std::shared_ptr<FontFace>> &faces, int depth) const {
	constexpr int kDeepest = 8; // a font may be its own fallback
	if (face && std::find(faces.begin(), faces.end(), face) == faces.end())
		faces.push_back(face);
	for (int64_t i = 0; i < fallbacks.size() && depth < kDeepest; i++) {
		if (auto *font = Object::cast_to<Font>(fallbacks[i].operator Object *()))
			font->_collect(faces, depth + 1);
	}
}

const FontStack &Font::_stack() const {
	if (!stack) {
		std::vector<std::shared_ptr<FontFace>> faces;
		_collect(faces, 0);
		stack = std::make_unique<FontStack>(std::move(faces));
	}
	return *stack;
}

float Font::get_height(int32_t font_size) const {
	return _stack().line_height(font_size);
}

Vector2 Font::get_string_size(const String &text, HorizontalAlignment alignment, float width, int32_t font_size) const {
	return Vector2(shape_line(_stack(), font_size, text.view())->width, get_height(font_size));
}

Vector2 Font::get_char_size(int64_t character, int32_t font_size) const {
	return get_string_size(String::chr(character), HORIZONTAL_ALIGNMENT_LEFT, -1, font_size);
}

void FontFile::_bind_methods() {
	BIND_VALUE(FontFile, BOOL, generate_mipmaps, set_generate_mipmaps, get_generate_mipmaps);
}

void FontFile::set_data(const PackedByteArray &data) {
	face = FontFace::open(std::vector<uint8_t>(data.ptr(), data.ptr() + data.size()));
	if (!face)
		ERR_PRINT("The data is no font.");
	_faces_changed();
}

Error FontFile::load_dynamic_font(const String &path) {
	PackedByteArray data = FileAccess::get_file_as_bytes(path);
	ERR_FAIL_COND_V_MSG(data.is_empty(), ERR_FILE_CANT_OPEN, "Cannot open font from file: " + path);
	set_data(data);
	return face ? OK : ERR_FILE_CORRUPT;
}

void FontFile::_copy_from(const Resource &other, bool subresources) {
	Font::_copy_from(other, subresources);
	const auto &from = static_cast<const FontFile &>(other);
	face = from.face;
	generate_mipmaps = from.generate_mipmaps;
	_faces_changed();
}

static Ref<Resource> load_font(const String &path) {
	Ref<FontFile> font;
	font.instantiate();
	return font->load_dynamic_font(path) == OK ? font : Ref<FontFile>();
}

void register_font_loaders() {
	for (const char *ending : { "ttf", "otf" })
		add_resource_loader(ending, load_font);
}

} // namespace godot
