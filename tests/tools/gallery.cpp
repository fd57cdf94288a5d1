// Draws the models that tests/gallery/ names, so that they can be looked at while they are written.

#include "support/gallery.h"
#include "support/picture.h"

#include "game/models/icons.h"
#include "game/models/models.h"
#include "gui/text_shaping.h"
#include "render/gl.h"
#include "render/renderer.h"
#include "support/start_game.h"

#include <godot_cpp/classes/font.hpp>
#include <godot_cpp/classes/resource_loader.hpp>
#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/core/gate.hpp>

#include <fnmatch.h>

#include <algorithm>
#include <filesystem>
#include <string>
#include <vector>

using namespace godot;

namespace {

constexpr int kCell = 240, kText = 22, kColumns = 5, kRows = 4;
constexpr int kIcon = 48; // as small as the game shows them, drawn twice as large
constexpr size_t kPortraits = 8; // more than that come on sheets

// Black letters, centred below a picture.
void write(const Ref<Image> &sheet, const std::string &name, const Vector2i &middle) {
	static const Ref<Font> &font = *new Ref<Font>(ResourceLoader::get_singleton()->load("res://assets/fonts/NotoSans-Black.ttf"));
	if (font.is_null())
		return;
	static GlyphAtlas &atlas = *new GlyphAtlas(1);
	const Line line = shape_line(font->_stack(), 14, std::u32string(name.begin(), name.end()));
	for (const PlacedGlyph &glyph : line->glyphs) {
		const GlyphPicture &picture = atlas.picture(*glyph.face, glyph.index, 14);
		for (int y = 0; y < picture.place.height; y++) {
			for (int x = 0; x < picture.place.width; x++) {
				const uint8_t ink = atlas.page(picture.place.page)[(picture.place.y + y) * GlyphAtlas::PAGE_SIZE + picture.place.x + x];
				const Vector2i at = middle + Vector2i(int(glyph.x - line->width / 2 + picture.left) + x, int(picture.top) + y);
				if (ink && at.x >= 0 && at.x < sheet->get_width() && at.y >= 0 && at.y < sheet->get_height())
					sheet->set_pixel(at.x, at.y, sheet->get_pixel(at.x, at.y).lerp(Color(0, 0, 0), float(ink) / 255));
			}
		}
	}
}

void save(const Ref<Image> &image, const std::string &file) {
	if (image->save_png(String::utf8(file.c_str())) == OK)
		printf("%s\n", file.c_str());
	else
		fprintf(stderr, "gallery: can't write %s\n", file.c_str());
}

struct Sheet {
	std::string folder;
	int cell = kCell, columns = kColumns, rows = kRows;
	Ref<Image> image;
	int used = 0, number = 1;

