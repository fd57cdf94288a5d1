#pragma once

#include "cores/farm_shop.h"
#include "game/people/walker.h"

#include <godot_cpp/classes/standard_material3d.hpp>
#include <godot_cpp/classes/tween.hpp>

#include <optional>

namespace godot {

// A shopper at a stall or a guest of the diner: shows its order in a bubble and its mood as a face.
class Customer : public Walker {
	GDCLASS(Customer, Walker)

public:
	Customer();
	static void reset_statics();

	void setup(const String &product, int amount, bool is_vip = false); // once; a VIP wants two more
	void reuse(int amount, bool as_vip = false); // brings back a parked one, for the same kind
	void want_only(int n); // even when he is a VIP
	void grow(); // he pops up where he appears, which may be in view on the shared map
	void change_order(const String &k);
	void receive(ItemCore *it);
	float mood_mult() const { return mind->mood_mult(); }
	void show_bubble(bool on) { mind->show_bubble(on); }
	void pop_text(const String &t); // rises from the head, instead of the face

	// Its brain calls these.
	void mood_changed(float m);
	void lift_face(bool up);
	void gone();

	void _make_bubble();
	void _add_crown();

	Ref<CustomerBrain> mind; // the core's `brain`: kind, want, got, vip, wait, leaving
	std::optional<Array> pool; // that of his stall, where he waits outside the tree for his next visit
	Label3D *face_label = nullptr;
	Node3D *bubble = nullptr;
	Label3D *count_label = nullptr;
	MeshInstance3D *crown = nullptr;

protected:
	static void _bind_methods();
	bool carries_in_front() const override { return true; }

private:
	void take_order(int amount, bool vip);
	void show_order(const Color &paint);
	void restore_face();

	MeshInstance3D *icon = nullptr;
	Ref<StandardMaterial3D> bubble_paint;
	Ref<Tween> rising_text;
};

} // namespace godot
