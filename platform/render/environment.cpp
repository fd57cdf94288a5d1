// What lights and surrounds a world, except how it is drawn.

#include "render/bind_value.h"
#include "render/world.h"

#include <godot_cpp/classes/directional_light3d.hpp>
#include <godot_cpp/classes/environment.hpp>
#include <godot_cpp/classes/omni_light3d.hpp>
#include <godot_cpp/classes/procedural_sky_material.hpp>
#include <godot_cpp/classes/sky.hpp>
#include <godot_cpp/classes/spot_light3d.hpp>
#include <godot_cpp/classes/viewport.hpp>
#include <godot_cpp/classes/world_environment.hpp>

#include <algorithm>

namespace godot {

ENGINE_CLASS_IMPL(Environment)
ENGINE_CLASS_IMPL(Sky)
ENGINE_CLASS_IMPL(ProceduralSkyMaterial)
ENGINE_CLASS_IMPL(WorldEnvironment)
ENGINE_CLASS_IMPL(Light3D)
ENGINE_CLASS_IMPL(DirectionalLight3D)
ENGINE_CLASS_IMPL(OmniLight3D)
ENGINE_CLASS_IMPL(SpotLight3D)

void Environment::_bind_methods() {
	BIND_VALUE(Environment, INT, background_mode, set_background, get_background);
	BIND_VALUE(Environment, COLOR, background_color, set_bg_color, get_bg_color);
	BIND_VALUE(Environment, FLOAT, background_energy_multiplier, set_bg_energy_multiplier, get_bg_energy_multiplier);
	BIND_VALUE(Environment, OBJECT, sky, set_sky, get_sky);
	BIND_VALUE(Environment, INT, ambient_light_source, set_ambient_source, get_ambient_source);
	BIND_VALUE(Environment, COLOR, ambient_light_color, set_ambient_light_color, get_ambient_light_color);
	BIND_VALUE(Environment, FLOAT, ambient_light_energy, set_ambient_light_energy, get_ambient_light_energy);
	BIND_VALUE(Environment, FLOAT, ambient_light_sky_contribution, set_ambient_light_sky_contribution, get_ambient_light_sky_contribution);
	BIND_VALUE(Environment, INT, tonemap_mode, set_tonemapper, get_tonemapper);
}

void Sky::_bind_methods() {
	BIND_VALUE(Sky, OBJECT, sky_material, set_material, get_material);
}

void ProceduralSkyMaterial::_bind_methods() {
	BIND_VALUE(ProceduralSkyMaterial, COLOR, sky_top_color, set_sky_top_color, get_sky_top_color);
	BIND_VALUE(ProceduralSkyMaterial, COLOR, sky_horizon_color, set_sky_horizon_color, get_sky_horizon_color);
	BIND_VALUE(ProceduralSkyMaterial, FLOAT, sky_curve, set_sky_curve, get_sky_curve);
	BIND_VALUE(ProceduralSkyMaterial, FLOAT, sky_energy_multiplier, set_sky_energy_multiplier, get_sky_energy_multiplier);
	BIND_VALUE(ProceduralSkyMaterial, COLOR, ground_bottom_color, set_ground_bottom_color, get_ground_bottom_color);
	BIND_VALUE(ProceduralSkyMaterial, COLOR, ground_horizon_color, set_ground_horizon_color, get_ground_horizon_color);
	BIND_VALUE(ProceduralSkyMaterial, FLOAT, ground_curve, set_ground_curve, get_ground_curve);
	BIND_VALUE(ProceduralSkyMaterial, FLOAT, sun_angle_max, set_sun_angle_max, get_sun_angle_max);
	BIND_VALUE(ProceduralSkyMaterial, FLOAT, sun_curve, set_sun_curve, get_sun_curve);
}

// --- WorldEnvironment ---

void WorldEnvironment::_bind_methods() {
	BIND_VALUE(WorldEnvironment, OBJECT, environment, set_environment, get_environment);
}

void WorldEnvironment::_attach() {
	Node::_attach();
	_join(_get_viewport()->_get_world_3d());
}

void WorldEnvironment::_detach() {
	_join(nullptr);
	Node::_detach();
}

void WorldEnvironment::_join(render::World3D *p_world) {
	if (world)
		std::erase(world->environments, this);
	world = p_world;
	if (world)
		world->environments.push_back(this);
}

// --- lights ---

Light3D::Light3D() {
	params[PARAM_ENERGY] = 1;
	params[PARAM_INDIRECT_ENERGY] = 1;
	params[PARAM_VOLUMETRIC_FOG_ENERGY] = 1;
	params[PARAM_SPECULAR] = 0.5f;
	params[PARAM_RANGE] = 5;
	params[PARAM_ATTENUATION] = 1;
	params[PARAM_SPOT_ANGLE] = 45;
	params[PARAM_SPOT_ATTENUATION] = 1;
	params[PARAM_SHADOW_FADE_START] = 0.8f;
	params[PARAM_SHADOW_NORMAL_BIAS] = 1;
	params[PARAM_SHADOW_BIAS] = 0.1f;
	params[PARAM_SHADOW_OPACITY] = 1;
	params[PARAM_SHADOW_BLUR] = 1;
	params[PARAM_INTENSITY] = 1000;
}

void Light3D::_bind_methods() {
	ClassDB::bind_method(D_METHOD("set_param", "param", "value"), &Light3D::set_param);
	ClassDB::bind_method(D_METHOD("get_param", "param"), &Light3D::get_param);
	BIND_VALUE(Light3D, COLOR, light_color, set_color, get_color);
	BIND_VALUE(Light3D, BOOL, shadow_enabled, set_shadow, has_shadow);
	BIND_VALUE(Light3D, INT, light_cull_mask, set_cull_mask, get_cull_mask);
	constexpr struct {
		const char *name;
		Param param;
	} kParams[] = {
		{ "light_energy", PARAM_ENERGY },
		{ "light_specular", PARAM_SPECULAR },
		{ "shadow_opacity", PARAM_SHADOW_OPACITY },
		{ "shadow_blur", PARAM_SHADOW_BLUR },
		{ "shadow_bias", PARAM_SHADOW_BIAS },
		{ "shadow_normal_bias", PARAM_SHADOW_NORMAL_BIAS },
	};
	for (const auto &[name, param] : kParams)
		ADD_PROPERTYI(PropertyInfo(Variant::FLOAT, name), "set_param", "get_param", param);
}

void Light3D::set_param(Light3D::Param p_param, float p_value) {
	ERR_FAIL_INDEX(p_param, PARAM_MAX);
	params[p_param] = p_value;
}

float Light3D::get_param(Light3D::Param p_param) const {
	ERR_FAIL_INDEX_V(p_param, PARAM_MAX, 0);
	return params[p_param];
}

void Light3D::_attach() {
	VisualInstance3D::_attach();
	_join(_get_viewport()->_get_world_3d());
}

void Light3D::_detach() {
	_join(nullptr);
	VisualInstance3D::_detach();
}

void Light3D::_join(render::World3D *p_world) {
	if (lit_world)
		std::erase(lit_world->lights, this);
	lit_world = p_world;
	if (lit_world)
		lit_world->lights.push_back(this);
}

DirectionalLight3D::DirectionalLight3D() {
	params[PARAM_SPECULAR] = 1;
	params[PARAM_SHADOW_MAX_DISTANCE] = 100;
	params[PARAM_SHADOW_NORMAL_BIAS] = 2;
}

void DirectionalLight3D::_bind_methods() {
	ADD_PROPERTYI(PropertyInfo(Variant::FLOAT, "directional_shadow_max_distance"), "set_param", "get_param", PARAM_SHADOW_MAX_DISTANCE);
	BIND_VALUE(DirectionalLight3D, INT, directional_shadow_mode, set_shadow_mode, get_shadow_mode);
	BIND_VALUE(DirectionalLight3D, INT, sky_mode, set_sky_mode, get_sky_mode);
}

void OmniLight3D::_bind_methods() {
	ADD_PROPERTYI(PropertyInfo(Variant::FLOAT, "omni_range"), "set_param", "get_param", PARAM_RANGE);
	ADD_PROPERTYI(PropertyInfo(Variant::FLOAT, "omni_attenuation"), "set_param", "get_param", PARAM_ATTENUATION);
	BIND_VALUE(OmniLight3D, INT, omni_shadow_mode, set_shadow_mode, get_shadow_mode);
}

AABB OmniLight3D::get_aabb() const {
	const float r = params[PARAM_RANGE];
	return AABB(Vector3(-r, -r, -r), Vector3(r, r, r) * 2);
}

} // namespace godot
