#include "game/hud/lang.h"
#include "game/hud/ui.h"

#include <algorithm>
#include <initializer_list>

namespace godot {

namespace {

constexpr float kStroke = 0.13f;

// Draws in the square in the middle of a control. All measures are parts of that square's side.
struct Pen {
	Control *canvas;
	Color color;
	float side = std::min(canvas->get_size().x, canvas->get_size().y);

	Vector2 at(const Vector2 &point) const { return (canvas->get_size() - Vector2(side, side)) / 2 + point * side; }
	PackedVector2Array at(std::initializer_list<Vector2> points) const {
		PackedVector2Array placed;
		for (const Vector2 &point : points)
			placed.push_back(at(point));
		return placed;
	}

	void line(const Vector2 &from, const Vector2 &to, float width = kStroke) const { canvas->draw_line(at(from), at(to), color, width * side, true); }
	void polyline(std::initializer_list<Vector2> points) const { canvas->draw_polyline(at(points), color, kStroke * side, true); }
	void triangle(std::initializer_list<Vector2> points) const { canvas->draw_colored_polygon(at(points), color); }
	void dot(const Vector2 &centre, float radius) const { canvas->draw_circle(at(centre), radius * side, color); }
};

void check(const Pen &pen) {
	pen.polyline({ { 0.2f, 0.52f }, { 0.42f, 0.74f }, { 0.82f, 0.3f } });
}

void cross(const Pen &pen) {
	pen.line({ 0.26f, 0.26f }, { 0.74f, 0.74f });
	pen.line({ 0.74f, 0.26f }, { 0.26f, 0.74f });
}

void info(const Pen &pen) {
	pen.dot({ 0.5f, 0.24f }, 0.085f);
	pen.line({ 0.5f, 0.42f }, { 0.5f, 0.8f }, 1.1f * kStroke);
}

void bang(const Pen &pen) {
	pen.line({ 0.5f, 0.16f }, { 0.5f, 0.56f }, 1.15f * kStroke);
	pen.dot({ 0.5f, 0.78f }, 0.085f);
}

void refresh(const Pen &pen) {
	const Vector2 centre(0.5f, 0.5f);
	const float radius = 0.32f, start = -0.35f * Math_PI;
	pen.canvas->draw_arc(pen.at(centre), radius * pen.side, start, 1.25f * Math_PI, 24, pen.color, kStroke * pen.side, true);
	const Vector2 tip = centre + Vector2(std::cos(start), std::sin(start)) * radius;
	pen.triangle({ tip + Vector2(-0.2f, -0.04f), tip + Vector2(0.06f, -0.2f), tip + Vector2(0.08f, 0.08f) });
}

void arrow(const Pen &pen) {
	const float forward = Lang::arabic() ? -1 : 1;
	const Vector2 tip(0.5f + 0.3f * forward, 0.5f);
	pen.line({ 0.5f - 0.3f * forward, 0.5f }, tip);
	pen.polyline({ { 0.5f + 0.06f * forward, 0.24f }, tip, { 0.5f + 0.06f * forward, 0.76f } });
}

void pin(const Pen &pen) {
	const Vector2 head(0.5f, 0.38f);
	const float radius = 0.27f;
	pen.triangle({ head + Vector2(-0.86f, 0.5f) * radius, { 0.5f, 0.92f }, head + Vector2(0.86f, 0.5f) * radius });
	pen.dot(head, radius);
	Pen{ pen.canvas, Color(0, 0, 0, 0.35f) }.dot(head, 0.42f * radius);
}

void wave(const Pen &pen) {
	float x = 0.18f;
	for (float height : { 0.36f, 0.72f, 0.5f, 0.86f, 0.42f }) {
		pen.line({ x, 0.5f - height / 2 }, { x, 0.5f + height / 2 }, 0.1f);
		x += 0.16f;
	}
}

struct Glyph {
	const char *name;
	void (*draw)(const Pen &);
};
constexpr Glyph kGlyphs[] = {
	{ "check", check }, { "cross", cross }, { "info", info }, { "bang", bang },
	{ "refresh", refresh }, { "arrow", arrow }, { "pin", pin }, { "wave", wave },
};

} // namespace

void UI::draw_glyph(Control *control, const String &name, const Color &color) {
	const Pen pen{ control, color };
	if (pen.side <= 0)
		return;
	for (const Glyph &entry : kGlyphs)
		if (name == entry.name)
			entry.draw(pen);
}

} // namespace godot
