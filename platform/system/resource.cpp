// Resources, the cache by which the same path gives the same object, and the files they come from.

#include <godot_cpp/classes/packed_scene.hpp>
#include <godot_cpp/classes/resource_loader.hpp>
#include <godot_cpp/classes/resource_saver.hpp>

#include "system/files.h"
#include "system/loaders.h"
#include "system/text_format.h"

#include <godot_cpp/classes/file_access.hpp>
#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/error_macros.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

#include <map>
#include <unordered_map>

namespace godot {

ENGINE_CLASS_IMPL(Resource)
ENGINE_CLASS_IMPL(ResourceLoader)
ENGINE_CLASS_IMPL(ResourceSaver)
ENGINE_CLASS_IMPL(PackedScene)

namespace {

// Holds no references: a resource removes itself when it dies.
std::unordered_map<std::string, Resource *> &cache() {
	static auto *all = new std::unordered_map<std::string, Resource *>;
	return *all;
}

std::map<std::string, LoadFunction> &loaders() {
	static auto *all = new std::map<std::string, LoadFunction>;
	return *all;
}

} // namespace

// ---- Resource ----

void Resource::_bind_methods() {
	ClassDB::bind_method(D_METHOD("set_name", "name"), &Resource::set_name);
	ClassDB::bind_method(D_METHOD("get_name"), &Resource::get_name);
	ClassDB::bind_method(D_METHOD("get_path"), &Resource::get_path);
	ClassDB::bind_method(D_METHOD("emit_changed"), &Resource::emit_changed);
	ADD_PROPERTY(PropertyInfo(Variant::STRING, "resource_name"), "set_name", "get_name");
	ADD_SIGNAL(MethodInfo("changed"));
}

Resource::~Resource() {
	set_path(String());
}

void Resource::set_path(const String &to) {
	if (path == to)
		return;
	std::string key = to_std(to);
	ERR_FAIL_COND_MSG(!to.is_empty() && cache().count(key), vformat("Another resource is loaded from path '%s'.", to));
	auto old = cache().find(to_std(path));
	if (old != cache().end() && old->second == this)
		cache().erase(old);
	path = to;
	if (!to.is_empty())
		cache()[key] = this;
}

void Resource::take_over_path(const String &to) {
	auto old = cache().find(to_std(to));
	if (old != cache().end() && old->second != this)
		old->second->set_path(String());
	set_path(to);
}

Ref<Resource> Resource::duplicate(bool subresources) const {
	Ref<Resource> copy(Object::cast_to<Resource>(ClassDB::_instantiate(get_class())));
	ERR_FAIL_COND_V(copy.is_null(), copy);
	copy->_copy_from(*this, subresources);
	return copy;
}

void Resource::_copy_from(const Resource &other, bool subresources) {
	TypedArray<Dictionary> properties = other.get_property_list();
	for (int64_t i = 0; i < properties.size(); i++) {
		Dictionary property = properties[i];
		if (!(int64_t(property["usage"]) & PROPERTY_USAGE_STORAGE))
			continue;
		StringName key = property["name"];
		Variant value = other.get(key);
		if (subresources && value.get_type() == Variant::OBJECT) {
			if (Resource *part = Object::cast_to<Resource>(value.operator Object *()))
				value = part->duplicate(true);
		}
		set(key, value);
	}
}

void Resource::emit_changed() {
	static const StringName changed("changed");
	emit_signal(changed);
}

// ---- loading ----

void add_resource_loader(const char *ending, LoadFunction load) {
	loaders()[ending] = load;
}

ResourceLoader *ResourceLoader::get_singleton() {
	static ResourceLoader *one = memnew(ResourceLoader);
	return one;
}

Ref<Resource> ResourceLoader::load(const String &path, const String &, CacheMode cache_mode) {
	bool reuse = cache_mode == CACHE_MODE_REUSE;
	auto cached = cache().find(to_std(path));
	if (reuse && cached != cache().end())
		return Ref<Resource>(cached->second);
	ERR_FAIL_COND_V_MSG(!files::is_file(files::real_path(path)), Ref<Resource>(), vformat("Failed loading resource: %s. There is no such file.", path));
	auto loader = loaders().find(to_std(path.get_extension().to_lower()));
	ERR_FAIL_COND_V_MSG(loader == loaders().end(), Ref<Resource>(), vformat("No loader found for resource: %s.", path));
	Ref<Resource> loaded = loader->second(path);
	if (loaded.is_null())
		return loaded;
	if (cache_mode == CACHE_MODE_REPLACE || cache_mode == CACHE_MODE_REPLACE_DEEP)
		loaded->take_over_path(path);
	else if (reuse)
		loaded->set_path(path);
	return loaded;
}

bool ResourceLoader::exists(const String &path, const String &) {
	return has_cached(path) || files::is_file(files::real_path(path));
}

bool ResourceLoader::has_cached(const String &path) {
	return cache().count(to_std(path)) > 0;
}

// ---- saving: the stored properties in the engine's binary form ----

ResourceSaver *ResourceSaver::get_singleton() {
	static ResourceSaver *one = memnew(ResourceSaver);
	return one;
}

Error ResourceSaver::save(const Ref<Resource> &resource, const String &path, uint32_t) {
	ERR_FAIL_COND_V_MSG(resource.is_null(), ERR_INVALID_PARAMETER, "Can't save empty resource.");
	String to = path.is_empty() ? resource->get_path() : path;
	ERR_FAIL_COND_V_MSG(to.get_extension() != "res", ERR_FILE_UNRECOGNIZED, vformat("Can't save resource at '%s': only the ending 'res' is written.", to));
	Dictionary properties;
	TypedArray<Dictionary> list = resource->get_property_list();
	for (int64_t i = 0; i < list.size(); i++) {
		Dictionary property = list[i];
		String key = property["name"];
		if (!(int64_t(property["usage"]) & PROPERTY_USAGE_STORAGE))
			continue;
		Variant value = resource->get(key);
		ERR_FAIL_COND_V_MSG(value.get_type() == Variant::OBJECT && value._object_id(), ERR_UNAVAILABLE, vformat("Can't save the resource in '%s'.", key));
		properties[key] = value;
	}
	Dictionary whole;
	whole["class"] = resource->get_class();
	whole["properties"] = properties;
	Ref<FileAccess> file = FileAccess::open(to, FileAccess::WRITE);
	ERR_FAIL_COND_V_MSG(file.is_null(), FileAccess::get_open_error(), vformat("Can't write '%s'.", to));
	return file->store_buffer(UtilityFunctions::var_to_bytes(whole)) ? OK : ERR_FILE_CANT_WRITE;
}

namespace {

Ref<Resource> make_resource(const String &class_name, const Dictionary &properties, const String &path) {
	Ref<Resource> made;
	const ClassInfo *info = ClassDB::_find(class_name);
	ERR_FAIL_COND_V_MSG(!info || !info->create || !info->inherits(ClassDB::_find("Resource")), made, vformat("%s: there is no resource class '%s'.", path, class_name));
	made = Ref<Resource>(Object::cast_to<Resource>(ClassDB::_instantiate(class_name)));
	for (const DictionaryEntry *entry = properties._data()->first; entry; entry = entry->next)
		made->set(StringName(String(entry->key)), entry->value);
	return made;
}

Ref<Resource> load_res(const String &path) {
	Variant whole = UtilityFunctions::bytes_to_var(FileAccess::get_file_as_bytes(path));
	ERR_FAIL_COND_V_MSG(whole.get_type() != Variant::DICTIONARY, Ref<Resource>(), vformat("%s: no resource file.", path));
	Dictionary d = whole;
	return make_resource(d.get("class", ""), d.get("properties", Dictionary()), path);
}

// Scenes and resources in text. Resources that the file uses come before what uses them.
Ref<Resource> load_text(const String &path) {
	std::string text;
	ERR_FAIL_COND_V_MSG(!files::read_all(files::real_path(path), text), Ref<Resource>(), vformat("Can't read '%s'.", path));
	Dictionary outside, inside;
	TextReader reader(text);
	reader.find_resource = [&](const std::string &kind, const String &id) {
		return (kind == "ExtResource" ? outside : inside).get(id);
	};
	String main_type;
	Ref<Resource> result;
	Ref<PackedScene> scene;
	TextSection section;
	while (reader.next(section)) {
		const Dictionary &about = section.attributes;
		if (section.name == "gd_scene") {
			scene.instantiate();
			result = scene;
		} else if (section.name == "gd_resource") {
			main_type = about.get("type", "");
		} else if (section.name == "ext_resource") {
			String from = about.get("path", "");
			outside[String(about.get("id", ""))] = ResourceLoader::get_singleton()->load(from);
		} else if (section.name == "sub_resource") {
			Ref<Resource> made = make_resource(about.get("type", ""), section.values, path);
			if (made.is_null())
				return made;
			inside[String(about.get("id", ""))] = made;
		} else if (section.name == "resource") {
			result = make_resource(main_type, section.values, path);
		} else if (section.name == "node" && scene.is_valid()) {
			PackedScene::Part part;
			part.name = about.get("name", "");
			part.type = about.get("type", "");
			part.parent = about.get("parent", "");
			part.scene = Ref<PackedScene>(about.get("instance"));
			part.groups = about.get("groups", Array());
			part.properties = section.values;
			scene->_add(part);
		}
	}
	ERR_FAIL_COND_V_MSG(!reader.error.empty(), Ref<Resource>(), vformat("%s, line %d: %s.", path, reader.line, from_std(reader.error)));
	ERR_FAIL_COND_V_MSG(result.is_null(), Ref<Resource>(), vformat("%s: neither a scene nor a resource.", path));
	return result;
}

} // namespace

void add_own_loaders() {
	add_resource_loader("res", load_res);
	add_resource_loader("tres", load_text);
	add_resource_loader("tscn", load_text);
}

// ---- scenes ----

Node *PackedScene::instantiate(GenEditState) const {
	ERR_FAIL_COND_V_MSG(parts.empty(), nullptr, vformat("%s: the scene has no nodes.", get_path()));
	Node *root = nullptr;
	for (const Part &part : parts) {
		Node *node = nullptr;
		if (part.scene.is_valid()) {
			node = part.scene->instantiate();
		} else if (const ClassInfo *info = ClassDB::_find(part.type); info && info->create && info->inherits(ClassDB::_find("Node"))) {
			node = Object::cast_to<Node>(ClassDB::_instantiate(part.type));
		} else {
			ERR_PRINT(vformat("%s: there is no node class '%s'.", get_path(), part.type));
		}
		Node *parent = root && part.parent != "." ? root->get_node_or_null(part.parent) : root;
		if (!node || (root && !parent)) {
			if (node)
				ERR_PRINT(vformat("%s: the node '%s' has no parent '%s'.", get_path(), part.name, part.parent));
			memdelete(node);
			memdelete(root);
			return nullptr;
		}
		node->set_name(part.name);
		for (const DictionaryEntry *entry = part.properties._data()->first; entry; entry = entry->next)
			node->set(StringName(String(entry->key)), entry->value);
		for (int64_t i = 0; i < part.groups.size(); i++)
			node->add_to_group(part.groups[i], true);
		if (!root) {
			root = node;
			continue;
		}
		parent->add_child(node);
		node->set_owner(root);
	}
	return root;
}

} // namespace godot
