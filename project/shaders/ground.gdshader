// Grass and dirt paths in dry weather.
shader_type spatial;
render_mode specular_disabled;

#include "res://shaders/ground.gdshaderinc"

void vertex() {
	place = (MODEL_MATRIX * vec4(VERTEX, 1.0)).xz;
}

void fragment() {
	float clumps = clumps_at(place);
	ALBEDO = ground_color(place, patches_at(place, clumps), clumps);
	if (lamp_on > 0.0) {
		EMISSION = lamp_lit(ALBEDO, place);
	}
}
