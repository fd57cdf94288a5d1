#pragma once

#include <godot_cpp/classes/ref.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/variant/dictionary.hpp>
#include <godot_cpp/variant/packed_string_array.hpp>
#include <godot_cpp/variant/string.hpp>
#include <godot_cpp/variant/variant.hpp>

#include <vector>

namespace godot {

// One match. Group 0 is the whole of it; a group is named by its number or its name.
class RegExMatch : public RefCounted {
	ENGINE_CLASS(RegExMatch, RefCounted)

protected:
	static void _bind_methods() {}

public:
	int32_t get_group_count() const { return int32_t(groups.size()) - 1; }
	PackedStringArray get_strings() const;
	String get_string(const Variant &name = 0) const; // "" when the group took no part
	int32_t get_start(const Variant &name = 0) const; // in characters; -1 when it took no part
	int32_t get_end(const Variant &name = 0) const;

private:
	friend class RegEx;
	struct Span {
		int32_t start, end;
	};
	const Span *group(const Variant &name) const;

	String subject;
	Dictionary names;
	std::vector<Span> groups;
};

} // namespace godot
