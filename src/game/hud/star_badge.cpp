#include "game/hud/star_badge.h"

#include "support/color.h"

#include <algorithm>

namespace godot {

StarBadge *StarBadge::make(bool lit, float size) {
	StarBadge *star = memnew(StarBadge);
	star->lit = lit;
	star->set_custom_minimum_size(Vector2(size, size));
	star->set_v_size_flags(SIZE_SHRINK_CENTER);
	star->set_mouse_filter(MOUSE_FILTER_IGNORE);
	return star;
}

void StarBadge::_draw() {
	const Vector2 middle = get_size() / 2;
	const float radius = std::min(middle.x, middle.y) - 2;
	PackedVector2Array outline, shine;
	for (int i = 0; i < 10; i++) {
		const Vector2 spoke = Vector2::from_angle(float(i * Math_TAU / 10 - Math_PI / 2)) * (i % 2 == 0 ? radius : 0.46f * radius);
		outline.append(middle + spoke);
		shine.append(middle + spoke * 0.55f - Vector2(0.08f, 0.1f) * radius);
	}
	draw_colored_polygon(outline, lit ? "ffc928"_c : "d5dde1"_c);
	draw_colored_polygon(shine, lit ? "fff3b0"_c : "eef2f4"_c);
	const Vector2 tip = outline[0];
	outline.append(tip);
	draw_polyline(outline, lit ? "e07b00"_c : "98a7af"_c, std::max(2.0f, 0.12f * radius), true);
}

} // namespace godot
