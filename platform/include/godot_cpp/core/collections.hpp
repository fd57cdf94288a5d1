#pragma once

// The runtime's own, the end of variant.hpp: what Array and Dictionary hold, and their inline functions and Callable's.

#include <godot_cpp/variant/variant.hpp>

#include <vector>

namespace godot {

struct ArrayData {
	uint32_t references = 1;
	std::vector<Variant> items;
	Variant::Type type = Variant::NIL; // typed arrays refuse other elements
	StringName class_name;
};

inline Array::Array(const Array &other) : data(other.data) { data->references++; }
inline bool Array::accepts(const Variant &value) const { return data->type == Variant::NIL || check_type(value); }
inline int64_t Array::size() const { return int64_t(data->items.size()); }
inline bool Array::is_empty() const { return data->items.empty(); }
inline const Variant &Array::operator[](int64_t index) const {
	return uint64_t(index) < data->items.size() ? data->items[size_t(index)] : beyond(index);
}
inline Variant &Array::operator[](int64_t index) {
	return uint64_t(index) < data->items.size() ? data->items[size_t(index)] : beyond(index);
}
inline void Array::reserve(int64_t size) { data->items.reserve(size_t(size)); }
#ifndef STRICT_BINDINGS
inline Array::Iterator Array::begin() { return data->items.data(); }
inline Array::Iterator Array::end() { return data->items.data() + data->items.size(); }
inline Array::ConstIterator Array::begin() const { return data->items.data(); }
inline Array::ConstIterator Array::end() const { return data->items.data() + data->items.size(); }
#endif

template <class... A>
Array Array::make(const A &...values) {
	Array list;
	(list.append(Variant(values)), ...);
	return list;
}

struct DictionaryEntry {
	DictionaryEntry *next, *previous; // in the order of insertion
	uint32_t hash;
	Variant key, value;
};

struct DictionaryData {
	uint32_t references = 1;
	uint32_t size = 0;
	uint32_t slots = 0; // a power of two
	uint32_t used = 0; // slots that hold an entry or a grave
	DictionaryEntry **table = nullptr; // none while there are only a few entries
	DictionaryEntry *first = nullptr, *last = nullptr;

	DictionaryEntry *find(const Variant &key) const { return size ? find(key, key.hash()) : nullptr; }
	DictionaryEntry *find(const Variant &key, uint32_t hash) const;
	Variant &at(const Variant &key); // inserts nil
	bool erase(const Variant &key);
	void clear();
	void grow();
	~DictionaryData() { clear(); }
};

inline Dictionary::Dictionary(const Dictionary &other) : data(other.data) { data->references++; }
inline int64_t Dictionary::size() const { return data->size; }
inline bool Dictionary::is_empty() const { return data->size == 0; }
inline void Dictionary::clear() { data->clear(); }
inline Variant &Dictionary::operator[](const Variant &key) { return data->at(key); }
inline Variant Dictionary::get(const Variant &key) const { return get(key, Variant()); }
inline bool Dictionary::has(const Variant &key) const { return data->find(key) != nullptr; }
inline bool Dictionary::erase(const Variant &key) { return data->erase(key); }

template <class... A>
Variant Callable::call(const A &...arguments) const {
	Variant values[sizeof...(A) + 1] = { Variant(arguments)... };
	const Variant *pointers[sizeof...(A) + 1];
	for (size_t i = 0; i < sizeof...(A); i++)
		pointers[i] = &values[i];
	Variant result;
	GDExtensionCallError error = {};
	_call(pointers, int(sizeof...(A)), result, error);
	return result;
}

template <class... A>
String vformat(const String &text, const A &...values) {
	return text % Array::make(values...);
}

} // namespace godot
