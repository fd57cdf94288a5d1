#pragma once

// Models to look at. One line per builder, in any file of tests/gallery/:
//
//   GALLERY("barrel", Models::barrel())
//   GALLERY("egg_pile", [] { Node3D *pile = …; return pile; }())
//
// build/test/gallery FOLDER            all of them on sheets with their names
// build/test/gallery FOLDER barrel …   up to 8 each in a large picture, seen from four sides; "egg*" works too
// build/test/gallery --seasons FOLDER barrel …   the same from one side, by day, in autumn, in winter and at night
// build/test/gallery --icons FOLDER barrel …     as the game's icons, 48 pixels wide

#include <godot_cpp/classes/node3d.hpp>

#include <functional>
#include <string>

namespace godot {

struct GalleryEntry {
	std::string name;
	std::function<Node3D *()> build;
	const GalleryEntry *next;

	GalleryEntry(const std::string &name, const std::function<Node3D *()> &build) :
			name(name), build(build), next(first) { first = this; }
	static inline const GalleryEntry *first = nullptr;
};

// For builders that add to a node
template <class F>
Node3D *group(F &&fill) {
	Node3D *root = memnew(Node3D);
	fill(root);
	return root;
}

#define _GALLERY_JOIN(m_a, m_b) m_a##m_b
#define _GALLERY_NAME(m_number) _GALLERY_JOIN(gallery_entry_, m_number)
#define GALLERY(m_name, ...) \
	static const ::godot::GalleryEntry _GALLERY_NAME(__COUNTER__)(m_name, []() -> ::godot::Node3D * { return __VA_ARGS__; });
// A model as built and, with "_baked" after its name, as the game shows it
#define GALLERY_PAIR(m_name, m_built, m_baked) GALLERY(m_name, m_built) GALLERY(m_name "_baked", m_baked)
// The same for what goes through Models::baked_mesh; the name is its key.
#define GALLERY_BAKED(m_key, ...) \
	GALLERY(m_key, __VA_ARGS__)   \
	GALLERY(m_key "_baked", ::godot::Models::baked_mesh(m_key, ::godot::Models::builder([] { return __VA_ARGS__; }), true, false))

} // namespace godot
