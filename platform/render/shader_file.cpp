// Reads shaders from the project: text in the engine's shading language.

#include "render/shader_file.h"

#include "system/loaders.h"

#include <godot_cpp/classes/file_access.hpp>
#include <godot_cpp/classes/shader.hpp>

namespace godot {

static Ref<Resource> load_shader(const String &path) {
	const Ref<FileAccess> file = FileAccess::open(path, FileAccess::READ);
	ERR_FAIL_COND_V_MSG(file.is_null(), Ref<Resource>(), "Can't read the shader " + path + ".");
	Ref<Shader> shader;
	shader.instantiate();
	shader->set_code(file->get_as_text());
	return shader;
}

void register_shader_loader() {
	add_resource_loader("gdshader", load_shader);
}

} // namespace godot
