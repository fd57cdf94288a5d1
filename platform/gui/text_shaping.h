#pragma once

// Text to glyphs: which face draws each character, joined letters, right-to-left order, line breaks, and the glyphs'
// pictures. Knows nothing of controls; labels in the 3D world use it as well.

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace godot {

// One font file, kept in memory for as long as somebody shapes or draws with it.
class FontFace {
public:
	static std::shared_ptr<FontFace> open(std::vector<uint8_t> bytes); // null: not a font
	~FontFace();
	FontFace(const FontFace &) = delete;

	bool has(char32_t character) const;

	float ascent = 0, descent = 0; // in em, both positive
	const uint32_t id; // never reused
	struct Handles;
	std::unique_ptr<Handles> handles;

private:
	explicit FontFace(std::unique_ptr<Handles> &&handles);
};

// A font with its fallbacks, asked in this order for every character. Shaped lines are remembered by `id`: a changed
// list needs a new one.
struct FontStack {
	explicit FontStack(std::vector<std::shared_ptr<FontFace>> faces);

	float ascent(int size) const; // whole units, so that lines stand on whole pixels
	float descent(int size) const;
	float line_height(int size) const { return ascent(size) + descent(size); }

	const std::vector<std::shared_ptr<FontFace>> faces;
	const uint32_t id;

private:
	float highest = 0, deepest = 0; // in em
};

enum class BaseDirection : uint8_t { BY_TEXT, LEFT_TO_RIGHT, RIGHT_TO_LEFT };
enum class LineBreaks : uint8_t { NONE, ANYWHERE, WORDS, WORDS_OR_ANYWHERE }; // as TextServer counts them; WORDS: a longer word sticks out

struct PlacedGlyph {
	const FontFace *face;
	uint32_t index; // in the face
	float x, y; // of the pen, from the left end of the baseline, y down
	float advance;
	int first, last; // the characters it stands for: first up to, not including, last
	bool backwards; // right to left
};

// One line, glyphs from left to right.
struct ShapedLine {
	std::vector<PlacedGlyph> glyphs;
	float width = 0;
	bool right_to_left = false; // base direction
	int first = 0, last = 0; // its characters in the whole text

	float caret_x(int character) const; // where the caret stands before this character
	int character_at(float x) const; // the caret place nearest to x

	std::vector<std::shared_ptr<FontFace>> keep; // faces in use
};
using Line = std::shared_ptr<const ShapedLine>;

// Both cache recent lines. Line breaks in the text always break; `width` counts only with `breaks`.
Line shape_line(const FontStack &fonts, int size, std::u32string_view text, BaseDirection direction = BaseDirection::BY_TEXT);
std::vector<Line> shape_lines(const FontStack &fonts, int size, std::u32string_view text, BaseDirection direction = BaseDirection::BY_TEXT,
		LineBreaks breaks = LineBreaks::NONE, float width = 0);
// Cuts a line that is too wide, and ends it with "…".
Line shape_trimmed(const FontStack &fonts, int size, std::u32string_view text, BaseDirection direction, float width, bool ellipsis = true);

// How many lines were really shaped since the start: a still screen shapes none.
extern uint64_t shaped_line_count;

// The place of a picture in an atlas, in pixels of its page.
struct AtlasPlace {
	uint16_t page = 0, x = 0, y = 0, width = 0, height = 0;
};

// Finds room for many small pictures on square pages.
class AtlasPacker {
public:
	AtlasPacker(int page_size, int gutter) : page_size(page_size), gutter(gutter) {}
	bool place(int width, int height, AtlasPlace &place); // false: larger than a page
	void clear();
	int page_count() const { return pages; }

private:
	struct Shelf {
		int page, y, height, filled;
	};
	int page_size, gutter;
	int pages = 0, bottom = 0; // `bottom`: of the last page
	std::vector<Shelf> shelves;
};

struct GlyphPicture {
	AtlasPlace place; // width 0: nothing to draw (blanks)
	float left = 0, top = 0; // from the pen to the picture's corner, y down, in pixels of the picture
	float scale = 1; // pixels asked for per pixel of the picture: above 1 for enormous letters
};

// Pictures of glyphs, one byte per pixel, on square pages that become textures. The gutter of empty pixels between
// them decides how many smaller copies (mipmaps) stay clean.
class GlyphAtlas {
public:
	static constexpr int PAGE_SIZE = 1024;

	explicit GlyphAtlas(int gutter);
	~GlyphAtlas();

	// `quarter`: shifts the picture right by this many quarters of a pixel. `outline`: reach beyond the glyph in pixels.
	const GlyphPicture &picture(const FontFace &face, uint32_t glyph, float pixel_size, float outline = 0, int quarter = 0);

	int page_count() const { return int(pages.size()); }
	const uint8_t *page(int i) const { return pages[i].pixels.data(); }
	uint32_t page_version(int i) const { return pages[i].version; } // a new one after every change, and for every new page
	uint32_t generation() const { return emptied; } // grows when the atlas is emptied: ask for every glyph again
	void clear();

private:
	struct Page {
		std::vector<uint8_t> pixels;
		uint32_t version = 0;
	};
	struct Known;
	std::vector<Page> pages;
	AtlasPacker packer;
	uint32_t changes = 0, emptied = 0;
	std::unique_ptr<Known> known;
};

} // namespace godot
