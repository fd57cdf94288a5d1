// All trees. They sway, and their leaves follow the seasons.
shader_type spatial;

#include "res://shaders/farm_light.gdshaderinc"

global uniform float farm_autumn;
global uniform float farm_snow;

const vec3 SNOW = vec3(0.86, 0.92, 1.0);

// From 0 to 1 for each tree, by where it stands
float chance(vec2 root) {
	return fract(sin(dot(root, vec2(12.9898, 78.233))) * 43758.5453);
}

vec3 season_color(vec3 color, float leaf, float sheds, vec3 normal, vec2 root) {
	float fair = clamp(color.g * 2.0 - 0.6, 0.0, 1.0);
	float gold = max(chance(root) * 0.8, smoothstep(0.62, 0.72, color.r / max(color.g, 0.01))); // birches, always
	vec3 fall = mix(mix(vec3(0.56, 0.18, 0.1), vec3(0.88, 0.46, 0.18), fair), mix(vec3(0.68, 0.42, 0.14), vec3(0.95, 0.77, 0.32), fair), gold);
	vec3 bare = mix(vec3(0.4, 0.35, 0.33), vec3(0.66, 0.63, 0.6), fair);
	color = mix(color, fall, sheds * farm_autumn);
	color = mix(color, bare, sheds * farm_snow);
	return mix(color, SNOW, farm_snow * smoothstep(0.0, 0.7, normal.y) * mix(0.5, 0.84 + 0.11 * sheds, leaf));
}

void vertex() {
	bool is_icon = PROJECTION_MATRIX[3][3] > 0.5; // or the sun's view, for the shadow: corners have to move there too
	vec2 root = MODEL_MATRIX[3].xz;
	vec3 normal = normalize(mat3(MODEL_MATRIX) * NORMAL);
	float leaf = step(0.05, COLOR.g - max(COLOR.r, COLOR.b)); // greener than all else
	float sheds = leaf * step(COLOR.b, COLOR.r); // evergreen leaves lean to blue
	// The crown is dim below, and the sun shines through its top.
	COLOR.rgb *= 1.0 + leaf * (0.2 * smoothstep(1.2, 3.4, VERTEX.y) + 0.12 * normal.y - 0.08);
	COLOR.rgb *= mix(1.0, max(0.66 / max(COLOR.g, 0.01), 1.0), sheds * smoothstep(2.4, 3.0, VERTEX.y) * max(normal.y, 0.0));
	if (is_icon) {
		glow = rim_light(normal, INV_VIEW_MATRIX[2].xyz, true);
	} else {
		COLOR.rgb = season_color(COLOR.rgb, leaf, sheds, normal, root);
		glow = rim_light(normal, normalize(CAMERA_POSITION_WORLD - (MODEL_MATRIX * vec4(VERTEX, 1.0)).xyz), false);
	}
	COLOR.rgb = to_linear(COLOR.rgb);
	float sway = root == vec2(0.0) ? 0.0 : 0.004; // where icons are taken the air stands still
	VERTEX.xz += vec2(sin(TIME * 1.3 + root.x), cos(TIME * 0.9 + root.y)) * (VERTEX.y * VERTEX.y * sway);
}

void fragment() {
	ALBEDO = COLOR.rgb;
	EMISSION = COLOR.rgb * glow;
	if (OUTPUT_IS_SRGB) {
		ALBEDO = to_srgb(ALBEDO);
		EMISSION = to_srgb(EMISSION);
	}
}
