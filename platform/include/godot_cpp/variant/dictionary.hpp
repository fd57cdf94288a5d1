#pragma once

#include <godot_cpp/variant/variant.hpp>

namespace godot {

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

// A shared handle, like Array. Keeps the order of insertion; entries stay where they are in memory.
class Dictionary {
	DictionaryData *data;

	static void release(DictionaryData *data);

public:
	Dictionary();
	Dictionary(const Dictionary &other) : data(other.data) { data->references++; }
	Dictionary(Dictionary &&other);
	~Dictionary() { release(data); }
	Dictionary &operator=(const Dictionary &other);

	int64_t size() const { return data->size; }
	bool is_empty() const { return data->size == 0; }
	void clear() { data->clear(); }
	const Variant &operator[](const Variant &key) const; // nil when missing
	Variant &operator[](const Variant &key) { return data->at(key); } // inserts nil when missing
	Variant get(const Variant &key, const Variant &fallback) const;
	RUNTIME_ONLY Variant get(const Variant &key) const { return get(key, Variant()); }
	Variant get_or_add(const Variant &key, const Variant &fallback);
	bool has(const Variant &key) const { return data->find(key) != nullptr; }
	Variant find_key(const Variant &value) const;
	bool erase(const Variant &key) { return data->erase(key); }
	Array keys() const;
	Array values() const;
	Dictionary duplicate(bool deep = false) const;
	void merge(const Dictionary &other, bool overwrite = false);
	int64_t hash() const;
	bool operator==(const Dictionary &other) const;
#ifdef STRICT_BINDINGS
	bool operator==(const Variant &other) const = delete;
#endif
	bool operator!=(const Dictionary &other) const { return !(*this == other); }

	DictionaryData *_data() const { return data; }
};

} // namespace godot
