#include "gui/text_shaping.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_STROKER_H
#include <fribidi.h>
#include <hb-ot.h>
#include <hb.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <unordered_map>

namespace godot {

uint64_t shaped_line_count = 0;

namespace {

constexpr int kWholePixelsAbove = 20; // letters of larger fonts advance by whole units
constexpr float kLargestPicture = 256; // pixels; larger letters are enlarged when drawn
constexpr size_t kRemembered = 1500; // lines in each of the two generations of the cache
constexpr char32_t kEllipsis = U'…';

uint32_t next_id() {
	static uint32_t last = 0;
	return ++last;
}

FT_Library freetype() {
	static FT_Library library = [] {
		FT_Library made = nullptr;
		FT_Init_FreeType(&made);
		return made;
	}();
	return library;
}

bool is_blank(char32_t c) {
	return c == ' ' || c == '\t' || c == 0x200B || c == 0x3000;
}

bool joins(hb_script_t script) {
	return script == HB_SCRIPT_ARABIC || script == HB_SCRIPT_SYRIAC || script == HB_SCRIPT_MANDAIC;
}

} // namespace

// Faces

struct FontFace::Handles {
	std::vector<uint8_t> bytes;
	FT_Face drawn = nullptr;
	hb_font_t *shaped = nullptr;
	unsigned units_per_em = 1000;

