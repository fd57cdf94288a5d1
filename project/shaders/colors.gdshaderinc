// Shaders calculate in linear light. Models carry their colours as sRGB, and with older drivers, where OUTPUT_IS_SRGB is true,
// the engine expects ALBEDO and EMISSION in sRGB, too.

vec3 to_linear(vec3 c) {
	return c * (c * (c * 0.305306011 + 0.682171111) + 0.012522878);
}

vec3 to_srgb(vec3 c) {
	return mix(1.055 * pow(c, vec3(1.0 / 2.4)) - 0.055, 12.92 * c, lessThan(c, vec3(0.0031308)));
}
