#include <godot_cpp/core/error_macros.hpp>
#include <godot_cpp/variant/node_path.hpp>
#include <godot_cpp/variant/packed_string_array.hpp>
#include <godot_cpp/variant/variant.hpp>

#include <cstring>
#include <string>

namespace godot {

// All names ever used, in chains by hash. Plain memory that is never given back: names outlive every static object.
static StringNameData **table = nullptr;
static size_t table_size = 0; // a power of two
static size_t name_count = 0;

static void grow_table() {
	size_t size = table_size ? table_size * 2 : 4096;
	StringNameData **fresh = static_cast<StringNameData **>(calloc(size, sizeof(StringNameData *)));
	for (size_t i = 0; i < table_size; i++) {
		for (StringNameData *name = table[i], *next; name; name = next) {
			next = name->next;
			name->next = fresh[name->hash & (size - 1)];
			fresh[name->hash & (size - 1)] = name;
		}
	}
	free(table);
	table = fresh;
	table_size = size;
}

static char32_t code_point(char c) { return static_cast<unsigned char>(c); }
static char32_t code_point(char32_t c) { return c; }

template <class C>
const StringNameData *StringName::intern(const C *text, size_t length) {
	if (length == 0)
		return nullptr;
	uint32_t hash = 5381;
	for (size_t i = 0; i < length; i++)
		hash = hash * 33 + code_point(text[i]);
	if (name_count >= table_size)
		grow_table();
	for (StringNameData *name = table[hash & (table_size - 1)]; name; name = name->next) {
		if (name->hash != hash || size_t(name->text.length()) != length)
			continue;
		const char32_t *known = name->text.ptr();
		size_t same = 0;
		while (same < length && known[same] == code_point(text[same]))
			same++;
		if (same == length)
			return name;
	}
	std::u32string copy(length, 0);
	for (size_t i = 0; i < length; i++)
		copy[i] = code_point(text[i]);
	StringNameData *&first = table[hash & (table_size - 1)];
	first = new StringNameData{ hash, String::_from(copy), first };
	name_count++;
	return first;
}

StringName::StringName(const char *latin1, bool) {
	check_gate("StringName");
	if (latin1)
		data = intern(latin1, strlen(latin1));
}

StringName::StringName(const char32_t *text) {
	check_gate("StringName");
	if (text)
		data = intern(text, std::char_traits<char32_t>::length(text));
}

StringName::StringName(const String &text) {
	check_gate("StringName");
	data = intern(text.ptr(), size_t(text.length()));
}

const String &StringName::_text() const {
	static const String &empty = *new String();
	return data ? data->text : empty;
}

// ---- paths of names ----

NodePath::NodePath(const String &path) {
	check_gate("NodePath");
	if (path.is_empty())
		return;
	data = new NodePathData;
	data->absolute = path.begins_with("/");
	int64_t colon = path.find(":");
	for (const String &name : path.substr(0, colon).split("/", false))
		data->names.push_back(name);
	if (colon >= 0)
		for (const String &name : path.substr(colon + 1).split(":", false))
			data->subnames.push_back(name);
}

StringName NodePath::get_name(int64_t i) const {
	ERR_FAIL_INDEX_V(i, get_name_count(), StringName());
	return data->names[size_t(i)];
}

StringName NodePath::get_subname(int64_t i) const {
	ERR_FAIL_INDEX_V(i, get_subname_count(), StringName());
	return data->subnames[size_t(i)];
}

static String joined(const std::vector<StringName> &names, const char *between) {
	PackedStringArray texts;
	for (const StringName &name : names)
		texts.push_back(name);
	return String(between).join(texts);
}

StringName NodePath::get_concatenated_names() const { return data ? StringName(joined(data->names, "/")) : StringName(); }
StringName NodePath::get_concatenated_subnames() const { return data ? StringName(joined(data->subnames, ":")) : StringName(); }

NodePath NodePath::get_as_property_path() const {
	if (!data || data->names.empty())
		return *this;
	String path = ":" + joined(data->names, "/");
	return data->subnames.empty() ? path : path + ":" + joined(data->subnames, ":");
}

bool NodePath::operator==(const NodePath &other) const {
	if (data == other.data)
		return true;
	return data && other.data && data->absolute == other.data->absolute && data->names == other.data->names && data->subnames == other.data->subnames;
}

} // namespace godot
