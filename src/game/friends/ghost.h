#pragma once

#include "game/people/walker.h"
#include "support/maths.h"

#include <godot_cpp/classes/shader_material.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

class World;
struct PeerStatus;

// A friend's farmer on the farm that is shown, with the friend's outfit, load, pets, name and picture. It has no will of
// its own: it goes where the friend's messages say. Set peer, world and offset before it enters the tree.
class Ghost : public Walker {
	GDCLASS(Ghost, Walker)

public:
	void _ready() override;
	void _process(double delta) override;
	void _exit_tree() override;

	void show_status(const PeerStatus &status);
	void set_info(const Dictionary &m); // the same from a message
	static Dictionary parse_carry(const String &c); // "egg:3,milk:2" as kind: count

	int peer = 0;
	World *world = nullptr;
	Vector3 offset; // of the friend's plot on a shared map
	int rev = -1; // of the status that it shows

	String outfit = "farmer";
	String carry;
	Dictionary pets; // kind: Pet. They are the world's children, not the ghost's.
	Vector2i gear = Vector2i(-1, -1); // the levels of horse and cart
	Label3D *name_label = nullptr;
	Ref<ShaderMaterial> badge_material; // null without the shader
	String badge_key = "-"; // never a real key

protected:
	static void _bind_methods();

private:
	void _make_badge();
	void set_badge(const String &key);
	void _show_badge();
	void _on_avatar_ready(const String &hash);
	void swap_model(const Dictionary &look);
	void _keep_pets(const PackedStringArray &kinds, const Vector2i &levels);
	void apply_carry(const Dictionary &want);
	void _place();
	void _move_towards(const Vector3 &target, float dt);
	float _name_height() const;
	void _show_presence(float dt);

	Vector3 last_position = nowhere();
	float stood_s = 0;
	bool talking = false, away = false; // as shown
	double glow_clock = 0;
};

} // namespace godot
