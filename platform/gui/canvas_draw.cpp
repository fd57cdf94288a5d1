// Turns what the items drew into triangles on the screen. All of a canvas goes into one buffer; boxes, letters and icons share
// one shader, so only a large texture or an item's own material needs another draw call. A software driver would run
// through every branch of this shader for each pixel: there each kind has a shader and draw calls of its own.

#include "gui/canvas_draw.h"

#include "gui/canvas.h"
#include "gui/canvas_atlas.h"
#include "gui/drawing.h"
#include "gui/viewport_gui.h"
#include "render/gl_tables.h"
#include "render/renderer.h"
#include "render/surface_look.h"

#include <godot_cpp/classes/canvas_layer.hpp>
#include <godot_cpp/classes/control.hpp>
#include <godot_cpp/classes/material.hpp>

#include <algorithm>
#include <bit>
#include <cmath>
#include <utility>

namespace godot {

CanvasWork canvas_work;

namespace {

// How the shader draws a triangle; the texture page is in the next byte.
enum Kind : uint32_t { PLAIN, LETTER, ICON, PICTURE, STRIP, BOX, ANY };

struct Vertex {
	Vector2 place; // in pixels, or in the item's own units if it has a material
	Vector2 uv;
	uint32_t color;
	uint32_t kind;
	uint32_t box; // index of its values in the data texture; for an icon: whether its smaller copies are used
	uint32_t clip;
};
static_assert(sizeof(Vertex) == 32);

struct Texel {
	float x, y, z, w;
};

struct Batch {
	uint32_t first = 0, count = 0; // indices
	Kind kind = ANY; // of all its triangles
	Ref<Texture2D> texture; // null: none of its own
	gl::Filter filter = gl::Filter::LINEAR;
	bool repeats = false;
	Ref<Material> material; // null: the common shader
	Transform2D to_pixels; // only with a material
	Rect2 clip;
};

constexpr const char *kVertexShader = R"(#version 330 core
layout(location = 0) in vec2 place;
layout(location = 1) in vec2 uv;
layout(location = 2) in vec4 color;
layout(location = 3) in uvec3 what;
uniform vec2 size;
uniform samplerBuffer data;
out vec2 at;
out vec4 tint;
flat out uvec2 look;
out float gl_ClipDistance[4];
void main() {
	vec4 clip = texelFetch(data, int(what.z));
	gl_ClipDistance[0] = place.x - clip.x;
	gl_ClipDistance[1] = place.y - clip.y;
	gl_ClipDistance[2] = clip.z - place.x;
	gl_ClipDistance[3] = clip.w - place.y;
	at = uv;
	tint = color;
	look = what.xy;
	gl_Position = vec4(place * 2.0 / size - 1.0, 0.0, 1.0);
}
)";

constexpr const char *kFragmentShader = R"(
in vec2 at;
in vec4 tint;
flat in uvec2 look;
uniform samplerBuffer data;
uniform sampler2DArray letters;
uniform sampler2DArray icons;
uniform sampler2D picture;
out vec4 color;

// How far outside a box with round corners a point lies; each corner may be higher than wide.
float outside(vec2 p, vec2 half_size, vec2 radius) {
	vec2 q = abs(p) - half_size + radius;
	if (min(radius.x, radius.y) < 0.01 || q.x <= 0.0 || q.y <= 0.0)
		return max(abs(p).x - half_size.x, abs(p).y - half_size.y);
	vec2 n = q / radius;
	float k = length(n);
	return k * (k - 1.0) / max(length(n / radius), 1e-5);
}

float corner(vec4 radii, vec2 p) { // top left, top right, bottom right, bottom left
	return p.y < 0.0 ? (p.x < 0.0 ? radii.x : radii.y) : (p.x < 0.0 ? radii.w : radii.z);
}

vec4 box(vec2 p, float pixel) {
	int i = int(look.y);
	vec4 shape = texelFetch(data, i), radii = texelFetch(data, i + 1), borders = texelFetch(data, i + 2);
	vec4 fill = texelFetch(data, i + 3), border = texelFetch(data, i + 4);
	float out_by = outside(p, shape.xy, vec2(corner(radii, p)));
	if (shape.z > 0.0) { // a shadow
		float fade = clamp(1.0 - out_by / shape.z, 0.0, 1.0);
		return vec4(fill.rgb, fill.a * fade * fade);
	}
	float covered = clamp(0.5 - out_by / pixel, 0.0, 1.0);
	if (borders == vec4(0.0))
		return vec4(fill.rgb, fill.a * covered);
	// where there is no border the inner box goes on outwards, so that no line of its colour shows
	borders = mix(borders, vec4(-2.0 * pixel), lessThanEqual(borders, vec4(0.0)));
	vec2 low = borders.xy - shape.xy, high = shape.xy - borders.zw;
	vec2 q = p - (low + high) * 0.5;
	vec2 inset = vec2(q.x < 0.0 ? borders.x : borders.z, q.y < 0.0 ? borders.y : borders.w);
	float inside = clamp(0.5 - outside(q, (high - low) * 0.5, max(vec2(corner(radii, q)) - inset, 0.0)) / pixel, 0.0, 1.0);
	if (low.x >= high.x || low.y >= high.y)
		inside = 0.0;
	float alpha = mix(border.a, fill.a, inside);
	vec3 mixed = mix(border.rgb * border.a, fill.rgb * fill.a, inside) / max(alpha, 1e-4);
	return vec4(mixed, alpha * covered);
}

void main() {
	vec2 dx = dFdx(at), dy = dFdy(at);
	vec3 place = vec3(at, float(look.x >> 8));
	color = tint;
	switch (KIND) {
		case 1u:
			color.a *= textureLod(letters, place, 0.0).r;
			break;
		case 2u:
			color *= look.y == 1u ? textureGrad(icons, place, dx, dy) : textureLod(icons, place, 0.0);
			break;
		case 3u:
			color *= textureGrad(picture, at, dx, dy);
			break;
		case 4u:
			color.a *= clamp(0.5 + (at.y - abs(at.x)) / max(length(vec2(dx.x, dy.x)), 1e-5), 0.0, 1.0);
			break;
		case 5u:
			color *= box(at, max(length(dx), length(dy)));
			break;
	}
}
)";

