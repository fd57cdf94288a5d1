#pragma once

#include <godot_cpp/core/defs.hpp>

#include <initializer_list>

namespace godot {

class Callable;
class PackedByteArray;
class PackedColorArray;
class PackedFloat32Array;
class PackedFloat64Array;
class PackedInt32Array;
class PackedInt64Array;
class PackedStringArray;
class PackedVector2Array;
class PackedVector3Array;
class StringName;
class Variant;
struct ArrayData;

// A shared handle: copies are the same array. The inline functions are in core/collections.hpp, where Variant is known.
class Array {
	ArrayData *data;

	static void release(ArrayData *data);
	inline bool accepts(const Variant &value) const;
	bool check_type(const Variant &value) const;
	Variant &beyond(int64_t index) const; // an error line, and a value that belongs to no array

public:
	using Iterator = Variant *;
	using ConstIterator = const Variant *;

	Array();
	inline Array(const Array &other);
	Array(Array &&other);
	RUNTIME_ONLY Array(std::initializer_list<Variant> values); // else Array::make
	explicit Array(const PackedByteArray &from);
	explicit Array(const PackedInt32Array &from);
	explicit Array(const PackedInt64Array &from);
	explicit Array(const PackedFloat32Array &from);
	explicit Array(const PackedFloat64Array &from);
	explicit Array(const PackedStringArray &from);
	explicit Array(const PackedVector2Array &from);
	explicit Array(const PackedVector3Array &from);
	explicit Array(const PackedColorArray &from);
	~Array() { release(data); }
	Array &operator=(const Array &other);

	template <class... A>
	static Array make(const A &...values);

	inline int64_t size() const;
	inline bool is_empty() const;
	void clear();
	int64_t hash() const;
	inline const Variant &operator[](int64_t index) const;
	inline Variant &operator[](int64_t index);
	bool operator==(const Array &other) const;
#ifdef STRICT_BINDINGS
	bool operator==(const Variant &other) const = delete;
#endif
	bool operator!=(const Array &other) const { return !(*this == other); }

	void push_back(const Variant &value);
	void push_front(const Variant &value);
	void append(const Variant &value) { push_back(value); }
	void append_array(const Array &other);
	void assign(const Array &other);
	int64_t resize(int64_t size);
	RUNTIME_ONLY inline void reserve(int64_t size);
	int64_t insert(int64_t position, const Variant &value);
	void remove_at(int64_t position);
	void fill(const Variant &value);
	void erase(const Variant &value); // the first that is equal
	Variant front() const;
	Variant back() const;
	Variant pop_back();
	Variant pop_front();
	Variant pop_at(int64_t position);
	Variant pick_random() const;
	int64_t find(const Variant &what, int64_t from = 0) const;
	int64_t rfind(const Variant &what, int64_t from = -1) const;
	int64_t count(const Variant &value) const;
	bool has(const Variant &value) const { return find(value) >= 0; }
	void sort(); // not stable
	void sort_custom(const Callable &less); // not stable
	void shuffle();
	void reverse();
	Array duplicate(bool deep = false) const;
	Array slice(int64_t begin, int64_t end = INT32_MAX, int64_t step = 1, bool deep = false) const;

	void set_typed(uint32_t type, const StringName &class_name, const Variant &script);

#ifndef STRICT_BINDINGS // the game's loops go by index
	inline Iterator begin();
	inline Iterator end();
	inline ConstIterator begin() const;
	inline ConstIterator end() const;
#endif

	ArrayData *_data() const { return data; }
};

} // namespace godot
