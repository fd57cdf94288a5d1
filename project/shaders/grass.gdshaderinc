// The year in the grass, for the ground and the tufts on it alike

const vec3 SNOW = vec3(0.66, 0.78, 1.0);

// The seasons' weights; what is left of 1 is winter.
vec3 grass_tint(float spring, float summer, float autumn) {
	float winter = max(1.0 - spring - summer - autumn, 0.0);
	return vec3(1.0) * spring + vec3(1.2, 1.0, 0.85) * summer + vec3(2.1, 0.8, 0.8) * autumn + vec3(1.3, 0.85, 1.5) * winter;
}
