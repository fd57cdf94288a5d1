// Nearly everything: baked models, goods, crops, the limbs of people and animals, the scenery of the map.
shader_type spatial;

#include "res://shaders/farm_light.gdshaderinc"
#include "res://shaders/farm_lamps.gdshaderinc"

uniform float snowy : hint_range(0.0, 1.0, 1.0) = 0.0; // 1: stands in the open, and snow lies on it in winter
uniform float sheltered_below = -100.0; // metres above the ground
global uniform float farm_snow;
global uniform float farm_wet;

const vec3 SNOW = vec3(0.74, 0.87, 1.0);

void vertex() {
	bool is_icon = PROJECTION_MATRIX[3][3] > 0.5;
	vec3 place = (MODEL_MATRIX * vec4(VERTEX, 1.0)).xyz;
	vec3 normal = normalize(mat3(MODEL_MATRIX) * NORMAL);
	vec3 color = to_linear(COLOR.rgb);
	if (!is_icon) {
		color *= 1.0 - farm_wet * snowy * 0.25;
		color = mix(color, SNOW, snowy * farm_snow * 0.8 * smoothstep(0.5, 0.65, normal.y) * step(sheltered_below, place.y));
	}
	glow = rim_and_lamps(place, normal, is_icon ? INV_VIEW_MATRIX[2].xyz : normalize(CAMERA_POSITION_WORLD - place), is_icon);
	COLOR.rgb = color;
}

void fragment() {
	ALBEDO = COLOR.rgb;
	EMISSION = COLOR.rgb * glow;
	if (OUTPUT_IS_SRGB) {
		ALBEDO = to_srgb(ALBEDO);
		EMISSION = to_srgb(EMISSION);
	}
}
