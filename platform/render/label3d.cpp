// Texts in the world: flat meshes of letters, whose pictures all labels share.

#include "core/clock.h"
#include "gui/text_shaping.h"
#include "render/bind_value.h"
#include "render/gl_tables.h"
#include "render/instance.h"
#include "render/mesh_data.h"

#include <godot_cpp/classes/array_mesh.hpp>
#include <godot_cpp/classes/font.hpp>
#include <godot_cpp/classes/label3d.hpp>
#include <godot_cpp/classes/shader.hpp>
#include <godot_cpp/classes/shader_material.hpp>
#include <godot_cpp/classes/texture2d.hpp>
#include <godot_cpp/classes/theme.hpp>

#include <algorithm>
#include <cmath>
#include <map>
#include <tuple>

namespace godot {

ENGINE_CLASS_IMPL(Label3D)

namespace {

constexpr float kLetter = 64; // pixels a letter's picture is high, whatever the label's size
constexpr int kGutter = 8; // keeps three smaller copies clean

GlyphAtlas &atlas() {
	static GlyphAtlas *all = new GlyphAtlas(kGutter);
	return *all;
}

// One page of letters, uploaded again when letters were added.
class GlyphPage : public Texture2D {
public:
	int page = 0;

	int32_t get_width() const override { return GlyphAtlas::PAGE_SIZE; }
	int32_t get_height() const override { return GlyphAtlas::PAGE_SIZE; }
	uint32_t _live_gl_texture() const override {
		const uint32_t version = atlas().page_version(page);
		if (texture && sent == version)
			return texture;
		if (!texture)
			glGenTextures(1, &texture);
		sent = version;
		glActiveTexture(GL_TEXTURE0 + gl::kScratchUnit);
		glBindTexture(GL_TEXTURE_2D, texture);
		glTexImage2D(GL_TEXTURE_2D, 0, GL_R8, GlyphAtlas::PAGE_SIZE, GlyphAtlas::PAGE_SIZE, 0, GL_RED, GL_UNSIGNED_BYTE, atlas().page(page));
		glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, 3);
		glGenerateMipmap(GL_TEXTURE_2D);
		glActiveTexture(GL_TEXTURE0);
		return texture;
	}

private:
	mutable GLuint texture = 0; // kept until the end, as the page is
	mutable uint32_t sent = 0;
};

struct Style {
	int page, priority;
	BaseMaterial3D::BillboardMode billboard;
	bool shaded, double_sided, depth_test;
	auto operator<=>(const Style &) const = default;
};

std::string code_of(const Style &s) {
	std::string code = "shader_type spatial;\nrender_mode shadows_disabled, specular_disabled";
	code += s.shaded ? "" : ", unshaded";
	code += s.double_sided ? ", cull_disabled" : "";
	code += s.depth_test ? "" : ", depth_test_disabled";
	code += ";\nuniform sampler2D letters : filter_linear_mipmap, repeat_disable;\nvoid vertex() {\n"
			"\tif (!OUTPUT_IS_SRGB)\n\t\tCOLOR.rgb = mix(pow((COLOR.rgb + vec3(0.055)) / 1.055, vec3(2.4)), COLOR.rgb / 12.92, lessThan(COLOR.rgb, vec3(0.04045)));\n";
	if (s.billboard != BaseMaterial3D::BILLBOARD_DISABLED) {
		const bool upright = s.billboard == BaseMaterial3D::BILLBOARD_FIXED_Y;
		code += "\tvec3 size = vec3(length(MODEL_MATRIX[0].xyz), length(MODEL_MATRIX[1].xyz), length(MODEL_MATRIX[2].xyz));\n";
		code += std::string("\tvec3 up = ") + (upright ? "vec3(0.0, 1.0, 0.0)" : "INV_VIEW_MATRIX[1].xyz") + ";\n";
		code += "\tvec3 side = normalize(cross(up, INV_VIEW_MATRIX[2].xyz));\n"
				"\tMODELVIEW_MATRIX = VIEW_MATRIX * mat4(vec4(side * size.x, 0.0), vec4(up * size.y, 0.0), vec4(cross(side, up) * size.z, 0.0), MODEL_MATRIX[3]);\n";
	}
	return code + "}\nvoid fragment() {\n\tALBEDO = COLOR.rgb;\n\tALPHA = COLOR.a * texture(letters, UV).r;\n}\n";
}

Ref<Material> material_of(const Style &style) {
	static std::map<Style, Ref<ShaderMaterial>> &known = *new std::map<Style, Ref<ShaderMaterial>>;
	static std::map<int, Ref<GlyphPage>> &pages = *new std::map<int, Ref<GlyphPage>>;
	Ref<ShaderMaterial> &material = known[style];
	if (material.is_valid())
		return material;
	Ref<GlyphPage> &page = pages[style.page];
	if (page.is_null()) {
		page = Ref<GlyphPage>(memnew(GlyphPage));
		page->page = style.page;
	}
	Ref<Shader> shader;
	shader.instantiate();
	shader->set_code(code_of(style).c_str());
	material.instantiate();
	material->set_shader(shader);
	material->set_shader_parameter("letters", page);
	material->set_render_priority(style.priority);
	return material;
}

} // namespace

