// How grass changes over the year, for both the ground and the tufts on it

const vec3 UP = vec3(0.0, 1.0, 0.0);
const vec3 SNOW = vec3(0.69, 0.87, 1.04);

vec3 paled(vec3 color) {
	return mix(color, vec3(color.g * 0.7), 0.45);
}

// The seasons' weights; what is left of 1 is winter.
vec3 grass_tint(float spring, float summer, float autumn) {
	float winter = max(1.0 - spring - summer - autumn, 0.0);
	return vec3(1.0, 1.04, 1.15) * spring + vec3(1.75, 1.08, 0.7) * summer + vec3(3.1, 0.8, 0.75) * autumn + vec3(1.3, 0.85, 1.5) * winter;
}
