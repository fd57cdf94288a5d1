#pragma once

#include <godot_cpp/classes/global_constants.hpp>
#include <godot_cpp/classes/ref.hpp>
#include <godot_cpp/variant/dictionary.hpp>
#include <godot_cpp/variant/typed_array.hpp>

namespace godot {

class RegExMatch;

// A compiled pattern. Compile once, search often.
class RegEx : public RefCounted {
	ENGINE_CLASS(RegEx, RefCounted)

protected:
	static void _bind_methods() {}

public:
	~RegEx();

	static Ref<RegEx> create_from_string(const String &pattern, bool show_error = true);

	Error compile(const String &pattern, bool show_error = true);
	void clear();
	bool is_valid() const { return code; }

	Ref<RegExMatch> search(const String &subject, int32_t offset = 0, int32_t end = -1) const; // null: no match
	TypedArray<RegExMatch> search_all(const String &subject, int32_t offset = 0, int32_t end = -1) const;
	String sub(const String &subject, const String &replacement, bool all = false, int32_t offset = 0, int32_t end = -1) const;

private:
	String pattern;
	void *code = nullptr; // of the pattern library
	void *found = nullptr; // its room for the groups' places
	Dictionary names;
};

} // namespace godot
