#pragma once

#include <godot_cpp/core/defs.hpp>
#include <godot_cpp/core/gate.hpp>

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <cstring>
#include <initializer_list>
#include <memory>
#include <type_traits>
#include <utility>

namespace godot {

class Array;

[[noreturn]] void packed_index_abort(const char *type, int64_t index, int64_t size);
void packed_index_error(const char *type, int64_t index, int64_t size);

// What all packed arrays share: a copy on write list in one pointer. Self is the array's own class.
template <class Self, class T>
class PackedArray {
	struct alignas(16) Header {
		uint64_t references;
		int64_t size;
		int64_t capacity;
	};

	T *items = nullptr; // null when nothing was ever held; the header lies before them

	Header *header() const { return reinterpret_cast<Header *>(items) - 1; }
	static T *allocate(int64_t capacity) {
		Header *h = static_cast<Header *>(malloc(sizeof(Header) + size_t(capacity) * sizeof(T)));
		*h = { 1, 0, capacity };
		return reinterpret_cast<T *>(h + 1);
	}
	void release() {
		if (!items || --header()->references > 0)
			return;
		std::destroy_n(items, header()->size);
		free(header());
	}
	// makes sure of a storage of its own for at least this many items; those in it are kept
	void own(int64_t capacity) {
		if (items && header()->references == 1 && header()->capacity >= capacity)
			return;
		int64_t held = size();
		T *fresh = allocate(std::max(capacity, held));
		if (items && header()->references == 1) {
			std::uninitialized_move_n(items, held, fresh);
		} else if (items) {
			std::uninitialized_copy_n(items, held, fresh);
		}
		reinterpret_cast<Header *>(fresh)[-1].size = held;
		release();
		items = fresh;
	}
	void make_room(int64_t more) {
		int64_t wanted = size() + more;
		bool fits = items && header()->capacity >= wanted;
		own(fits ? wanted : std::max<int64_t>(wanted, std::max<int64_t>(4, size() * 2)));
	}
	Self &self() { return static_cast<Self &>(*this); }

public:
#ifdef STRICT_BINDINGS
	// Good only for loops: to the standard library it isn't an iterator, nor the array a range, as in the official bindings.
	template <class U>
	class Place {
		U *item;

	public:
		explicit Place(U *p_item) : item(p_item) {}
		U &operator*() const { return *item; }
		U *operator->() const { return item; }
		Place &operator++() { return item++, *this; }
		Place &operator--() { return item--, *this; }
		bool operator==(const Place &other) const { return item == other.item; }
	};
	using Iterator = Place<T>;
	using ConstIterator = Place<const T>;
#else
	using Iterator = T *;
	using ConstIterator = const T *;
	using value_type = T;
#endif
	// What get() returns: there every whole number is an int64_t and every other a double.
	using Single = std::conditional_t<std::is_integral_v<T>, int64_t, std::conditional_t<std::is_floating_point_v<T>, double, T>>;

	PackedArray() { check_gate(Self::kName); }
	PackedArray(const PackedArray &other) : items(other.items) {
		if (items)
			header()->references++;
	}
	PackedArray(PackedArray &&other) noexcept : items(other.items) { other.items = nullptr; }
	PackedArray(std::initializer_list<T> values) {
		check_gate(Self::kName);
		own(int64_t(values.size()));
		std::uninitialized_copy(values.begin(), values.end(), items);
		header()->size = int64_t(values.size());
	}
	explicit PackedArray(const Array &from);
	~PackedArray() { release(); }
	PackedArray &operator=(const PackedArray &other) {
		if (other.items)
			other.header()->references++;
		release();
		items = other.items;
		return *this;
	}
	PackedArray &operator=(PackedArray &&other) noexcept {
		std::swap(items, other.items);
		return *this;
	}

	int64_t size() const { return items ? header()->size : 0; }
	bool is_empty() const { return size() == 0; }
	const T *ptr() const { return items; }
	T *ptrw() {
		if (items && header()->references > 1)
			own(size());
		return items;
	}
	ConstIterator begin() const { return ConstIterator(items); }
	ConstIterator end() const { return ConstIterator(items + size()); }
	Iterator begin() { return Iterator(ptrw()); }
	Iterator end() { return Iterator(ptrw() + size()); }

