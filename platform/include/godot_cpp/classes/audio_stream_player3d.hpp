#pragma once

#include <godot_cpp/classes/node3d.hpp>
#include <godot_cpp/core/stream_player.hpp>

namespace godot {

// Plays one stream at a time, as it is heard from the current listener or else the camera.
class AudioStreamPlayer3D : public Node3D, public StreamPlayer {
	ENGINE_CLASS(AudioStreamPlayer3D, Node3D)

protected:
	static void _bind_methods();

public:
	enum AttenuationModel {
		ATTENUATION_INVERSE_DISTANCE,
		ATTENUATION_INVERSE_SQUARE_DISTANCE,
	};
	enum DopplerTracking {
		DOPPLER_TRACKING_DISABLED,
	};

	AudioStreamPlayer3D() : StreamPlayer(this) {}
	void stop() { _let_go(); }

	void set_attenuation_model(AttenuationModel to) { model = to; }
	void set_unit_size(float metres) { unit_size = metres; } // where it has its own volume
	void set_max_distance(float metres) { max_distance = metres; } // 0: no limit
	void set_max_db(float db) { max_db = db; }
	void set_panning_strength(float strength) { panning_strength = strength; }
	// Sound above the cut-off frequency gets weaker with the distance, by this much at most.
	void set_attenuation_filter_cutoff_hz(float hz) { filter_cutoff_hz = hz; }
	void set_attenuation_filter_db(float db) { filter_db = db; }
	void set_area_mask(uint32_t mask) {} // there are no areas here
	void set_doppler_tracking(DopplerTracking mode) {} // its one value is "off"

	void _detach() override;

private:
	void _set_gains(Voice &of) const override;

	AttenuationModel model = ATTENUATION_INVERSE_DISTANCE;
	float unit_size = 10, max_distance = 0;
	float max_db = 3;
	float panning_strength = 1;
	float filter_cutoff_hz = 5000, filter_db = -24;
};

} // namespace godot
