#pragma once

// What one canvas item drew last, in its own units: kept until it draws again, and put on the screen by canvas_draw.cpp.

#include "gui/text_shaping.h"

#include <godot_cpp/classes/global_constants.hpp>
#include <godot_cpp/classes/ref.hpp>
#include <godot_cpp/classes/texture2d.hpp>
#include <godot_cpp/variant/color.hpp>
#include <godot_cpp/variant/rect2.hpp>
#include <godot_cpp/variant/transform2d.hpp>

#include <cmath>
#include <vector>

namespace godot {

class StyleBox;
struct SurfaceData;

// A rectangle with round corners and a border inside its edges; with `softness`, a shadow that fades out over that distance.
struct DrawnBox {
	Rect2 rect;
	float radii[4] = {}; // by Corner
	float borders[4] = {}; // by Side
	Color fill, border;
	float softness = 0;
};

struct Drawing {
	enum class Kind : uint8_t {
		TRIANGLES, // points with colours, perhaps on a texture
		STRIP, // triangles whose uv is (distance from the middle line, half the width): smooth edges at any scale
		BOX,
		PICTURE, // a rectangle of a texture
		TEXT,
	};
	struct Point {
		Vector2 at, uv;
		Color color;
	};
	struct Part {
		Kind kind = Kind::TRIANGLES;
		uint16_t transform = 0;
		bool tiled = false; // the texture repeats
		bool is_rect = false; // the engine draws neighbouring ones together
		uint32_t first = 0, count = 0; // into the indices; for a box: its number
		Rect2 rect, region; // a picture: where it is drawn, and which part of the texture (0 to 1). A text: its baseline's start
		Color color;
		float font_size = 0, outline = 0;
		Ref<Texture2D> texture;
		Line line;
	};

	std::vector<Part> parts;
	std::vector<Point> points;
	std::vector<uint32_t> indices;
	std::vector<DrawnBox> boxes;
	std::vector<Transform2D> transforms{ Transform2D() }; // by draw_set_transform; the first one changes nothing
	std::vector<const StyleBox *> styles; // only to be compared
	Rect2 bounds; // of all that is drawn
	size_t clip_from = SIZE_MAX; // parts from this one on are clipped to `clip`
	Rect2 clip;
	bool open = false; // while the item draws

	void clear();
	bool uses(const void *resource) const;

	void set_transform(const Transform2D &transform);
	void rect(const Rect2 &rect, const Color &color);
	void box(const DrawnBox &box);
	void style(const Ref<StyleBox> &style, const Rect2 &rect);
	void picture(const Ref<Texture2D> &texture, const Rect2 &rect, const Color &color, const Rect2 &region = Rect2(0, 0, 1, 1), bool tiled = false);
	// `outline`: the size as controls give it, four times as far as it reaches beyond the letters.
	void text(const Line &line, const Vector2 &baseline, int font_size, const Color &color, float outline = 0);
	void line(const Vector2 *points, size_t count, const Color &color, float width, bool antialiased);
	void polygon(const Vector2 *points, size_t count, const Color *colors, size_t color_count, const Vector2 *uvs, const Ref<Texture2D> &texture);
	void triangles(const SurfaceData &surface); // seen from above its xy plane

private:
	Part &add(Kind kind, const Rect2 &bounds);
};

// Swaps left and right in a right-to-left layout.
inline HorizontalAlignment side_in_layout(HorizontalAlignment side, bool right_to_left) {
	if (!right_to_left || (side != HORIZONTAL_ALIGNMENT_LEFT && side != HORIZONTAL_ALIGNMENT_RIGHT))
		return side;
	return side == HORIZONTAL_ALIGNMENT_LEFT ? HORIZONTAL_ALIGNMENT_RIGHT : HORIZONTAL_ALIGNMENT_LEFT;
}

// Where a text begins that leaves `free` units of its room.
inline float text_start(HorizontalAlignment side, float free) {
	return side == HORIZONTAL_ALIGNMENT_CENTER ? std::floor(free / 2) : side == HORIZONTAL_ALIGNMENT_RIGHT ? free : 0;
}

} // namespace godot
