#pragma once
// The values of a ready-made material.

#include <godot_cpp/classes/material.hpp>
#include <godot_cpp/variant/color.hpp>

namespace godot {

class Texture2D;

class BaseMaterial3D : public Material {
	ENGINE_CLASS(BaseMaterial3D, Material)

public:
	enum TextureParam {
		TEXTURE_ALBEDO = 0,
	};

	enum Transparency {
		TRANSPARENCY_DISABLED = 0,
		TRANSPARENCY_ALPHA = 1,
		TRANSPARENCY_ALPHA_SCISSOR = 2,
		TRANSPARENCY_ALPHA_HASH = 3,
	};

	enum ShadingMode {
		SHADING_MODE_UNSHADED = 0,
		SHADING_MODE_PER_PIXEL = 1,
	};

	enum BlendMode {
		BLEND_MODE_MIX = 0,
		BLEND_MODE_ADD = 1,
	};

	enum CullMode {
		CULL_BACK = 0,
		CULL_DISABLED = 2,
	};

	enum Flags {
		FLAG_DISABLE_DEPTH_TEST = 0,
		FLAG_ALBEDO_FROM_VERTEX_COLOR = 1,
		FLAG_SRGB_VERTEX_COLOR = 2,
		FLAG_USE_POINT_SIZE = 3,
		FLAG_FIXED_SIZE = 4,
		FLAG_BILLBOARD_KEEP_SCALE = 5,
		FLAG_DONT_RECEIVE_SHADOWS = 13,
		FLAG_DISABLE_AMBIENT_LIGHT = 14,
		FLAG_USE_TEXTURE_REPEAT = 16,
		FLAG_DISABLE_FOG = 21,
		FLAG_MAX = 22,
	};

	enum BillboardMode {
		BILLBOARD_DISABLED = 0,
		BILLBOARD_ENABLED = 1,
		BILLBOARD_FIXED_Y = 2,
		BILLBOARD_PARTICLES = 3,
	};

	void set_albedo(const Color &p_albedo) { _change(albedo, p_albedo); }
	Color get_albedo() const { return albedo; }
	void set_metallic(float p_metallic) { _change(metallic, p_metallic); }
	float get_metallic() const { return metallic; }
	void set_specular(float p_specular) { _change(specular, p_specular); }
	float get_specular() const { return specular; }
	void set_roughness(float p_roughness) { _change(roughness, p_roughness); }
	float get_roughness() const { return roughness; }
	void set_transparency(BaseMaterial3D::Transparency p_transparency) { _change(transparency, p_transparency); }
	BaseMaterial3D::Transparency get_transparency() const { return transparency; }
	void set_shading_mode(BaseMaterial3D::ShadingMode p_shading_mode) { _change(shading_mode, p_shading_mode); }
	BaseMaterial3D::ShadingMode get_shading_mode() const { return shading_mode; }
	void set_blend_mode(BaseMaterial3D::BlendMode p_blend_mode) { _change(blend_mode, p_blend_mode); }
	BaseMaterial3D::BlendMode get_blend_mode() const { return blend_mode; }
	void set_cull_mode(BaseMaterial3D::CullMode p_cull_mode) { _change(cull_mode, p_cull_mode); }
	BaseMaterial3D::CullMode get_cull_mode() const { return cull_mode; }
	void set_billboard_mode(BaseMaterial3D::BillboardMode p_mode) { _change(billboard_mode, p_mode); }
	BaseMaterial3D::BillboardMode get_billboard_mode() const { return billboard_mode; }
	void set_flag(BaseMaterial3D::Flags p_flag, bool p_enable);
	bool get_flag(BaseMaterial3D::Flags p_flag) const;
	void set_texture(BaseMaterial3D::TextureParam p_param, const Ref<Texture2D> &p_texture);
	Ref<Texture2D> get_texture(BaseMaterial3D::TextureParam p_param) const;

protected:
	static void _bind_methods();

private:
	Color albedo = Color(1, 1, 1, 1);
	float metallic = 0;
	float specular = 0.5f;
	float roughness = 1;
	uint32_t flags = 1u << FLAG_USE_TEXTURE_REPEAT;
	Transparency transparency = TRANSPARENCY_DISABLED;
	ShadingMode shading_mode = SHADING_MODE_PER_PIXEL;
	BlendMode blend_mode = BLEND_MODE_MIX;
	CullMode cull_mode = CULL_BACK;
	BillboardMode billboard_mode = BILLBOARD_DISABLED;
	Ref<Texture2D> albedo_texture; // the only one that is drawn
};

} // namespace godot
