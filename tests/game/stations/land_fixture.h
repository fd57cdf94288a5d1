#pragma once

// For stations that depend on the world: the real game on a new farm, with one far land opened and built up by hand.

#include "game/data/entry.h"
#include "game/data/farm_data.h"
#include "game/hud/hud.h"
#include "game/stations/item.h"
#include "game/world/world.h"
#include "play/farm_play.h"

#include <godot_cpp/classes/camera3d.hpp>

namespace godot {

class LandTest : public FarmPlay {
public:
	void play_on(const String &region, const Vector3 &farmer) {
		window = Vector2i(640, 480);
		frame_s = 1.0 / 30;
		play({ "--weather=clear" });
		world()->open_region(region, true);
		go_to(farmer);
	}
	void go_to(const Vector3 &place) {
		world()->player->set_position(place);
		world()->cam_at = place;
		wait(0.2);
	}
	void buy(const String &id, int level = 1) {
		while (world()->level_of(id) < level)
			world()->apply_level(FarmData::entry_by_id(id), world()->level_of(id) + 1, true);
	}
	template <class T>
	void fill(T *holder, const String &kind, int n) {
		for (int i = 0; i < n; i++)
			holder->add(Item::spawn(kind, holder->get_global_position()));
	}

	// Takes close-up pictures of somebody, with a pause after each
	void close_ups(const std::string &name, const Node3D *of, int pictures, double pause_s) {
		Camera3D *lens = memnew(Camera3D);
		lens->set_fov(40);
		world()->add_child(lens);
		lens->make_current();
		world()->hud->hide();
		for (int i = 0; i < pictures; i++) {
			const Vector3 from(3.5f, 0.8f, 3.5f); // low enough to see under a pergola
			lens->set_transform(Transform3D(Basis::looking_at(-from), of->get_global_position() + Vector3(0, 1.1f, 0) + from));
			shot(name + "_" + char('a' + i));
			wait(pause_s);
		}
		memdelete(lens);
		world()->hud->show();
		world()->camera->make_current();
	}
};

} // namespace godot
