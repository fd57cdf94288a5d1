// What the dry and the wet ground share. The sky swaps one for the other, and the values set must fit both.

#include "res://shaders/farm_light.gdshaderinc"
#include "res://shaders/farm_lamps.gdshaderinc"
#include "res://shaders/grass.gdshaderinc"

uniform vec4 base_color : source_color = vec4(0.373, 0.69, 0.263, 1.0);
uniform vec4 dark_color : source_color = vec4(0.314, 0.58, 0.22, 1.0);
uniform vec4 dry_color : source_color = vec4(0.624, 0.714, 0.306, 1.0);
uniform float dry_amount = 0.45;
uniform float grain = 0.07; // fine speckle
uniform float grassy = 1.0; // 0: bare earth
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
	return texture(fine_tex, askew(p.yx) / 110.0).r;
}

// From 0 to 1: lush patches and dry drifts of some metres, frayed by the clumps
vec2 patches_at(vec2 p, float clumps) {
	return texture(low_tex, askew(p) / 1100.0).rg + (clumps - 0.5) * 0.16;
}

vec3 ground_color(vec2 patches, float clumps) {
	vec3 color = mix(dark_color.rgb, base_color.rgb, smoothstep(0.28, 0.6, patches.x));
	color = mix(color, dry_color.rgb, smoothstep(0.45, 0.9, patches.y) * dry_amount);
	color *= 1.0 + (clumps - 0.5) * grain * 4.0;
	return color * mix(vec3(1.0), grass_tint(farm_spring, farm_summer, farm_autumn), grassy);
}
