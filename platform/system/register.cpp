#include <godot_cpp/classes/class_db_singleton.hpp>
#include <godot_cpp/classes/crypto.hpp>
#include <godot_cpp/classes/dir_access.hpp>
#include <godot_cpp/classes/engine.hpp>
#include <godot_cpp/classes/file_access.hpp>
#include <godot_cpp/classes/hashing_context.hpp>
#include <godot_cpp/classes/http_request.hpp>
#include <godot_cpp/classes/json.hpp>
#include <godot_cpp/classes/os.hpp>
#include <godot_cpp/classes/packed_scene.hpp>
#include <godot_cpp/classes/performance.hpp>
#include <godot_cpp/classes/project_settings.hpp>
#include <godot_cpp/classes/reg_ex.hpp>
#include <godot_cpp/classes/reg_ex_match.hpp>
#include <godot_cpp/classes/resource_loader.hpp>
#include <godot_cpp/classes/resource_saver.hpp>
#include <godot_cpp/classes/time.hpp>
#include <godot_cpp/classes/translation.hpp>
#include <godot_cpp/classes/translation_server.hpp>

namespace godot {

void add_own_loaders();

void register_system_classes() {
	GDREGISTER_CLASS(Resource);
	GDREGISTER_CLASS(JSON);
	GDREGISTER_CLASS(Translation);
	GDREGISTER_CLASS(PackedScene);
	GDREGISTER_CLASS(FileAccess);
	GDREGISTER_CLASS(DirAccess);
	GDREGISTER_CLASS(RegExMatch);
	GDREGISTER_CLASS(RegEx);
	GDREGISTER_CLASS(HashingContext);
	GDREGISTER_CLASS(Crypto);
	GDREGISTER_CLASS(HTTPClient);
	GDREGISTER_CLASS(HTTPRequest);
	GDREGISTER_CLASS(OS);
	GDREGISTER_CLASS(Time);
	GDREGISTER_CLASS(Engine);
	GDREGISTER_CLASS(ProjectSettings);
	GDREGISTER_CLASS(Performance);
	GDREGISTER_CLASS(ResourceLoader);
	GDREGISTER_CLASS(ResourceSaver);
	GDREGISTER_CLASS(TranslationServer);
	GDREGISTER_CLASS(ClassDBSingleton);
	add_own_loaders();
}

} // namespace godot
