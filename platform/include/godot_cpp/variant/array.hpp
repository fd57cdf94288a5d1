// Outside the guard: whichever of the two is included first, Variant comes before Array, and Array before what needs both.
#include <godot_cpp/variant/variant.hpp>

#ifndef GODOT_ARRAY_HPP
#define GODOT_ARRAY_HPP

#include <initializer_list>
#include <vector>

namespace godot {

struct ArrayData {
	uint32_t references = 1;
	std::vector<Variant> items;
	Variant::Type type = Variant::NIL; // typed arrays refuse other elements
	StringName class_name;
};

// A shared handle: copies are the same array.
class Array {
	ArrayData *data;

	static void release(ArrayData *data);
	bool accepts(const Variant &value) const { return data->type == Variant::NIL || check_type(value); }
	bool check_type(const Variant &value) const;
	Variant &beyond(int64_t index) const; // an error line, and a value that belongs to no array

public:
	using Iterator = Variant *;
	using ConstIterator = const Variant *;

	Array();
	Array(const Array &other) : data(other.data) { data->references++; }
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
	static Array make(const A &...values) {
		Array list;
		(list.append(Variant(values)), ...);
		return list;
	}

	int64_t size() const { return int64_t(data->items.size()); }
	bool is_empty() const { return data->items.empty(); }
	void clear();
	int64_t hash() const;
	const Variant &operator[](int64_t index) const { return uint64_t(index) < data->items.size() ? data->items[size_t(index)] : beyond(index); }
	Variant &operator[](int64_t index) { return uint64_t(index) < data->items.size() ? data->items[size_t(index)] : beyond(index); }
	Variant get(int64_t index) const;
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
	RUNTIME_ONLY void reserve(int64_t size) { data->items.reserve(size_t(size)); }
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

	// the game's loops go by index
	RUNTIME_ONLY Iterator begin() { return data->items.data(); }
	RUNTIME_ONLY Iterator end() { return data->items.data() + data->items.size(); }
	RUNTIME_ONLY ConstIterator begin() const { return data->items.data(); }
	RUNTIME_ONLY ConstIterator end() const { return data->items.data() + data->items.size(); }

	ArrayData *_data() const { return data; }
};

} // namespace godot

#endif
