// Light stripes that run along the loading bar.
shader_type canvas_item;

varying vec2 place; // in the bar's own pixels

void vertex() {
	place = VERTEX;
}

void fragment() {
	float wave = abs(fract((place.x + place.y) / 44.0 - TIME * 1.2) - 0.5);
	COLOR.rgb = mix(COLOR.rgb, vec3(1.0), smoothstep(0.235, 0.265, wave) * 0.22);
}
