// From a world to a picture: what is in view, the sun's shadow, opaque surfaces, the sky, blended ones.

#include "render/buffers.h"
#include "render/frame_block.h"
#include "render/frustum.h"
#include "render/gl_tables.h"
#include "render/heaps.h"
#include "render/mesh_data.h"
#include "render/picture.h"
#include "render/server.h"
#include "render/shadow.h"
#include "render/surface_look.h"
#include "render/target.h"
#include "render/world.h"

#include <godot_cpp/classes/camera3d.hpp>
#include <godot_cpp/classes/directional_light3d.hpp>
#include <godot_cpp/classes/environment.hpp>
#include <godot_cpp/classes/geometry_instance3d.hpp>
#include <godot_cpp/classes/omni_light3d.hpp>
#include <godot_cpp/classes/procedural_sky_material.hpp>
#include <godot_cpp/classes/sky.hpp>
#include <godot_cpp/classes/viewport.hpp>
#include <godot_cpp/classes/world_environment.hpp>

#include <algorithm>
#include <cstring>
#include <string_view>

namespace godot::render {

namespace {

// --- what is in view ---

// Appends the instance's transform, or those of its multimesh relative to it.
void append_instance(const DrawInstance &instance, std::vector<MultiMeshItem> &out) {
	if (!instance.multimesh) {
		pack_transform(instance.transform, out.emplace_back().rows);
		return;
	}
	const std::vector<MultiMeshItem> &items = instance.multimesh->_items();
	const size_t first = out.size(), count = size_t(instance.multimesh->_drawn_count());
	out.insert(out.end(), items.begin(), items.begin() + std::ptrdiff_t(count));
	if (instance.transform == Transform3D())
		return;
	float rows[3][4];
	pack_transform(instance.transform, rows);
	for (size_t i = first; i < out.size(); i++) {
		float(&own)[3][4] = out[i].rows;
		float both[3][4];
		for (int r = 0; r < 3; r++)
			for (int c = 0; c < 4; c++)
				both[r][c] = rows[r][0] * own[0][c] + rows[r][1] * own[1][c] + rows[r][2] * own[2][c] + (c == 3 ? rows[r][3] : 0.0f);
		std::memcpy(own, both, sizeof both);
	}
}

void refresh(Batch::List &list, const DrawWorld &world) {
	if (!list.stale && list.now == list.written)
		return;
	static std::vector<MultiMeshItem> &items = *new std::vector<MultiMeshItem>;
	items.clear();
	for (const uint64_t entry : list.now)
		append_instance(world.instances[uint32_t(entry)], items);
	write_instances(list.buffer, items);
	list.count = uint32_t(items.size());
	list.written = list.now;
	list.stale = false;
}

// --- one picture of a world ---

struct Picture {
	Picture(Viewport *viewport, World3D &world, Camera3D *camera, Target &target) :
			viewport(viewport), world(world), camera(camera), target(target) {}

	Viewport *viewport;
	World3D &world;
	Camera3D *camera;
	Target &target;

	FrameBlock frame = {};
	ShadowView shadow;
	Transform3D eye;
	Side view[6];
	const DirectionalLight3D *sun = nullptr;
	bool casts_shadow = false;
	std::vector<const Light3D *> lamps; // as in frame.lamps

	struct Draw {
		Look look;
		const SurfaceData *surface;
		uint32_t batch;
		int lamps; // one bit each
		bool is_like(const Draw &other) const { return surface == other.surface && batch == other.batch; }
	};
	struct Pane { // a blended surface of one instance
		int priority;
		float depth;
		uint32_t slot;
		Draw draw;
	};
	std::vector<Draw> opaque;
	std::vector<Pane> blended;

