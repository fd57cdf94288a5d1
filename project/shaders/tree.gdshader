// All trees. They sway, and their leaves follow the seasons.
shader_type spatial;

#include "res://shaders/farm_light.gdshaderinc"

global uniform float farm_spring;
global uniform float farm_autumn;
global uniform float farm_snow;

const vec3 SNOW = vec3(0.86, 0.92, 1.0);

// A number from 0 to 1 for each tree, by where it stands
float chance(vec2 root) {
	return fract(sin(dot(root, vec2(12.9898, 78.233))) * 43758.5453);
}

vec3 season_color(vec3 color, vec3 normal, vec2 root) {
	// Leaves are greener than all else, and evergreen where they lean to blue.
	float leaf = step(0.05, color.g - max(color.r, color.b));
	float sheds = leaf * step(color.b, color.r);
	float fair = color.g * 1.6 - 0.45; // light leaves sit at the top
	vec3 fall = mix(mix(vec3(0.66, 0.2, 0.09), vec3(0.93, 0.5, 0.12), fair), mix(vec3(0.74, 0.42, 0.1), vec3(0.98, 0.77, 0.24), fair), chance(root));
	color = mix(color, fall, sheds * farm_autumn);
	color = mix(color, vec3(0.5, 0.47, 0.42) + 0.25 * fair, sheds * farm_snow * 0.75);
	color = mix(color, SNOW, farm_snow * smoothstep(0.1, 0.7, normal.y) * mix(0.5, 0.95, leaf));
	return color;
}

void vertex() {
	bool is_icon = PROJECTION_MATRIX[3][3] > 0.5;
	vec3 normal = normalize(mat3(MODEL_MATRIX) * NORMAL);
	if (is_icon) {
		glow = rim_light(normal, -CAMERA_DIRECTION_WORLD, true);
	} else {
		vec2 root = MODEL_MATRIX[3].xz;
		COLOR.rgb = season_color(COLOR.rgb, normal, root);
		VERTEX.xz += vec2(sin(TIME * 1.3 + root.x), cos(TIME * 0.9 + root.y)) * (VERTEX.y * VERTEX.y * 0.004);
		glow = rim_light(normal, normalize(CAMERA_POSITION_WORLD - (MODEL_MATRIX * vec4(VERTEX, 1.0)).xyz), false);
	}
	COLOR.rgb = to_linear(COLOR.rgb);
}

void fragment() {
	ALBEDO = COLOR.rgb;
	EMISSION = COLOR.rgb * glow;
}
