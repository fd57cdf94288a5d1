#include "game/models/prim_store.h"

#include "support/bind.h"

#include <godot_cpp/classes/file_access.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

namespace godot {

void PrimStore::_bind_methods() {
	BIND_PROPERTY(DICTIONARY, shapes);
}

Error PrimStore::write(const String &path) const {
	const Ref<FileAccess> file = FileAccess::open(path, FileAccess::WRITE);
	if (file.is_null())
		return FileAccess::get_open_error();
	file->store_buffer(UtilityFunctions::var_to_bytes(shapes));
	return file->get_error();
}

bool PrimStore::is_there(const String &path) {
	return FileAccess::file_exists(path);
}

Dictionary PrimStore::read(const String &path) {
	const Variant stored = UtilityFunctions::bytes_to_var(FileAccess::get_file_as_bytes(path));
	return stored.get_type() == Variant::DICTIONARY ? Dictionary(stored) : Dictionary();
}

} // namespace godot
