#include <godot_cpp/core/class_db.hpp>

#include <algorithm>

namespace godot {

namespace {

DictionaryEntry *const kGrave = reinterpret_cast<DictionaryEntry *>(uintptr_t(1)); // an erased slot; searches go on past it

constexpr uint32_t kFew = 8; // entries that are found as quickly without a table; most dictionaries hold no more

const Variant &nothing() {
	static const auto *nil = new Variant;
	return *nil;
}

} // namespace

DictionaryEntry *DictionaryData::find(const Variant &key, uint32_t hash) const {
	if (!table) {
		DictionaryEntry *entry = first;
		while (entry && !(entry->hash == hash && entry->key.hash_compare(key)))
			entry = entry->next;
		return entry;
	}
	for (uint32_t i = hash;; i++) {
		DictionaryEntry *entry = table[i & (slots - 1)];
		if (!entry)
			return nullptr;
		if (entry != kGrave && entry->hash == hash && entry->key.hash_compare(key))
			return entry;
	}
}

void DictionaryData::grow() {
	const uint32_t wanted = size * 4 < slots ? slots : MAX(slots * 2, kFew * 2); // many graves: sweep, don't grow
	DictionaryEntry **bigger = new DictionaryEntry *[wanted]();
	for (DictionaryEntry *entry = first; entry; entry = entry->next) {
		uint32_t i = entry->hash;
		while (bigger[i & (wanted - 1)])
			i++;
		bigger[i & (wanted - 1)] = entry;
	}
	delete[] table;
	table = bigger;
	slots = wanted;
	used = size;
}

Variant &DictionaryData::at(const Variant &key) {
	const uint32_t hash = key.hash();
	if (DictionaryEntry *known = find(key, hash))
		return known->value;
	if (table ? (used + 1) * 4 > slots * 3 : size == kFew)
		grow();
	DictionaryEntry *entry = new DictionaryEntry{ nullptr, last, hash, key, Variant() };
	if (table) {
		uint32_t i = hash;
		while (table[i & (slots - 1)] && table[i & (slots - 1)] != kGrave)
			i++;
		if (!table[i & (slots - 1)])
			used++;
		table[i & (slots - 1)] = entry;
	}
	(last ? last->next : first) = entry;
	last = entry;
	size++;
	return entry->value;
}

bool DictionaryData::erase(const Variant &key) {
	DictionaryEntry *entry = find(key);
	if (!entry)
		return false;
	if (table) {
		uint32_t i = entry->hash;
		while (table[i & (slots - 1)] != entry)
			i++;
		table[i & (slots - 1)] = kGrave;
	}
	(entry->previous ? entry->previous->next : first) = entry->next;
	(entry->next ? entry->next->previous : last) = entry->previous;
	size--;
	delete entry; // last: its value's destructor may still use this dictionary
	return true;
}

void DictionaryData::clear() {
	DictionaryEntry *entry = first;
	delete[] table;
	table = nullptr;
	first = last = nullptr;
	size = slots = used = 0;
	while (entry) {
		DictionaryEntry *next = entry->next;
		delete entry;
		entry = next;
	}
}

Dictionary::Dictionary() : data(nullptr) {
	check_gate("Dictionary");
	data = new DictionaryData;
}

Dictionary::Dictionary(Dictionary &&other) : data(other.data) {
	other.data = new DictionaryData;
}

void Dictionary::release(DictionaryData *data) {
	if (--data->references == 0)
		delete data;
}

Dictionary &Dictionary::operator=(const Dictionary &other) {
	DictionaryData *old = data;
	data = other.data;
	data->references++;
	release(old); // last, as in Array
	return *this;
}

const Variant &Dictionary::operator[](const Variant &key) const {
	const DictionaryEntry *entry = data->find(key);
	ERR_FAIL_NULL_V_MSG(entry, nothing(), "A const Dictionary was asked with [] for the key '" + String(key) + "', which it lacks. Use get() with a default.");
	return entry->value;
}

Variant Dictionary::get(const Variant &key, const Variant &fallback) const {
	const DictionaryEntry *entry = data->find(key);
	return entry ? entry->value : fallback;
}

Variant Dictionary::get_or_add(const Variant &key, const Variant &fallback) {
	if (const DictionaryEntry *entry = data->find(key))
		return entry->value;
	return data->at(key) = fallback;
}

Variant Dictionary::find_key(const Variant &value) const {
	for (const DictionaryEntry *entry = data->first; entry; entry = entry->next)
		if (entry->value == value)
			return entry->key;
	return Variant();
}

Array Dictionary::keys() const {
	Array list;
	list.reserve(size());
	for (const DictionaryEntry *entry = data->first; entry; entry = entry->next)
		list.append(entry->key);
	return list;
}

Array Dictionary::values() const {
	Array list;
	list.reserve(size());
	for (const DictionaryEntry *entry = data->first; entry; entry = entry->next)
		list.append(entry->value);
	return list;
}

Dictionary Dictionary::duplicate(bool deep) const {
	Dictionary copy;
	for (const DictionaryEntry *entry = data->first; entry; entry = entry->next) {
		const Variant &value = entry->value;
		if (deep && value.get_type() == Variant::DICTIONARY)
			copy[entry->key] = value._as<Dictionary>().duplicate(true);
		else if (deep && value.get_type() == Variant::ARRAY)
			copy[entry->key] = value._as<Array>().duplicate(true);
		else
			copy[entry->key] = value;
	}
	return copy;
}

void Dictionary::merge(const Dictionary &other, bool overwrite) {
	if (data == other.data)
		return;
	for (const DictionaryEntry *entry = other.data->first; entry; entry = entry->next)
		if (overwrite || !has(entry->key))
			data->at(entry->key) = entry->value;
}

int64_t Dictionary::hash() const {
	uint32_t h = 5381;
	for (const DictionaryEntry *entry = data->first; entry; entry = entry->next)
		h = (h * 33 + entry->hash) * 33 + entry->value.hash();
	return h;
}

bool Dictionary::operator==(const Dictionary &other) const {
	if (data == other.data)
		return true;
	if (size() != other.size())
		return false;
	for (const DictionaryEntry *entry = data->first; entry; entry = entry->next) {
		const DictionaryEntry *match = other.data->find(entry->key);
		if (!match || match->value != entry->value)
			return false;
	}
	return true;
}

} // namespace godot