	~Handles() {
		hb_font_destroy(shaped);
		if (drawn)
			FT_Done_Face(drawn);
	}
};

FontFace::FontFace(std::unique_ptr<Handles> &&handles) : id(next_id()), handles(std::move(handles)) {}
FontFace::~FontFace() = default;

std::shared_ptr<FontFace> FontFace::open(std::vector<uint8_t> bytes) {
	auto handles = std::make_unique<Handles>();
	handles->bytes = std::move(bytes);
	const std::vector<uint8_t> &data = handles->bytes;
	if (data.empty() || FT_New_Memory_Face(freetype(), data.data(), FT_Long(data.size()), 0, &handles->drawn) != 0)
		return nullptr;
	if (!FT_IS_SCALABLE(handles->drawn))
		return nullptr;
	hb_blob_t *blob = hb_blob_create(reinterpret_cast<const char *>(data.data()), unsigned(data.size()), HB_MEMORY_MODE_READONLY, nullptr, nullptr);
	hb_face_t *face = hb_face_create(blob, 0);
	hb_blob_destroy(blob);
	handles->units_per_em = hb_face_get_upem(face);
	handles->shaped = hb_font_create(face);
	hb_face_destroy(face);

	std::shared_ptr<FontFace> made(new FontFace(std::move(handles)));
	hb_font_extents_t extents = {};
	if (hb_font_get_h_extents(made->handles->shaped, &extents)) {
		made->ascent = float(extents.ascender) / made->handles->units_per_em;
		made->descent = -float(extents.descender) / made->handles->units_per_em;
	}
	return made;
}

bool FontFace::has(char32_t character) const {
	hb_codepoint_t glyph;
	return hb_font_get_nominal_glyph(handles->shaped, character, &glyph);
}

FontStack::FontStack(std::vector<std::shared_ptr<FontFace>> faces) : faces(std::move(faces)), id(next_id()) {
	for (const auto &face : this->faces) {
		highest = std::max(highest, face->ascent);
		deepest = std::max(deepest, face->descent);
	}
}

float FontStack::ascent(int size) const {
	return std::round(highest * size);
}

float FontStack::descent(int size) const {
	return std::round(deepest * size);
}

// Shaping

namespace {

// A text between two line breaks, with the properties of its characters: shared by all lines it is broken into.
struct Paragraph {
	std::u32string_view text;
	std::vector<FriBidiLevel> levels;
	std::vector<hb_script_t> scripts;
	std::vector<const std::shared_ptr<FontFace> *> faces;
	bool right_to_left = false;
};

// For stars and dots that the game's fonts lack: a font of the machine, opened when first needed.
const std::shared_ptr<FontFace> *last_resort(char32_t character) {
	static const std::vector<std::shared_ptr<FontFace>> &faces = *[] {
		auto *found = new std::vector<std::shared_ptr<FontFace>>;
		for (const char *path : { "/usr/share/fonts/truetype/noto/NotoSansSymbols2-Regular.ttf", "/usr/share/fonts/truetype/dejavu/DejaVuSans-Bold.ttf" }) {
			FILE *file = fopen(path, "rb");
			if (!file)
				continue;
			std::vector<uint8_t> bytes;
			uint8_t part[65536];
			for (size_t n; (n = fread(part, 1, sizeof(part), file)) > 0;)
				bytes.insert(bytes.end(), part, part + n);
			fclose(file);
			if (auto face = FontFace::open(std::move(bytes)))
				found->push_back(face);
		}
		return found;
	}();
	for (const auto &face : faces) {
		if (face->has(character))
			return &face;
	}
	return nullptr;
}

const std::shared_ptr<FontFace> *face_for(const FontStack &fonts, char32_t character, const std::shared_ptr<FontFace> *before) {
	hb_unicode_general_category_t category = hb_unicode_general_category(hb_unicode_funcs_get_default(), character);
	bool follows = category == HB_UNICODE_GENERAL_CATEGORY_NON_SPACING_MARK || category == HB_UNICODE_GENERAL_CATEGORY_ENCLOSING_MARK ||
			category == HB_UNICODE_GENERAL_CATEGORY_FORMAT;
	if (before && follows && (category == HB_UNICODE_GENERAL_CATEGORY_FORMAT || (*before)->has(character)))
		return before; // accents and joiners stay with their letter
	for (const auto &face : fonts.faces) {
		if (face->has(character))
			return &face;
	}
	const std::shared_ptr<FontFace> *found = category == HB_UNICODE_GENERAL_CATEGORY_CONTROL ? nullptr : last_resort(character);
	return found ? found : &fonts.faces[0];
}

Paragraph analyse(const FontStack &fonts, std::u32string_view text, BaseDirection direction) {
	Paragraph p;
	p.text = text;
	int length = int(text.size());
	p.levels.resize(length);
	p.scripts.resize(length);
	p.faces.resize(length);
	if (length == 0) {
		p.right_to_left = direction == BaseDirection::RIGHT_TO_LEFT;
		return p;
	}

	const auto *characters = reinterpret_cast<const FriBidiChar *>(text.data());
	std::vector<FriBidiCharType> types(length);
	std::vector<FriBidiBracketType> brackets(length);
	fribidi_get_bidi_types(characters, length, types.data());
	fribidi_get_bracket_types(characters, length, types.data(), brackets.data());
	if (direction == BaseDirection::BY_TEXT) { // the first letter decides, also one inside an isolate
		auto first = std::find_if(types.begin(), types.end(), [](FriBidiCharType type) { return FRIBIDI_IS_LETTER(type); });
		direction = first != types.end() && FRIBIDI_IS_RTL(*first) ? BaseDirection::RIGHT_TO_LEFT : BaseDirection::LEFT_TO_RIGHT;
	}
	FriBidiParType base = direction == BaseDirection::RIGHT_TO_LEFT ? FRIBIDI_PAR_RTL : FRIBIDI_PAR_LTR;
	if (fribidi_get_par_embedding_levels_ex(types.data(), brackets.data(), length, &base, p.levels.data()) == 0)
		std::fill(p.levels.begin(), p.levels.end(), 0); // out of memory: left to right
	p.right_to_left = FRIBIDI_IS_RTL(base);

	hb_script_t script = HB_SCRIPT_COMMON;
	const std::shared_ptr<FontFace> *before = nullptr;
	for (int i = 0; i < length; i++) {
		hb_script_t own = hb_unicode_script(hb_unicode_funcs_get_default(), text[i]);
		if (own != HB_SCRIPT_COMMON && own != HB_SCRIPT_INHERITED && own != HB_SCRIPT_UNKNOWN)
			script = own;
		p.scripts[i] = script;
		before = p.faces[i] = face_for(fonts, text[i], before);
	}
	for (int i = length - 1; i > 0; i--) { // signs before the first letter take its script
		if (p.scripts[i - 1] == HB_SCRIPT_COMMON)
			p.scripts[i - 1] = p.scripts[i];
	}
	return p;
}

struct Run {
	int first, last;
	FriBidiLevel level;
};

// The runs of the characters from first to last (exclusive) that are drawn in one piece, in their order on the line.
std::vector<Run> visual_runs(const Paragraph &p, int first, int last) {
	std::vector<Run> runs;
	for (int i = first; i < last; i++) {
		bool same = i > first && p.levels[i] == p.levels[i - 1] && p.scripts[i] == p.scripts[i - 1] && p.faces[i] == p.faces[i - 1];
		if (same)
			runs.back().last = i + 1;
		else
			runs.push_back({ i, i + 1, p.levels[i] });
	}
	int highest = 0;
	for (const Run &run : runs)
		highest = std::max<int>(highest, run.level);
	for (int level = highest; level > 0; level--) { // reverse every stretch at this level or above
		for (size_t i = 0; i < runs.size(); i++) {
			size_t end = i;
			while (end < runs.size() && runs[end].level >= level)
				end++;
			std::reverse(runs.begin() + i, runs.begin() + end);
			i = std::max(i, end);
		}
	}
	return runs;
}

void shape_run(const Paragraph &p, const Run &run, int size, int offset, ShapedLine &line) {
	static hb_buffer_t *buffer = hb_buffer_create();
	const std::shared_ptr<FontFace> &face = *p.faces[run.first];
	bool backwards = run.level % 2 == 1;

	hb_buffer_clear_contents(buffer);
	hb_buffer_add_utf32(buffer, reinterpret_cast<const uint32_t *>(p.text.data()), int(p.text.size()), unsigned(run.first), run.last - run.first);
	hb_buffer_set_direction(buffer, backwards ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
	hb_buffer_set_script(buffer, p.scripts[run.first]);
	// direction marks are never drawn, even where a face has a glyph for them
	hb_buffer_set_flags(buffer, HB_BUFFER_FLAG_REMOVE_DEFAULT_IGNORABLES);
	hb_shape(face->handles->shaped, buffer, nullptr, 0);

	unsigned count = 0;
	const hb_glyph_info_t *infos = hb_buffer_get_glyph_infos(buffer, &count);
	const hb_glyph_position_t *positions = hb_buffer_get_glyph_positions(buffer, &count);
	float unit = float(size) / face->handles->units_per_em;
	bool joined = joins(p.scripts[run.first]); // rounding each letter would tear a joined word
	bool whole = size > kWholePixelsAbove;

	float start = line.width;
	float x = start;
	for (unsigned i = 0; i < count; i++) {
		if (p.text[infos[i].cluster] < ' ')
			continue;
		int first = int(infos[i].cluster), last = run.last;
		for (int step = backwards ? -1 : 1, n = int(i) + step; n >= 0 && n < int(count); n += step) {
			if (int(infos[n].cluster) != first) {
				last = int(infos[n].cluster);
				break;
			}
		}
		float advance = positions[i].x_advance * unit;
		if (whole && !joined)
			advance = std::round(advance);
		line.glyphs.push_back({ face.get(), infos[i].codepoint, x + positions[i].x_offset * unit, -positions[i].y_offset * unit, advance, first - offset, last - offset, backwards });
		x += advance;
	}
	if (whole && joined)
		x = start + std::round(x - start);
	line.width = x;
	if (std::find(line.keep.begin(), line.keep.end(), face) == line.keep.end())
		line.keep.push_back(face);
}

// `place`: where the paragraph begins in the whole text. The glyphs count from the line's own first character.
Line make_line(const Paragraph &p, int size, int first, int last, int place) {
	shaped_line_count++;
	auto line = std::make_shared<ShapedLine>();
	line->right_to_left = p.right_to_left;
	line->first = place + first;
	line->last = place + last;
	for (const Run &run : visual_runs(p, first, last))
		shape_run(p, run, size, first, *line);
	return line;
}

// Width of every character in the unbroken paragraph; the letters of a ligature share what it takes.
std::vector<float> measure(const Paragraph &p, int size) {
	std::vector<float> widths(p.text.size());
	Line whole = make_line(p, size, 0, int(p.text.size()), 0);
	for (const PlacedGlyph &glyph : whole->glyphs) {
		for (int i = glyph.first; i < glyph.last; i++)
			widths[i] += glyph.advance / (glyph.last - glyph.first);
	}
	return widths;
}

void break_paragraph(const Paragraph &p, int size, int place, LineBreaks breaks, float width, std::vector<Line> &lines) {
	int length = int(p.text.size());
	if (breaks == LineBreaks::NONE || length == 0) {
		lines.push_back(make_line(p, size, 0, length, place));
		return;
	}
	std::vector<float> widths = measure(p, size);
	constexpr float kRounding = 0.01f;
	int first = 0;
	while (first < length) {
		float filled = 0;
		int word_end = -1; // the last place in this line where it may break
		int next = first;
		for (; next < length; next++) {
			bool blank = is_blank(p.text[next]);
			if (!blank && filled + widths[next] > width + kRounding && next > first) {
				if (breaks == LineBreaks::ANYWHERE || (word_end < 0 && breaks == LineBreaks::WORDS_OR_ANYWHERE))
					break;
				if (word_end >= 0) {
					next = word_end;
					break;
				}
			}
			filled += widths[next];
			if (blank || (p.text[next] == '-' && next > first && !is_blank(p.text[next - 1])))
				word_end = next + 1;
		}
		int end = next;
		while (end > first && is_blank(p.text[end - 1])) // blanks at the break are not drawn
			end--;
		if (next == length)
			end = length;
		lines.push_back(make_line(p, size, first, end, place));
		first = next;
	}
}

// Two generations: when the young one is full it becomes the old one, and what nobody asked for since is forgotten.
template <class T>
class Remembered {
public:
	const T *find(const std::u32string &key) {
		if (auto it = young.find(key); it != young.end())
			return &it->second;
		auto it = old.find(key);
		if (it == old.end())
			return nullptr;
		T value = std::move(it->second);
		old.erase(it);
		return &add(key, std::move(value));
	}

	const T &add(const std::u32string &key, T value) {
		if (young.size() >= kRemembered) {
			old = std::move(young);
			young.clear();
		}
		return young[key] = std::move(value);
	}

private:
	std::unordered_map<std::u32string, T> young, old;
};

std::vector<Line> shape_anew(const FontStack &fonts, int size, std::u32string_view text, BaseDirection direction, LineBreaks breaks, float width) {
	std::vector<Line> lines;
	size_t first = 0;
	while (true) {
		size_t end = std::min(text.find(U'\n', first), text.size());
		Paragraph p = analyse(fonts, text.substr(first, end - first), direction);
		break_paragraph(p, size, int(first), breaks, width, lines);
		if (end == text.size())
			return lines;
		first = end + 1;
	}
}

} // namespace

std::vector<Line> shape_lines(const FontStack &fonts, int size, std::u32string_view text, BaseDirection direction, LineBreaks breaks, float width) {
	static auto &known = *new Remembered<std::vector<Line>>;
	if (fonts.faces.empty())
		return { std::make_shared<ShapedLine>() };
	uint32_t width_bits = 0;
	if (breaks != LineBreaks::NONE)
		std::memcpy(&width_bits, &width, sizeof(width));
	std::u32string key = { char32_t(fonts.id), char32_t(size), char32_t(direction), char32_t(breaks), char32_t(width_bits) };
	key += text;
	if (const std::vector<Line> *lines = known.find(key))
		return *lines;
	return known.add(key, shape_anew(fonts, size, text, direction, breaks, width));
}

Line shape_line(const FontStack &fonts, int size, std::u32string_view text, BaseDirection direction) {
	if (text.find(U'\n') == text.npos)
		return shape_lines(fonts, size, text, direction)[0];
	std::u32string single(text);
	std::replace(single.begin(), single.end(), U'\n', U' ');
	return shape_lines(fonts, size, single, direction)[0];
}

Line shape_trimmed(const FontStack &fonts, int size, std::u32string_view text, BaseDirection direction, float width, bool ellipsis) {
	Line whole = shape_line(fonts, size, text, direction);
	if (whole->width <= width || text.empty())
		return whole;
	// the base direction is that of the whole text, also when its Arabic part is cut away
	BaseDirection base = whole->right_to_left ? BaseDirection::RIGHT_TO_LEFT : BaseDirection::LEFT_TO_RIGHT;
	Line best = shape_line(fonts, size, ellipsis ? std::u32string_view(&kEllipsis, 1) : std::u32string_view(), base);
	size_t fits = 0, too_long = text.size();
	while (fits + 1 < too_long) {
		size_t middle = (fits + too_long) / 2;
		std::u32string cut(text.substr(0, middle));
		while (!cut.empty() && is_blank(cut.back()))
			cut.pop_back();
		if (ellipsis)
			cut += kEllipsis;
		Line line = shape_line(fonts, size, cut, base);
		if (line->width <= width) {
			best = line;
			fits = middle;
		} else {
			too_long = middle;
		}
	}
	return best;
}

float ShapedLine::caret_x(int character) const {
	const PlacedGlyph *before = nullptr;
	for (const PlacedGlyph &glyph : glyphs) {
		if (character >= glyph.first && character < glyph.last) { // inside a ligature: a part of its width
			float part = glyph.advance * (character - glyph.first) / (glyph.last - glyph.first);
			return glyph.backwards ? glyph.x + glyph.advance - part : glyph.x + part;
		}
		if (glyph.last == character)
			before = &glyph;
	}
	if (before)
		return before->backwards ? before->x : before->x + before->advance;
	return right_to_left == (character > 0) ? 0 : width;
}

int ShapedLine::character_at(float x) const {
	int best = right_to_left == (x > width / 2) ? 0 : last - first;
	float distance = std::abs(caret_x(best) - x);
	for (int i = 0; i <= last - first; i++) {
		float d = std::abs(caret_x(i) - x);
		if (d < distance) {
			distance = d;
			best = i;
		}
	}
	return best;
}

// Atlas

bool AtlasPacker::place(int width, int height, AtlasPlace &place) {
	// in whole gutters, so that the smaller copies of a picture are the same wherever it lies
	const int w = (width + 2 * gutter - 1) / gutter * gutter, h = height + gutter;
	if (w + gutter > page_size || h + gutter > page_size)
		return false;
	Shelf *best = nullptr;
	for (Shelf &shelf : shelves) {
		if (shelf.height >= h && shelf.filled + w <= page_size && (!best || shelf.height < best->height))
			best = &shelf;
	}
	if (!best || best->height > h + h / 3 + 8) { // a new shelf rather than wasting a high one
		int room = (h + 7) & ~7;
		if (pages == 0 || bottom + room > page_size) {
			if (best) { // better a wasted corner than another page
				room = 0;
			} else {
				pages++;
				bottom = gutter;
				room = std::min(room, page_size - bottom);
			}
		}
		if (room > 0) {
			shelves.push_back({ pages - 1, bottom, room, gutter });
			bottom += room;
			best = &shelves.back();
		}
	}
	place = { uint16_t(best->page), uint16_t(best->filled), uint16_t(best->y), uint16_t(width), uint16_t(height) };
	best->filled += w;
	return true;
}

void AtlasPacker::clear() {
	pages = bottom = 0;
	shelves.clear();
}

struct GlyphAtlas::Known {
	struct Key {
		uint32_t face, glyph, size, outline_and_quarter; // sizes in 64ths of a pixel
		bool operator==(const Key &) const = default;
	};
	struct Hash {
		size_t operator()(const Key &k) const {
			uint64_t h = (uint64_t(k.face) << 32 | k.glyph) * 0x9E3779B97F4A7C15ull;
			h ^= h >> 29;
			h = (h + (uint64_t(k.size) << 32 | k.outline_and_quarter)) * 0xBF58476D1CE4E5B9ull;
			return h ^ h >> 32;
		}
	};
	std::unordered_map<Key, GlyphPicture, Hash> pictures;
};

GlyphAtlas::GlyphAtlas(int gutter) : packer(PAGE_SIZE, gutter), known(std::make_unique<Known>()) {}
GlyphAtlas::~GlyphAtlas() = default;

void GlyphAtlas::clear() {
	known->pictures.clear();
	packer.clear();
	pages.clear();
	emptied++;
}

const GlyphPicture &GlyphAtlas::picture(const FontFace &face, uint32_t glyph, float pixel_size, float outline, int quarter) {
	float scale = std::max(1.0f, pixel_size / kLargestPicture);
	auto size = uint32_t(std::max(1.0f, std::round(pixel_size / scale * 64)));
	auto reach = uint32_t(std::round(outline / scale * 64));
	auto [it, is_new] = known->pictures.try_emplace({ face.id, glyph, size, reach << 2 | uint32_t(quarter & 3) });
	GlyphPicture &made = it->second;
	if (!is_new)
		return made;

	made.scale = scale;
	FT_Face drawn = face.handles->drawn;
	FT_Set_Char_Size(drawn, 0, FT_F26Dot6(size), 72, 72);
	FT_Glyph shape = nullptr;
	if (FT_Load_Glyph(drawn, glyph, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) != 0 || FT_Get_Glyph(drawn->glyph, &shape) != 0)
		return made;
	if (reach > 0) {
		FT_Stroker stroker;
		FT_Stroker_New(freetype(), &stroker);
		FT_Stroker_Set(stroker, FT_Fixed(reach), FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
		FT_Glyph_StrokeBorder(&shape, stroker, false, true);
		FT_Stroker_Done(stroker);
	}
	FT_Vector shift = { (quarter & 3) * 16, 0 };
	if (FT_Glyph_To_Bitmap(&shape, FT_RENDER_MODE_NORMAL, &shift, true) != 0) {
		FT_Done_Glyph(shape);
		return made;
	}
	auto *picture = reinterpret_cast<FT_BitmapGlyph>(shape);
	const FT_Bitmap &bitmap = picture->bitmap;
	AtlasPlace place;
	if (bitmap.width > 0 && bitmap.rows > 0 && packer.place(int(bitmap.width), int(bitmap.rows), place)) {
		while (int(pages.size()) < packer.page_count())
			pages.push_back({ std::vector<uint8_t>(PAGE_SIZE * PAGE_SIZE), 0 });
		Page &page = pages[place.page];
		for (unsigned y = 0; y < bitmap.rows; y++)
			std::memcpy(&page.pixels[(place.y + y) * PAGE_SIZE + place.x], bitmap.buffer + ptrdiff_t(y) * bitmap.pitch, bitmap.width);
		page.version = ++changes;
		made.place = place;
		made.left = float(picture->left);
		made.top = -float(picture->top);
	}
	FT_Done_Glyph(shape);
	return made;
}

} // namespace godot
