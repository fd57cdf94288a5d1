#include "render/shadow.h"

#include "render/gl_tables.h"
#include "render/server.h"

#include <godot_cpp/classes/directional_light3d.hpp>

#include <algorithm>
#include <cmath>
#include <vector>

namespace godot::render {

ShadowMap shadow_map;

void ShadowMap::fit() {
	if (size == shadow_settings.size && is_16bits == shadow_settings.is_16bits)
		return;
	size = shadow_settings.size;
	is_16bits = shadow_settings.is_16bits;
	if (!texture) {
		glGenTextures(1, &texture);
		glGenFramebuffers(1, &frame);
	}
	glActiveTexture(GL_TEXTURE0 + gl::kShadowUnit);
	glBindTexture(GL_TEXTURE_2D, texture);
	glTexImage2D(GL_TEXTURE_2D, 0, is_16bits ? GL_DEPTH_COMPONENT16 : GL_DEPTH_COMPONENT24, size, size, 0, GL_DEPTH_COMPONENT, GL_FLOAT, nullptr);
	const float lit[] = { 1, 1, 1, 1 };
	glTexParameterfv(GL_TEXTURE_2D, GL_TEXTURE_BORDER_COLOR, lit);
	for (const auto &[name, value] : { std::pair(GL_TEXTURE_MIN_FILTER, GL_LINEAR), std::pair(GL_TEXTURE_MAG_FILTER, GL_LINEAR),
				 std::pair(GL_TEXTURE_WRAP_S, GL_CLAMP_TO_BORDER), std::pair(GL_TEXTURE_WRAP_T, GL_CLAMP_TO_BORDER),
				 std::pair(GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE), std::pair(GL_TEXTURE_COMPARE_FUNC, GL_LEQUAL) })
		glTexParameteri(GL_TEXTURE_2D, GLenum(name), value);
	glBindFramebuffer(GL_FRAMEBUFFER, frame);
	glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, texture, 0);
	glDrawBuffer(GL_NONE);
	glReadBuffer(GL_NONE);
	glActiveTexture(GL_TEXTURE0);
}

namespace {

// Corners of the part of a camera's view that lies between two distances and two heights.
std::vector<Vector3> corners_of(const Transform3D &eye, const FrameBlock &picture, float near, float far, float low, float high) {
	const bool flat = picture.sun_direction[3] > 0;
	Vector3 ends[8];
	for (int i = 0; i < 8; i++) {
		const float z = i & 4 ? far : near, wide = flat ? 1 : z;
		ends[i] = eye.xform(Vector3(picture.inv_projection[0] * wide * (i & 1 ? 1 : -1), picture.inv_projection[5] * wide * (i & 2 ? 1 : -1), -z));
	}
	std::vector<Vector3> corners;
	for (const Vector3 &end : ends)
		if (end.y >= low && end.y <= high)
			corners.push_back(end);
	for (int a = 0; a < 8; a++)
		for (const int bit : { 1, 2, 4 })
			for (const float height : { low, high })
				if (const int b = a | bit; b != a && (ends[a].y < height) != (ends[b].y < height))
					corners.push_back(ends[a].lerp(ends[b], (height - ends[a].y) / (ends[b].y - ends[a].y)));
	return corners;
}

// In coarse steps, so that the size of a texel doesn't change with every move.
float round_up(float size) {
	size = std::max(size, 0.01f); // from high up nothing lies within the shadows' reach
	const float step = std::exp2(std::floor(std::log2(size))) / 8;
	return std::ceil(size / step) * step;
}

} // namespace

// The map covers what the camera sees of the things that catch shadows, and no more: it has few texels to give. It
// moves by whole texels and changes its size in steps, so the edges of shadows stand still while the camera glides.
void ShadowView::aim(const DirectionalLight3D *sun, const Transform3D &eye, float near, float far, float low, float high, FrameBlock &picture) {
	const float reach = std::min(sun->get_param(Light3D::PARAM_SHADOW_MAX_DISTANCE), far);
	const Basis basis = sun->_global().basis.orthonormalized();
	AABB box;
	bool is_first = true;
	for (const Vector3 &corner : corners_of(eye, picture, near, reach, low, high)) {
		const Vector3 own = basis.xform_inv(corner);
		box = is_first ? AABB(own, Vector3()) : box.expand(own);
		is_first = false;
	}
	const float x = round_up(box.size.x) / 2, y = round_up(box.size.y) / 2, z = box.size.z / 2 + 0.1f;
	const float texel_x = x * 2 / float(shadow_map.size), texel_y = y * 2 / float(shadow_map.size);
	Vector3 centre = box.get_center();
	centre.x = std::round(centre.x / texel_x) * texel_x;
	centre.y = std::round(centre.y / texel_y) * texel_y;

	toward_sun = basis.get_column(2);
	lowest = low;
	blur = std::max(texel_x, texel_y) * 4;

	// things between the sun and the box are pressed flat onto its near side (depth clamp)
	set_projection(frame, true, x, y, -z, z);
	set_view(frame, Transform3D(basis, basis.xform(centre)));
	frame.sun_direction[3] = 1;
	set_frame(frame, Vector2i(shadow_map.size, shadow_map.size));
	frame.misc[0] = picture.misc[0]; // the same moment, or things that sway would cast shadows on themselves
	const Vector3 right = basis.get_column(0), up = basis.get_column(1), back = basis.get_column(2);
	const Plane planes[5] = { Plane(right, centre.x + x), Plane(-right, x - centre.x), Plane(up, centre.y + y), Plane(-up, y - centre.y), Plane(-back, z - centre.z) };
	for (int i = 0; i < 5; i++)
		sides[i] = Side(planes[i]);

	// from view space: clip space to 0 … 1, the row order turned like the map's own
	const float to_texture[16] = { 0.5f, 0, 0, 0, 0, -0.5f, 0, 0, 0, 0, 0.5f, 0, 0.5f, 0.5f, 0.5f, 1 };
	float from_view[16];
	multiply(frame.view_projection, picture.inv_view, from_view);
	multiply(to_texture, from_view, picture.shadow);
	picture.sun_color[3] = sun->get_param(Light3D::PARAM_SHADOW_OPACITY);
	const float fade = std::clamp(sun->get_param(Light3D::PARAM_SHADOW_FADE_START), 0.0f, 0.99f) * reach;
	picture.shadow_span[0] = picture.sun_direction[3] > 0 ? 1e9f : fade;
	picture.shadow_span[1] = 1 / (reach - fade);
	picture.shadow_span[2] = shadow_settings.soft ? sun->get_param(Light3D::PARAM_SHADOW_BLUR) / float(shadow_map.size) : 0;
	picture.shadow_span[3] = std::max(texel_x, texel_y) * 0.75f * sun->get_param(Light3D::PARAM_SHADOW_NORMAL_BIAS);
}

DrawBounds ShadowView::thrown(const DrawBounds &thing) const {
	const float height = std::max(thing.middle.y + thing.half.y - lowest, 0.0f);
	const Vector3 way = toward_sun * (height / std::max(toward_sun.y, 0.001f));
	DrawBounds both = thing;
	both.middle -= way / 2;
	both.half += way.abs() / 2 + Vector3(blur, blur, blur);
	return both;
}

} // namespace godot::render
