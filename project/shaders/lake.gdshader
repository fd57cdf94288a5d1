// The lake behind the farm: a long plane on its bed of sand, with round ends, a wavy shore and drifting ripples.
shader_type spatial;
render_mode specular_disabled, depth_draw_never;

#include "res://shaders/colors.gdshaderinc"

uniform vec2 half_size = vec2(12.0, 5.0);

const vec3 DEEP = vec3(0.02, 0.26, 0.62);
const vec3 SHALLOW = vec3(0.12, 0.60, 0.76);
const vec3 FOAM = vec3(0.85, 0.95, 1.0);
const float CORNER = 2.0; // radius in metres; small enough to leave every lily pad in the water

varying vec2 place; // from the middle of the plane

void vertex() {
	place = VERTEX.xz;
}

void fragment() {
	// Two trains of waves that bend each other, -1 to 1
	float ripple = 0.5 * (sin(place.x * 1.9 + 1.4 * sin(place.y * 1.7 + TIME * 0.6) + TIME * 0.7)
			+ sin(place.y * 4.6 + 1.6 * sin(place.x * 1.1 - TIME * 0.4) - TIME * 0.9));
	vec2 past_core = abs(place) - half_size + vec2(CORNER);
	float to_edge = CORNER - length(max(past_core, vec2(0.0))) - min(max(past_core.x, past_core.y), 0.0);
	float to_shore = to_edge - 0.16 - 0.1 * sin(place.x * 0.8 + place.y) + 0.05 * ripple;
	float depth = smoothstep(0.0, 3.0, to_shore);
	float glint = 0.25 * smoothstep(0.82, 0.98, ripple);
	float shore = 0.7 * (1.0 - smoothstep(0.08, 0.3, to_shore));

	ALBEDO = mix(mix(SHALLOW, DEEP, depth) * (1.0 + 0.08 * ripple), FOAM, max(glint, shore));
	ALPHA = smoothstep(0.0, 0.06, to_shore) * mix(0.75, 0.97, depth);
	ROUGHNESS = 0.3;
	if (OUTPUT_IS_SRGB) {
		ALBEDO = to_srgb(ALBEDO);
	}
}
