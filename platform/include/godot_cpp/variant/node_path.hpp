#pragma once

#include <godot_cpp/variant/string_name.hpp>

#include <vector>

namespace godot {

struct NodePathData {
	uint32_t references = 1;
	bool absolute = false;
	std::vector<StringName> names;
	std::vector<StringName> subnames;
};

// "Body/LegL/Knee", "../Lamp:light_color:r"
class NodePath {
	NodePathData *data = nullptr; // null when empty

	void release() {
		if (data && --data->references == 0)
			delete data;
	}

public:
	NodePath() { check_gate("NodePath"); }
	NodePath(const NodePath &other) : data(other.data) {
		if (data)
			data->references++;
	}
	NodePath(NodePath &&other) noexcept : data(other.data) { other.data = nullptr; }
	NodePath(const String &path);
	NodePath(const char *path) : NodePath(String(path)) {}
	explicit NodePath(const StringName &path) : NodePath(path._text()) {}
	template <std::same_as<Variant> V>
	explicit NodePath(const V &value) : NodePath(String(value)) {}
	~NodePath() { release(); }
	NodePath &operator=(const NodePath &other) {
		if (other.data)
			other.data->references++;
		release();
		data = other.data;
		return *this;
	}

	bool is_empty() const { return !data; }
	bool is_absolute() const { return data && data->absolute; }
	int64_t get_name_count() const { return data ? int64_t(data->names.size()) : 0; }
	StringName get_name(int64_t i) const;
	int64_t get_subname_count() const { return data ? int64_t(data->subnames.size()) : 0; }
	StringName get_subname(int64_t i) const;
	StringName get_concatenated_names() const;
	StringName get_concatenated_subnames() const;
	NodePath get_as_property_path() const; // "Lamp:energy" becomes ":Lamp:energy"
	bool operator==(const NodePath &other) const;
#ifdef STRICT_BINDINGS
	bool operator==(const Variant &other) const = delete;
#endif
};

} // namespace godot
