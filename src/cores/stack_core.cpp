#include "cores/farm_items.h"

#include "cores/quorvel.h"

#include <limits>
#include <numbers>

namespace godot {

namespace {

constexpr float kNearView = 4; // metres outside the view within which a carrier still shows his load
constexpr float kNearViewLeading = 8; // the same with a helper or animals behind him
constexpr float kColumn = 0.62f, kCell = 0.46f; // metres between columns of the tower, cells of the cart

// How animals walk in rows beside the person who leads them.
struct Rows {
	int32_t abreast;
	float pitch, rise, first; // metres: between neighbours, between rows, to the first row
};
constexpr Rows kSmallRows = { 4, 0.34f, 0.38f, 0.70f };
constexpr Rows kCalfRows = { 3, 0.62f, 0.78f, 0.95f };

const String &calf() {
	static const String &kind = lasting<String>("calf");
	return kind;
}

Vector3 ground_axis(const Basis &basis, int axis) {
	const Vector3 column = basis.get_column(axis);
	return Vector3(column.x, 0, column.z).normalized();
}

void lay(ItemCore *it, const Vector3 &place, float yaw, bool at_once) {
	it->set_target_yaw(yaw);
	if (at_once)
		it->place(place);
	else
		it->set_target(place);
}

} // namespace

// A helper's back or a cart, for the goods that the person can't carry.
struct StackCore::Load {
	Transform3D at;
	float yaw;
	Vector2i grid; // of the cart's floor; (0, 0) for the helper's back
	int32_t cells;