GlyphAtlas &letters() {
	static auto &atlas = *new GlyphAtlas(1);
	return atlas;
}

IconAtlas &icons() {
	static auto &atlas = *new IconAtlas;
	return atlas;
}

uint32_t pack(const Color &c) {
	return c.to_abgr32();
}

gl::Filter filter_of(CanvasItem::TextureFilter filter) {
	switch (filter) {
		case CanvasItem::TEXTURE_FILTER_NEAREST: return gl::Filter::NEAREST;
		case CanvasItem::TEXTURE_FILTER_LINEAR: return gl::Filter::LINEAR;
		case CanvasItem::TEXTURE_FILTER_NEAREST_WITH_MIPMAPS: return gl::Filter::NEAREST_MIPMAP;
		default: return gl::Filter::LINEAR_MIPMAP;
	}
}

gl::Filter filter_of(const Viewport *viewport) {
	constexpr gl::Filter kFilters[] = { gl::Filter::NEAREST, gl::Filter::LINEAR, gl::Filter::LINEAR_MIPMAP, gl::Filter::NEAREST_MIPMAP };
	return kFilters[viewport->get_default_canvas_item_texture_filter()];
}

} // namespace

// The picture of one viewport's canvases, as it was drawn last.
struct CanvasFrame {
	uint64_t version = 0;
	uint32_t letters_generation = 0, icons_generation = 0;
	int width = 0, height = 0;
	float scale = 0;
	std::vector<Vertex> vertices;
	std::vector<uint32_t> indices;
	std::vector<Texel> data;
	std::vector<Batch> batches;
	std::vector<std::pair<Ref<Material>, bool>> materials; // of its items, and whether each had a usable shader
	uint64_t engine_calls = 0; // draw calls that the engine would make for it
	GLuint array = 0, vertex_buffer = 0, index_buffer = 0, data_buffer = 0, data_texture = 0;
};

void DropFrame::operator()(CanvasFrame *frame) const {
	if (frame->array) {
		glDeleteVertexArrays(1, &frame->array);
		const GLuint buffers[] = { frame->vertex_buffer, frame->index_buffer, frame->data_buffer };
		glDeleteBuffers(3, buffers);
		glDeleteTextures(1, &frame->data_texture);
	}
	delete frame;
}

// Goes through the visible items in drawing order and writes their triangles.
class CanvasWalk {
public:
	CanvasWalk(CanvasFrame &frame, float scale) : frame(frame), base_scale(scale) {}

	void run(const Viewport *viewport) {
		Rect2 all(0, 0, float(frame.width), float(frame.height));
		for (const canvas::Canvas &one : canvas::canvases_of(viewport)) {
			Transform2D transform = one.layer ? one.layer->get_transform() : Transform2D();
			entries.clear();
			is_flat = true;
			for (CanvasItem *item : *one.items)
				visit(item, transform.scaled(Vector2(base_scale, base_scale)), Color(1, 1, 1, 1), all, 0, filter_of(viewport));
			if (!is_flat)
				std::stable_sort(entries.begin(), entries.end(), [](const Entry &a, const Entry &b) { return a.z < b.z; });
			for (const Entry &entry : entries)
				write(entry);
		}
	}

private:
	struct Entry {
		CanvasItem *item;
		Transform2D transform; // to pixels
		Color tint;
		Rect2 clip;
		int z;
		gl::Filter filter;
	};
	CanvasFrame &frame;
	float base_scale;
	std::vector<Entry> entries;
	bool is_flat = true;
	Rect2 last_clip{ 0, 0, -1, -1 };
	uint32_t last_clip_place = 0;
	uint64_t last_texture = kNoTexture; // numbered as in count_call
	static constexpr uint64_t kNoTexture = ~uint64_t(0);

