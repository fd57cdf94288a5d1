#pragma once
// A sky of two shades over a ground of two shades, with the sun's disc where the directional light comes from.

#include <godot_cpp/classes/material.hpp>
#include <godot_cpp/variant/color.hpp>

namespace godot {

class ProceduralSkyMaterial : public Material {
	ENGINE_CLASS(ProceduralSkyMaterial, Material)

protected:
	static void _bind_methods();

public:
	void set_sky_top_color(const Color &p_color) { _change(sky_top, p_color); }
	Color get_sky_top_color() const { return sky_top; }
	void set_sky_horizon_color(const Color &p_color) { _change(sky_horizon, p_color); }
	Color get_sky_horizon_color() const { return sky_horizon; }
	void set_sky_curve(float p_curve) { _change(sky_curve, p_curve); }
	float get_sky_curve() const { return sky_curve; }
	void set_sky_energy_multiplier(float p_multiplier) { _change(sky_energy, p_multiplier); }
	float get_sky_energy_multiplier() const { return sky_energy; }
	void set_ground_horizon_color(const Color &p_color) { _change(ground_horizon, p_color); }
	Color get_ground_horizon_color() const { return ground_horizon; }
	void set_ground_bottom_color(const Color &p_color) { _change(ground_bottom, p_color); }
	Color get_ground_bottom_color() const { return ground_bottom; }
	void set_ground_curve(float p_curve) { _change(ground_curve, p_curve); }
	float get_ground_curve() const { return ground_curve; }
	void set_sun_angle_max(float p_degrees) { _change(sun_angle, p_degrees); } // where the glow round the sun ends
	float get_sun_angle_max() const { return sun_angle; }
	void set_sun_curve(float p_curve) { _change(sun_curve, p_curve); }
	float get_sun_curve() const { return sun_curve; }

private:
	Color sky_top = Color(0.385f, 0.454f, 0.55f);
	Color sky_horizon = Color(0.6463f, 0.6558f, 0.6708f);
	Color ground_horizon = Color(0.6463f, 0.6558f, 0.6708f);
	Color ground_bottom = Color(0.2f, 0.169f, 0.133f);
	float sky_curve = 0.15f;
	float sky_energy = 1;
	float ground_curve = 0.02f;
	float sun_angle = 30;
	float sun_curve = 0.15f;
};

} // namespace godot
