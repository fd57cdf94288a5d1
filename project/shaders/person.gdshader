// People whose body is one mesh. Limbs: 1 and 2 the legs, 3 and 4 the arms.
shader_type spatial;

#include "res://shaders/farm_light.gdshaderinc"
#include "res://shaders/farm_lamps.gdshaderinc"
#include "res://shaders/limbs.gdshaderinc"

void vertex() {
	int limb = int(UV2.x + 0.5);
	if (limb > 0) {
		vec3 pivot = vec3(0.0, UV);
		VERTEX = pivot + turn_limb(VERTEX - pivot, INSTANCE_CUSTOM[limb - 1]);
		NORMAL = turn_limb(NORMAL, INSTANCE_CUSTOM[limb - 1]);
	}
	vec3 place = (MODEL_MATRIX * vec4(VERTEX, 1.0)).xyz;
	vec3 normal = normalize(mat3(MODEL_MATRIX) * NORMAL);
	bool is_icon = PROJECTION_MATRIX[3][3] > 0.5;
	glow = rim_and_lamps(place, normal, is_icon ? INV_VIEW_MATRIX[2].xyz : normalize(CAMERA_POSITION_WORLD - place), is_icon);
	COLOR.rgb = to_linear(COLOR.rgb);
}

void fragment() {
	ALBEDO = COLOR.rgb;
	EMISSION = COLOR.rgb * glow;
	if (OUTPUT_IS_SRGB) {
		ALBEDO = to_srgb(ALBEDO);
		EMISSION = to_srgb(EMISSION);
	}
}
