#include "game/people/stack_carrier.h"

#include "game/models/models.h"

#include <godot_cpp/classes/cylinder_mesh.hpp>

#include <algorithm>

namespace godot {

namespace {

Label3D *number_over(Node3D *carrier) {
	return Models::label("", 40, Color(1, 1, 1), Vector3(), carrier, true, 10);
}

// One metre long, along its y axis
MeshInstance3D *new_rope(Node3D *carrier) {
	Ref<CylinderMesh> mesh;
	mesh.instantiate();
	mesh->set_top_radius(0.012f);
	mesh->set_bottom_radius(0.012f);
	mesh->set_height(1);
	mesh->set_radial_segments(4);
	mesh->set_rings(1);
	MeshInstance3D *rope = Models::part(mesh, "b08850"_c, Vector3(), carrier, false);
	rope->set_as_top_level(true);
	rope->hide();
	return rope;
}

} // namespace

void StackCarrier::_bind_methods() {
	ClassDB::bind_method(D_METHOD("_rope", "i", "b", "a"), &StackCarrier::_rope);
	ClassDB::bind_method(D_METHOD("_ropes", "n"), &StackCarrier::_ropes);
}

void StackCarrier::changed() {
	const int goods = max_shown > 0 && !no_sign ? goods_count() : 0;
	if (goods <= max_shown) {
		if (count_label)
			count_label->hide();
		return;
	}
	if (!count_label)
		count_label = number_over(this);
	count_label->set_position(base + Vector3(0, top_height() + 0.35f, 0));
	count_label->set_text(itos(goods));
	count_label->show();
}

void StackCarrier::cart_changed(int32_t n) {
	const bool some_hidden = n > max_animals;
	if (some_hidden) {
		if (!cart_label)
			cart_label = number_over(this);
		cart_label->set_global_position(row_slot_global(1, no_calf()) + Vector3(0, 1.3f, 0));
		if (n != on_cart_label)
			cart_label->set_text(itos(n));
	}
	if (!cart_label)
		return;
	on_cart_label = n;
	if (cart_label->is_visible() != some_hidden)
		cart_label->set_visible(some_hidden);
}

void StackCarrier::_rope(int i, const Vector3 &b, const Vector3 &a) {
	ERR_FAIL_COND(i < 0);
	while (int(ropes.size()) <= i)
		ropes.push_back(new_rope(this));
	const Vector3 span = a - b;
	const float length = span.length();
	ropes[i]->set_visible(length >= 0.01f);
	if (length < 0.01f)
		return;
	const Vector3 along = span / length;
	const Vector3 across = along.cross(std::abs(along.y) < 0.9f ? Vector3(0, 1, 0) : Vector3(1, 0, 0)).normalized();
	ropes[i]->set_global_transform(Transform3D(Basis(across, span, across.cross(along)), (a + b) / 2));
}

void StackCarrier::_ropes(int n) {
	for (size_t i = std::max(n, 0); i < ropes.size(); i++)
		if (ropes[i]->is_visible())
			ropes[i]->hide();
}

} // namespace godot