	void visit(CanvasItem *item, const Transform2D &above, const Color &tint, const Rect2 &clip, int z, gl::Filter filter) {
		if (!item->seen)
			return;
		Transform2D own = item->get_transform();
		if (item->_is_control() && own.columns[0] == Vector2(1, 0))
			own.set_origin(own.get_origin().round()); // sharp edges
		Transform2D transform = above * own;
		Color mixed = tint * item->modulate;
		if (mixed.a <= 0)
			return;
		z = item->z_relative ? z + item->z_index : item->z_index;
		is_flat = is_flat && z == 0;
		if (item->texture_filter != CanvasItem::TEXTURE_FILTER_PARENT_NODE)
			filter = filter_of(item->texture_filter);

		Rect2 inside = clip;
		if (item->_is_clipping())
			inside = clip.intersection(transform.xform(Rect2(Vector2(), static_cast<Control *>(item)->get_size())));
		const std::vector<Node *> &children = item->_get_children();
		auto visit_children = [&](bool behind) {
			if (!inside.has_area())
				return;
			for (Node *node : children) {
				if (!node->_is_canvas_item())
					continue;
				auto *child = static_cast<CanvasItem *>(node);
				if (child->behind_parent == behind && !child->top_level)
					visit(child, transform, mixed, inside, z, filter);
			}
		};
		visit_children(true);
		const Drawing *drawing = item->drawing.get();
		if (drawing && !drawing->parts.empty() && clip.intersects(transform.xform(drawing->bounds)))
			entries.push_back({ item, transform, mixed * item->self_modulate, item->_is_clipping() ? inside : clip, z, filter });
		visit_children(false);
	}

	// The engine draws neighbouring rectangles with one call as long as they show the same texture: letters of one size have one,
	// plain rectangles have none. All other shapes, including style boxes and circles, take a call each.
	void count_call(uint64_t texture) {
		frame.engine_calls += std::exchange(last_texture, texture) != texture;
	}

	void count_shape() {
		frame.engine_calls++;
		last_texture = kNoTexture;
	}

	uint32_t clip_place(const Rect2 &clip) {
		if (!(clip == last_clip)) {
			last_clip = clip;
			last_clip_place = uint32_t(frame.data.size());
			Vector2 end = clip.get_end();
			frame.data.push_back({ clip.position.x, clip.position.y, end.x, end.y });
		}
		return last_clip_place;
	}

	// Makes room for `count` more indices in a batch with this texture and material.
	void join_batch(Kind kind, size_t count, const Ref<Texture2D> &texture, gl::Filter filter, bool repeats, const Entry *own_material = nullptr) {
		if (!gl::in_software)
			kind = ANY;
		Batch *last = frame.batches.empty() ? nullptr : &frame.batches.back();
		bool fits = last && !own_material && last->material.is_null() && last->kind == kind &&
				(texture.is_null() || last->texture.is_null() || (last->texture == texture && last->filter == filter && last->repeats == repeats));
		if (!fits) {
			frame.batches.emplace_back();
			last = &frame.batches.back();
			last->first = uint32_t(frame.indices.size());
			last->kind = kind;
			if (own_material) {
				last->material = own_material->item->material;
				last->to_pixels = own_material->transform;
				last->clip = own_material->clip;
			}
		}
		if (texture.is_valid()) {
			last->texture = texture;
			last->filter = filter;
			last->repeats = repeats;
		}
		last->count += uint32_t(count);
	}

	void quad(const Transform2D &transform, const Rect2 &place, const Rect2 &uv, uint32_t color, uint32_t kind, uint32_t box, uint32_t clip) {
		auto first = uint32_t(frame.vertices.size());
		Vector2 start = place.position, end = place.get_end(), uv_end = uv.get_end();
		const Vector2 corners[] = { start, { end.x, start.y }, end, { start.x, end.y } };
		const Vector2 uvs[] = { uv.position, { uv_end.x, uv.position.y }, uv_end, { uv.position.x, uv_end.y } };
		for (int i = 0; i < 4; i++)
			frame.vertices.push_back({ transform.xform(corners[i]), uvs[i], color, kind, box, clip });
		frame.indices.insert(frame.indices.end(), { first, first + 1, first + 2, first, first + 2, first + 3 });
	}

