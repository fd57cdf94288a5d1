// Animals whose body is one mesh. Limbs: 1 to 4 the legs, which swing crosswise, 5 the tail, which wags by itself, 6 the head.
shader_type spatial;

#include "res://shaders/farm_light.gdshaderinc"
#include "res://shaders/farm_lamps.gdshaderinc"
#include "res://shaders/limbs.gdshaderinc"

vec3 turn_head(vec3 v, float pitch, float yaw) {
	v = turn_limb(v, pitch);
	float s = sin(yaw), c = cos(yaw);
	return vec3(v.x * c + v.z * s, v.y, v.z * c - v.x * s);
}

void vertex() {
	int limb = int(UV2.x + 0.5);
	if (limb > 0) {
		vec3 pivot = vec3(0.0, UV);
		if (limb < 5) {
			float angle = INSTANCE_CUSTOM[(limb - 1) % 2] * (limb < 3 ? 1.0 : -1.0);
			VERTEX = pivot + turn_limb(VERTEX - pivot, angle);
			NORMAL = turn_limb(NORMAL, angle);
		} else if (limb == 6) {
			VERTEX = pivot + turn_head(VERTEX - pivot, INSTANCE_CUSTOM.z, INSTANCE_CUSTOM.w);
			NORMAL = turn_head(NORMAL, INSTANCE_CUSTOM.z, INSTANCE_CUSTOM.w);
		} else {
			VERTEX.x += (pivot.y - VERTEX.y + VERTEX.z - pivot.z) * 0.25 * sin(TIME * 2.6 + MODEL_MATRIX[3].x * 3.0);
		}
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
