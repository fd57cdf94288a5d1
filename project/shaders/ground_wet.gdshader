// Grass and dirt paths in rain and snow: darker, with puddles on bare earth, or under a white cover.
shader_type spatial;
render_mode specular_disabled;

#include "res://shaders/ground.gdshaderinc"

global uniform float farm_wet;
global uniform float farm_snow;

void vertex() {
	place = (MODEL_MATRIX * vec4(VERTEX, 1.0)).xz;
	glow = evening_light(UP);
}

void fragment() {
	float clumps = clumps_at(place);
	vec2 patches = patches_at(place, clumps);
	vec3 color = ground_color(place, patches, clumps) * (1.0 - farm_wet * mix(0.36, 0.22, grassy));

	float hollow = texture(noise_tex, askew(place) / 75.0).r * 0.6 + patches.y * 0.4 + (clumps - 0.5) * 0.08;
	float puddle = smoothstep(0.66, 0.7, hollow) * farm_wet * (1.0 - grassy);
	color = mix(color, farm_rim * farm_rim * vec3(0.4, 0.5, 0.7), puddle * 0.6);

	// Snow settles on the lush patches first, and paths stay trodden.
	float cover = smoothstep(-0.12, 0.12, farm_snow * 1.2 - 1.1 + patches.x + (clumps - 0.5) * 0.3 + farm_snow * 0.05) * min(farm_snow * 5.0, 1.0);
	ALBEDO = mix(color, SNOW * mix(vec3(0.8, 0.87, 0.98), vec3(1.05), smoothstep(0.15, 0.7, patches.y + (clumps - 0.5) * 0.25)), cover * mix(0.3, 0.97, grassy));
	EMISSION = ground_glow(ALBEDO, place, glow);
	if (OUTPUT_IS_SRGB) {
		ALBEDO = to_srgb(ALBEDO);
		EMISSION = to_srgb(EMISSION);
	}
}
