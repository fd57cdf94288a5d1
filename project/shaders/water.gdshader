// A pond's surface: a flat disc, clear enough to see the fish, with drifting ripples and a pale line along its shore.
shader_type spatial;
render_mode specular_disabled, depth_draw_never;

#include "res://shaders/colors.gdshaderinc"

uniform float radius = 2.1;

const vec3 DEEP = vec3(0.03, 0.40, 0.75);
const vec3 SHALLOW = vec3(0.16, 0.68, 0.80);
const vec3 FOAM = vec3(0.85, 0.95, 1.0);

varying vec2 place; // on the disc, before its node stretches it

void vertex() {
	place = VERTEX.xz;
}

void fragment() {
	// Two trains of waves that bend each other, -1 to 1
	float ripple = 0.5 * (sin(place.x * 4.3 + 1.4 * sin(place.y * 3.1 + TIME * 0.7) + TIME * 0.9)
			+ sin(place.y * 7.9 + 1.2 * sin(place.x * 2.7 - TIME * 0.5) - TIME * 1.1));
	float to_shore = radius - length(place);
	float depth = smoothstep(0.0, 0.6 * radius, to_shore);
	float glint = 0.35 * smoothstep(0.8, 0.97, ripple);
	float shore = 0.7 * (1.0 - smoothstep(0.05, 0.2, to_shore + 0.04 * ripple));
	float white = max(glint, shore);

	ALBEDO = mix(mix(SHALLOW, DEEP, depth) * (1.0 + 0.1 * ripple), FOAM, white);
	ALPHA = mix(0.5, 0.85, white);
	ROUGHNESS = 0.3;
	if (OUTPUT_IS_SRGB) {
		ALBEDO = to_srgb(ALBEDO);
	}
}
