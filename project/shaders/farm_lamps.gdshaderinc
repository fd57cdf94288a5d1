// Pools of lamp light at night. Needs farm_light.gdshaderinc before it.

uniform vec3 lamp_pos[16]; // world x, world z, radius; 0: unused
uniform float lamp_on = 0.0;

const float LAMP_HEIGHT = 2.4;

vec3 lamp_light(vec3 place, vec3 normal) {
	float sum = 0.0;
	for (int i = 0; i < 16; i++) {
		vec3 way = vec3(lamp_pos[i].x - place.x, LAMP_HEIGHT - place.y, lamp_pos[i].y - place.z);
		float reach = max(1.0 - dot(way.xz, way.xz) / max(lamp_pos[i].z * lamp_pos[i].z, 0.0001), 0.0);
		sum += reach * reach * (0.55 + 0.45 * dot(normal, normalize(way)));
	}
	return vec3(1.3, 0.78, 0.3) * (min(sum, 1.0) * lamp_on);
}

vec3 rim_and_lamps(vec3 place, vec3 normal, vec3 toward_eye, bool is_icon) {
	vec3 rim = rim_light(normal, toward_eye, is_icon);
	return is_icon || lamp_on <= 0.0 ? rim : rim + lamp_light(place, normal);
}
