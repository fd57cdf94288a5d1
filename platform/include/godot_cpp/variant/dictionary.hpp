#pragma once

#include <godot_cpp/core/defs.hpp>

namespace godot {

class Array;
class Variant;
struct DictionaryData;

// A shared handle, like Array. Keeps the order of insertion; entries stay where they are in memory. The inline
// functions are in core/collections.hpp, where Variant is known.
class Dictionary {
	DictionaryData *data;

	static void release(DictionaryData *data);

public:
	Dictionary();
	inline Dictionary(const Dictionary &other);
	Dictionary(Dictionary &&other);
	~Dictionary() { release(data); }
	Dictionary &operator=(const Dictionary &other);

	inline int64_t size() const;
	inline bool is_empty() const;
	inline void clear();
	const Variant &operator[](const Variant &key) const; // nil when missing
	inline Variant &operator[](const Variant &key); // inserts nil when missing
	Variant get(const Variant &key, const Variant &fallback) const;
	RUNTIME_ONLY inline Variant get(const Variant &key) const;
	Variant get_or_add(const Variant &key, const Variant &fallback);
	inline bool has(const Variant &key) const;
	Variant find_key(const Variant &value) const;
	inline bool erase(const Variant &key);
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