	void write(const Entry &entry) {
		const Drawing &drawing = *entry.item->drawing;
		bool own_material = render::has_canvas_shader(entry.item->material.ptr());
		if (entry.item->material.is_valid())
			frame.materials.emplace_back(entry.item->material, own_material);
		for (size_t i = 0; i < drawing.parts.size(); i++) {
			const Drawing::Part &part = drawing.parts[i];
			Rect2 clip = entry.clip;
			if (i >= drawing.clip_from)
				clip = clip.intersection(entry.transform.xform(drawing.clip));
			if (!clip.has_area())
				continue;
			Transform2D transform = part.transform ? entry.transform * drawing.transforms[part.transform] : entry.transform;
			if (own_material && part.kind != Drawing::Kind::TEXT) {
				write_plain(entry, drawing, part);
				continue;
			}
			uint32_t clip_at = clip_place(clip);
			switch (part.kind) {
				case Drawing::Kind::TRIANGLES:
				case Drawing::Kind::STRIP:
					triangles(entry, drawing, part, transform, clip_at);
					break;
				case Drawing::Kind::BOX:
					box(entry, drawing.boxes[part.first], transform, clip_at);
					break;
				case Drawing::Kind::PICTURE:
					picture(entry, part, transform, clip_at);
					break;
				case Drawing::Kind::TEXT:
					text(entry, part, transform, clip_at);
					break;
			}
		}
	}

	void triangles(const Entry &entry, const Drawing &drawing, const Drawing::Part &part, const Transform2D &transform, uint32_t clip) {
		Kind kind = part.kind == Drawing::Kind::STRIP ? STRIP : part.texture.is_valid() ? PICTURE : PLAIN;
		if (part.is_rect)
			count_call(0);
		else
			count_shape();
		join_batch(kind, part.count, part.texture, entry.filter, false);
		add_points(drawing, part, transform, entry.tint, kind, clip);
	}

	void add_points(const Drawing &drawing, const Drawing::Part &part, const Transform2D &transform, const Color &tint, Kind kind, uint32_t clip) {
		uint32_t lowest = ~0u, highest = 0;
		for (uint32_t i = part.first; i < part.first + part.count; i++) {
			lowest = std::min(lowest, drawing.indices[i]);
			highest = std::max(highest, drawing.indices[i]);
		}
		auto shift = uint32_t(frame.vertices.size()) - lowest;
		for (uint32_t i = lowest; i <= highest && part.count > 0; i++) {
			const Drawing::Point &point = drawing.points[i];
			frame.vertices.push_back({ transform.xform(point.at), point.uv, pack(point.color * tint), kind, 0, clip });
		}
		for (uint32_t i = part.first; i < part.first + part.count; i++)
			frame.indices.push_back(drawing.indices[i] + shift);
	}

	void box(const Entry &entry, const DrawnBox &box, const Transform2D &transform, uint32_t clip) {
		auto place = uint32_t(frame.data.size());
		Vector2 half = box.rect.size / 2;
		frame.data.push_back({ half.x, half.y, box.softness, 0 });
		frame.data.push_back({ box.radii[0], box.radii[1], box.radii[2], box.radii[3] });
		frame.data.push_back({ box.borders[0], box.borders[1], box.borders[2], box.borders[3] });
		frame.data.push_back({ box.fill.r, box.fill.g, box.fill.b, box.fill.a });
		frame.data.push_back({ box.border.r, box.border.g, box.border.b, box.border.a });
		const Vector2 middle = box.rect.get_center();
		if (box.softness == 0) // a shadow counts with the box that follows it
			count_shape();
		const auto edges = [&](const Rect2 &part) {
			join_batch(BOX, 6, Ref<Texture2D>(), gl::Filter::LINEAR, false);
			quad(transform, part, Rect2(part.position - middle, part.size), pack(entry.tint), BOX, place, clip);
		};
		const Rect2 around = box.rect.grow(box.softness + 1 / base_scale), inner = filled_part(box, transform.columns[0].length());
		if (!gl::in_software || !inner.has_area())
			return edges(around);
		const Vector2 start = around.position, end = around.get_end(), inner_end = inner.get_end();
		edges(Rect2(start, Vector2(inner.position.x - start.x, around.size.y)));
		edges(Rect2(inner_end.x, start.y, end.x - inner_end.x, around.size.y));
		edges(Rect2(inner.position.x, start.y, inner.size.x, inner.position.y - start.y));
		edges(Rect2(inner.position.x, inner_end.y, inner.size.x, end.y - inner_end.y));
		if (box.fill.a <= 0)
			return;
		join_batch(PLAIN, 6, Ref<Texture2D>(), gl::Filter::LINEAR, false);
		quad(transform, inner, Rect2(), pack(box.fill * entry.tint), PLAIN, 0, clip);
	}

	// The part between the rounded corners and inside the borders.
	static Rect2 filled_part(const DrawnBox &box, float pixels_a_unit) {
		const float edge = 1 / std::max(pixels_a_unit, 0.01f), *b = box.borders, *r = box.radii;
		const float left = std::max({ b[SIDE_LEFT], r[CORNER_TOP_LEFT], r[CORNER_BOTTOM_LEFT] }) + edge;
		const float right = std::max({ b[SIDE_RIGHT], r[CORNER_TOP_RIGHT], r[CORNER_BOTTOM_RIGHT] }) + edge;
		return box.rect.grow_individual(-left, -b[SIDE_TOP] - edge, -right, -b[SIDE_BOTTOM] - edge);
	}

