#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>

namespace godot {

Array::Array() : data(nullptr) {
	check_gate("Array");
	data = new ArrayData;
}

Array::Array(Array &&other) : data(other.data) {
	other.data = new ArrayData; // a moved-from array is empty, never null
}

Array::Array(std::initializer_list<Variant> values) : Array() {
	data->items = values;
}

#define FROM_PACKED(m_class)                              \
	Array::Array(const m_class &from) : Array() {         \
		data->items.reserve(size_t(from.size()));         \
		for (int64_t i = 0; i < from.size(); i++)         \
			data->items.push_back(Variant(from[i]));      \
	}
FROM_PACKED(PackedByteArray)
FROM_PACKED(PackedInt32Array)
FROM_PACKED(PackedInt64Array)
FROM_PACKED(PackedFloat32Array)
FROM_PACKED(PackedFloat64Array)
FROM_PACKED(PackedStringArray)
FROM_PACKED(PackedVector2Array)
FROM_PACKED(PackedVector3Array)
FROM_PACKED(PackedColorArray)

void Array::release(ArrayData *data) {
	if (--data->references == 0)
		delete data;
}

Array &Array::operator=(const Array &other) {
	ArrayData *old = data;
	data = other.data;
	data->references++;
	release(old); // last: the destructors of its items may still use this array
	return *this;
}

bool Array::check_type(const Variant &value) const {
	const Variant::Type have = value.get_type();
	bool fits = have == data->type || (data->type == Variant::STRING && have == Variant::STRING_NAME) || (data->type == Variant::STRING_NAME && have == Variant::STRING) || (data->type == Variant::FLOAT && have == Variant::INT) || (data->type == Variant::OBJECT && have == Variant::NIL);
	if (fits && have == Variant::OBJECT && !data->class_name.is_empty() && value.booleanize())
		fits = value.operator Object *()->is_class(data->class_name);
	ERR_FAIL_COND_V_MSG(!fits, false, "Unable to put a value of type '" + Variant::get_type_name(have) + "' into a typed array of '" + Variant::get_type_name(data->type) + "'.");
	return true;
}

void Array::set_typed(uint32_t type, const StringName &class_name, const Variant &) {
	data->type = Variant::Type(type);
	data->class_name = class_name;
}

void Array::clear() {
	std::vector<Variant> old; // destroyed last: the items' destructors may still use this array
	old.swap(data->items);
}

int64_t Array::hash() const {
	uint32_t h = 5381;
	for (const Variant &value : data->items)
		h = h * 33 + value.hash();
	return h;
}

namespace {

Variant &nowhere() {
	static auto *nil = new Variant;
	*nil = Variant();
	return *nil;
}

} // namespace

Variant &Array::beyond(int64_t index) const {
	ERR_FAIL_INDEX_V(index, size(), nowhere());
	return nowhere();
}

bool Array::operator==(const Array &other) const {
	return data == other.data || data->items == other.data->items;
}

void Array::push_back(const Variant &value) {
	if (accepts(value))
		data->items.push_back(value);
}

void Array::push_front(const Variant &value) {
	insert(0, value);
}

void Array::append_array(const Array &other) {
	const std::vector<Variant> more = other.data->items; // it may be this very array
	for (const Variant &value : more)
		push_back(value);
}

void Array::assign(const Array &other) {
	if (data == other.data)
		return;
	clear();
	append_array(other);
}

int64_t Array::resize(int64_t size) {
	ERR_FAIL_COND_V(size < 0, ERR_INVALID_PARAMETER);
	data->items.resize(size_t(size));
	return OK;
}

int64_t Array::insert(int64_t position, const Variant &value) {
	if (position < 0)
		position += size();
	ERR_FAIL_INDEX_V(position, size() + 1, ERR_INVALID_PARAMETER);
	if (accepts(value))
		data->items.insert(data->items.begin() + position, Variant(value));
	return OK;
}

void Array::remove_at(int64_t position) {
	pop_at(position);
}

void Array::fill(const Variant &value) {
	std::fill(data->items.begin(), data->items.end(), Variant(value));
}

void Array::erase(const Variant &value) {
	const int64_t found = find(value);
	if (found >= 0)
		pop_at(found);
}

Variant Array::front() const {
	ERR_FAIL_COND_V_MSG(is_empty(), Variant(), "Can't take value from empty array.");
	return data->items.front();
}

Variant Array::back() const {
	ERR_FAIL_COND_V_MSG(is_empty(), Variant(), "Can't take value from empty array.");
	return data->items.back();
}

Variant Array::pop_back() {
	return is_empty() ? Variant() : pop_at(size() - 1);
}

Variant Array::pop_front() {
	return is_empty() ? Variant() : pop_at(0);
}

Variant Array::pop_at(int64_t position) {
	if (position < 0)
		position += size();
	ERR_FAIL_INDEX_V(position, size(), Variant());
	Variant taken = std::move(data->items[size_t(position)]);
	data->items.erase(data->items.begin() + position);
	return taken;
}

Variant Array::pick_random() const {
	ERR_FAIL_COND_V_MSG(is_empty(), Variant(), "Can't take value from empty array.");
	return data->items[size_t(UtilityFunctions::randi() % uint64_t(size()))];
}

int64_t Array::find(const Variant &what, int64_t from) const {
	for (size_t i = size_t(MAX(from, int64_t(0))); i < data->items.size(); i++)
		if (data->items[i] == what)
			return int64_t(i);
	return -1;
}

int64_t Array::rfind(const Variant &what, int64_t from) const {
	if (from < 0)
		from += size();
	for (int64_t i = MIN(from, size() - 1); i >= 0; i--)
		if (data->items[size_t(i)] == what)
			return i;
	return -1;
}

int64_t Array::count(const Variant &value) const {
	return std::count(data->items.begin(), data->items.end(), value);
}

static bool goes_before(const Variant &a, const Variant &b) { return a._goes_before(b); }

// A comparator that contradicts itself must not run past the ends, as std::sort would: heap sort only ever swaps within.
void Array::sort() {
	std::make_heap(data->items.begin(), data->items.end(), goes_before);
	std::sort_heap(data->items.begin(), data->items.end(), goes_before);
}

void Array::sort_custom(const Callable &less) {
	std::vector<Variant> items = data->items; // the comparator sees the array as it was
	const auto before = [&less](const Variant &a, const Variant &b) {
		const Variant *arguments[] = { &a, &b };
		Variant result;
		GDExtensionCallError error = {};
		less._call(arguments, 2, result, error);
		return result.booleanize();
	};
	std::make_heap(items.begin(), items.end(), before);
	std::sort_heap(items.begin(), items.end(), before);
	data->items.swap(items);
}

void Array::shuffle() {
	for (size_t i = data->items.size(); i > 1; i--)
		std::swap(data->items[i - 1], data->items[size_t(uint64_t(UtilityFunctions::randi()) % i)]);
}

void Array::reverse() {
	std::reverse(data->items.begin(), data->items.end());
}

Array Array::duplicate(bool deep) const {
	Array copy;
	copy.data->type = data->type;
	copy.data->class_name = data->class_name;
	copy.data->items = data->items;
	if (!deep)
		return copy;
	for (Variant &value : copy) {
		if (value.get_type() == Variant::ARRAY)
			value = value._as<Array>().duplicate(true);
		else if (value.get_type() == Variant::DICTIONARY)
			value = value._as<Dictionary>().duplicate(true);
	}
	return copy;
}

Array Array::slice(int64_t begin, int64_t end, int64_t step, bool deep) const {
	Array part;
	ERR_FAIL_COND_V(step == 0, part);
	if (is_empty())
		return part;
	const int64_t n = size();
	begin = CLAMP(begin < 0 ? begin + n : begin, int64_t(0), step > 0 ? n : n - 1);
	end = CLAMP(end < 0 ? end + n : end, int64_t(step > 0 ? 0 : -1), n);
	for (int64_t i = begin; step > 0 ? i < end : i > end; i += step)
		part.data->items.push_back(data->items[size_t(i)]);
	return deep ? part.duplicate(true) : part;
}

} // namespace godot
