// The light of the farm: warm where the sun falls, cool and soft where it doesn't, and a rim of sky round everything.
// What changes little across a surface is worked out at its corners; only light() runs for every pixel.
// Pictures for icons are taken by an orthogonal camera and kept for the whole run: they get a clear spring day.

#include "res://shaders/colors.gdshaderinc"

global uniform vec3 farm_key;
global uniform vec3 farm_shade;
global uniform vec3 farm_rim;

const vec3 ICON_KEY = vec3(0.8, 0.78, 0.73);
const vec3 ICON_RIM = vec3(0.624, 0.847, 0.961);
const vec3 DUSK = vec3(0.5, 0.19, 0.0);
const vec3 MOON = vec3(0.065, 0.125, 0.25);
const vec3 TOWARD_SUN = vec3(-0.37, 0.72, 0.59);

varying vec3 glow; // light beside the sun's, to be multiplied by the surface's colour

// What the sky adds once the sun is low: amber at dusk and dawn, and at night enough moonlight to work by.
// The red in the rim tells the hour, whatever the weather: over 0.53 by day, 0.26 half way, 0.03 at night.
vec3 evening_light(vec3 normal) {
	float night = 1.0 - smoothstep(0.03, 0.24, farm_rim.r);
	float dusk = (1.0 - smoothstep(0.28, 0.53, farm_rim.r)) * (1.0 - night);
	return (DUSK * dusk + MOON * night) * (0.6 + 0.4 * dot(normal, TOWARD_SUN));
}

// Unit vectors in the world
vec3 rim_light(vec3 normal, vec3 toward_eye, bool is_icon) {
	float edge = 1.0 - max(dot(normal, toward_eye), 0.0);
	float rim = edge * edge * edge * (0.3 + 0.2 * normal.y);
	return is_icon ? ICON_RIM * rim : farm_rim * rim + evening_light(normal);
}

void light() {
	bool is_icon = PROJECTION_MATRIX[3][3] > 0.5;
	float facing = dot(NORMAL, LIGHT);
	if (LIGHT_IS_DIRECTIONAL) {
		// Sunlight creeps round edges, where it would show the rough shadow that every round thing casts on its own far side.
		float unshaded = mix(1.0, ATTENUATION, clamp(facing * 3.0, 0.0, 1.0));
		float lit = smoothstep(-0.35, 0.95, facing) * unshaded * unshaded; // twice: the sun's own shadows are pale
		DIFFUSE_LIGHT += LIGHT_COLOR / PI * (is_icon ? ICON_KEY * lit : mix(farm_shade * 0.32, farm_key * 1.06, lit));
	} else {
		DIFFUSE_LIGHT += LIGHT_COLOR / PI * (ATTENUATION * max(facing * 0.7 + 0.3, 0.0));
	}
}