	void picture(const Entry &entry, const Drawing::Part &part, const Transform2D &transform, uint32_t clip) {
		count_call(uint64_t(part.texture.ptr()));
		const bool is_smooth = entry.filter == gl::Filter::LINEAR || entry.filter == gl::Filter::LINEAR_MIPMAP;
		const AtlasPlace *place = part.tiled || !is_smooth ? nullptr : icons().place(*part.texture.ptr());
		Rect2 uv = part.region;
		uint32_t kind = PICTURE;
		bool has_copies = false;
		if (place) {
			constexpr float kPage = IconAtlas::PAGE_SIZE;
			Vector2 size(place->width, place->height);
			uv = Rect2((Vector2(place->x, place->y) + uv.position * size) / kPage, uv.size * size / kPage);
			kind = ICON | uint32_t(place->page) << 8;
			has_copies = entry.filter == gl::Filter::LINEAR_MIPMAP && part.texture->_pixels()->has_mipmaps();
			join_batch(ICON, 6, Ref<Texture2D>(), gl::Filter::LINEAR, false);
		} else {
			join_batch(PICTURE, 6, part.texture, entry.filter, part.tiled);
		}
		quad(transform, part.rect, uv, pack(part.color * entry.tint), kind, has_copies, clip);
	}

	// Letters are drawn pixel by pixel as they were made. Only text that is turned or just growing is stretched.
	void text(const Entry &entry, const Drawing::Part &part, const Transform2D &transform, uint32_t clip) {
		bool upright = transform.columns[0].y == 0 && transform.columns[1].x == 0 && transform.columns[0].x == transform.columns[1].y;
		float own_scale = transform.columns[0].length() / base_scale, enlarged = 1;
		while (enlarged < own_scale - 0.01f && enlarged < 8)
			enlarged *= 1.5f;
		bool exact = upright && std::abs(own_scale - enlarged) < 0.001f;
		float scale = base_scale * enlarged;
		uint32_t color = pack(part.color * entry.tint);
		constexpr float kPage = GlyphAtlas::PAGE_SIZE;
		size_t before = frame.indices.size();
		count_call(uint64_t(part.font_size) << 32 | uint64_t(part.outline + 1));
		join_batch(LETTER, 0, Ref<Texture2D>(), gl::Filter::LINEAR, false);
		for (const PlacedGlyph &glyph : part.line->glyphs) {
			Vector2 pen = part.rect.position + Vector2(glyph.x, glyph.y);
			Vector2 pixel = transform.xform(pen);
			int quarter = exact ? int((pixel.x - std::floor(pixel.x)) * 4) : 0;
			const GlyphPicture &picture = letters().picture(*glyph.face, glyph.index, part.font_size * scale, part.outline * scale, quarter);
			const AtlasPlace &place = picture.place;
			if (place.width == 0)
				continue;
			Vector2 size = Vector2(place.width, place.height) * picture.scale, corner = Vector2(picture.left, picture.top) * picture.scale;
			Rect2 uv(Vector2(place.x, place.y) / kPage, Vector2(place.width, place.height) / kPage);
			uint32_t kind = LETTER | uint32_t(place.page) << 8;
			if (exact)
				quad(Transform2D(), Rect2(Vector2(std::floor(pixel.x), std::round(pixel.y)) + corner, size), uv, color, kind, 0, clip);
			else
				quad(transform, Rect2(pen + corner / scale, size / scale), uv, color, kind, 0, clip);
		}
		frame.batches.back().count += uint32_t(frame.indices.size() - before);
	}

	// For materials: plain triangles in the item's own units, with colours and a texture.
	void write_plain(const Entry &entry, const Drawing &drawing, const Drawing::Part &part) {
		size_t before = frame.indices.size();
		count_shape();
		join_batch(PLAIN, 0, part.texture, entry.filter, part.tiled, &entry);
		Transform2D own = drawing.transforms[part.transform];
		if (part.kind == Drawing::Kind::BOX) {
			plain_box(drawing.boxes[part.first], own, entry.tint);
		} else if (part.kind == Drawing::Kind::PICTURE) {
			quad(own, part.rect, part.region, pack(part.color * entry.tint), PLAIN, 0, 0);
		} else {
			add_points(drawing, part, own, entry.tint, PLAIN, 0);
		}
		frame.batches.back().count = uint32_t(frame.indices.size() - before);
	}

