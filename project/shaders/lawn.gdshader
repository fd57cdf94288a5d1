shader_type spatial;
render_mode specular_disabled;

uniform vec4 tone : source_color = vec4(0.45, 0.72, 0.3, 1.0);

varying vec2 place;

// smooth hills between random heights on a grid
float noise(vec2 p) {
	vec2 cell = floor(p), part = fract(p);
	part = part * part * (3.0 - 2.0 * part);
	vec4 at = vec4(cell, cell + 1.0);
	vec4 height = fract(sin(vec4(dot(at.xy, vec2(12.99, 78.23)), dot(at.zy, vec2(12.99, 78.23)), dot(at.xw, vec2(12.99, 78.23)), dot(at.zw, vec2(12.99, 78.23)))) * 43758.55);
	return mix(mix(height.x, height.y, part.x), mix(height.z, height.w, part.x), part.y);
}

void vertex() {
	place = (MODEL_MATRIX * vec4(VERTEX, 1.0)).xz;
}

void fragment() {
	float patches = noise(place * 0.35) * 0.6 + noise(place * 1.7) * 0.4;
	ALBEDO = tone.rgb * mix(0.82, 1.12, patches);
}