	bool run(bool stops);
	uint64_t view_number() const;
	void look_through_camera();
	void gather_lights();
	void find_seen();
	void aim_shadow();
	void sort_draws();
	uint64_t calls_for(const Batch::List &list) const;
	int lamps_at(const Batch &batch) const;
	uint64_t entry_of(uint32_t slot) const {
		const MultiMesh *multimesh = world.drawn.instances[slot].multimesh;
		return slot | (multimesh ? uint64_t(multimesh->_get_version()) << 32 : 0);
	}
	int kind_of(const Look &look, int lit_by) const { return look.program->source.unshaded ? PICTURE : (casts_shadow ? WITH_SHADOWS : 0) | (lit_by ? WITH_LAMPS : 0); }
	void draw_shadow();
	void draw_sky(const Environment *environment);
	void draw_opaque();
	void draw_blended();
	bool is_small(const Pane &pane) const;
	void draw_as_one(size_t begin, size_t end) const;
	const Environment *environment() const;
	void set_ambient(const Environment *e);
};

// The override wins over the surface's own material. A shader for the canvas is no use here.
Look look_in(const Batch &batch, const SurfaceData &surface) {
	const Look look = look_of(batch.key.material ? batch.key.material : surface.material.ptr());
	return look.program->source.kind == shading::Kind::SPATIAL ? look : look_of(nullptr);
}

void set_faces(const Look &look, bool mirrored, bool both) {
	const shading::Cull cull = look.program->source.cull;
	if (both || cull == shading::Cull::DISABLED) {
		glDisable(GL_CULL_FACE);
	} else {
		glEnable(GL_CULL_FACE);
	}
	glFrontFace(mirrored ? GL_CW : GL_CCW); // pictures are drawn upside down, which turns clockwise faces round
}

const Environment *Picture::environment() const {
	if (camera->get_environment().is_valid())
		return camera->get_environment().ptr();
	for (const WorldEnvironment *node : world.environments)
		if (node->get_environment().is_valid())
			return node->get_environment().ptr();
	return nullptr;
}

void Picture::look_through_camera() {
	const Vector2i size = target.world_size;
	const float aspect = float(size.x) / float(size.y);
	const bool flat = camera->get_projection() == Camera3D::PROJECTION_ORTHOGONAL;
	eye = camera->get_camera_transform();
	float x, y;
	camera->_half_extent(aspect, x, y);
	set_projection(frame, flat, x, y, camera->get_near(), camera->get_far());
	set_view(frame, eye);
	frame.sun_direction[3] = float(flat);
	set_frame(frame, size);
	Plane planes[6];
	camera->_planes(aspect, planes);
	for (int i = 0; i < 6; i++)
		view[i] = Side(planes[i]);
}

void Picture::gather_lights() {
	std::vector<std::pair<float, const Light3D *>> others; // by distance
	for (const Light3D *light : world.lights) {
		if (!light->is_visible_in_tree())
			continue;
		const DirectionalLight3D *d = Object::cast_to<DirectionalLight3D>(light);
		if (d && (!sun || (d->has_shadow() && !sun->has_shadow()))) {
			if (sun)
				others.emplace_back(0.0f, sun);
			sun = d;
		} else if (d) {
			others.emplace_back(0.0f, d);
		} else if (Object::cast_to<OmniLight3D>(light)) {
			others.emplace_back(light->_global().origin.distance_to(eye.origin), light);
		}
	}
	if (sun) {
		put(frame.sun_direction, eye.basis.xform_inv(sun->_global().basis.get_column(2)).normalized(), frame.sun_direction[3]);
		put(frame.sun_color, linear(sun->get_color(), sun->get_param(Light3D::PARAM_ENERGY)), 0);
		frame.misc[1] = sun->get_param(Light3D::PARAM_SPECULAR);
		casts_shadow = sun->has_shadow() && sun->get_param(Light3D::PARAM_SHADOW_OPACITY) > 0;
	}
	std::sort(others.begin(), others.end(), [](const auto &a, const auto &b) { return a.first < b.first; });
	for (size_t i = 0; i < others.size() && i < size_t(kMaxLamps); i++) {
		const Light3D *light = others[i].second;
		const bool is_lamp = Object::cast_to<OmniLight3D>(light);
		FrameBlock::Lamp &lamp = frame.lamps[i];
		if (is_lamp)
			put(lamp.place, eye.xform_inv(light->_global().origin), 1 / std::max(light->get_param(Light3D::PARAM_RANGE), 0.001f));
		else
			put(lamp.place, eye.basis.xform_inv(light->_global().basis.get_column(2)).normalized(), 0);
		put(lamp.color, linear(light->get_color(), light->get_param(Light3D::PARAM_ENERGY)), light->get_param(Light3D::PARAM_ATTENUATION));
		lamps.push_back(light);
	}
}

void Picture::set_ambient(const Environment *e) {
	if (!e)
		return;
	const auto background = [&]() -> Vector3 {
		if (e->get_background() == Environment::BG_COLOR)
			return linear(e->get_bg_color(), e->get_bg_energy_multiplier());
		if (e->get_background() == Environment::BG_CLEAR_COLOR)
			return linear(clear_color, e->get_bg_energy_multiplier());
		const ProceduralSkyMaterial *sky = e->get_sky().is_valid() ? Object::cast_to<ProceduralSkyMaterial>(e->get_sky()->get_material().ptr()) : nullptr;
		if (!sky)
			return Vector3();
		// the light that comes from all sides, roughly: half sky, half ground
		return (linear(sky->get_sky_top_color(), 0.35f) + linear(sky->get_sky_horizon_color(), 0.25f) + linear(sky->get_ground_horizon_color(), 0.15f) + linear(sky->get_ground_bottom_color(), 0.25f)) * e->get_bg_energy_multiplier();
	};
	Vector3 light;
	switch (e->get_ambient_source()) {
		case Environment::AMBIENT_SOURCE_DISABLED:
			break;
		case Environment::AMBIENT_SOURCE_COLOR:
			light = linear(e->get_ambient_light_color(), e->get_ambient_light_energy());
			break;
		default:
			light = background();
	}
	put(frame.ambient, light, 0);
}

void Picture::find_seen() {
	for (Batch &batch : world.batches)
		batch.picture.now.clear();
	const uint32_t mask = camera->get_cull_mask();
	DrawWorld &all = world.drawn;
	for (uint32_t i = 0; i < all.bounds.size(); i++) {
		const DrawBounds &bounds = all.bounds[i];
		if (!(bounds.layers & mask))
			continue;
		if (bounds.range_end > 0) {
			DrawInstance &instance = all.instances[i];
			const float limit = bounds.range_end + (instance.in_range ? instance.range_margin : -instance.range_margin);
			instance.in_range = bounds.middle.distance_squared_to(eye.origin) <= limit * limit;
			if (!instance.in_range)
				continue;
		}
		if (!sees(view, bounds))
			continue;
		all.instances[i].seen = all.frame;
		Batch &batch = world.batches[all.instances[i].batch];
		if (batch.key.shadows != GeometryInstance3D::SHADOW_CASTING_SETTING_SHADOWS_ONLY)
			batch.picture.now.push_back(entry_of(i));
	}
}

// Once the draws are known: only lit surfaces can show a shadow. Rain and the like, which cast none, have boxes as high
// as the sky; in software they are left out, so that the map covers less.
void Picture::aim_shadow() {
	const Vector3 back = eye.basis.get_column(2), reach = back.abs();
	const float far = sun->get_param(Light3D::PARAM_SHADOW_MAX_DISTANCE);
	float low = 1e9f, high = -1e9f;
	for (const Draw &draw : opaque) {
		const Batch &batch = world.batches[draw.batch];
		if (draw.look.program->source.unshaded || (gl::in_software && batch.key.shadows == GeometryInstance3D::SHADOW_CASTING_SETTING_OFF))
			continue;
		for (const uint64_t entry : batch.picture.now) {
			const DrawBounds &b = world.drawn.bounds[uint32_t(entry)];
			if (back.dot(eye.origin - b.middle) - reach.dot(b.half) > far)
				continue;
			low = std::min(low, b.middle.y - b.half.y);
			high = std::max(high, b.middle.y + b.half.y);
		}
	}
	if (low > high)
		low = high = 0; // nothing can be shaded
	shadow.aim(sun, eye, camera->get_near(), camera->get_far(), std::floor(low) - 0.1f, std::ceil(high / 2) * 2 + 0.1f, frame);

	for (Batch &batch : world.batches)
		batch.shadow.now.clear();
	DrawWorld &all = world.drawn;
	const uint32_t mask = camera->get_cull_mask();
	for (uint32_t i = 0; i < all.bounds.size(); i++) {
		const DrawBounds &bounds = all.bounds[i];
		if (!(bounds.layers & mask) || (bounds.range_end > 0 && !all.instances[i].in_range) || !sees(shadow.sides, bounds) || !sees(view, shadow.thrown(bounds)))
			continue;
		all.instances[i].seen = all.frame;
		Batch &batch = world.batches[all.instances[i].batch];
		if (batch.key.shadows != GeometryInstance3D::SHADOW_CASTING_SETTING_OFF)
			batch.shadow.now.push_back(entry_of(i));
	}
}

int Picture::lamps_at(const Batch &batch) const {
	int mask = 0;
	for (size_t i = 0; i < lamps.size(); i++) {
		if (!(lamps[i]->get_cull_mask() & batch.key.layers))
			continue;
		const float range = frame.lamps[i].place[3] > 0 ? 1 / frame.lamps[i].place[3] : 0;
		const Vector3 place = lamps[i]->_global().origin;
		for (const uint64_t entry : batch.picture.now) {
			const DrawBounds &b = world.drawn.bounds[uint32_t(entry)];
			if (range <= 0 || ((place - b.middle).abs() - b.half).max(Vector3()).length_squared() < range * range) {
				mask |= 1 << i;
				break;
			}
		}
	}
	return mask;
}

// The engine's draw calls for one surface of these: one for all plain things (with older drivers one each), and one per multimesh.
uint64_t Picture::calls_for(const Batch::List &list) const {
	if (is_compatibility)
		return list.now.size();
	const auto plain = std::ranges::count_if(list.now, [this](uint64_t entry) { return !world.drawn.instances[uint32_t(entry)].multimesh; });
	return list.now.size() - uint64_t(plain) + (plain > 0);
}

void Picture::sort_draws() {
	for (uint32_t b = 0; b < world.batches.size(); b++) {
		Batch &batch = world.batches[b];
		if (batch.picture.now.empty())
			continue;
		counts.objects += batch.picture.now.size();
		const int lit_by = lamps_at(batch);
		for (const auto &surface : batch.key.mesh->_surfaces()) {
			const Look look = look_in(batch, *surface);
			const Draw draw = { look, surface.get(), b, lit_by };
			if (!look.blended()) {
				opaque.push_back(draw);
				counts.calls += calls_for(batch.picture);
				continue;
			}
			const Vector3 back = eye.basis.get_column(2);
			for (const uint64_t entry : batch.picture.now)
				blended.push_back({ look.priority, -back.dot(world.drawn.bounds[uint32_t(entry)].middle - eye.origin), uint32_t(entry), draw });
		}
	}
	// the large ones last: most of the ground is behind something, and costs nothing there
	std::sort(opaque.begin(), opaque.end(), [this](const Draw &a, const Draw &b) {
		const float x = world.batches[a.batch].size, y = world.batches[b.batch].size;
		return x != y ? x < y : a.batch < b.batch;
	});
	std::sort(blended.begin(), blended.end(), [](const Pane &a, const Pane &b) {
		if (a.priority != b.priority)
			return a.priority < b.priority;
		return a.depth != b.depth ? a.depth > b.depth : a.slot < b.slot;
	});
	for (size_t i = 0; i < blended.size(); i++)
		counts.calls += !i || is_compatibility || world.drawn.instances[blended[i].slot].multimesh || !blended[i].draw.is_like(blended[i - 1].draw);
}

void Picture::draw_shadow() {
	glBindFramebuffer(GL_FRAMEBUFFER, shadow_map.frame);
	glViewport(0, 0, shadow_map.size, shadow_map.size);
	glEnable(GL_DEPTH_TEST);
	glDepthFunc(GL_LEQUAL);
	glDepthMask(GL_TRUE);
	glDisable(GL_BLEND);
	glClear(GL_DEPTH_BUFFER_BIT);
	glEnable(GL_DEPTH_CLAMP);
	glEnable(GL_POLYGON_OFFSET_FILL);
	glPolygonOffset(1.5f, 2);
	write_block(shadow.frame);
	Heaps &heaps = *world.shadow_heaps;
	for (Batch &batch : world.batches) {
		if (batch.shadow.now.empty())
			continue;
		const bool both_sides = batch.key.shadows == GeometryInstance3D::SHADOW_CASTING_SETTING_DOUBLE_SIDED;
		for (const auto &surface : batch.key.mesh->_surfaces()) {
			const Look look = look_in(batch, *surface);
			if (look.blended())
				continue;
			counts.calls += calls_for(batch.shadow);
			if (!both_sides && heaps.take(look, *surface, batch.shadow, world.drawn, 0))
				continue;
			refresh(batch.shadow, world.drawn);
			use(look, DEPTH);
			set_faces(look, batch.key.mirrored, both_sides);
			draw_instances(*surface, batch.shadow.buffer, 0, batch.shadow.count);
		}
	}
	heaps.draw([](const Look &look, int) {
		use(look, DEPTH);
		set_faces(look, false, false);
	});
	glDisable(GL_POLYGON_OFFSET_FILL);
	glDisable(GL_DEPTH_CLAMP);
}

void Picture::draw_opaque() {
	glDisable(GL_BLEND);
	const auto prepare = [this](const Look &look, int lamps, bool mirrored = false) {
		const shading::Shader &shader = look.program->source;
		use(look, kind_of(look, lamps), lamps);
		set_faces(look, mirrored, false);
		glDepthFunc(shader.depth_test ? GL_LEQUAL : GL_ALWAYS);
		glDepthMask(shader.depth_draw);
	};
	std::erase_if(opaque, [this](const Draw &draw) { return world.heaps->take(draw.look, *draw.surface, world.batches[draw.batch].picture, world.drawn, draw.lamps); });
	world.heaps->draw(prepare);
	for (const Draw &draw : opaque) {
		Batch &batch = world.batches[draw.batch];
		refresh(batch.picture, world.drawn);
		prepare(draw.look, draw.lamps, batch.key.mirrored);
		draw_instances(*draw.surface, batch.picture.buffer, 0, batch.picture.count);
	}
}

void set_blend(shading::Blend blend) {
	const bool mixes = blend == shading::Blend::MIX;
	glBlendFuncSeparate(GL_SRC_ALPHA, mixes ? GL_ONE_MINUS_SRC_ALPHA : GL_ONE, GL_ONE, mixes ? GL_ONE_MINUS_SRC_ALPHA : GL_ONE);
}

bool Picture::is_small(const Pane &pane) const {
	const SurfaceData &surface = *pane.draw.surface;
	return !world.drawn.instances[pane.slot].multimesh && surface.primitive == Mesh::PRIMITIVE_TRIANGLES && !surface.indices.empty() && surface.vertices.size() <= 256;
}

// Draws small panes of one material but of different shapes, as texts are, in one call: each vertex carries its pane's transform.
void Picture::draw_as_one(size_t begin, size_t end) const {
	static GLuint buffer = 0;
	static SurfaceData &all = *new SurfaceData;
	static std::vector<MultiMeshItem> &places = *new std::vector<MultiMeshItem>;
	all.vertices.clear();
	all.indices.clear();
	places.clear();
	for (size_t i = begin; i < end; i++) {
		const SurfaceData &surface = *blended[i].draw.surface;
		for (const uint32_t index : surface.indices)
			all.indices.push_back(uint32_t(all.vertices.size()) + index);
		all.vertices.insert(all.vertices.end(), surface.vertices.begin(), surface.vertices.end());
		MultiMeshItem place;
		pack_transform(world.drawn.instances[blended[i].slot].transform, place.rows);
		places.resize(all.vertices.size(), place);
	}
	write_again(all);
	write_instances(buffer, places);
	draw_with_an_instance_a_vertex(all, buffer);
}

void Picture::draw_blended() {
	if (blended.empty())
		return;
	static GLuint buffer = 0;
	static std::vector<MultiMeshItem> &items = *new std::vector<MultiMeshItem>;
	std::vector<uint32_t> first; // item of each pane
	items.clear();
	for (const Pane &pane : blended) {
		first.push_back(uint32_t(items.size()));
		append_instance(world.drawn.instances[pane.slot], items);
	}
	first.push_back(uint32_t(items.size()));
	write_instances(buffer, items);

	glEnable(GL_BLEND);
	glDepthMask(GL_FALSE);
	for (size_t i = 0; i < blended.size();) {
		const Draw &draw = blended[i].draw;
		size_t end = i + 1; // neighbours that look the same go together
		while (end < blended.size() && blended[end].draw.is_like(draw))
			end++;
		const auto is_alike = [&](const Pane &pane) {
			return pane.draw.look.material == draw.look.material && pane.draw.lamps == draw.lamps && is_small(pane) &&
					world.batches[pane.draw.batch].key.mirrored == world.batches[draw.batch].key.mirrored;
		};
		const size_t small_end = size_t(std::find_if_not(blended.begin() + std::ptrdiff_t(i), blended.end(), is_alike) - blended.begin());
		const shading::Shader &shader = draw.look.program->source;
		use(draw.look, kind_of(draw.look, draw.lamps), draw.lamps);
		set_faces(draw.look, world.batches[draw.batch].key.mirrored, false);
		set_blend(shader.blend);
		glDepthFunc(shader.depth_test ? GL_LEQUAL : GL_ALWAYS);
		if (small_end > end)
			draw_as_one(i, small_end);
		else
			draw_instances(*draw.surface, buffer, first[i], first[end] - first[i]);
		i = std::max(end, small_end);
	}
	glDepthMask(GL_TRUE);
}

constexpr const char *kSkyColors = R"(
uniform vec4 top, horizon, ground, bottom; // linear; w: curves of sky and ground
uniform vec4 sun; // its colour; w: where the glow ends, in radians
uniform vec2 sun_size; // half its width in radians, curve of the glow
vec3 own_way(vec2 at) { return vec3(at.x * _inv_projection[0][0], -at.y * _inv_projection[1][1], -1.0); }
vec3 way(vec2 at) { return mat3(_inv_view) * (_sun_direction.w > 0.5 ? vec3(0.0, 0.0, -1.0) : own_way(at)); }
float angle(vec2 at) { return acos(clamp(normalize(way(at)).y, -1.0, 1.0)) / 1.5707963; }
vec3 srgb(vec3 c) {
	c = clamp(c, 0.0, 1.0);
	return mix(1.055 * pow(c, vec3(1.0 / 2.4)) - 0.055, 12.92 * c, lessThan(c, vec3(0.0031308)));
}
vec3 sky_color(vec2 at) {
	vec3 sky = mix(top.rgb, horizon.rgb, clamp(pow(min(angle(at), 1.0), 1.0 / top.w), 0.0, 1.0));
	float far = acos(clamp(dot(normalize(own_way(at)), _sun_direction.xyz), -1.0, 1.0));
	if (far < sun_size.x)
		sky = sun.rgb;
	else if (far < sun.w)
		sky = mix(sun.rgb, sky, clamp(pow((far - sun_size.x) / (sun.w - sun_size.x), sun_size.y), 0.0, 1.0));
	return srgb(sky);
}
vec3 ground_color(vec2 at) {
	return srgb(mix(ground.rgb, bottom.rgb, clamp(1.0 - pow(1.0 - clamp(angle(at) - 1.0, 0.0, 1.0), 1.0 / ground.w), 0.0, 1.0)));
}
)";

constexpr const char *kSkyVertex = R"(
out vec2 at;
void main() {
	at = vec2(gl_VertexID & 1, gl_VertexID >> 1) * 4.0 - 1.0;
	gl_Position = vec4(at, 1.0, 1.0);
}
)";