	// Rings of points from the middle outwards: the filling, the border and a soft edge.
	void plain_box(const DrawnBox &box, const Transform2D &own, const Color &tint) {
		constexpr int kSteps = 8; // a corner
		struct Ring {
			float inset[4]; // by Side
			Color color;
		};
		float soft = std::max(box.softness, 0.5f / base_scale);
		const float *b = box.borders;
		bool bordered = b[0] + b[1] + b[2] + b[3] > 0;
		Color edge = bordered ? box.border : box.fill;
		float start = box.softness > 0 ? 0 : soft;
		std::vector<Ring> rings;
		if (bordered) {
			rings.push_back({ { b[0], b[1], b[2], b[3] }, box.fill });
			rings.push_back({ { b[0], b[1], b[2], b[3] }, edge });
		}
		rings.push_back({ { start, start, start, start }, edge });
		rings.push_back({ { -soft, -soft, -soft, -soft }, Color(edge, 0) });

		auto first = uint32_t(frame.vertices.size());
		constexpr uint32_t kAround = 4 * (kSteps + 1);
		auto add = [&](const Vector2 &at, const Color &color) {
			frame.vertices.push_back({ own.xform(at), (at - box.rect.position) / box.rect.size, pack(color * tint), PLAIN, 0, 0 });
		};
		for (const Ring &ring : rings) {
			Rect2 r = box.rect.grow_individual(-ring.inset[0], -ring.inset[1], -ring.inset[2], -ring.inset[3]);
			Vector2 end = r.get_end();
			const Vector2 corners[] = { r.position, { end.x, r.position.y }, end, { r.position.x, end.y } };
			for (int c = 0; c < 4; c++) {
				bool right = c == 1 || c == 2, bottom = c >= 2;
				Vector2 radius(std::max(0.0f, box.radii[c] - ring.inset[right ? 2 : 0]), std::max(0.0f, box.radii[c] - ring.inset[bottom ? 3 : 1]));
				Vector2 middle = corners[c] + Vector2(right ? -radius.x : radius.x, bottom ? -radius.y : radius.y);
				for (int step = 0; step <= kSteps; step++)
					add(middle + Vector2::from_angle(float(Math_PI) * (1 + 0.5f * (float(c) + float(step) / kSteps))) * radius, ring.color);
			}
		}
		for (uint32_t i = 2; i < kAround; i++)
			frame.indices.insert(frame.indices.end(), { first, first + i - 1, first + i });
		for (uint32_t ring = bordered ? 1 : 0; ring + 1 < rings.size(); ring++) {
			for (uint32_t i = 0; i < kAround; i++) {
				uint32_t a = first + ring * kAround + i, c = first + ring * kAround + (i + 1) % kAround;
				frame.indices.insert(frame.indices.end(), { a, a + kAround, c, c, a + kAround, c + kAround });
			}
		}
	}
};