struct Label3D::Shape {
	Ref<ArrayMesh> mesh;
	Ref<Font> font;
	bool is_due = false; // something changed since
	uint64_t due_since = 0; // frame

	// All letters of the text on one page, as one surface: outlines reach beyond the letters.
	void add_surfaces(const Label3D &label, const FontStack &fonts, const std::vector<Line> &lines, bool outline);
	void build(const Label3D &label);
};

void Label3D::Shape::add_surfaces(const Label3D &label, const FontStack &fonts, const std::vector<Line> &lines, bool outline) {
	const float size = float(label.font_size), reach = outline ? std::round(float(label.outline_size) / 4 / size * kLetter * 2) / 2 : 0;
	const uint32_t color = pack_color(outline ? label.outline_modulate : label.modulate);
	std::map<int, std::unique_ptr<SurfaceData>> by_page;

	const float step = fonts.line_height(label.font_size) + label.line_spacing, height = step * float(lines.size()) - label.line_spacing;
	float top = label.vertical == VERTICAL_ALIGNMENT_TOP ? 0 : label.vertical == VERTICAL_ALIGNMENT_BOTTOM ? height : height / 2;
	for (const Line &line : lines) {
		const float left = label.horizontal == HORIZONTAL_ALIGNMENT_LEFT ? 0 : label.horizontal == HORIZONTAL_ALIGNMENT_RIGHT ? -line->width : -line->width / 2;
		const float baseline = top - fonts.ascent(label.font_size);
		top -= step;
		for (const PlacedGlyph &glyph : line->glyphs) {
			const GlyphPicture &picture = atlas().picture(*glyph.face, glyph.index, kLetter, reach);
			if (picture.place.width == 0)
				continue;
			std::unique_ptr<SurfaceData> &surface = by_page[picture.place.page];
			if (!surface) {
				surface = std::make_unique<SurfaceData>();
				surface->given = 1 << Mesh::ARRAY_VERTEX | 1 << Mesh::ARRAY_COLOR | 1 << Mesh::ARRAY_TEX_UV;
			}
			const float scale = picture.scale * size / kLetter, page = GlyphAtlas::PAGE_SIZE;
			const uint32_t first = uint32_t(surface->vertices.size());
			for (int i = 0; i < 4; i++) {
				const float x = float((i & 1) * picture.place.width), y = float((i >> 1) * picture.place.height);
				MeshVertex &v = surface->vertices.emplace_back();
				v.position = Vector3(left + glyph.x + (picture.left + x) * scale, baseline - glyph.y - (picture.top + y) * scale, 0) * label.pixel_size;
				v.normal = pack_normal(Vector3(0, 0, 1));
				v.color = color;
				v.uv[0] = (float(picture.place.x) + x) / page;
				v.uv[1] = (float(picture.place.y) + y) / page;
			}
			for (const uint32_t i : { 0, 1, 2, 1, 3, 2 })
				surface->indices.push_back(first + i);
		}
	}
	for (auto &[page, surface] : by_page) {
		surface->material = material_of({ page, outline ? label.outline_render_priority : label.render_priority, label.billboard, label.flags[FLAG_SHADED], label.flags[FLAG_DOUBLE_SIDED], !label.flags[FLAG_DISABLE_DEPTH_TEST] });
		mesh->_add_surface(std::move(surface));
	}
}

void Label3D::Shape::build(const Label3D &label) {
	if (!is_due)
		return;
	is_due = false;
	mesh.instantiate(); // a new one: the old one may still be drawn from
	const Ref<Font> used = font.is_valid() ? font : Theme::_get_engine_default()->get_default_font();
	if (used.is_null() || label.text.is_empty())
		return;
	const String shown = label.atr(label.text);
	const FontStack &fonts = used->_stack();
	const std::vector<Line> lines = shape_lines(fonts, label.font_size, std::u32string_view(shown.ptr(), size_t(shown.length())), BaseDirection::BY_TEXT, LineBreaks(label.autowrap_mode), label.width);
	if (label.outline_size > 0 && label.outline_modulate.a > 0)
		add_surfaces(label, fonts, lines, true);
	add_surfaces(label, fonts, lines, false);
}

Label3D::Label3D() :
		shape(new Shape) {
	set_cast_shadows_setting(SHADOW_CASTING_SETTING_OFF);
	shape->mesh.instantiate();
}

Label3D::~Label3D() {}