constexpr const char *kSkyFragment = R"(
in vec2 at;
out vec4 color;
void main() {
	color = vec4(way(at).y < 0.0 ? ground_color(at) : sky_color(at), 1.0);
}
)";

// Software works the colours out at the corners of a grid. It's too coarse for the sun itself, which no view shows.
constexpr int kSkyColumns = 8, kSkyRows = 48;

constexpr const char *kSkyGridVertex = R"(
out vec3 above, below;
out float height;
void main() {
	int corner = gl_VertexID % 6, cell = gl_VertexID / 6;
	vec2 at = vec2(cell % COLUMNS + (corner & 1), cell / COLUMNS + int(corner > 1 && corner < 5)) / vec2(COLUMNS, ROWS) * 2.0 - 1.0;
	above = sky_color(at);
	below = ground_color(at);
	height = way(at).y;
	gl_Position = vec4(at, 1.0, 1.0);
}
)";

constexpr const char *kSkyGridFragment = R"(
in vec3 above, below;
in float height;
out vec4 color;
void main() {
	color = vec4(height < 0.0 ? below : above, 1.0);
}
)";

GLuint sky_program() {
	const std::string head = "#version 330 core\n#define COLUMNS " + std::to_string(kSkyColumns) + "\n#define ROWS " + std::to_string(kSkyRows) + "\n" + kFrameBlock;
	if (gl::in_software)
		return gl::make_program(head + kSkyColors + kSkyGridVertex, head + kSkyGridFragment);
	return gl::make_program(head + kSkyVertex, head + kSkyColors + kSkyFragment);
}

