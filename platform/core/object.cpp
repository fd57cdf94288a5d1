#include <godot_cpp/classes/ref.hpp>
#include <godot_cpp/core/class_db.hpp>

#include "core/log.h"
#include "core/property_path.h"

#include <algorithm>
#include <memory>

namespace godot {

constinit ClassSlot Object::_class_slot_{ "Object", nullptr, nullptr };
ENGINE_CLASS_IMPL(RefCounted)

// ---- all live objects ----

ObjectSlot *ObjectDB::slots = nullptr;
uint64_t ObjectDB::slot_count = 0;

namespace {

constexpr int kCountShift = 24;
constexpr uint64_t kCountedBit = uint64_t(1) << 63;
constexpr uint64_t kCountMask = (uint64_t(1) << 39) - 1;
uint64_t made_objects = 0;
std::vector<uint32_t> *free_slots = nullptr;
int64_t live_objects = 0;

} // namespace

uint64_t ObjectDB::_add(Object *object, bool is_counted) {
	if (!free_slots)
		free_slots = new std::vector<uint32_t>;
	if (free_slots->empty()) {
		const uint64_t grown = slot_count ? slot_count * 2 : 4096;
		ObjectSlot *bigger = new ObjectSlot[grown]();
		std::copy(slots, slots + slot_count, bigger);
		for (uint64_t i = grown; i-- > slot_count;)
			free_slots->push_back(uint32_t(i));
		delete[] slots;
		slots = bigger;
		slot_count = grown;
	}
	const uint32_t slot = free_slots->back();
	free_slots->pop_back();
	// An odd step visits every count before one repeats, and leaves no pattern that would slow hash tables down.
	const uint64_t count = ++made_objects * 0x9E3779B97F4A7C15u & kCountMask;
	const uint64_t id = slot | count << kCountShift | (is_counted ? kCountedBit : 0);
	slots[slot] = { id, object };
	live_objects++;
	return id;
}

void ObjectDB::_remove(uint64_t id) {
	const uint32_t slot = uint32_t(id & kSlotMask);
	if (slots[slot].id != id)
		return;
	slots[slot] = { 0, nullptr };
	free_slots->push_back(slot);
	live_objects--;
}

int64_t ObjectDB::_live() {
	return live_objects;
}

// ---- life ----

struct Connection {
	Callable callable;
	uint32_t flags;
};

// A list is never changed while its listeners are being called: connecting and disconnecting then work on a copy.
using Listeners = std::shared_ptr<std::vector<Connection>>;

struct ObjectExtra {
	std::vector<std::pair<StringName, Listeners>> signals;
	std::vector<std::pair<uint64_t, StringName>> incoming; // connections to this object: the sender's id and its signal
	std::vector<std::pair<StringName, Variant>> metas;
	std::vector<StringName> user_signals;
	int emitting = 0;

