#include <godot_cpp/core/class_db.hpp>

#include "core/log.h"
#include "core/text.h"

namespace godot {

ClassInfo *ClassDB::current = nullptr;
bool ClassDB::_registering_extension = false;

namespace {

std::vector<ClassInfo *> &classes() {
	static auto *all = new std::vector<ClassInfo *>;
	return *all;
}

std::unordered_map<StringName, ClassInfo *> &by_name() {
	static auto *map = new std::unordered_map<StringName, ClassInfo *>;
	return *map;
}

// Looks through the class and its ancestors once, and remembers the answer in `known`.
template <class T, class Own>
const T *find_inherited(const ClassInfo *start, const StringName &name, NameTable<T> &known, Own ClassInfo::*own) {
	if (const T *const *answer = known.find(name))
		return *answer;
	const T *answer = nullptr;
	for (const ClassInfo *info = start; info && !answer; info = info->parent) {
		const auto found = (info->*own).find(name);
		if (found == (info->*own).end())
			continue;
		if constexpr (std::is_pointer_v<typename Own::mapped_type>)
			answer = found->second;
		else
			answer = &found->second;
	}
	if (!name.is_empty())
		known.add(name, answer);
	return answer;
}

} // namespace

template <class T>
void NameTable<T>::add(const StringName &name, const T *found) {
	if (slots.size() < (used + 1) * 2) {
		Slots old(slots.empty() ? 16 : slots.size() * 2);
		std::swap(slots, old);
		used = 0;
		for (const auto &slot : old)
			if (!slot.first.is_empty())
				add(slot.first, slot.second);
	}
	size_t i = name.hash();
	while (!slots[i & (slots.size() - 1)].first.is_empty())
		i++;
	slots[i & (slots.size() - 1)] = { name, found };
	used++;
}

const MethodBind *ClassInfo::find_method(const StringName &method) const {
	return find_inherited(this, method, found_methods, &ClassInfo::own_methods);
}

const ClassProperty *ClassInfo::find_property(const StringName &property) const {
	return find_inherited(this, property, found_properties, &ClassInfo::properties);
}

bool ClassInfo::has_signal(const StringName &signal) const {
	return find_inherited(this, signal, found_signals, &ClassInfo::signals);
}

bool ClassInfo::inherits(const ClassInfo *other) const {
	for (const ClassInfo *info = this; info; info = info->parent)
		if (info == other)
			return true;
	return false;
}

ClassInfo *ClassDB::_begin(const ClassSlot *slot, uint32_t overrides, bool notifies) {
	if (slot->info) {
		if (_registering_extension)
			ERR_PRINT(String("Class '") + slot->name + "' is registered already.");
		return nullptr;
	}
	ERR_FAIL_COND_V_MSG(slot->parent && !slot->parent->info, nullptr,
			String("Class '") + slot->name + "' is registered before its parent '" + slot->parent->name + "'.");
	ClassInfo *info = new ClassInfo;
	info->name = slot->name;
	info->slot = slot;
	info->parent = slot->parent ? slot->parent->info : nullptr;
	info->overrides = overrides;
	info->has_notification = notifies || (info->parent && info->parent->has_notification);
	info->is_extension = _registering_extension;
	slot->info = info;
	classes().push_back(info);
	by_name()[info->name] = info;
	current = info;
	return info;
}

void ClassDB::_register_root() {
	_begin(&Object::_class_slot_, 0, false);
	Object::_get_bind_methods()();
	current = nullptr;
}

MethodBind *ClassDB::_add_method(const MethodDefinition &definition, MethodBind *bind, const std::vector<Variant> &defaults, bool is_static) {
	bind->name = definition.name;
	bind->argument_names = definition.args;
	bind->defaults = defaults;
	bind->is_static = is_static;
	if (!current || current->own_methods.contains(definition.name)) {
		delete bind;
		ERR_FAIL_V_MSG(nullptr, "Method '" + String(definition.name) + "' is bound twice or outside _bind_methods.");
	}
	if (!definition.args.empty() && int(definition.args.size()) != bind->get_argument_count())
		ERR_PRINT("Method '" + String(current->name) + "::" + String(definition.name) + "' is bound with a wrong number of argument names.");
	current->own_methods[definition.name] = bind;
	current->found_methods.clear();
	return bind;
}

void ClassDB::add_property(const StringName &p_class, const PropertyInfo &p_info, const StringName &p_setter, const StringName &p_getter, int p_index) {
	ClassInfo *info = _find(p_class);
	ERR_FAIL_NULL(info);
	ERR_FAIL_COND_MSG(info->properties.contains(p_info.name), "Property '" + String(p_info.name) + "' exists already in class '" + String(p_class) + "'.");
	ClassProperty property;
	property.info = p_info;
	property.index = p_index;
	property.setter = p_setter.is_empty() ? nullptr : info->find_method(p_setter);
	property.getter = p_getter.is_empty() ? nullptr : info->find_method(p_getter);
	ERR_FAIL_COND_MSG(!p_setter.is_empty() && !property.setter, "Setter '" + String(p_class) + "::" + String(p_setter) + "' isn't bound.");
	ERR_FAIL_COND_MSG(!p_getter.is_empty() && !property.getter, "Getter '" + String(p_class) + "::" + String(p_getter) + "' isn't bound.");
	info->properties[p_info.name] = property;
	info->property_order.push_back(p_info.name);
	info->found_properties.clear();
}

void ClassDB::add_signal(const StringName &p_class, const MethodInfo &p_signal) {
	ClassInfo *info = _find(p_class);
	ERR_FAIL_NULL(info);
	ERR_FAIL_COND_MSG(info->has_signal(p_signal.name), "Class '" + String(p_class) + "' has signal '" + String(p_signal.name) + "' already.");
	info->signals[p_signal.name] = p_signal;
	info->found_signals.clear();
}

void ClassDB::bind_integer_constant(const StringName &p_class, const StringName &, const StringName &p_name, int64_t p_value, bool) {
	ClassInfo *info = _find(p_class);
	ERR_FAIL_NULL(info);
	info->constants[p_name] = p_value;
}

ClassInfo *ClassDB::_find(const StringName &name) {
	const auto found = by_name().find(name);
	return found == by_name().end() ? nullptr : found->second;
}

Object *ClassDB::_instantiate(const StringName &name) {
	const ClassInfo *info = _find(name);
	ERR_FAIL_COND_V_MSG(!info || !info->create, nullptr, "Cannot get class '" + String(name) + "'.");
	return info->create();
}

const std::vector<ClassInfo *> &ClassDB::_all() {
	return classes();
}

PropertyInfo::operator Dictionary() const {
	Dictionary d;
	d["name"] = name;
	d["class_name"] = class_name;
	d["type"] = int64_t(type);
	d["hint"] = hint;
	d["hint_string"] = hint_string;
	d["usage"] = usage;
	return d;
}

namespace {

void print_fault(const char *function, const char *file, int line, const std::string &error, const std::string &message, bool is_warning) {
	log_error(function, file, line, message.empty() ? error : message, is_warning);
}

} // namespace

void _err_print_error(const char *p_function, const char *p_file, int p_line, const char *p_error, const char *p_message, bool, bool p_is_warning) {
	print_fault(p_function, p_file, p_line, p_error, p_message, p_is_warning);
}

void _err_print_error(const char *p_function, const char *p_file, int p_line, const char *p_error, const String &p_message, bool, bool p_is_warning) {
	print_fault(p_function, p_file, p_line, p_error, to_std(p_message), p_is_warning);
}

void _err_print_error(const char *p_function, const char *p_file, int p_line, const String &p_error, const char *p_message, bool, bool p_is_warning) {
	print_fault(p_function, p_file, p_line, to_std(p_error), p_message, p_is_warning);
}

void _err_print_index_error(const char *p_function, const char *p_file, int p_line, int64_t p_index, int64_t p_size, const char *p_index_str, const char *p_size_str, const String &p_message) {
	log_error(p_function, p_file, p_line, std::string("Index ") + p_index_str + " = " + std::to_string(p_index) + " is out of bounds (" + p_size_str + " = " + std::to_string(p_size) + "). " + to_std(p_message));
}

} // namespace godot
