#pragma once

#include <godot_cpp/core/object.hpp>
#include <godot_cpp/variant/variant.hpp>

#include <type_traits>
#include <vector>

namespace godot {

// The object with this instance id, or null when it is gone or of another class.
template <class T = Object>
T *live(uint64_t id) {
	Object *object = id ? ObjectDB::get_instance(id) : nullptr;
	if constexpr (std::is_same_v<T, Object>)
		return object;
	else
		return Object::cast_to<T>(object);
}

// The same for what a Variant holds: Arrays and Dictionaries may keep nodes that have been freed.
template <class T = Object>
T *live_in(const Variant &value) {
	return value.get_type() == Variant::OBJECT ? live<T>(value.operator ObjectID()) : nullptr;
}

// A node that may be freed while it is remembered.
//
//   if (Pile *pile = target.get()) …        if (target) target->count();
template <class T>
class WeakNode {
public:
	WeakNode() = default;
	WeakNode(const T *node) { set(node); }
	explicit WeakNode(const Variant &value) { set(live_in<T>(value)); }

	void set(const T *node) { _id = node ? uint64_t(node->get_instance_id()) : 0; }
	T *get() const { return live<T>(_id); }
	T *operator->() const { return get(); }
	explicit operator bool() const { return _id && ObjectDB::get_instance(_id); }
	uint64_t id() const { return _id; } // also of one that is gone; 0 for none
	bool operator==(const WeakNode &) const = default;

private:
	uint64_t _id = 0;
};

// Nodes in the order in which they were added. A loop sees the living ones, even when its body adds or frees some.
//
//   for (Pet *pet : pets) …
template <class T>
class WeakList {
public:
	void add(const T *node) {
		if (_nodes.size() == _nodes.capacity()) // so the dead never take more room than the living did
			_forget_dead();
		_nodes.emplace_back(node);
	}
	void remove(const T *node) {
		for (WeakNode<T> &entry : _nodes)
			if (entry == WeakNode<T>(node))
				entry = {};
	}
	void clear() { _nodes.clear(); }

	bool has(const T *node) const {
		for (const T *entry : *this)
			if (entry == node)
				return true;
		return false;
	}
	int count() const {
		int living = 0;
		for (const WeakNode<T> &entry : _nodes)
			living += bool(entry);
		return living;
	}
	T *first() const { return *begin(); } // null when there is none

	struct End {};
	class Cursor {
	public:
		explicit Cursor(const WeakList &list) : _list(list) {
			_list._loops++;
			++*this;
		}
		Cursor(const Cursor &) = delete;
		~Cursor() { _list._loops--; }

		T *operator*() const { return _node; }
		bool operator!=(End) const { return _node; }
		void operator++() {
			_node = nullptr;
			while (!_node && _next < _list._nodes.size())
				_node = _list._nodes[_next++].get();
		}

	private:
		const WeakList &_list;
		size_t _next = 0;
		T *_node = nullptr;
	};
	Cursor begin() const { return Cursor(*this); }
	End end() const { return {}; }

private:
	void _forget_dead() {
		if (_loops == 0) // a running loop relies on the places
			std::erase_if(_nodes, [](const WeakNode<T> &entry) { return !entry; });
	}

	std::vector<WeakNode<T>> _nodes;
	mutable int _loops = 0;
};

// For maps by instance id. Ids are made in even steps, which the standard hash may put into one and the same bucket.
struct IdHash {
	size_t operator()(uint64_t id) const { return size_t((id * 0x9E3779B97F4A7C15ull) >> 32); }
};

} // namespace godot
