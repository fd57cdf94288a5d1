#pragma once

#include <godot_cpp/classes/control.hpp>
#include <godot_cpp/classes/texture2d.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

// A player's round picture in a coloured ring. It glows while that player talks.
class AvatarView : public Control {
	GDCLASS(AvatarView, Control)

public:
	// The seed, a player's token, chooses what stands in for a missing picture. Peer 0 never glows.
	AvatarView *setup(const String &p_key, const String &p_seed, const Color &p_ring, int p_peer);
	void set_key(const String &p_key);
	void refresh();

	void _ready() override;
	void _process(double delta) override;
	void _draw() override;

	String key, seed;
	Color ring = Color(1, 1, 1);
	float ring_width = -1; // below 0: depends on its size
	int peer = 0;
	Ref<Texture2D> texture;
	Color background;
	bool talking = false; // as last drawn

protected:
	static void _bind_methods() {}

private:
	void _on_avatar_ready(const String &hash);
	void _on_texture_changed() { queue_redraw(); }
	void _draw_picture(const Vector2 &middle, float radius);

	double clock = 0;
	float redraw_s = 0; // for how long it is still drawn every frame
};

} // namespace godot