void Picture::draw_sky(const Environment *environment) {
	const bool wanted = environment && environment->get_background() == Environment::BG_SKY && environment->get_sky().is_valid() && !viewport->has_transparent_background();
	const ProceduralSkyMaterial *sky = wanted ? Object::cast_to<ProceduralSkyMaterial>(environment->get_sky()->get_material().ptr()) : nullptr;
	if (!sky)
		return;
	static const GLuint program = sky_program();
	static GLuint no_attributes = 0;
	if (!no_attributes)
		glGenVertexArrays(1, &no_attributes);
	glUseProgram(program);
	const auto send = [](const char *name, const Vector3 &color, float w) {
		glUniform4f(glGetUniformLocation(program, name), color.x, color.y, color.z, w);
	};
	const float energy = environment->get_bg_energy_multiplier();
	const bool has_sun = sun && sun->get_sky_mode() != DirectionalLight3D::SKY_MODE_LIGHT_ONLY;
	send("top", linear(sky->get_sky_top_color(), energy * sky->get_sky_energy_multiplier()), sky->get_sky_curve());
	send("horizon", linear(sky->get_sky_horizon_color(), energy * sky->get_sky_energy_multiplier()), 0);
	send("ground", linear(sky->get_ground_horizon_color(), energy), sky->get_ground_curve());
	send("bottom", linear(sky->get_ground_bottom_color(), energy), 0);
	send("sun", Vector3(frame.sun_color[0], frame.sun_color[1], frame.sun_color[2]), has_sun ? Math::deg_to_rad(sky->get_sun_angle_max()) : 0);
	glUniform2f(glGetUniformLocation(program, "sun_size"), has_sun ? 0.014f : 0, sky->get_sun_curve());
	glBindVertexArray(no_attributes);
	glDisable(GL_CULL_FACE);
	glDisable(GL_BLEND);
	glDepthFunc(GL_LEQUAL);
	glDepthMask(GL_FALSE);
	glDrawArrays(GL_TRIANGLES, 0, gl::in_software ? 6 * kSkyColumns * kSkyRows : 3);
	glDepthMask(GL_TRUE);
}