namespace {

bool look_alike(const Batch &a, const Batch &b) {
	return a.material.is_null() && b.material.is_null() && a.kind == b.kind && a.texture == b.texture && a.filter == b.filter && a.repeats == b.repeats;
}

Rect2 bounds_of(const Batch &batch, const CanvasFrame &frame) {
	if (batch.material.is_valid())
		return batch.clip;
	Rect2 bounds;
	for (uint32_t i = batch.first; i < batch.first + batch.count; i++) {
		const Vector2 &place = frame.vertices[frame.indices[i]].place;
		bounds = i == batch.first ? Rect2(place, Vector2()) : bounds.expand(place);
	}
	return bounds;
}

// A draw call for every change of kind would make many. So a batch joins an earlier one of its kind, unless it overlaps
// something drawn in between.
void join_distant_batches(CanvasFrame &frame) {
	struct Group {
		Rect2 bounds;
		std::vector<uint32_t> batches;
		std::vector<Rect2> places; // of each batch
		bool touches(const Rect2 &place) const {
			return bounds.intersects(place) && std::ranges::any_of(places, [&](const Rect2 &own) { return own.intersects(place); });
		}
	};
	constexpr size_t kReach = 24; // how many groups back to look
	std::vector<Group> groups;
	for (uint32_t b = 0; b < frame.batches.size(); b++) {
		const Batch &batch = frame.batches[b];
		if (batch.count == 0)
			continue;
		const Rect2 bounds = bounds_of(batch, frame);
		Group *home = nullptr;
		for (size_t g = groups.size(); !home && g-- > 0 && g + kReach >= groups.size();) {
			if (look_alike(frame.batches[groups[g].batches[0]], batch))
				home = &groups[g];
			else if (groups[g].touches(bounds))
				break;
		}
		if (!home)
			home = &groups.emplace_back(Group{ bounds, {}, {} });
		home->bounds = home->bounds.merge(bounds);
		home->batches.push_back(b);
		home->places.push_back(bounds);
	}
	std::vector<Batch> joined;
	std::vector<uint32_t> indices;
	indices.reserve(frame.indices.size());
	for (const Group &group : groups) {
		Batch &all = joined.emplace_back(frame.batches[group.batches[0]]);
		all.first = uint32_t(indices.size());
		for (const uint32_t b : group.batches) {
			const auto first = frame.indices.begin() + frame.batches[b].first;
			indices.insert(indices.end(), first, first + frame.batches[b].count);
		}
		all.count = uint32_t(indices.size()) - all.first;
	}
	frame.batches = std::move(joined);
	frame.indices = std::move(indices);
}

struct CommonShader {
	GLuint program = 0;
	GLint size = -1;
};

const CommonShader &common_shader(Kind kind) {
	static CommonShader shaders[ANY + 1];
	CommonShader &shader = shaders[kind];
	if (shader.program)
		return shader;
	const std::string known = kind == ANY ? "(look.x & 255u)" : std::to_string(kind) + "u";
	shader.program = gl::make_program(kVertexShader, "#version 330 core\n#define KIND " + known + kFragmentShader);
	glUseProgram(shader.program);
	shader.size = glGetUniformLocation(shader.program, "size");
	const char *const samplers[] = { "picture", "letters", "icons", "data" }; // by texture unit
	for (GLint unit = 0; unit < 4; unit++)
		glUniform1i(glGetUniformLocation(shader.program, samplers[unit]), unit);
	return shader;
}

void upload(CanvasFrame &frame) {
	if (!frame.array) {
		glGenVertexArrays(1, &frame.array);
		glGenBuffers(1, &frame.vertex_buffer);
		glGenBuffers(1, &frame.index_buffer);
		glGenBuffers(1, &frame.data_buffer);
		glGenTextures(1, &frame.data_texture);
		glBindVertexArray(frame.array);
		glBindBuffer(GL_ARRAY_BUFFER, frame.vertex_buffer);
		glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, frame.index_buffer);
		auto offset = [](size_t bytes) { return reinterpret_cast<const void *>(bytes); };
		glVertexAttribPointer(0, 2, GL_FLOAT, GL_FALSE, sizeof(Vertex), offset(offsetof(Vertex, place)));
		glVertexAttribPointer(1, 2, GL_FLOAT, GL_FALSE, sizeof(Vertex), offset(offsetof(Vertex, uv)));
		glVertexAttribPointer(2, 4, GL_UNSIGNED_BYTE, GL_TRUE, sizeof(Vertex), offset(offsetof(Vertex, color)));
		glVertexAttribIPointer(3, 3, GL_UNSIGNED_INT, sizeof(Vertex), offset(offsetof(Vertex, kind)));
		for (GLuint i = 0; i < 4; i++)
			glEnableVertexAttribArray(i);
	}
	glBindVertexArray(frame.array);
	glBindBuffer(GL_ARRAY_BUFFER, frame.vertex_buffer);
	glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(frame.vertices.size() * sizeof(Vertex)), frame.vertices.data(), GL_DYNAMIC_DRAW);
	glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(frame.indices.size() * sizeof(uint32_t)), frame.indices.data(), GL_DYNAMIC_DRAW);
	glBindBuffer(GL_TEXTURE_BUFFER, frame.data_buffer);
	// Its size is always a power of two: when that changes, a software driver compiles every shader that reads it again.
	const size_t bytes = frame.data.size() * sizeof(Texel);
	glBufferData(GL_TEXTURE_BUFFER, GLsizeiptr(std::bit_ceil(bytes)), nullptr, GL_DYNAMIC_DRAW);
	glBufferSubData(GL_TEXTURE_BUFFER, 0, GLsizeiptr(bytes), frame.data.data());
	glBindTexture(GL_TEXTURE_BUFFER, frame.data_texture);
	glTexBuffer(GL_TEXTURE_BUFFER, GL_RGBA32F, frame.data_buffer);
}

PageTexture &letter_pages() {
	static auto &pages = *new PageTexture(GlyphAtlas::PAGE_SIZE, false);
	return pages;
}

PageTexture &icon_pages() {
	static auto &pages = *new PageTexture(IconAtlas::PAGE_SIZE, true);
	return pages;
}

void upload_pages() {
	std::vector<PageTexture::Page> pages;
	for (int i = 0; i < letters().page_count(); i++)
		pages.push_back({ letters().page(i), letters().page_version(i) });
	letter_pages().update(pages);
	icon_pages().update(icons().pages());
}

void use_common(const CanvasFrame &frame) {
	glDisable(GL_SCISSOR_TEST);
	const std::pair<GLenum, GLuint> textures[] = { { GL_TEXTURE_2D_ARRAY, letter_pages().number() }, { GL_TEXTURE_2D_ARRAY, icon_pages().number() }, { GL_TEXTURE_BUFFER, frame.data_texture } };
	for (GLenum unit = 1; unit <= 3; unit++) {
		glActiveTexture(GL_TEXTURE0 + unit);
		glBindTexture(textures[unit - 1].first, textures[unit - 1].second);
		glBindSampler(unit, 0);
	}
	for (GLenum i = 0; i < 4; i++)
		glEnable(GL_CLIP_DISTANCE0 + i);
}