	Listeners *find(const StringName &signal) {
		for (auto &[name, listeners] : signals)
			if (name == signal)
				return &listeners;
		return nullptr;
	}
};

namespace {

std::vector<Connection> &changeable(Listeners &listeners) {
	if (listeners.use_count() > 1)
		listeners = std::make_shared<std::vector<Connection>>(*listeners);
	return *listeners;
}

// Removes the connections that `goes` picks. They are destroyed last: their destructors may still use this list.
template <class F>
void cut(Listeners &listeners, const F &goes) {
	std::vector<Connection> &all = changeable(listeners), taken;
	for (size_t i = 0; i < all.size();) {
		if (!goes(all[i])) {
			i++;
			continue;
		}
		taken.push_back(all[i]);
		all.erase(all.begin() + std::ptrdiff_t(i));
	}
}

} // namespace

Object::Object() : Object(false) {}

Object::Object(bool is_counted) {
	id = ObjectDB::_add(this, is_counted);
}

Object::~Object() {
	_forget_links();
	ObjectDB::_remove(id);
}

void object_made(Object *object) {
	object->_notify(Object::NOTIFICATION_POSTINITIALIZE, false);
}

void object_deleted(Object *object) {
	if (object->dying)
		return;
	object->dying = true;
	if (object->extra && object->extra->emitting)
		ERR_PRINT("Object " + object->to_string() + " was freed while a signal is being emitted from it.");
	object->_notify(Object::NOTIFICATION_PREDELETE, true);
	object->_predelete();
	object->_forget_links();
	ObjectDB::_remove(object->id); // from here on nobody finds it any more
}

ObjectExtra &Object::_extra() {
	if (!extra)
		extra = new ObjectExtra;
	return *extra;
}

void Object::_forget_links() {
	if (!extra)
		return;
	ObjectExtra *old = extra;
	extra = nullptr;
	for (const auto &[emitter_id, signal] : old->incoming) {
		Object *emitter = ObjectDB::get_instance(emitter_id);
		Listeners *listeners = emitter && emitter->extra ? emitter->extra->find(signal) : nullptr;
		if (listeners)
			cut(*listeners, [this](const Connection &c) { return uint64_t(c.callable.get_object_id()) == id; });
	}
	for (const auto &[signal, listeners] : old->signals)
		for (const Connection &connection : *listeners) {
			Object *target = connection.callable.get_object();
			if (target && target != this && target->extra)
				std::erase(target->extra->incoming, std::pair(id, signal));
		}
	delete old;
}

// ---- classes ----

const ClassInfo *Object::_get_class_info() const {
	const ClassSlot *slot = _get_class_slot();
	while (!slot->info && slot->parent)
		slot = slot->parent;
	return slot->info;
}

String Object::get_class() const {
	return _get_class_info()->name;
}

bool Object::is_class(const String &p_class) const {
	for (const ClassInfo *info = _get_class_info(); info; info = info->parent)
		if (String(info->name) == p_class)
			return true;
	return false;
}

String Object::_text() const {
	return "<" + get_class() + "#" + String::num_int64(int64_t(id)) + ">";
}

String Object::to_string() {
	return _text();
}

void Object::_bind_methods() {
	ClassDB::bind_method(D_METHOD("get_class"), &Object::get_class);
	ClassDB::bind_method(D_METHOD("is_class", "class"), &Object::is_class);
	ClassDB::bind_method(D_METHOD("get_instance_id"), &Object::get_instance_id);
	ClassDB::bind_method(D_METHOD("set_meta", "name", "value"), &Object::set_meta);
	ClassDB::bind_method(D_METHOD("get_meta", "name", "default"), &Object::get_meta, DEFVAL(Variant()));
	ClassDB::bind_method(D_METHOD("notification", "what", "reversed"), &Object::notification, DEFVAL(false));
	ClassDB::bind_method(D_METHOD("set", "property", "value"), &Object::set);
	ClassDB::bind_method(D_METHOD("get", "property"), &Object::get);
}

// ---- methods by name ----

bool Object::has_method(const StringName &p_method) const {
	return _get_class_info()->find_method(p_method) != nullptr;
}

namespace {

constexpr int kMostArguments = 16;

void bad_call(const Object *object, const StringName &method, const char *why) {
	log_bad_call(std::string(object->get_class().utf8().get_data()) + "." + String(method).utf8().get_data() + ": " + why);
}

} // namespace

bool Object::_call(const StringName &method, const Variant **arguments, int count, Variant &result, GDExtensionCallError &error) {
	const MethodBind *bind = _get_class_info()->find_method(method);
	if (!bind) {
		error.error = GDEXTENSION_CALL_ERROR_INVALID_METHOD;
		bad_call(this, method, "unknown method");
		return false;
	}
	const int wanted = bind->get_argument_count();
	const int given = count;
	if (given > wanted || given + int(bind->defaults.size()) < wanted || wanted > kMostArguments) {
		error.error = given > wanted ? GDEXTENSION_CALL_ERROR_TOO_MANY_ARGUMENTS : GDEXTENSION_CALL_ERROR_TOO_FEW_ARGUMENTS;
		error.expected = wanted;
		bad_call(this, method, "wrong number of arguments");
		return false;
	}
	for (int i = 0; i < given; i++) {
		const Variant::Type need = bind->argument_types[i], have = arguments[i]->get_type();
		if (need == have || need == Variant::NIL || Variant::can_convert_strict(have, need))
			continue;
		error.error = GDEXTENSION_CALL_ERROR_INVALID_ARGUMENT;
		error.argument = i;
		error.expected = need;
		bad_call(this, method, "wrong type of argument");
		return false;
	}
	error.error = GDEXTENSION_CALL_OK;
	if (given == wanted) {
		bind->call(this, arguments, result);
		return true;
	}
	const Variant *all[kMostArguments];
	std::copy(arguments, arguments + given, all);
	for (int i = given; i < wanted; i++)
		all[i] = &bind->defaults[bind->defaults.size() - size_t(wanted - i)];
	bind->call(this, all, result);
	return true;
}

Variant Object::callv(const StringName &p_method, const Array &p_arguments) {
	return Callable(this, p_method).callv(p_arguments);
}

// ---- properties by name ----

bool Object::_set(const StringName &property, const Variant &value) {
	const ClassProperty *found = _get_class_info()->find_property(property);
	if (!found || !found->setter)
		return false;
	const Variant::Type need = found->setter->argument_types.back(), have = value.get_type();
	if (need != have && !Variant::can_convert_strict(have, need)) {
		bad_call(this, property, "wrong type of value");
		return true; // the property exists, and keeps its value
	}
	const Variant index(found->index);
	const Variant *arguments[] = { &value, nullptr };
	if (found->index >= 0) {
		arguments[0] = &index;
		arguments[1] = &value;
	}
	Variant result;
	found->setter->call(this, arguments, result);
	return true;
}

bool Object::_get(const StringName &property, Variant &value) const {
	const ClassProperty *found = _get_class_info()->find_property(property);
	if (!found || !found->getter)
		return false;
	const Variant index(found->index);
	const Variant *arguments[] = { &index };
	found->getter->call(const_cast<Object *>(this), arguments, value);
	return true;
}

void Object::set(const StringName &p_property, const Variant &p_value) {
	if (!_set(p_property, p_value))
		bad_call(this, p_property, "unknown property");
}

Variant Object::get(const StringName &p_property) const {
	Variant value;
	if (!_get(p_property, value))
		bad_call(this, p_property, "unknown property");
	return value;
}

Variant Object::get_indexed(const NodePath &p_property_path) const {
	Variant value;
	return read_path(this, property_path(p_property_path), value) ? value : Variant();
}

void Object::set_indexed(const NodePath &p_property_path, const Variant &p_value) {
	if (!write_path(this, property_path(p_property_path), p_value))
		bad_call(this, String(p_property_path), "unknown property");
}

TypedArray<Dictionary> Object::get_property_list() const {
	TypedArray<Dictionary> list;
	std::vector<const ClassInfo *> chain;
	for (const ClassInfo *info = _get_class_info(); info; info = info->parent)
		chain.push_back(info);
	for (size_t i = chain.size(); i-- > 0;)
		for (const StringName &name : chain[i]->property_order)
			list.append(chain[i]->properties.at(name).info.operator Dictionary());
	return list;
}

// ---- metas ----

void Object::set_meta(const StringName &p_name, const Variant &p_value) {
	if (p_value.get_type() == Variant::NIL) {
		if (has_meta(p_name))
			remove_meta(p_name);
		return;
	}
	for (auto &[name, value] : _extra().metas)
		if (name == p_name) {
			value = p_value;
			return;
		}
	extra->metas.emplace_back(p_name, p_value);
}

void Object::remove_meta(const StringName &p_name) {
	if (!extra)
		return;
	const auto found = std::find_if(extra->metas.begin(), extra->metas.end(), [&](const auto &meta) { return meta.first == p_name; });
	if (found == extra->metas.end())
		return;
	const Variant old = std::move(found->second); // destroyed last: its destructor may still read the metas
	extra->metas.erase(found);
}

Variant Object::get_meta(const StringName &p_name, const Variant &p_default) const {
	if (extra)
		for (const auto &[name, value] : extra->metas)
			if (name == p_name)
				return value;
	if (p_default.get_type() == Variant::NIL)
		ERR_PRINT("The object does not have any 'meta' values with the key '" + String(p_name) + "'.");
	return p_default;
}

bool Object::has_meta(const StringName &p_name) const {
	return extra && std::any_of(extra->metas.begin(), extra->metas.end(), [&](const auto &meta) { return meta.first == p_name; });
}

TypedArray<StringName> Object::get_meta_list() const {
	TypedArray<StringName> names;
	if (extra)
		for (const auto &meta : extra->metas)
			names.append(meta.first);
	return names;
}

// ---- signals ----

bool Object::_knows_signal(const StringName &signal) const {
	return _get_class_info()->has_signal(signal) || (extra && std::find(extra->user_signals.begin(), extra->user_signals.end(), signal) != extra->user_signals.end());
}

bool Object::has_signal(const StringName &p_signal) const {
	return _knows_signal(p_signal);
}

Error Object::connect(const StringName &p_signal, const Callable &p_callable, uint32_t p_flags) {
	ERR_FAIL_COND_V_MSG(p_callable.is_null(), ERR_INVALID_PARAMETER, "Cannot connect to '" + String(p_signal) + "': the provided callable is null.");
	ERR_FAIL_COND_V_MSG(!_knows_signal(p_signal), ERR_INVALID_PARAMETER,
			"In Object of type '" + get_class() + "': Attempt to connect nonexistent signal '" + String(p_signal) + "' to callable '" + p_callable._text() + "'.");
	ERR_FAIL_COND_V_MSG(is_connected(p_signal, p_callable), ERR_INVALID_PARAMETER,
			"Signal '" + String(p_signal) + "' is already connected to given callable '" + p_callable._text() + "' in that object.");
	Object *target = p_callable.get_object();
	ERR_FAIL_COND_V_MSG(p_callable.get_object_id() && !target, ERR_INVALID_PARAMETER, "Cannot connect to '" + String(p_signal) + "': the callable's object was freed.");
	Listeners *listeners = _extra().find(p_signal);
	if (!listeners)
		listeners = &extra->signals.emplace_back(p_signal, std::make_shared<std::vector<Connection>>()).second;
	changeable(*listeners).push_back({ p_callable, p_flags });
	if (target)
		target->_extra().incoming.emplace_back(id, p_signal);
	return OK;
}

bool Object::is_connected(const StringName &p_signal, const Callable &p_callable) const {
	const Listeners *listeners = extra ? extra->find(p_signal) : nullptr;
	return listeners && std::any_of((*listeners)->begin(), (*listeners)->end(), [&](const Connection &c) { return c.callable == p_callable; });
}

bool Object::has_connections(const StringName &p_signal) const {
	const Listeners *listeners = extra ? extra->find(p_signal) : nullptr;
	return listeners && !(*listeners)->empty();
}

void Object::disconnect(const StringName &p_signal, const Callable &p_callable) {
	ERR_FAIL_COND_MSG(!is_connected(p_signal, p_callable),
			"Attempt to disconnect a nonexistent connection from '" + to_string() + "'. Signal: '" + String(p_signal) + "', callable: '" + p_callable._text() + "'.");
	const Callable kept(p_callable); // it may be stored in the very connection that is removed now
	cut(*extra->find(p_signal), [&](const Connection &c) { return c.callable == kept; });
	Object *target = kept.get_object();
	if (!target || !target->extra)
		return;
	auto &incoming = target->extra->incoming;
	const auto link = std::find(incoming.begin(), incoming.end(), std::pair(id, p_signal));
	if (link != incoming.end()) {
		*link = incoming.back();
		incoming.pop_back();
	}
}

Error Object::_emit(const StringName &signal, const Variant **arguments, int count) {
	const Listeners *found = extra ? extra->find(signal) : nullptr;
	if (!found) {
		ERR_FAIL_COND_V_MSG(!_knows_signal(signal), ERR_UNAVAILABLE, "Can't emit non-existing signal \"" + String(signal) + "\".");
		return OK;
	}
	const Listeners listeners = *found; // as they are now
	const uint64_t self = id;
	extra->emitting++;
	for (const Connection &listener : *listeners) {
		if (listener.callable.get_object_id() && !listener.callable.get_object())
			continue; // died meanwhile
		if (listener.flags & CONNECT_ONE_SHOT && ObjectDB::get_instance(self) && is_connected(signal, listener.callable))
			disconnect(signal, listener.callable); // before the call, which may connect again
		if (listener.flags & CONNECT_DEFERRED) {
			Array kept;
			for (int i = 0; i < count; i++)
				kept.append(*arguments[i]);
			listener.callable._call_deferred(kept);
			continue;
		}
		Variant result;
		GDExtensionCallError error = {};
		if (!listener.callable._call(arguments, count, result, error) && error.error != GDEXTENSION_CALL_ERROR_INSTANCE_IS_NULL)
			ERR_PRINT("Error calling from signal '" + String(signal) + "' to callable '" + listener.callable._text() + "'.");
	}
	if (ObjectDB::get_instance(self) && extra)
		extra->emitting--;
	return OK;
}

} // namespace godot
