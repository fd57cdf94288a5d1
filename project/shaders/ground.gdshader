// Grass and dirt paths in dry weather.
shader_type spatial;
render_mode specular_disabled;

#include "res://shaders/ground.gdshaderinc"

void vertex() {
	place = (MODEL_MATRIX * vec4(VERTEX, 1.0)).xz;
	glow = evening_light(UP);
}

void fragment() {
	float clumps = clumps_at(place);
	ALBEDO = ground_color(place, patches_at(place, clumps), clumps);
	EMISSION = ground_glow(ALBEDO, place, glow);
	if (OUTPUT_IS_SRGB) {
		ALBEDO = to_srgb(ALBEDO);
		EMISSION = to_srgb(EMISSION);
	}
}
