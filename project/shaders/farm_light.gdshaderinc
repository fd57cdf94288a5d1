// The light of the farm: warm where the sun falls, cool and soft where it doesn't, and a rim of sky round everything.
// What changes little across a surface is worked out at its corners; only light() runs for every pixel.
// Pictures for icons are taken by an orthogonal camera and kept for the whole run: they get a clear spring day.

global uniform vec3 farm_key;
global uniform vec3 farm_shade;
global uniform vec3 farm_rim;

const vec3 ICON_KEY = vec3(0.8, 0.78, 0.73);
const vec3 ICON_RIM = vec3(0.624, 0.847, 0.961);

varying vec3 glow; // light beside the sun's, to be multiplied by the surface's colour

// Models carry their colours as sRGB.
vec3 to_linear(vec3 c) {
	return c * (c * (c * 0.305306011 + 0.682171111) + 0.012522878);
}

// Unit vectors in the world
vec3 rim_light(vec3 normal, vec3 toward_eye, bool is_icon) {
	float edge = 1.0 - max(dot(normal, toward_eye), 0.0);
	return (is_icon ? ICON_RIM : farm_rim) * (edge * edge * edge * (0.3 + 0.2 * normal.y));
}

void light() {
	bool is_icon = PROJECTION_MATRIX[3][3] > 0.5;
	float facing = dot(NORMAL, LIGHT);
	if (LIGHT_IS_DIRECTIONAL) {
		float lit = smoothstep(-0.35, 0.95, facing) * ATTENUATION;
		DIFFUSE_LIGHT += LIGHT_COLOR / PI * (is_icon ? ICON_KEY * lit : mix(farm_shade * 0.32, farm_key * 1.06, lit));
	} else {
		DIFFUSE_LIGHT += LIGHT_COLOR / PI * (ATTENUATION * max(facing * 0.7 + 0.3, 0.0));
	}
}
