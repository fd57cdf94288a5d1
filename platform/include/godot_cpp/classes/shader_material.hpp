#pragma once
// A material drawn by a shader, with values for its parameters.

#include <godot_cpp/classes/material.hpp>
#include <godot_cpp/variant/string_name.hpp>
#include <godot_cpp/variant/variant.hpp>

#include <vector>

namespace godot {

class Shader;

class ShaderMaterial : public Material {
	ENGINE_CLASS(ShaderMaterial, Material)

public:
	struct Parameter {
		StringName name;
		Variant value;
	};

	void set_shader(const Ref<Shader> &p_shader); // keeps the parameters
	Ref<Shader> get_shader() const { return shader; }
	void set_shader_parameter(const StringName &p_param, const Variant &p_value); // nil: back to the shader's default
	Variant get_shader_parameter(const StringName &p_param) const;

	void _copy_from(const Resource &p_other, bool p_subresources) override;

protected:
	static void _bind_methods();

private:
	Ref<Shader> shader;
	std::vector<Parameter> parameters; // a dozen at most: searched from the start
};

} // namespace godot
