#include "render/surface_look.h"

#include "core/log.h"
#include "render/gl_tables.h"
#include "render/server.h"

#include <godot_cpp/classes/file_access.hpp>
#include <godot_cpp/classes/project_settings.hpp>
#include <godot_cpp/classes/shader.hpp>
#include <godot_cpp/classes/shader_material.hpp>
#include <godot_cpp/classes/standard_material3d.hpp>
#include <godot_cpp/classes/texture2d.hpp>
#include <godot_cpp/variant/basis.hpp>
#include <godot_cpp/variant/packed_color_array.hpp>
#include <godot_cpp/variant/packed_float32_array.hpp>
#include <godot_cpp/variant/packed_vector2_array.hpp>
#include <godot_cpp/variant/packed_vector3_array.hpp>
#include <godot_cpp/variant/transform3d.hpp>

#include <algorithm>
#include <map>
#include <memory>
#include <set>
#include <unordered_map>
#include <utility>

namespace godot::render {

namespace {

using shading::Type;
using shading::Uniform;

// --- programs ---

using ProgramRef = std::shared_ptr<Program>;
std::unordered_map<std::string, std::weak_ptr<Program>> &programs = *new std::unordered_map<std::string, std::weak_ptr<Program>>;
constexpr const char *kPlainCode = "shader_type spatial;\nvoid fragment() {\n\tALBEDO = vec3(0.8);\n}\n";
constexpr const char *kPlainCanvasCode = "shader_type canvas_item;\n";

constexpr int kKindBits = 4;
constexpr size_t kMostKnown = (64 - kKindBits) / 2;

int by_method(int kind) {
	return kind | (is_compatibility ? IN_SRGB : 0);
}

// `known`: two bits for each uniform that is 0 (1) or 1 (2) in all that this pass draws.
bool compile(Program &program, int kind, uint64_t known, std::string &log) {
	Program::Pass &pass = program.passes[uint64_t(kind) | known << kKindBits];
	const shading::Source &code = kind & DEPTH ? program.source.depth : program.source.picture;
	const auto for_pass = [&](std::string text) {
		const size_t line = text.find('\n') + 1; // "#version" has to stay first
		text.insert(line, "#define _SHADOWS " + std::to_string(int((kind & WITH_SHADOWS) != 0)) + "\n#define _LAMPS " + std::to_string(int((kind & WITH_LAMPS) != 0)) +
						"\n#define _SOFTWARE " + std::to_string(int(gl::in_software)) + "\n#define _SRGB " + std::to_string(int((kind & IN_SRGB) != 0)) + "\n");
		for (size_t i = 0; i < kMostKnown && known >> 2 * i; i++) {
			const std::string name = "float m_" + program.source.uniforms[i].name, declared = "uniform " + name + ";";
			if (const size_t at = text.find(declared); (known >> 2 * i & 3) && at != std::string::npos)
				text.replace(at, declared.size(), "const " + name + ((known >> 2 * i & 3) == 1 ? " = 0.0;" : " = 1.0;"));
		}
		return text;
	};
	pass.id = gl::make_program(for_pass(code.vertex), for_pass(code.fragment), &log);
	if (!pass.id)
		return false;
	glUseProgram(pass.id);
	int unit = 1; // 0 is the canvas item's own texture
	for (const Uniform &u : program.source.uniforms) {
		pass.places.push_back(glGetUniformLocation(pass.id, ("m_" + u.name).c_str()));
		if (u.type == Type::SAMPLER)
			glUniform1i(pass.places.back(), unit++);
	}
	glUniform1i(glGetUniformLocation(pass.id, "TEXTURE"), 0);
	glUniform1i(glGetUniformLocation(pass.id, "_shadow_map"), gl::kShadowUnit);
	pass.lamp_mask = glGetUniformLocation(pass.id, "_lamp_mask");
	pass.canvas = glGetUniformLocation(pass.id, "_canvas");
	return true;
}

bool read_shader_file(const std::string &path, std::string &r_text) {
	const String file = String::utf8(path.c_str());
	if (!FileAccess::file_exists(file))
		return false;
	const PackedByteArray bytes = FileAccess::get_file_as_bytes(file);
	r_text.assign(reinterpret_cast<const char *>(bytes.ptr()), static_cast<size_t>(bytes.size()));
	return true;
}

ProgramRef program_of(const std::string &code, const std::string &file) {
	if (const ProgramRef known = programs[code].lock())
		return known;
	ProgramRef program = std::make_shared<Program>();
	programs[code] = program;
	program->source = shading::translate(code, read_shader_file);
	for (const Uniform &u : program->source.uniforms) {
		program->names.emplace_back(u.name.c_str());
		program->has_globals |= u.global;
	}
	if (program->source.faults.empty()) {
		std::string log;
		if (!compile(*program, by_method(PICTURE), 0, log)) // the others hold nothing that this one lacks
			program->source.faults.push_back(shading::explain(log));
	}
	if (!program->source.faults.empty()) {
		const shading::Fault fault = program->source.faults[0];
		log_error("shader", file.c_str(), fault.line, "Shader " + file + ", line " + std::to_string(fault.line) + ": " + fault.reason + ". The surface is drawn plain.");
		const bool canvas = program->source.kind == shading::Kind::CANVAS_ITEM;
		const ProgramRef plain = program_of(canvas ? kPlainCanvasCode : kPlainCode, "");
		program->source = plain->source;
		program->names.clear(); // neither has uniforms
		program->passes.clear();
		program->has_globals = false;
		program->is_plain = true;
	}
	return program;
}

// Programs for materials without a Shader. Few, and kept: the renderer's own materials come and go with every icon drawn.
Program *lasting_program_of(const std::string &code, const std::string &file) {
	static std::set<ProgramRef> &kept = *new std::set<ProgramRef>;
	return kept.insert(program_of(code, file)).first->get();
}

// --- standard materials, written as shaders ---

bool is_matt(const BaseMaterial3D *m) { // its gleam is too faint to be seen
	return m->get_roughness() > 0.75f && m->get_metallic() == 0;
}

// Everything that the shader's text depends on: a colour tween changes none of it.
uint64_t standard_features(const BaseMaterial3D *m) {
	using M = BaseMaterial3D;
	uint64_t features = 1;
	for (const int choice : { int(m->get_blend_mode()), int(m->get_cull_mode()), int(m->get_shading_mode()), int(m->get_billboard_mode()), int(m->get_transparency()),
				 int(m->get_texture(M::TEXTURE_ALBEDO).is_valid()), int(is_matt(m)) })
		features = features << 3 | uint64_t(choice);
	for (int flag = 0; flag < M::FLAG_MAX; flag++)
		features = features << 1 | m->get_flag(M::Flags(flag));
	return features;
}

std::string standard_code(const BaseMaterial3D *m) {
	using M = BaseMaterial3D;
	const bool vertex_color = m->get_flag(M::FLAG_ALBEDO_FROM_VERTEX_COLOR), textured = m->get_texture(M::TEXTURE_ALBEDO).is_valid();
	std::string code = "shader_type spatial;\nrender_mode ";
	code += m->get_blend_mode() == M::BLEND_MODE_ADD ? "blend_add, " : "blend_mix, ";
	code += m->get_cull_mode() == M::CULL_DISABLED ? "cull_disabled" : "cull_back";
	if (m->get_shading_mode() == M::SHADING_MODE_UNSHADED)
		code += ", unshaded";
	if (m->get_flag(M::FLAG_DISABLE_DEPTH_TEST))
		code += ", depth_test_disabled";
	if (m->get_flag(M::FLAG_DONT_RECEIVE_SHADOWS))
		code += ", shadows_disabled";
	if (m->get_flag(M::FLAG_DISABLE_AMBIENT_LIGHT))
		code += ", ambient_light_disabled";
	if (is_matt(m))
		code += ", specular_disabled";
	code += ";\nuniform vec4 albedo : source_color;\nuniform vec3 surface;\n"; // roughness, metallic, specular
	if (textured)
		code += std::string("uniform sampler2D albedo_texture : source_color, filter_linear_mipmap, ") + (m->get_flag(M::FLAG_USE_TEXTURE_REPEAT) ? "repeat_enable;\n" : "repeat_disable;\n");

	code += "void vertex() {\n";
	if (vertex_color && m->get_flag(M::FLAG_SRGB_VERTEX_COLOR))
		code += "\tif (!OUTPUT_IS_SRGB)\n\t\tCOLOR.rgb = mix(pow((COLOR.rgb + vec3(0.055)) / 1.055, vec3(2.4)), COLOR.rgb / 12.92, lessThan(COLOR.rgb, vec3(0.04045)));\n";
	if (m->get_billboard_mode() == M::BILLBOARD_ENABLED || m->get_billboard_mode() == M::BILLBOARD_PARTICLES)
		code += "\tMODELVIEW_MATRIX = VIEW_MATRIX * mat4(INV_VIEW_MATRIX[0], INV_VIEW_MATRIX[1], INV_VIEW_MATRIX[2], MODEL_MATRIX[3]);\n";
	else if (m->get_billboard_mode() == M::BILLBOARD_FIXED_Y)
		code += "\tMODELVIEW_MATRIX = VIEW_MATRIX * mat4(vec4(normalize(cross(vec3(0.0, 1.0, 0.0), INV_VIEW_MATRIX[2].xyz)), 0.0), vec4(0.0, 1.0, 0.0, 0.0),"
				" vec4(normalize(cross(INV_VIEW_MATRIX[0].xyz, vec3(0.0, 1.0, 0.0))), 0.0), MODEL_MATRIX[3]);\n";
	if (m->get_billboard_mode() != M::BILLBOARD_DISABLED && m->get_flag(M::FLAG_BILLBOARD_KEEP_SCALE))
		code += "\tVERTEX *= vec3(length(MODEL_MATRIX[0].xyz), length(MODEL_MATRIX[1].xyz), length(MODEL_MATRIX[2].xyz));\n";
	code += "}\nvoid fragment() {\n\tvec4 color = albedo;\n";
	if (textured)
		code += "\tcolor *= texture(albedo_texture, UV);\n";
	if (vertex_color)
		code += "\tcolor *= COLOR;\n";
	code += "\tALBEDO = color.rgb;\n\tROUGHNESS = surface.x;\n\tMETALLIC = surface.y;\n\tSPECULAR = surface.z;\n";
	if (m->get_transparency() != M::TRANSPARENCY_DISABLED)
		code += "\tALPHA = color.a;\n";
	if (m->get_transparency() == M::TRANSPARENCY_ALPHA_SCISSOR || m->get_transparency() == M::TRANSPARENCY_ALPHA_HASH)
		code += "\tALPHA_SCISSOR_THRESHOLD = 0.5;\n";
	return code + "}\n";
}

// --- values ---

// The values of one material, packed for its program.
struct Values {
	uint32_t version = 0, shader_version = 0;
	const Shader *shader = nullptr;
	uint64_t features = 0; // of a standard material
	bool in_srgb = false; // the numbers of colours
	Program *program = nullptr;
	std::vector<float> numbers; // of all uniforms, one after the other
	std::vector<uint64_t> textures; // object ids, of the samplers in their order
	uint64_t known = 0; // in software: which uniforms are 0, or switches that are 1, as in compile(), so that nothing is worked out for them
};
gl::NumberTable<Values> &values = *new gl::NumberTable<Values>;
gl::NumberTable<ProgramRef> &held_by_shaders = *new gl::NumberTable<ProgramRef>;

uint32_t globals_changes = 1;

// What the project declares under shader_globals/NAME, read when first needed. Null: not declared.
Variant *global(const StringName &name) {
	static std::unordered_map<StringName, Variant> &known = *new std::unordered_map<StringName, Variant>;
	const auto found = known.find(name);
	if (found != known.end())
		return &found->second;
	const Variant setting = ProjectSettings::get_singleton()->get_setting(String("shader_globals/") + String(name));
	if (setting.get_type() != Variant::DICTIONARY)
		return nullptr;
	return &(known[name] = Dictionary(setting).get("value", Variant()));
}

// Up to `room` numbers out of a value; those that it lacks stay as they are.
void unpack(const Variant &value, const Uniform &u, float *out, size_t room) {
	const auto put = [&](std::initializer_list<float> parts) {
		size_t i = 0;
		for (const float part : parts)
			if (i < room)
				out[i++] = part;
	};
	const auto put_all = [&](const auto &array, size_t parts, auto part) {
		for (size_t i = 0; i < size_t(array.size()) * parts && i < room; i++)
			out[i] = part(array[int64_t(i / parts)], int(i % parts));
	};
	switch (value.get_type()) {
		case Variant::BOOL:
		case Variant::INT:
		case Variant::FLOAT:
			return put({ float(double(value)) });
		case Variant::VECTOR2: {
			const Vector2 v = value;
			return put({ v.x, v.y });
		}
		case Variant::VECTOR3: {
			const Vector3 v = value;
			return put({ v.x, v.y, v.z });
		}
		case Variant::COLOR: {
			const Color given = value, c = u.source_color && !is_compatibility ? given.srgb_to_linear() : given;
			return put({ c.r, c.g, c.b, c.a });
		}
		case Variant::BASIS: {
			const Basis b = value;
			for (size_t i = 0; i < 9 && i < room; i++)
				out[i] = b.get_column(int(i / 3))[int(i % 3)];
			return;
		}
		case Variant::TRANSFORM3D: {
			const Transform3D t = value;
			for (size_t i = 0; i < 16 && i < room; i++)
				out[i] = i % 4 == 3 ? float(i == 15) : i < 12 ? t.basis.get_column(int(i / 4))[int(i % 4)] : t.origin[int(i % 4)];
			return;
		}
		case Variant::PACKED_FLOAT32_ARRAY:
			return put_all(PackedFloat32Array(value), 1, [](float v, int) { return v; });
		case Variant::PACKED_VECTOR2_ARRAY:
			return put_all(PackedVector2Array(value), 2, [](const Vector2 &v, int i) { return v[i]; });
		case Variant::PACKED_VECTOR3_ARRAY:
			return put_all(PackedVector3Array(value), 3, [](const Vector3 &v, int i) { return v[i]; });
		case Variant::PACKED_COLOR_ARRAY:
			return put_all(PackedColorArray(value), 4, [](const Color &c, int i) { return c[i]; });
		default:
			return;
	}
}

void fill(Values &v, const std::function<Variant(const StringName &)> &find) {
	v.numbers.clear();
	v.textures.clear();
	v.known = 0;
	for (size_t i = 0; i < v.program->names.size(); i++) {
		const Uniform &u = v.program->source.uniforms[i];
		const Variant given = u.global ? Variant() : find(v.program->names[i]);
		if (u.type == Type::SAMPLER) {
			const Texture2D *texture = Object::cast_to<Texture2D>(given.operator Object *());
			v.textures.push_back(texture ? texture->get_instance_id() : 0);
			continue;
		}
		const size_t first = v.numbers.size();
		v.numbers.insert(v.numbers.end(), u.value.begin(), u.value.end());
		if (u.source_color && !is_compatibility && u.parts >= 3) { // defaults are written in sRGB too
			const Color c = Color(u.value[0], u.value[1], u.value[2]).srgb_to_linear();
			v.numbers[first] = c.r, v.numbers[first + 1] = c.g, v.numbers[first + 2] = c.b;
		}
		unpack(given, u, v.numbers.data() + first, u.value.size());
		const bool is_fixed = u.type == Type::FLOAT && u.parts == 1 && !u.count && !u.global; // global values change with the sky
		const float number = v.numbers[first];
		if (gl::in_software && is_fixed && i < kMostKnown && (number == 0 || (number == 1 && u.is_switch))) // any other 1 will change soon, and each known value costs a program
			v.known |= uint64_t(number == 0 ? 1 : 2) << 2 * i;
	}
}

const Shader *shader_of(const Material *material) {
	const ShaderMaterial *m = Object::cast_to<ShaderMaterial>(material);
	return m ? m->get_shader().ptr() : nullptr;
}

void refresh(Values &v, const Material *material) {
	v.version = material->_get_version();
	v.in_srgb = is_compatibility;
	if (const BaseMaterial3D *m = Object::cast_to<BaseMaterial3D>(material)) {
		if (const uint64_t features = standard_features(m); std::exchange(v.features, features) != features)
			v.program = lasting_program_of(standard_code(m), "of a standard material");
		static const StringName &albedo = *new StringName("albedo"), &surface = *new StringName("surface");
		fill(v, [m](const StringName &name) -> Variant {
			if (name == albedo)
				return m->get_albedo();
			if (name == surface)
				return Vector3(m->get_roughness(), m->get_metallic(), m->get_specular());
			return m->get_texture(BaseMaterial3D::TEXTURE_ALBEDO);
		});
		return;
	}
	const ShaderMaterial *m = Object::cast_to<ShaderMaterial>(material);
	v.shader = shader_of(material);
	v.shader_version = v.shader ? v.shader->_get_version() : 0;
	if (v.shader) {
		const String path = v.shader->get_path();
		if (!v.shader->_gpu)
			v.shader->_gpu = held_by_shaders.add({});
		ProgramRef &held = held_by_shaders[v.shader->_gpu];
		held = program_of(v.shader->get_code().utf8().get_data(), path.is_empty() ? "made in code" : path.utf8().get_data());
		v.program = held.get();
	} else {
		v.program = lasting_program_of(kPlainCode, "");
	}
	fill(v, [m](const StringName &name) { return m ? m->get_shader_parameter(name) : Variant(); });
}

void send(const Uniform &u, GLint place, const float *numbers) {
	const GLsizei count = std::max(u.count, 1);
	if (u.type == Type::MATRIX) {
		if (u.parts == 3)
			glUniformMatrix3fv(place, count, GL_FALSE, numbers);
		else
			glUniformMatrix4fv(place, count, GL_FALSE, numbers);
		return;
	}
	if (u.type == Type::FLOAT) {
		constexpr void (*kSend[])(GLint, GLsizei, const GLfloat *) = {
			[](GLint p, GLsizei n, const GLfloat *v) { glUniform1fv(p, n, v); },
			[](GLint p, GLsizei n, const GLfloat *v) { glUniform2fv(p, n, v); },
			[](GLint p, GLsizei n, const GLfloat *v) { glUniform3fv(p, n, v); },
			[](GLint p, GLsizei n, const GLfloat *v) { glUniform4fv(p, n, v); },
		};
		return kSend[u.parts - 1](place, count, numbers);
	}
	std::vector<GLint> whole(numbers, numbers + size_t(count) * size_t(u.parts));
	if (u.type == Type::UINT)
		return glUniform1uiv(place, count, reinterpret_cast<const GLuint *>(whole.data()));
	constexpr void (*kSend[])(GLint, GLsizei, const GLint *) = {
		[](GLint p, GLsizei n, const GLint *v) { glUniform1iv(p, n, v); },
		[](GLint p, GLsizei n, const GLint *v) { glUniform2iv(p, n, v); },
		[](GLint p, GLsizei n, const GLint *v) { glUniform3iv(p, n, v); },
		[](GLint p, GLsizei n, const GLint *v) { glUniform4iv(p, n, v); },
	};
	kSend[u.parts - 1](place, count, whole.data());
}

void send_all(Program &program, Program::Pass &pass, const Values &v) {
	size_t at = 0;
	std::vector<float> shared;
	for (size_t i = 0; i < program.source.uniforms.size(); i++) {
		const Uniform &u = program.source.uniforms[i];
		if (u.type == Type::SAMPLER)
			continue;
		const float *numbers = v.numbers.data() + at;
		at += u.value.size();
		if (pass.places[i] < 0)
			continue;
		if (u.global) {
			shared = u.value;
			if (const Variant *value = global(program.names[i]))
				unpack(*value, u, shared.data(), shared.size());
			numbers = shared.data();
		}
		send(u, pass.places[i], numbers);
	}
}

void bind_textures(const Program &program, const Values &v) {
	size_t i = 0;
	for (const Uniform &u : program.source.uniforms) {
		if (u.type != Type::SAMPLER)
			continue;
		const Texture2D *texture = Object::cast_to<Texture2D>(ObjectDB::get_instance(v.textures[i]));
		constexpr uint32_t kMissing[] = { 0xffffffff, 0xff000000, 0 };
		const GLuint id = texture ? gl::texture(texture) : gl::plain_texture(kMissing[u.missing]);
		i++;
		const gl::Filter filter = u.mipmaps ? (u.linear ? gl::Filter::LINEAR_MIPMAP : gl::Filter::NEAREST_MIPMAP) : u.linear ? gl::Filter::LINEAR : gl::Filter::NEAREST;
		glActiveTexture(GLenum(GL_TEXTURE0 + i));
		glBindTexture(GL_TEXTURE_2D, id);
		glBindSampler(GLuint(i), gl::sampler(filter, u.repeat));
	}
	glActiveTexture(GL_TEXTURE0);
}

} // namespace

Program::~Program() {
	for (const auto &[kind, pass] : passes)
		glDeleteProgram(pass.id);
}

Look look_of(const Material *material) {
	static Values *none = nullptr;
	if (!material) {
		if (!none) {
			none = new Values;
			none->program = lasting_program_of("shader_type spatial;\n", "");
			fill(*none, [](const StringName &) { return Variant(); });
		}
		return { none->program, nullptr, 0, 0 };
	}
	if (!material->_gpu)
		material->_gpu = values.add({});
	Values &v = values[material->_gpu];
	const Shader *shader = shader_of(material);
	if (v.version != material->_get_version() || v.in_srgb != is_compatibility || shader != v.shader || (shader && shader->_get_version() != v.shader_version))
		refresh(v, material);
	return { v.program, material, material->_gpu, material->get_render_priority() };
}

Program::Pass &use(const Look &look, int kind, int lamp_mask) {
	Program &program = *look.program;
	kind = by_method(kind);
	const uint64_t known = look.number ? values[look.number].known : 0;
	Program::Pass &pass = program.passes[uint64_t(kind) | known << kKindBits];
	std::string log;
	if (!pass.id && !compile(program, kind, known, log))
		log_error("use", __FILE__, __LINE__, log);
	glUseProgram(pass.id);
	if (pass.lamp_mask >= 0)
		glUniform1i(pass.lamp_mask, lamp_mask);
	if (!look.number)
		return pass;
	const Values &v = values[look.number];
	if (pass.bound != look.material || pass.bound_version != v.version || (program.has_globals && pass.bound_globals != globals_changes)) {
		send_all(program, pass, v);
		pass.bound = look.material;
		pass.bound_version = v.version;
		pass.bound_globals = globals_changes;
	}
	bind_textures(program, v);
	return pass;
}

void drop_material(uint32_t number) {
	values.remove(number);
	for (auto &[code, known] : programs)
		if (const ProgramRef program = known.lock())
			for (auto &[kind, pass] : program->passes)
				pass.bound = nullptr; // a new material may get the same address
}

void drop_shader(uint32_t number) {
	held_by_shaders.remove(number);
}

bool has_canvas_shader(const Material *material) {
	if (!shader_of(material))
		return false;
	const Program *program = look_of(material).program;
	return !program->is_plain && program->source.kind == shading::Kind::CANVAS_ITEM;
}

void use_canvas_material(const Material *material, const float to_clip[16]) {
	glUniformMatrix4fv(use(look_of(material), PICTURE).canvas, 1, GL_FALSE, to_clip);
}

bool set_global(const StringName &name, const Variant &value) {
	Variant *known = global(name);
	if (!known)
		return false;
	if (*known != value) {
		*known = value;
		globals_changes++;
	}
	return true;
}

uint32_t globals_version() {
	return globals_changes;
}

Variant get_global(const StringName &name) {
	const Variant *known = global(name);
	return known ? *known : Variant();
}

} // namespace godot::render
