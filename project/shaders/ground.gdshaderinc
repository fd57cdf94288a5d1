// What the dry and the wet ground share. The sky swaps one for the other, and the values set must fit both.

#include "res://shaders/farm_light.gdshaderinc"
#include "res://shaders/farm_lamps.gdshaderinc"
#include "res://shaders/grass.gdshaderinc"

uniform vec4 base_color = vec4(0.115, 0.434, 0.056, 1.0); // these three are linear light: to convert them here would take time for every pixel
uniform vec4 dark_color = vec4(0.08, 0.296, 0.04, 1.0);
uniform vec4 dry_color = vec4(0.347, 0.468, 0.076, 1.0);
uniform float dry_amount = 0.45;
uniform float grain = 0.07; // fine speckle
uniform float grassy : hint_range(0.0, 1.0, 1.0) = 1.0; // 0: bare earth
uniform sampler2D noise_tex : repeat_enable, filter_linear;
uniform sampler2D low_tex : repeat_enable, filter_linear;
uniform sampler2D fine_tex : repeat_enable, filter_linear;

global uniform float farm_spring;
global uniform float farm_summer;
global uniform float farm_autumn;

varying vec2 place; // x and z in the world: the ground is one quad, so nothing can be worked out at its corners

// The pictures lie askew, so that their grid doesn't line up with the farm's.
vec2 askew(vec2 p) {
	return vec2(p.x * 0.83 + p.y * 0.56, p.y * 0.83 - p.x * 0.56);
}

// From 0 to 1: clumps of a hand's breadth
float clumps_at(vec2 p) {
	return texture(fine_tex, askew(p.yx) / 70.0).r;
}

// From 0 to 1: lush patches and dry drifts of some metres, frayed by the clumps
vec2 patches_at(vec2 p, float clumps) {
	return texture(low_tex, askew(p) / 800.0).rg + (clumps - 0.5) * 0.1;
}

// 1 inside a shape, 0 outside, by the distance from its edge
float inside(float distance_out, float blur) {
	return clamp(0.5 - distance_out / blur, 0.0, 1.0);
}

// In some squares of a grid, chosen at random, lies a small thing: a sprig or a daisy on grass, a pebble on earth.
vec3 with_small_things(vec3 color, vec2 p) {
	vec2 grid = p * 1.25;
	float blur = fwidth(grid.y) + 0.012;
	float lot = texelFetch(noise_tex, ivec2(floor(grid)) & 127, 0).r;
	vec2 q = fract(grid) - 0.2 - fract(lot * vec2(37.3, 91.7)) * 0.6;
	if (lot < 0.45 || max(abs(q.x), abs(q.y)) > 0.19) {
		return color;
	}
	if (grassy < 0.5) {
		float size = (lot - 0.35) * 0.12;
		color *= 1.0 - 0.2 * inside(length(q * vec2(0.8, 1.0) - 0.02) - size, blur); // its shadow
		return mix(color, base_color.rgb * 0.6 + 0.25, inside(length(q * vec2(0.8, 1.0)) - size, blur) * 0.8);
	}
	if (lot > 0.94) { // daisies and pink blossom in spring, buttercups in summer, fallen leaves in autumn
		float other = step(0.97, lot);
		float bloom = farm_spring + farm_summer * other;
		vec3 petal = mix(mix(vec3(0.95, 0.5, 0.68), vec3(0.9, 0.9, 0.85), other), vec3(1.0, 0.75, 0.04), farm_summer);
		color = mix(color, petal, inside(length(abs(q) - 0.04) - 0.042, blur) * bloom);
		color = mix(color, vec3(0.95, 0.6, 0.05), inside(length(q) - 0.03, blur) * bloom);
		float leaf = length(vec2(q.x + q.y * (other - 0.5) * 2.0, q.y * 1.5)) - 0.1;
		return mix(color, mix(vec3(0.5, 0.07, 0.02), vec3(0.85, 0.3, 0.02), other), inside(leaf, blur) * farm_autumn);
	}
	float height = 0.12 - q.y; // its three blades point away from the camera
	float blades = min(abs(q.x) + height * 0.085, abs(abs(q.x) - 0.03 - height * 0.45) + height * 0.12) - 0.026;
	return color * (1.0 + (lot > 0.8 ? 0.3 : -0.3) * inside(max(blades, -height), blur));
}

vec3 ground_color(vec2 p, vec2 patches, float clumps) {
	float light = 0.55 * smoothstep(0.2, 0.7, patches.x) + 0.2 * smoothstep(0.42, 0.45, patches.x) + 0.25;
	vec3 color = mix(dark_color.rgb, base_color.rgb, light);
	color = mix(color, dry_color.rgb, smoothstep(0.45, 1.0, patches.y) * dry_amount * 0.8);
	color *= 1.0 + (clumps - 0.5) * grain * 2.5;
	// The warm sun would make earth glow orange.
	color = mix(color * vec3(0.84, 1.0, 1.05), color * grass_tint(farm_spring, farm_summer, farm_autumn), grassy);
	return with_small_things(color, p);
}

// Lamps and the evening sky would make plain green garish: their light pales what it falls on.
vec3 ground_glow(vec3 color, vec2 p, vec3 evening) {
	return paled(color) * (lamp_on > 0.0 ? evening + lamp_light(vec3(p.x, 0.0, p.y), UP) : evening);
}
