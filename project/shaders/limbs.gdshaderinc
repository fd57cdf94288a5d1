// People and animals that are drawn as one mesh each: it says which limb a corner belongs to, the instance how far
// each limb is turned about its pivot's x axis.

vec3 turn_limb(vec3 v, float angle) {
	float s = sin(angle), c = cos(angle);
	return vec3(v.x, v.y * c - v.z * s, v.y * s + v.z * c);
}