void use_own_material(const Batch &batch, const CanvasFrame &frame) {
	for (GLenum i = 0; i < 4; i++)
		glDisable(GL_CLIP_DISTANCE0 + i); // such a shader writes no clip distances
	glEnable(GL_SCISSOR_TEST);
	Vector2 start = batch.clip.position.floor(), size = batch.clip.get_end().ceil() - start;
	glScissor(GLint(start.x), GLint(start.y), GLsizei(size.x), GLsizei(size.y));
	const Transform2D &t = batch.to_pixels;
	float x = 2 / float(frame.width), y = 2 / float(frame.height);
	const float to_clip[16] = {
		t.columns[0].x * x, t.columns[0].y * y, 0, 0,
		t.columns[1].x * x, t.columns[1].y * y, 0, 0,
		0, 0, 1, 0,
		t.columns[2].x * x - 1, t.columns[2].y * y - 1, 0, 1,
	};
	render::use_canvas_material(batch.material.ptr(), to_clip);
}

} // namespace

// Brings the viewport's frame up to date; false when it is already.
static bool refresh_frame(Viewport *viewport, int width, int height) {
	canvas::redraw(); // the redraws requested since the frame's layout
	ViewportGui &gui = viewport->_gui();
	if (gui.items.empty() && gui.layers.empty())
		return std::exchange(gui.frame, nullptr) != nullptr;
	if (!gui.frame)
		gui.frame.reset(new CanvasFrame);
	CanvasFrame &frame = *gui.frame;
	float scale = viewport->_get_canvas_scale();

	auto is_fresh = [&] {
		return frame.version == canvas::version() && frame.width == width && frame.height == height && frame.scale == scale &&
				frame.letters_generation == letters().generation() && frame.icons_generation == icons().generation() &&
				std::ranges::all_of(frame.materials, [](const auto &known) { return render::has_canvas_shader(known.first.ptr()) == known.second; });
	};
	static int most_pages = 8;
	const bool is_full = letters().page_count() > most_pages;
	if (is_full)
		letters().clear();
	if (is_fresh())
		return false;
	for (int round = 0; round < 2; round++) { // again when an atlas was emptied on the way
		uint32_t emptied = icons().generation();
		frame.vertices.clear();
		frame.indices.clear();
		frame.data.clear();
		frame.batches.clear();
		frame.materials.clear();
		frame.engine_calls = 0;
		frame.width = width;
		frame.height = height;
		frame.scale = scale;
		CanvasWalk(frame, scale).run(viewport);
		if (emptied == icons().generation())
			break;
	}
	if (gl::in_software)
		join_distant_batches(frame);
	if (is_full) // a large window may need as many for one screen
		most_pages = std::max(most_pages, letters().page_count() * 2);
	frame.version = canvas::version();
	frame.letters_generation = letters().generation();
	frame.icons_generation = icons().generation();
	upload(frame);
	upload_pages(); // only the walk above adds pictures to them
	return true;
}

bool canvases_move(Viewport *viewport, int width, int height) {
	if (refresh_frame(viewport, width, height))
		return true;
	const CanvasFrame *frame = viewport->_gui().frame.get();
	return frame && std::ranges::any_of(frame->batches, [](const Batch &batch) {
		return batch.material.is_valid() || (batch.texture.is_valid() && batch.texture->_live_gl_texture());
	});
}

void draw_canvases(Viewport *viewport, int width, int height) {
	canvas_work = CanvasWork();
	canvas_work.rebuilt = refresh_frame(viewport, width, height);
	if (!viewport->_gui().frame || viewport->_gui().frame->batches.empty())
		return;
	const CanvasFrame &frame = *viewport->_gui().frame;

	glBindVertexArray(frame.array);
	bool common = false;
	for (const Batch &batch : frame.batches) {
		if (batch.count == 0)
			continue;
		if (batch.material.is_valid()) {
			use_own_material(batch, frame);
			common = false;
		} else if (!common) {
			use_common(frame);
			common = true;
		}
		if (batch.material.is_null()) {
			const CommonShader &shader = common_shader(batch.kind);
			glUseProgram(shader.program);
			glUniform2f(shader.size, float(frame.width), float(frame.height));
		}
		glActiveTexture(GL_TEXTURE0);
		glBindTexture(GL_TEXTURE_2D, gl::texture(batch.texture.ptr()));
		glBindSampler(0, gl::sampler(batch.filter, batch.repeats));
		glDrawElements(GL_TRIANGLES, GLsizei(batch.count), GL_UNSIGNED_INT, reinterpret_cast<const void *>(size_t(batch.first) * sizeof(uint32_t)));
		canvas_work.draw_calls++;
	}
	render::count_draw(frame.engine_calls, frame.indices.size() / 3);
	for (GLenum i = 0; i < 4; i++)
		glDisable(GL_CLIP_DISTANCE0 + i);
	glDisable(GL_SCISSOR_TEST);
	glBindSampler(0, 0);
	glBindVertexArray(0);
}

} // namespace godot
