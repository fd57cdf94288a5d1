// A friend's round picture, high over the friend's farmer. It turns to the camera by itself.
shader_type spatial;
render_mode unshaded, skip_vertex_transform, cull_disabled, depth_draw_never, fog_disabled, shadows_disabled;

uniform sampler2D pic : source_color, hint_default_transparent, filter_linear_mipmap, repeat_disable;
uniform vec4 bg : source_color = vec4(0.925, 0.937, 0.945, 1.0);
uniform vec4 ring : source_color = vec4(1.0);
uniform vec4 talking : source_color = vec4(0.772, 0.961, 0.258, 1.0);
uniform float glow = 0.0; // while the friend talks
uniform float fade = 1.0;

// From the middle, where 1 is the quad's edge. The room outside the ring is the glow's.
const float PICTURE = 0.76;
const float RING_END = 0.87;
const float SOFT = 0.02;
const float LIFT = 0.26; // metres up the screen: seen from above, it would lie on the name

void vertex() {
	VERTEX = MODELVIEW_MATRIX[3].xyz + vec3(VERTEX.x, VERTEX.y + LIFT, 0.0);
}

void fragment() {
	vec2 place = UV * 2.0 - 1.0;
	float out_by = length(place);
	vec4 face = texture(pic, place / (2.0 * PICTURE) + 0.5);
	vec3 edge = glow > 0.0 ? talking.rgb : ring.rgb;
	ALBEDO = mix(mix(bg.rgb, face.rgb, face.a), edge, smoothstep(PICTURE - SOFT, PICTURE + SOFT, out_by));
	float disc = 1.0 - smoothstep(RING_END - SOFT, RING_END + SOFT, out_by);
	float halo = (1.0 - smoothstep(1.0 - 2.0 * SOFT, 1.0, out_by)) * glow * 0.75;
	ALPHA = max(disc, halo) * fade;
}