	const T &operator[](int64_t i) const {
		if (uint64_t(i) >= uint64_t(size())) [[unlikely]]
			packed_index_abort(Self::kName, i, size());
		return items[i];
	}
	T &operator[](int64_t i) {
		if (uint64_t(i) >= uint64_t(size())) [[unlikely]]
			packed_index_abort(Self::kName, i, size());
		return ptrw()[i];
	}
	Single get(int64_t i) const {
		if (uint64_t(i) < uint64_t(size()))
			return items[i];
		packed_index_error(Self::kName, i, size());
		return Single();
	}
	void set(int64_t i, const T &value) {
		if (uint64_t(i) < uint64_t(size()))
			ptrw()[i] = value;
		else
			packed_index_error(Self::kName, i, size());
	}

	// numbers that it adds are left uninitialised
	int64_t resize(int64_t wanted) {
		if (wanted < 0) {
			packed_index_error(Self::kName, wanted, size());
			return 31; // ERR_INVALID_PARAMETER
		}
		int64_t held = size();
		if (wanted == held)
			return 0;
		if (wanted < held) {
			own(held);
			std::destroy_n(items + wanted, held - wanted);
		} else {
			make_room(wanted - held);
			std::uninitialized_default_construct_n(items + held, wanted - held);
		}
		header()->size = wanted;
		return 0;
	}
	void clear() {
		release();
		items = nullptr;
	}
	bool push_back(const T &value) {
		T copy = value; // it may lie in this very array
		make_room(1);
		new (items + header()->size++) T(std::move(copy));
		return false;
	}
	bool append(const T &value) { return push_back(value); }
	void append_array(const Self &other) {
		Self kept = other;
		make_room(kept.size());
		std::uninitialized_copy_n(kept.ptr(), kept.size(), items + size());
		header()->size += kept.size();
	}
	int64_t insert(int64_t at, const T &value) {
		if (uint64_t(at) > uint64_t(size())) {
			packed_index_error(Self::kName, at, size());
			return 31;
		}
		push_back(value);
		std::rotate(items + at, items + size() - 1, items + size());
		return 0;
	}
	void remove_at(int64_t at) {
		if (uint64_t(at) >= uint64_t(size())) {
			packed_index_error(Self::kName, at, size());
			return;
		}
		ptrw();
		std::move(items + at + 1, items + size(), items + at);
		resize(size() - 1);
	}
	RUNTIME_ONLY bool erase(const T &value) {
		int64_t at = find(value);
		if (at >= 0)
			remove_at(at);
		return at >= 0;
	}
	void fill(const T &value) {
		T copy = value;
		std::fill_n(ptrw(), size(), copy);
	}
	void reverse() {
		ptrw();
		std::reverse(items, items + size());
	}
	void sort() {
		ptrw();
		std::sort(items, items + size());
	}

	int64_t find(const T &value, int64_t from = 0) const {
		for (int64_t i = from < 0 ? std::max<int64_t>(0, size() + from) : from; i < size(); i++)
			if (items[i] == value)
				return i;
		return -1;
	}
	int64_t rfind(const T &value, int64_t from = -1) const {
		for (int64_t i = std::min(from < 0 ? size() + from : from, size() - 1); i >= 0; i--)
			if (items[i] == value)
				return i;
		return -1;
	}
	int64_t count(const T &value) const { return std::count(items, items + size(), value); }
	bool has(const T &value) const { return find(value) >= 0; }
	// negative ends count from the back
	Self slice(int64_t begin, int64_t end = INT32_MAX) const {
		auto place = [this](int64_t i) { return std::clamp<int64_t>(i < 0 ? size() + i : i, 0, size()); };
		int64_t from = place(begin), to = place(end);
		Self part;
		if (from >= to)
			return part;
		part.own(to - from);
		std::uninitialized_copy_n(items + from, to - from, part.items);
		part.header()->size = to - from;
		return part;
	}
	Self duplicate() { return slice(0); }

	bool operator==(const PackedArray &other) const { return items == other.items || std::equal(items, items + size(), other.items, other.items + other.size()); }
	Self operator+(const Self &other) const {
		Self sum = static_cast<const Self &>(*this);
		sum.append_array(other);
		return sum;
	}
};

} // namespace godot
