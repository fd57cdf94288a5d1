#pragma once

#include <godot_cpp/classes/ref_counted.hpp>
#include <godot_cpp/variant/string.hpp>

#include <algorithm>
#include <cstdint>
#include <vector>

namespace godot {

// Things that take time to make: keeps all that are in use, and of the others those that were asked for last.
template <class T, class Key = String>
class RecentStore {
public:
	explicit RecentStore(int64_t most_unused) : _most_unused(most_unused) {} // the sum of their sizes

	Ref<T> get(const Key &key) { // null when it isn't there
		const auto kept = std::ranges::find(_things, key, &Thing::key);
		if (kept == _things.end())
			return {};
		std::rotate(kept, kept + 1, _things.end());
		return _things.back().value;
	}
	void add(const Key &key, const Ref<T> &value, int64_t size = 1) {
		_things.push_back({ key, value, size });
		int64_t unused = 0;
		for (size_t i = _things.size(); i-- > 0;)
			if (_things[i].value->get_reference_count() == 1 && (unused += _things[i].size) > _most_unused)
				_things.erase(_things.begin() + i);
	}
	void clear() { _things.clear(); }

private:
	struct Thing {
		Key key;
		Ref<T> value;
		int64_t size;
	};
	std::vector<Thing> _things; // the one that was asked for last is at the end
	int64_t _most_unused;
};

} // namespace godot