// Equal for the same view, light and air, whatever the time.
uint64_t Picture::view_number() const {
	FrameBlock still = frame;
	still.misc[0] = 0;
	const size_t number = std::hash<std::string_view>()({ reinterpret_cast<const char *>(&still), sizeof still });
	return (number * 31 + shadow_settings.size + casts_shadow) * 31 + globals_version() + 1;
}

bool Picture::run(bool stops) {
	const Environment *e = environment();
	look_through_camera();
	gather_lights();
	set_ambient(e);
	world.update();
	const uint64_t number = stops ? view_number() : 0;
	if (number && number == target.shown && world.drawn.changed.empty())
		return false;
	target.shown = number;
	find_seen();
	sort_draws();
	if (casts_shadow) {
		shadow_map.fit();
		aim_shadow();
		draw_shadow();
	}

	write_block(frame);
	glActiveTexture(GL_TEXTURE0 + gl::kShadowUnit);
	glBindTexture(GL_TEXTURE_2D, shadow_map.texture);
	glActiveTexture(GL_TEXTURE0);
	glBindFramebuffer(GL_FRAMEBUFFER, target.world_frame);
	glViewport(0, 0, target.world_size.x, target.world_size.y);
	glEnable(GL_DEPTH_TEST);
	glDepthMask(GL_TRUE);
	Color back = e && e->get_background() == Environment::BG_COLOR ? e->get_bg_color() : clear_color;
	if (viewport->has_transparent_background())
		back = Color(0, 0, 0, 0);
	glClearColor(back.r, back.g, back.b, viewport->has_transparent_background() ? 0 : 1);
	glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
	draw_opaque();
	draw_sky(e);
	draw_blended();
	world.drawn.frame++;
	return true;
}

} // namespace

bool draw_world(Viewport *viewport, Target &target, bool stops) {
	return Picture(viewport, *viewport->_get_world_3d(), viewport->get_camera_3d(), target).run(stops);
}

void begin_flat_picture(const Vector2i &size) {
	FrameBlock frame = {};
	set_frame(frame, size);
	write_block(frame);
}

} // namespace godot::render
