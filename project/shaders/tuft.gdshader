// Tufts of grass, thousands at once. They are lit like the ground that they grow from, and bend in the wind.
shader_type spatial;
render_mode cull_disabled, specular_disabled;

#include "res://shaders/farm_light.gdshaderinc"
#include "res://shaders/farm_lamps.gdshaderinc"
#include "res://shaders/grass.gdshaderinc"

global uniform float farm_spring;
global uniform float farm_summer;
global uniform float farm_autumn;
global uniform float farm_snow;
global uniform float farm_wet;

void vertex() {
	vec3 root = MODEL_MATRIX[3].xyz;
	vec3 color = to_linear(COLOR.rgb) * grass_tint(farm_spring, farm_summer, farm_autumn) * (1.0 - farm_wet * 0.22);
	COLOR.rgb = mix(color, SNOW, farm_snow * 0.7);
	glow = paled(COLOR.rgb) * (evening_light(UP) + (lamp_on > 0.0 ? lamp_light(root, UP) : vec3(0.0)));
	VERTEX.x += sin(TIME * 1.9 + root.x * 0.6 + root.z * 0.4) * VERTEX.y * 0.22;
	VERTEX.y *= 1.0 - farm_snow * 0.5;
	NORMAL = UP;
}

void fragment() {
	NORMAL = mat3(VIEW_MATRIX) * UP; // on the back of a blade too
	ALBEDO = COLOR.rgb;
	EMISSION = glow;
	if (OUTPUT_IS_SRGB) {
		ALBEDO = to_srgb(ALBEDO);
		EMISSION = to_srgb(EMISSION);
	}
}
