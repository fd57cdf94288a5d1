#pragma once

#include <godot_cpp/classes/resource.hpp>
#include <godot_cpp/variant/color.hpp>

#include <unordered_map>

namespace godot {

class Font;
class StyleBox;
class Texture2D;

// Fonts, colours, sizes and boxes for a control and everything below it; by name and class.
class Theme : public Resource {
	ENGINE_CLASS(Theme, Resource)

protected:
	static void _bind_methods();

public:
	Theme();
	~Theme();

	void set_default_font(const Ref<Font> &font);
	Ref<Font> get_default_font() const;
	void set_default_font_size(int32_t font_size); // -1: none
	int32_t get_default_font_size() const { return default_font_size; }

	void set_icon(const StringName &name, const StringName &theme_type, const Ref<Texture2D> &texture);
	void set_stylebox(const StringName &name, const StringName &theme_type, const Ref<StyleBox> &box);
	void set_font_size(const StringName &name, const StringName &theme_type, int32_t font_size);
	void set_color(const StringName &name, const StringName &theme_type, const Color &color);
	void set_constant(const StringName &name, const StringName &theme_type, int32_t constant);

	// ---- the runtime's side
	struct Key {
		StringName name, type;
		bool operator==(const Key &other) const { return name == other.name && type == other.type; }
	};
	struct KeyHash {
		size_t operator()(const Key &key) const;
	};
	template <class T>
	using Items = std::unordered_map<Key, T, KeyHash>;
	Items<Ref<Texture2D>> icons;
	Items<Ref<StyleBox>> styles;
	Items<int32_t> constants, font_sizes;
	Items<Color> colors;

	static const Ref<Theme> &_get_engine_default(); // for what no other theme has
	static const Ref<StyleBox> &_get_empty_style(); // for a name that nobody knows

private:
	Ref<Font> default_font;
	int32_t default_font_size = -1;
};

} // namespace godot
