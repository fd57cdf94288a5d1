#include "render/heaps.h"

#include "render/buffers.h"

#include <algorithm>
#include <tuple>

namespace godot::render {

namespace {

using M = BaseMaterial3D;

constexpr size_t kMostVertices = 400; // of all instances together: more are better left to the graphics card

bool is_of_one_plain_colour(const M &m) {
	const Color c = m.get_albedo();
	return m.get_transparency() == M::TRANSPARENCY_DISABLED && m.get_billboard_mode() == M::BILLBOARD_DISABLED &&
			!m.get_flag(M::FLAG_ALBEDO_FROM_VERTEX_COLOR) && !m.get_flag(M::FLAG_DISABLE_DEPTH_TEST) && m.get_texture(M::TEXTURE_ALBEDO).is_null() &&
			std::min({ c.r, c.g, c.b }) >= 0 && std::max({ c.r, c.g, c.b }) <= 1;
}

// Everything but the colour in which two such materials can differ.
auto finish_of(const M &m) {
	return std::tuple(m.get_roughness(), m.get_metallic(), m.get_specular(), m.get_shading_mode(), m.get_cull_mode(),
			m.get_flag(M::FLAG_DONT_RECEIVE_SHADOWS), m.get_flag(M::FLAG_DISABLE_AMBIENT_LIGHT));
}

Ref<StandardMaterial3D> coloured_by_vertices(const M &like) {
	Ref<StandardMaterial3D> m;
	m.instantiate();
	m->set_roughness(like.get_roughness());
	m->set_metallic(like.get_metallic());
	m->set_specular(like.get_specular());
	m->set_shading_mode(like.get_shading_mode());
	m->set_cull_mode(like.get_cull_mode());
	for (const M::Flags flag : { M::FLAG_DONT_RECEIVE_SHADOWS, M::FLAG_DISABLE_AMBIENT_LIGHT })
		m->set_flag(flag, like.get_flag(flag));
	m->set_flag(M::FLAG_ALBEDO_FROM_VERTEX_COLOR, true);
	m->set_flag(M::FLAG_SRGB_VERTEX_COLOR, true);
	return m;
}

void append(SurfaceData &heap, const SurfaceData &surface, const Transform3D &place, uint32_t color) {
	const bool mirrored = place.basis.determinant() < 0;
	const Vector3 x = place.basis.get_column(0), y = place.basis.get_column(1), z = place.basis.get_column(2);
	const float side = mirrored ? -1 : 1;
	const Vector3 for_x = y.cross(z) * side, for_y = z.cross(x) * side, for_z = x.cross(y) * side; // turn normals correctly at any scale
	const uint32_t first = uint32_t(heap.vertices.size());
	for (const MeshVertex &v : surface.vertices) {
		const Vector3 n = unpack_normal(v.normal);
		heap.vertices.push_back({ place.xform(v.position), pack_normal((for_x * n.x + for_y * n.y + for_z * n.z).normalized()), color });
	}
	const auto corner = [&](uint32_t i) { return first + (surface.indices.empty() ? i : surface.indices[i]); };
	for (uint32_t i = 0; i + 2 < surface.element_count(); i += 3)
		heap.indices.insert(heap.indices.end(), { corner(i), corner(i + 1 + mirrored), corner(i + 2 - mirrored) });
}

} // namespace

bool Heaps::take(const Look &look, const SurfaceData &surface, const Batch::List &list, const DrawWorld &world, int lamps) {
	const M *material = Object::cast_to<M>(look.material);
	if (!material || surface.primitive != Mesh::PRIMITIVE_TRIANGLES || surface.vertices.size() * list.now.size() > kMostVertices || !is_of_one_plain_colour(*material))
		return false;
	if (std::ranges::any_of(list.now, [&](uint64_t entry) { return world.instances[uint32_t(entry)].multimesh; }))
		return false;
	Heap &heap = heap_for(*material, lamps);
	for (const uint64_t entry : list.now)
		append(heap.surface, surface, world.instances[uint32_t(entry)].transform, pack_color(material->get_albedo()));
	return true;
}

Heaps::Heap &Heaps::heap_for(const M &material, int lamps) {
	for (const std::unique_ptr<Heap> &heap : heaps)
		if (heap->lamps == lamps && finish_of(*heap->material.ptr()) == finish_of(material))
			return *heap;
	Heap &heap = *heaps.emplace_back(std::make_unique<Heap>());
	heap.material = coloured_by_vertices(material);
	heap.lamps = lamps;
	return heap;
}

void Heaps::draw_and_empty(Heap &heap) {
	static GLuint in_place = 0;
	if (!in_place) {
		std::vector<MultiMeshItem> one(1);
		pack_transform(Transform3D(), one[0].rows);
		write_instances(in_place, one);
	}
	write_again(heap.surface);
	draw_instances(heap.surface, in_place, 0, 1);
	heap.surface.vertices.clear();
	heap.surface.indices.clear();
}

} // namespace godot::render