void Label3D::_bind_methods() {
	BIND_VALUE(Label3D, STRING, text, set_text, get_text);
	BIND_VALUE(Label3D, OBJECT, font, set_font, get_font);
	BIND_VALUE(Label3D, INT, font_size, set_font_size, get_font_size);
	BIND_VALUE(Label3D, INT, outline_size, set_outline_size, get_outline_size);
	BIND_VALUE(Label3D, COLOR, modulate, set_modulate, get_modulate);
	BIND_VALUE(Label3D, COLOR, outline_modulate, set_outline_modulate, get_outline_modulate);
	BIND_VALUE(Label3D, FLOAT, pixel_size, set_pixel_size, get_pixel_size);
	BIND_VALUE(Label3D, FLOAT, line_spacing, set_line_spacing, get_line_spacing);
	BIND_VALUE(Label3D, INT, horizontal_alignment, set_horizontal_alignment, get_horizontal_alignment);
	BIND_VALUE(Label3D, INT, vertical_alignment, set_vertical_alignment, get_vertical_alignment);
	BIND_VALUE(Label3D, INT, autowrap_mode, set_autowrap_mode, get_autowrap_mode);
	BIND_VALUE(Label3D, FLOAT, width, set_width, get_width);
	BIND_VALUE(Label3D, INT, billboard, set_billboard_mode, get_billboard_mode);
	BIND_VALUE(Label3D, INT, render_priority, set_render_priority, get_render_priority);
	BIND_VALUE(Label3D, INT, outline_render_priority, set_outline_render_priority, get_outline_render_priority);
	ClassDB::bind_method(D_METHOD("set_draw_flag", "flag", "enabled"), &Label3D::set_draw_flag);
	ClassDB::bind_method(D_METHOD("get_draw_flag", "flag"), &Label3D::get_draw_flag);
	ADD_PROPERTYI(PropertyInfo(Variant::BOOL, "shaded"), "set_draw_flag", "get_draw_flag", FLAG_SHADED);
	ADD_PROPERTYI(PropertyInfo(Variant::BOOL, "double_sided"), "set_draw_flag", "get_draw_flag", FLAG_DOUBLE_SIDED);
	ADD_PROPERTYI(PropertyInfo(Variant::BOOL, "no_depth_test"), "set_draw_flag", "get_draw_flag", FLAG_DISABLE_DEPTH_TEST);
}

void Label3D::_notification(int p_what) {
	if (p_what == NOTIFICATION_TRANSLATION_CHANGED)
		_changed();
}

// The letters are laid out when the label is drawn or measured: most of a farm's texts change unseen.
void Label3D::_changed() {
	_touch_instance();
	if (!std::exchange(shape->is_due, true))
		shape->due_since = engine_clock.frames;
}

AABB Label3D::get_aabb() const {
	if (shape->due_since != engine_clock.frames) // as in the engine, a new text has its box a frame later
		shape->build(*this);
	return shape->mesh->get_aabb();
}

void Label3D::_describe(DrawInstance &r_instance) const {
	GeometryInstance3D::_describe(r_instance);
	shape->build(*this);
	r_instance.mesh = shape->mesh.ptr();
}

Ref<Font> Label3D::get_font() const {
	return shape->font;
}

#define SET(m_method, m_type, m_member)    \
	void Label3D::m_method(m_type p_value) { \
		if (m_member == p_value)              \
			return;                           \
		m_member = p_value;                   \
		_changed();                           \
	}
SET(set_text, const String &, text)
SET(set_font, const Ref<Font> &, shape->font)
SET(set_outline_size, int32_t, outline_size)
SET(set_modulate, const Color &, modulate)
SET(set_outline_modulate, const Color &, outline_modulate)
SET(set_pixel_size, float, pixel_size)
SET(set_line_spacing, float, line_spacing)
SET(set_horizontal_alignment, HorizontalAlignment, horizontal)
SET(set_vertical_alignment, VerticalAlignment, vertical)
SET(set_autowrap_mode, TextServer::AutowrapMode, autowrap_mode)
SET(set_width, float, width)
SET(set_billboard_mode, BaseMaterial3D::BillboardMode, billboard)
SET(set_render_priority, int32_t, render_priority)
SET(set_outline_render_priority, int32_t, outline_render_priority)
#undef SET

void Label3D::set_font_size(int32_t p_size) {
	ERR_FAIL_COND(p_size < 1);
	if (font_size == p_size)
		return;
	font_size = p_size;
	_changed();
}

void Label3D::set_draw_flag(Label3D::DrawFlags p_flag, bool p_enabled) {
	ERR_FAIL_INDEX(p_flag, FLAG_MAX);
	if (flags[p_flag] == p_enabled)
		return;
	flags[p_flag] = p_enabled;
	_changed();
}

bool Label3D::get_draw_flag(Label3D::DrawFlags p_flag) const {
	ERR_FAIL_INDEX_V(p_flag, FLAG_MAX, false);
	return flags[p_flag];
}

} // namespace godot
