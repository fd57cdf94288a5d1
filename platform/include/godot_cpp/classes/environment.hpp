#pragma once
// The background and the even light of a 3D world.

#include <godot_cpp/classes/ref.hpp>
#include <godot_cpp/classes/resource.hpp>
#include <godot_cpp/variant/color.hpp>

namespace godot {

class Sky;

class Environment : public Resource {
	ENGINE_CLASS(Environment, Resource)

protected:
	static void _bind_methods();

public:
	enum BGMode {
		BG_CLEAR_COLOR,
		BG_COLOR,
		BG_SKY,
	};
	enum AmbientSource {
		AMBIENT_SOURCE_BG,
		AMBIENT_SOURCE_DISABLED,
		AMBIENT_SOURCE_COLOR,
	};
	enum ToneMapper {
		TONE_MAPPER_LINEAR, // the only one that is drawn
	};

	void set_background(Environment::BGMode p_mode) { background = p_mode; }
	Environment::BGMode get_background() const { return background; }
	void set_bg_color(const Color &p_color) { bg_color = p_color; }
	Color get_bg_color() const { return bg_color; }
	void set_bg_energy_multiplier(float p_energy) { bg_energy = p_energy; }
	float get_bg_energy_multiplier() const { return bg_energy; }
	void set_sky(const Ref<Sky> &p_sky) { sky = p_sky; }
	Ref<Sky> get_sky() const { return sky; }

	void set_ambient_source(Environment::AmbientSource p_source) { ambient_source = p_source; }
	Environment::AmbientSource get_ambient_source() const { return ambient_source; }
	void set_ambient_light_color(const Color &p_color) { ambient_color = p_color; }
	Color get_ambient_light_color() const { return ambient_color; }
	void set_ambient_light_energy(float p_energy) { ambient_energy = p_energy; }
	float get_ambient_light_energy() const { return ambient_energy; }
	void set_ambient_light_sky_contribution(float p_ratio) { sky_contribution = p_ratio; }
	float get_ambient_light_sky_contribution() const { return sky_contribution; }

	void set_tonemapper(Environment::ToneMapper p_mode) { tonemapper = p_mode; }
	Environment::ToneMapper get_tonemapper() const { return tonemapper; }

private:
	Ref<Sky> sky;
	Color bg_color = Color(0, 0, 0, 1);
	Color ambient_color = Color(0, 0, 0, 1);
	float bg_energy = 1;
	float ambient_energy = 1;
	float sky_contribution = 1;
	BGMode background = BG_CLEAR_COLOR;
	AmbientSource ambient_source = AMBIENT_SOURCE_BG;
	ToneMapper tonemapper = TONE_MAPPER_LINEAR;
};

} // namespace godot