	Vector3 place(int32_t cell, float h) const {
		if (grid.x == 0)
			return at.xform(Vector3(cell % 2 ? 0.31f : -0.31f, h, cell < 2 ? -0.3f : 0.3f));
		return at.xform(Vector3((cell % grid.x - (grid.x - 1) / 2.0f) * kCell, h, (cell / grid.x - (grid.y - 1) / 2.0f) * kCell));
	}
};

void StackCore::_bind_methods() {
	ClassDB::bind_method(D_METHOD("count"), &StackCore::count);
	ClassDB::bind_method(D_METHOD("total_cap"), &StackCore::total_cap);
	ClassDB::bind_method(D_METHOD("is_full"), &StackCore::is_full);
	ClassDB::bind_method(D_METHOD("space"), &StackCore::space);
	ClassDB::bind_method(D_METHOD("count_kind", "k"), &StackCore::count_kind);
	ClassDB::bind_method(D_METHOD("has_kind", "k"), &StackCore::has_kind);
	ClassDB::bind_method(D_METHOD("set_side", "x"), &StackCore::set_side);
	ClassDB::bind_method(D_METHOD("cols"), &StackCore::cols);
	ClassDB::bind_method(D_METHOD("goods_count"), &StackCore::goods_count);
	ClassDB::bind_method(D_METHOD("top_global"), &StackCore::top_global);
	ClassDB::bind_method(D_METHOD("top_height"), &StackCore::top_height);
	ClassDB::bind_method(D_METHOD("add", "it"), &StackCore::add);
	ClassDB::bind_method(D_METHOD("take", "k"), &StackCore::take, DEFVAL(""));

	ClassDB::bind_method(D_METHOD("set_helper", "v"), &StackCore::set_helper);
	ClassDB::bind_method(D_METHOD("get_helper"), &StackCore::get_helper);
	ClassDB::bind_method(D_METHOD("set_cart", "v"), &StackCore::set_cart);
	ClassDB::bind_method(D_METHOD("get_cart"), &StackCore::get_cart);
	ClassDB::bind_method(D_METHOD("get_sway"), &StackCore::get_sway);

	BIND_PROPERTY(ARRAY, items);
	BIND_PROPERTY(INT, capacity);
	ADD_PROPERTY(PropertyInfo(Variant::OBJECT, "helper", PROPERTY_HINT_NODE_TYPE, "Node3D"), "set_helper", "get_helper");
	ADD_PROPERTY(PropertyInfo(Variant::OBJECT, "cart", PROPERTY_HINT_NODE_TYPE, "Node3D"), "set_cart", "get_cart");
	BIND_PROPERTY(INT, cart_cap);
	BIND_PROPERTY(VECTOR2I, cart_grid);
	BIND_PROPERTY(INT, max_cols);
	BIND_PROPERTY(VECTOR3, base);
	ADD_PROPERTY(PropertyInfo(Variant::VECTOR3, "sway"), "", "get_sway");
}

// --- Counting

int32_t StackCore::total_cap() const {
	if (!helper.get())
		return capacity;
	return 2 * capacity + (cart.get() ? cart_cap : 0);
}

int32_t StackCore::count_kind(const String &k) const {
	int32_t n = 0;
	for (int32_t i = 0; i < count(); i++)
		n += good_at(items, i)->kind == k;
	return n;
}

bool StackCore::has_kind(const String &k) const {
	for (int32_t i = 0; i < count(); i++)
		if (good_at(items, i)->kind == k)
			return true;
	return false;
}

bool StackCore::no_calf() const {
	return !has_kind(calf());
}

bool StackCore::has_goods() const {
	for (int32_t i = 0; i < count(); i++)
		if (!good_at(items, i)->animal)
			return true;
	return false;
}

int32_t StackCore::goods_count() const {
	int32_t n = 0;
	for (int32_t i = 0; i < count(); i++)
		n += !good_at(items, i)->animal;
	return n;
}

// --- Places

int32_t StackCore::cols() const {
	const int32_t wide = capacity < 15 ? 1 : capacity < 27 ? 2 : 3;
	return std::max(1, std::min(max_cols, wide));
}

void StackCore::set_side(float x) {
	if (Math::is_equal_approx(x, base.x))
		return;
	base.x = x;
	_laid_n = -1;
}

// Height of the goods number first, first + step, ... below `end`. Animals have no number.
float StackCore::_height(int32_t first, int32_t step, int32_t end) const {
	float h = 0;
	int32_t g = 0;
	for (int32_t i = 0; i < count() && g < end; i++) {
		const ItemCore *it = good_at(items, i);
		if (it->animal)
			continue;
		if (g >= first && (g - first) % step == 0)
			h += it->height;
		g++;
	}
	return h;
}

float StackCore::top_height() const {
	const int32_t shown = max_shown > 0 && max_shown <= capacity ? max_shown : capacity;
	float top = 0;
	for (int32_t col = 0; col < cols(); col++)
		top = std::max(top, _height(col, cols(), shown));
	return top;
}

Vector3 StackCore::top_global() const {
	return get_global_transform().xform(base + Vector3(0, top_height(), 0));
}

// In the node's frame.
Vector3 StackCore::_tower_place(int32_t col, int32_t columns, float h) const {
	return base + Vector3((col - (columns - 1) / 2.0f) * kColumn, h, 0);
}

StackCore::Load StackCore::_load() const {
	if (const Node3D *wagon = cart.get()) {
		const Vector2i grid(std::max(cart_grid.x, 1), std::max(cart_grid.y, 1));
		return { wagon->get_global_transform(), yaw_of(wagon->get_global_basis()), grid, grid.x * grid.y };
	}
	const Node3D *animal = helper.get();
	return { animal->get_global_transform(), yaw_of(animal->get_global_basis()), Vector2i(), 4 };
}

Vector3 StackCore::load_slot_global(int32_t i) const {
	const Load load = _load();
	const int32_t cell = i % load.cells;
	return load.place(cell, _height(capacity + cell, load.cells, capacity + i));
}

int32_t StackCore::_load_shown() const {
	if (max_shown == 0)
		return std::numeric_limits<int32_t>::max();
	return cart.get() ? std::min(cart_grid.x * cart_grid.y, 12) : 8;
}

Vector3 StackCore::row_slot_global(int32_t a, bool small) const {
	const Rows &rows = small ? kSmallRows : kCalfRows;
	const int32_t row = a / rows.abreast, col = a % rows.abreast;
	const float stagger = row % 2 ? 0.3f : 0;
	const float aside = (col - (rows.abreast - 1) / 2.0f + stagger) * rows.pitch;
	const float back = rows.first + row * rows.rise;
	const Transform3D at = get_global_transform();
	return at.origin + ground_axis(at.basis, 0) * aside + ground_axis(at.basis, 2) * back;
}

// --- In and out

void StackCore::add(ItemCore *it) {
	ERR_FAIL_NULL(it);
	items.append(it);
	it->held_by(this);
	set_process(!_parked);
	if (_away) {
		it->hide();
		changed();
		return;
	}
	if (it->animal) {
		it->fly_to(row_slot_global(count() - goods_count() - 1, no_calf()), 0.25f);
		_laid_n = -1;
		return;
	}
	const int32_t g = goods_count() - 1;
	if (g >= capacity && helper.get()) {
		const int32_t k = g - capacity, shown = _load_shown();
		it->_hide_on_land = k >= shown;
		it->fly_to(load_slot_global(std::min(k, shown - 1)), 0.3f);
		changed();
		return;
	}
	it->_hide_on_land = max_shown > 0 && g >= max_shown;
	changed();
	const int32_t place = it->_hide_on_land ? max_shown - 1 : g, columns = cols(), col = place % columns;
	it->fly_to(get_global_transform().xform(_tower_place(col, columns, _height(col, columns, place))), 0.25f);
}

ItemCore *StackCore::take(const String &k) {
	for (int32_t i = count() - 1; i >= 0; i--) {
		ItemCore *it = good_at(items, i);
		if (!k.is_empty() && it->kind != k)
			continue;
		items.remove_at(i);
		it->let_go();
		it->_hide_on_land = false;
		if (!it->is_visible()) {
			it->set_global_position(it->animal || _away ? get_global_position() : top_global());
			it->show();
		}
		changed();
		return it;
	}
	return nullptr;
}

void StackCore::forget(ItemCore *it) {
	items.erase(it);
	_laid_n = -1;
	if (is_inside_tree()) // else the farm is being taken apart
		changed();
}

void StackCore::_notification(int what) {
	if (what == NOTIFICATION_VISIBILITY_CHANGED && is_inside_tree() && !is_visible_in_tree() && !items.is_empty())
		_put_away();
}

// Hides goods and ropes. They aren't its children, and would hang in the air or stay behind. The next layout shows them again.
void StackCore::_put_away() {
	_away = true;
	_laid_n = -1;
	_trail = Trail();
	for (int32_t i = 0; i < count(); i++)
		good_at(items, i)->hide();
	if (_led > 0)
		call(INTERNED("_ropes"), 0);
}

void StackCore::park(bool on) {
	_parked = on;
	set_process(!on);
	if (on && !_away)
		_put_away();
	else if (!on && is_inside_tree())
		_process(0); // its next turn comes after the picture that may already show it
}

// --- Every frame

void StackCore::_process(double delta) {
	if (items.is_empty()) {
		_lay_animals(get_global_transform()); // hides the ropes and the sign
		_trail = Trail();
		_away = false;
		set_process(false);
		return;
	}
	const Transform3D at = get_global_transform();
	if (!Quorvel::in_view(at.origin, helper || _led > 0 ? kNearViewLeading : kNearView) || !is_visible_in_tree()) {
		if (!_away)
			_put_away();
		return;
	}
	_trail.step(at.origin, 0.035f, delta);

	const bool moved = !at.is_equal_approx(_laid_xf) || _trail.sway.length_squared() >= 0.0001f;
	const bool overflow = count() > capacity && helper.get() && goods_count() > capacity;
	if (!moved && !overflow && _laid_n == count() && !good_at(items, count() - 1)->is_flying())
		return;

	const bool leads = _lay_goods(at, overflow) < count();
	if (leads || _led > 0)
		_lay_animals(at);
	_away = false;
	_laid_xf = at;
	_laid_n = overflow || leads ? -1 : count(); // lay again: helpers and animals move by themselves
}

// Whether the good gets a place. Past the shown limit it hides once it has landed;
// when it moves up into the limit it comes back at the tower's top.
bool StackCore::_shows(ItemCore *it, bool within_limit) const {
	if (!within_limit) {
		if (it->is_visible() && !it->is_flying())
			it->hide();
		return false;
	}
	it->_hide_on_land = false;
	if (!it->is_visible()) {
		if (!_away) // else it's put in its place
			it->set_global_position(top_global());
		it->show();
	}
	return true;
}

// Returns how many there are.
int32_t StackCore::_lay_goods(const Transform3D &at, bool overflow) {
	const float yaw = yaw_of(at.basis);
	const int32_t columns = cols(), on_tower = overflow ? capacity : std::numeric_limits<int32_t>::max();
	float column_h[3] = {}; // cols() is 3 at most
	Load load = {};
	int32_t load_shown = 0;
	if (overflow) {
		load = _load();
		load_shown = _load_shown();
		_cell_h.assign(load.cells, 0);
	}

	int32_t g = -1;
	for (int32_t i = 0; i < count(); i++) {
		ItemCore *it = good_at(items, i);
		if (it->animal)
			continue;
		g++;
		if (g < on_tower) {
			if (!_shows(it, max_shown == 0 || g < max_shown))
				continue;
			const int32_t row = g / columns, col = g % columns;
			const float part = row * 0.125f * row * 0.125f * 0.6f; // the higher, the further it trails
			lay(it, at.xform(_tower_place(col, columns, column_h[col])) + Vector3(_trail.sway.x * part, 0, _trail.sway.z * part), yaw, _away);
			it->follow_speed = 30 - std::min(0.8f * row, 18.0f);
			column_h[col] += it->height;
		} else {
			const int32_t k = g - capacity, cell = k % load.cells;
			if (!_shows(it, k < load_shown))
				continue;
			lay(it, load.place(cell, _cell_h[cell]), load.yaw, _away);
			it->follow_speed = 26;
			_cell_h[cell] += it->height;
		}
	}
	return g + 1;
}

void StackCore::_lay_animals(const Transform3D &at) {
	const bool small = no_calf();
	const float yaw = yaw_of(at.basis) - std::numbers::pi_v<float> / 2; // their front is their -X side
	const Vector3 hand = at.xform(Vector3(0.28f, 0.85f, 0.1f));
	int32_t a = 0, ropes = 0;
	for (int32_t i = 0; i < count(); i++) {
		ItemCore *it = good_at(items, i);
		if (!it->animal)
			continue;
		if (a++ >= max_animals) {
			if (it->is_visible())
				it->hide();
			continue;
		}
		const Vector3 place = row_slot_global(a - 1, small);
		if (!it->is_visible()) {
			it->set_global_position(place);
			it->show();
		}
		lay(it, place, yaw, _away);
		if (it->kind == calf())
			call(INTERNED("_rope"), ropes++, hand, it->get_global_transform().xform(Vector3(-0.3f, 0.36f, 0)));
	}
	_led = a;
	cart_changed(a);
	call(INTERNED("_ropes"), ropes);
}

} // namespace godot
