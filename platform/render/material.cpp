// Materials are plain values with a version; the renderer makes sense of them.

#include <godot_cpp/classes/material.hpp>
#include <godot_cpp/classes/shader.hpp>
#include <godot_cpp/classes/shader_material.hpp>
#include <godot_cpp/classes/standard_material3d.hpp>
#include <godot_cpp/classes/texture2d.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/core/error_macros.hpp>

#include "render/bind_value.h"
#include "render/mesh_data.h"

namespace godot {

ENGINE_CLASS_IMPL(Material)
ENGINE_CLASS_IMPL(BaseMaterial3D)
ENGINE_CLASS_IMPL(StandardMaterial3D)
ENGINE_CLASS_IMPL(Shader)
ENGINE_CLASS_IMPL(ShaderMaterial)

// --- Material ---

Material::~Material() {
	retire_gpu(GpuKind::MATERIAL, _gpu);
}

void Material::_bind_methods() {
	BIND_VALUE(Material, INT, render_priority, set_render_priority, get_render_priority);
}

void Material::set_render_priority(int32_t p_priority) {
	ERR_FAIL_COND(p_priority < RENDER_PRIORITY_MIN || p_priority > RENDER_PRIORITY_MAX);
	_change(render_priority, p_priority);
}

// --- BaseMaterial3D ---

void BaseMaterial3D::_bind_methods() {
	BIND_VALUE(BaseMaterial3D, INT, transparency, set_transparency, get_transparency);
	BIND_VALUE(BaseMaterial3D, INT, blend_mode, set_blend_mode, get_blend_mode);
	BIND_VALUE(BaseMaterial3D, INT, cull_mode, set_cull_mode, get_cull_mode);
	BIND_VALUE(BaseMaterial3D, INT, shading_mode, set_shading_mode, get_shading_mode);
	BIND_VALUE(BaseMaterial3D, INT, billboard_mode, set_billboard_mode, get_billboard_mode);
	BIND_VALUE(BaseMaterial3D, COLOR, albedo_color, set_albedo, get_albedo);
	BIND_VALUE(BaseMaterial3D, FLOAT, metallic, set_metallic, get_metallic);
	BIND_VALUE(BaseMaterial3D, FLOAT, metallic_specular, set_specular, get_specular);
	BIND_VALUE(BaseMaterial3D, FLOAT, roughness, set_roughness, get_roughness);

	ClassDB::bind_method(D_METHOD("set_texture", "param", "texture"), &BaseMaterial3D::set_texture);
	ClassDB::bind_method(D_METHOD("get_texture", "param"), &BaseMaterial3D::get_texture);
	ADD_PROPERTYI(PropertyInfo(Variant::OBJECT, "albedo_texture"), "set_texture", "get_texture", TEXTURE_ALBEDO);

	ClassDB::bind_method(D_METHOD("set_flag", "flag", "enable"), &BaseMaterial3D::set_flag);
	ClassDB::bind_method(D_METHOD("get_flag", "flag"), &BaseMaterial3D::get_flag);
	constexpr struct {
		const char *name;
		Flags flag;
	} kFlags[] = {
		{ "no_depth_test", FLAG_DISABLE_DEPTH_TEST },
		{ "vertex_color_use_as_albedo", FLAG_ALBEDO_FROM_VERTEX_COLOR },
		{ "vertex_color_is_srgb", FLAG_SRGB_VERTEX_COLOR },
		{ "use_point_size", FLAG_USE_POINT_SIZE },
		{ "fixed_size", FLAG_FIXED_SIZE },
		{ "billboard_keep_scale", FLAG_BILLBOARD_KEEP_SCALE },
		{ "disable_receive_shadows", FLAG_DONT_RECEIVE_SHADOWS },
		{ "disable_ambient_light", FLAG_DISABLE_AMBIENT_LIGHT },
		{ "texture_repeat", FLAG_USE_TEXTURE_REPEAT },
		{ "disable_fog", FLAG_DISABLE_FOG },
	};
	for (const auto &row : kFlags)
		ADD_PROPERTYI(PropertyInfo(Variant::BOOL, row.name), "set_flag", "get_flag", row.flag);
}

void BaseMaterial3D::set_flag(BaseMaterial3D::Flags p_flag, bool p_enable) {
	ERR_FAIL_INDEX(p_flag, FLAG_MAX);
	_change(flags, p_enable ? flags | 1u << p_flag : flags & ~(1u << p_flag));
}

bool BaseMaterial3D::get_flag(BaseMaterial3D::Flags p_flag) const {
	ERR_FAIL_INDEX_V(p_flag, FLAG_MAX, false);
	return flags >> p_flag & 1;
}

void BaseMaterial3D::set_texture(BaseMaterial3D::TextureParam p_param, const Ref<Texture2D> &p_texture) {
	ERR_FAIL_COND_MSG(p_param != TEXTURE_ALBEDO, "Only the albedo texture is drawn.");
	_change(albedo_texture, p_texture);
}

Ref<Texture2D> BaseMaterial3D::get_texture(BaseMaterial3D::TextureParam p_param) const {
	return p_param == TEXTURE_ALBEDO ? albedo_texture : Ref<Texture2D>();
}

// --- Shader, ShaderMaterial ---

Shader::~Shader() {
	retire_gpu(GpuKind::SHADER, _gpu);
}

void Shader::_bind_methods() {
	BIND_VALUE(Shader, STRING, code, set_code, get_code);
}

void Shader::set_code(const String &p_code) {
	code = p_code;
	version++;
	emit_changed();
}

void ShaderMaterial::_bind_methods() {
	BIND_VALUE(ShaderMaterial, OBJECT, shader, set_shader, get_shader);
	ClassDB::bind_method(D_METHOD("set_shader_parameter", "param", "value"), &ShaderMaterial::set_shader_parameter);
	ClassDB::bind_method(D_METHOD("get_shader_parameter", "param"), &ShaderMaterial::get_shader_parameter);
}

void ShaderMaterial::set_shader(const Ref<Shader> &p_shader) {
	_change(shader, p_shader);
}

void ShaderMaterial::set_shader_parameter(const StringName &p_param, const Variant &p_value) {
	_touch();
	for (size_t i = 0; i < parameters.size(); i++) {
		if (parameters[i].name != p_param)
			continue;
		if (p_value.get_type() == Variant::NIL)
			parameters.erase(parameters.begin() + i);
		else
			parameters[i].value = p_value;
		return;
	}
	if (p_value.get_type() != Variant::NIL)
		parameters.push_back({ p_param, p_value });
}

Variant ShaderMaterial::get_shader_parameter(const StringName &p_param) const {
	for (const Parameter &parameter : parameters)
		if (parameter.name == p_param)
			return parameter.value;
	return Variant();
}

void ShaderMaterial::_copy_from(const Resource &p_other, bool p_subresources) {
	Material::_copy_from(p_other, p_subresources);
	parameters = static_cast<const ShaderMaterial &>(p_other).parameters;
	_touch();
}

} // namespace godot