	void add(const std::string &name, const Ref<Image> &picture) {
		if (image.is_null()) {
			image = Image::create_empty(cell * columns, (cell + kText) * rows, false, Image::FORMAT_RGBA8);
			image->fill(Color(1, 1, 1));
		}
		const Vector2i corner(used % columns * cell, used / columns * (cell + kText)), size = picture->get_size();
		image->blit_rect(picture, Rect2i(Vector2i(), size), corner + (Vector2i(cell, cell) - size) / 2);
		write(image, name, corner + Vector2i(cell / 2, cell + 16));
		if (++used == columns * rows)
			finish();
	}
	void finish() {
		if (image.is_valid())
			save(image->get_region(Rect2i(0, 0, cell * columns, (used + columns - 1) / columns * (cell + kText))), folder + "/sheet_" + std::to_string(number++) + ".png");
		image.unref();
		used = 0;
	}
};

// The game's own icon of a model.
Ref<Image> icon(SceneTree *tree, const GalleryEntry *entry) {
	const Callable build = Models::builder([entry] { return entry->build(); });
	const Ref<Texture2D> texture = Icons::get(entry->name.c_str(), build, Vector2i(kIcon, kIcon), Icons::default_view);
	for (int i = 0; i < 10; i++) {
		tree->_frame(0.02);
		render::draw_frame();
	}
	Ref<Image> seen = texture->get_image();
	for (int y = 0; y < kIcon; y++)
		for (int x = 0; x < kIcon; x++) {
			const Color drawn = seen->get_pixel(x, y);
			seen->set_pixel(x, y, Color::html("eef2f6").lerp(Color(drawn, 1), drawn.a));
		}
	seen->resize(kIcon * 2, kIcon * 2, Image::INTERPOLATE_NEAREST);
	return seen;
}

// Four sides in one picture, or one side by day, in autumn, in winter and at night.
Ref<Image> portrait(Node3D *node, bool seasons) {
	constexpr int kSide = 480;
	Ref<Image> all = Image::create_empty(kSide * 2, kSide * 2, false, Image::FORMAT_RGBA8);
	const Vector3 from[] = { { 0.7f, 0.6f, 1 }, { -1, 0.5f, 0.4f }, { 0.3f, 0.4f, -1 }, { 0.05f, 1, 0.35f } };
	for (int i = 0; i < 4; i++) {
		Shot shot;
		if (seasons)
			shot.season = Season(i);
		else
			shot.from = from[i];
		const Ref<Image> one = picture(node, Vector2i(kSide, kSide), shot);
		all->blit_rect(one, Rect2i(0, 0, kSide, kSide), Vector2i(i % 2, i / 2) * kSide);
	}
	return all;
}

} // namespace

int main(int argc, char **argv) {
	gate_open = true;
	const bool seasons = argc > 1 && std::string(argv[1]) == "--seasons";
	const bool icons = argc > 1 && std::string(argv[1]) == "--icons";
	if (seasons || icons)
		argc--, argv++;
	if (argc < 2 || argv[1][0] == '-') {
		printf("usage: gallery FOLDER [NAME …]\n       gallery --seasons FOLDER NAME …\n       gallery --icons FOLDER [NAME …]\n"
			   "Many models come on sheets, a few in large pictures. A name may hold * and ?.\n");
		return 1;
	}
	std::error_code fault;
	std::filesystem::create_directories(argv[1], fault);
	start_game();
	if (icons) { // they are made from frames of a window
		setenv("SDL_VIDEODRIVER", "offscreen", 1);
		gl::open_window("gallery", 64, 64);
	}
	SceneTree *tree = memnew(SceneTree);
	tree->_start();

	std::vector<const GalleryEntry *> entries;
	for (const GalleryEntry *entry = GalleryEntry::first; entry; entry = entry->next)
		if (argc == 2 || std::any_of(argv + 2, argv + argc, [entry](const char *wanted) { return fnmatch(wanted, entry->name.c_str(), 0) == 0; }))
			entries.push_back(entry);
	std::sort(entries.begin(), entries.end(), [](const GalleryEntry *a, const GalleryEntry *b) { return a->name < b->name; });
	if (entries.empty())
		fprintf(stderr, "gallery: there is no such model\n");

	Sheet sheet;
	sheet.folder = argv[1];
	if (icons)
		sheet.cell = 120, sheet.columns = 10, sheet.rows = 7;
	for (const GalleryEntry *entry : entries) {
		if (icons) {
			sheet.add(entry->name, icon(tree, entry));
			continue;
		}
		Node3D *node = entry->build();
		if (!node) {
			fprintf(stderr, "gallery: %s gives no node\n", entry->name.c_str());
			continue;
		}
		if (argc == 2 || (entries.size() > kPortraits && !seasons))
			sheet.add(entry->name, picture(node, Vector2i(kCell, kCell)));
		else
			save(portrait(node, seasons), std::string(argv[1]) + "/" + entry->name + ".png");
		memdelete(node);
	}
	sheet.finish();
	memdelete(tree);
	return entries.empty();
}
