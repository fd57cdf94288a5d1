#include "cores/farm_fields.h"

#include "cores/core_util.h"
#include "cores/quorvel.h"

#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>
#include <numbers>

namespace godot {

namespace {

constexpr float kStray = 0.07f; // how far a plant stands off its place
constexpr int kProbes = 24; // tries to find a plant that stands
constexpr float kElbowRoom = 0.45f; // between people and a tractor

float between(float low, float high) {
	return UtilityFunctions::randf_range(low, high);
}

} // namespace

void FieldCore::_bind_methods() {
	ClassDB::bind_method(D_METHOD("core_build", "mm", "r", "tilt", "y_off"), &FieldCore::core_build);
	ClassDB::bind_method(D_METHOD("regrowing"), &FieldCore::regrowing);
	ClassDB::bind_method(D_METHOD("alive_ratio"), &FieldCore::alive_ratio);
	ClassDB::bind_method(D_METHOD("contains", "p", "margin"), &FieldCore::contains, DEFVAL(0.0));
	ClassDB::bind_method(D_METHOD("collect_at", "p", "radius", "max_cells"), &FieldCore::collect_at, DEFVAL(9999));
	ClassDB::bind_method(D_METHOD("random_alive", "near", "within"), &FieldCore::random_alive, DEFVAL(Vector3(kAnywhere, kAnywhere, kAnywhere)), DEFVAL(3.0));
	ClassDB::bind_static_method("FieldCore", D_METHOD("set_weather_mult", "v"), &FieldCore::set_weather_mult);
	ClassDB::bind_static_method("FieldCore", D_METHOD("get_weather_mult"), &FieldCore::get_weather_mult);

	ClassDB::bind_method(D_METHOD("get_rect"), &FieldCore::get_rect);
	ClassDB::bind_method(D_METHOD("get_nx"), &FieldCore::get_nx);
	ClassDB::bind_method(D_METHOD("get_nz"), &FieldCore::get_nz);

	ADD_PROPERTY(PropertyInfo(Variant::RECT2, "rect"), "", "get_rect");
	ADD_PROPERTY(PropertyInfo(Variant::INT, "nx"), "", "get_nx");
	ADD_PROPERTY(PropertyInfo(Variant::INT, "nz"), "", "get_nz");
	BIND_PROPERTY(FLOAT, grow_mult);
}

void FieldCore::core_build(const Ref<MultiMesh> &mm, const Rect2 &r, bool tilt, float y_off) {
	ERR_FAIL_COND(mm.is_null());
	_mm = mm;
	rect = r;
	nx = std::max(0, int32_t(r.size.x / kPitch));
	nz = std::max(0, int32_t(r.size.y / kPitch));
	_mm->set_instance_count(cells());
	_plants.assign(cells(), Plant());
	_popping.clear();
	_alive_count = cells();

	const float x0 = r.position.x + (r.size.x - (nx - 1) * kPitch) / 2, z0 = r.position.y + (r.size.y - (nz - 1) * kPitch) / 2;
	for (int32_t k = 0; k < cells(); k++) {
		// keep the order of these draws: it decides how the field of a seed looks
		const float stray_x = between(-kStray, kStray), stray_z = between(-kStray, kStray);
		Basis basis(Vector3(0, 1, 0), between(0, 2 * std::numbers::pi_v<float>));
		if (tilt)
			basis = basis * Basis(Vector3(1, 0, 0), between(-0.15f, 0.15f));
		const float size = between(0.88f, 1.12f);
		_plants[k].grown = Transform3D(basis.scaled(Vector3(size, size, size)), Vector3(x0 + k % nx * kPitch + stray_x, y_off, z0 + k / nx * kPitch + stray_z));
		_mm->set_instance_transform(k, _plants[k].grown);
	}
	Quorvel::slow_add_cb(this, [](Node *field, double elapsed_s) { static_cast<FieldCore *>(field)->_tick(elapsed_s); });
}

bool FieldCore::contains(const Vector3 &p, float margin) const {
	return p.x >= rect.position.x - margin && p.x <= rect.position.x + rect.size.x + margin &&
			p.z >= rect.position.y - margin && p.z <= rect.position.y + rect.size.y + margin;
}

Rect2 FieldCore::hands_part() const {
	return front > 0 ? rect.grow_side(SIDE_TOP, front - kElbowRoom - rect.size.y) : rect;
}

// --- Harvest

int32_t FieldCore::collect_at(const Vector3 &p, float radius, int32_t max_cells) {
	if (_plants.empty() || max_cells <= 0 || !contains(p, radius))
		return 0;
	// the part of the grid that may lie within the radius, counted from the first plant
	const Vector3 first = _plants[0].grown.origin;
	const auto from = [radius](float offset, int32_t n) { return int32_t(std::clamp((offset - radius) / kPitch, 0.0f, n - 1.0f)); };
	const auto to = [radius](float offset, int32_t n) { return int32_t(std::clamp((offset + radius) / kPitch + 1, 0.0f, n - 1.0f)); };
	const int32_t x1 = to(p.x - first.x, nx), z1 = to(p.z - first.z, nz);

	int32_t harvested = 0;
	for (int32_t z = from(p.z - first.z, nz); z <= z1; z++)
		for (int32_t x = from(p.x - first.x, nx); x <= x1; x++) {
			const int32_t k = nx * z + x;
			Plant &plant = _plants[k];
			const Vector3 at = plant.grown.origin;
			if (!plant.stands || Vector2(at.x - p.x, at.z - p.z).length_squared() > radius * radius)
				continue;
			plant.stands = false;
			plant.regrow_s = between(9, 15);
			_alive_count--;
			_mm->set_instance_transform(k, Transform3D(Basis().scaled(Vector3(0.001f, 0.001f, 0.001f)), at));
			if (++harvested >= max_cells)
				return harvested;
		}
	return harvested;
}

Vector3 FieldCore::random_alive(const Vector3 &near, float within) const {
	const bool anywhere = std::isinf(near.x);
	const Rect2 part = hands_part();
	const int32_t behind = nx * int32_t((part.position.y - rect.position.y) / kPitch); // plants that are out of reach
	for (int i = 0; i < kProbes && !_plants.empty(); i++) {
		const Plant &plant = _plants[behind + UtilityFunctions::randi() % (cells() - behind)];
		const Vector3 at(plant.grown.origin.x, 0, plant.grown.origin.z);
		if (plant.stands && (anywhere || at.distance_to(Vector3(near.x, 0, near.z)) < within))
			return at;
	}
	const Vector2 start = part.position, end = part.get_end();
	if (anywhere)
		return Vector3((start.x + end.x) / 2, 0, (start.y + end.y) / 2);
	const float dx = between(-2, 2), dz = between(-2, 2);
	return Vector3(std::clamp(near.x + dx, start.x, end.x), 0, std::clamp(near.z + dz, start.y, end.y));
}

// --- Growth

void FieldCore::_tick(float dt) {
	if (is_dry(this))
		return;
	_phase = (_phase + 1) % 4;
	if (regrowing())
		_grow(dt * 4 * grow_mult * weather_mult); // each plant has its turn in every fourth tick
	if (!_popping.empty())
		_pop_up(dt);
}

void FieldCore::_grow(float growth_s) {
	const int32_t quarter = (cells() + 3) / 4;
	const int32_t end = std::min((_phase + 1) * quarter, cells());
	for (int32_t k = _phase * quarter; k < end; k++) {
		Plant &plant = _plants[k];
		if (plant.stands)
			continue;
		plant.regrow_s -= growth_s;
		if (plant.regrow_s > 0)
			continue;
		plant.stands = true; // can be harvested from now on, though it can't be seen yet
		plant.pop = 0;
		_alive_count++;
		_popping.push_back(k);
	}
}

void FieldCore::_pop_up(float dt) {
	std::erase_if(_popping, [this, dt](int32_t k) {
		Plant &plant = _plants[k];
		if (!plant.stands)
			return true; // harvested again
		plant.pop = std::min(1.0f, plant.pop + dt * 3);
		const float bounce = plant.pop < 1 ? 1 + 0.25f * std::sin(plant.pop * std::numbers::pi_v<float>) : 1;
		const float size = std::max(0.001f, bounce * plant.pop);
		_mm->set_instance_transform(k, Transform3D(plant.grown.basis.scaled(Vector3(size, size, size)), plant.grown.origin));
		return plant.pop >= 1;
	});
}

} // namespace godot
