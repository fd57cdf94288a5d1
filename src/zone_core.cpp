#include "farm_items.h"

#include <godot_cpp/classes/time.hpp>

namespace godot {

namespace {

constexpr uint64_t kClaimLasts_ms = 180000; // of real time

} // namespace

void ZoneCore::_bind_methods() {
	ClassDB::bind_method(D_METHOD("has_point", "p"), &ZoneCore::has_point);
	ClassDB::bind_method(D_METHOD("room", "kind"), &ZoneCore::room);
	ClassDB::bind_method(D_METHOD("has_room_for_any", "kinds"), &ZoneCore::has_room_for_any);
	ClassDB::bind_static_method("ZoneCore", D_METHOD("at", "zones", "p"), &ZoneCore::at);

	ClassDB::bind_method(D_METHOD("set_pos", "v"), &ZoneCore::set_pos);
	ClassDB::bind_method(D_METHOD("get_pos"), &ZoneCore::get_pos);
	ClassDB::bind_method(D_METHOD("set_size", "v"), &ZoneCore::set_size);
	ClassDB::bind_method(D_METHOD("get_size"), &ZoneCore::get_size);
	ClassDB::bind_method(D_METHOD("set_mode", "v"), &ZoneCore::set_mode);
	ClassDB::bind_method(D_METHOD("get_mode"), &ZoneCore::get_mode);
	ClassDB::bind_method(D_METHOD("set_pile", "v"), &ZoneCore::set_pile);
	ClassDB::bind_method(D_METHOD("get_pile"), &ZoneCore::get_pile);
	ClassDB::bind_method(D_METHOD("set_accepts", "v"), &ZoneCore::set_accepts);
	ClassDB::bind_method(D_METHOD("get_accepts"), &ZoneCore::get_accepts);
	ClassDB::bind_method(D_METHOD("set_makes", "v"), &ZoneCore::set_makes);
	ClassDB::bind_method(D_METHOD("get_makes"), &ZoneCore::get_makes);
	ClassDB::bind_method(D_METHOD("set_group", "v"), &ZoneCore::set_group);
	ClassDB::bind_method(D_METHOD("get_group"), &ZoneCore::get_group);
	ClassDB::bind_method(D_METHOD("set_active", "v"), &ZoneCore::set_active);
	ClassDB::bind_method(D_METHOD("get_active"), &ZoneCore::get_active);

	ADD_PROPERTY(PropertyInfo(Variant::VECTOR3, "pos"), "set_pos", "get_pos");
	ADD_PROPERTY(PropertyInfo(Variant::VECTOR2, "size"), "set_size", "get_size");
	ADD_PROPERTY(PropertyInfo(Variant::STRING, "mode"), "set_mode", "get_mode");
	ADD_PROPERTY(PropertyInfo(Variant::OBJECT, "pile", PROPERTY_HINT_NODE_TYPE, "PileCore"), "set_pile", "get_pile");
	ADD_PROPERTY(PropertyInfo(Variant::DICTIONARY, "accepts"), "set_accepts", "get_accepts");
	ADD_PROPERTY(PropertyInfo(Variant::STRING, "makes"), "set_makes", "get_makes");
	ADD_PROPERTY(PropertyInfo(Variant::STRING, "group"), "set_group", "get_group");
	ADD_PROPERTY(PropertyInfo(Variant::BOOL, "active"), "set_active", "get_active");
}

bool ZoneCore::has_point(const Vector3 &p) const {
	return std::abs(p.x - pos.x) < size.x / 2 && std::abs(p.z - pos.z) < size.y / 2;
}

int32_t ZoneCore::room(const String &kind) const {
	static const String &give = *new String("give");
	if (!active || !pile || mode != give)
		return 0;
	const Variant most = accepts.get(kind, Variant());
	return most.get_type() == Variant::NIL ? 0 : int32_t(most) - pile->count_kind(kind);
}

bool ZoneCore::has_room_for_any(const Array &kinds) const {
	for (int i = 0; i < kinds.size(); i++)
		if (room(kinds[i]) > 0)
			return true;
	return false;
}

Array ZoneCore::at(const Array &zones, const Vector3 &p) {
	Array found;
	for (int i = 0; i < zones.size(); i++) {
		const ZoneCore *zone = Object::cast_to<ZoneCore>(zones[i]);
		if (zone && zone->active && zone->has_point(p))
			found.append(zones[i]);
	}
	return found;
}

// --- Claims

int32_t ZoneCore::claimed(const String &kind, const void *except) {
	if (_claims.empty())
		return 0;
	const uint64_t now_ms = Time::get_singleton()->get_ticks_msec();
	std::erase_if(_claims, [now_ms](const Claim &claim) { return claim.until_ms < now_ms; });
	int32_t sum = 0;
	for (const Claim &claim : _claims)
		if (claim.owner != except && claim.kind == kind)
			sum += claim.n;
	return sum;
}

void ZoneCore::claim(const void *owner, const String &kind, int32_t n) {
	unclaim(owner);
	_claims.push_back({ owner, kind, n, Time::get_singleton()->get_ticks_msec() + kClaimLasts_ms });
}

void ZoneCore::unclaim(const void *owner) {
	std::erase_if(_claims, [owner](const Claim &claim) { return claim.owner == owner; });
}

// --- Cash tiles

void CashCore::_bind_methods() {
	ClassDB::bind_method(D_METHOD("set_bills", "v"), &CashCore::set_bills);
	ClassDB::bind_method(D_METHOD("get_bills"), &CashCore::get_bills);
	ClassDB::bind_static_method("CashCore", D_METHOD("near", "tiles", "p", "reach"), &CashCore::near);
	ADD_PROPERTY(PropertyInfo(Variant::ARRAY, "bills"), "set_bills", "get_bills");
}

Array CashCore::near(const Array &tiles, const Vector3 &p, float reach) {
	Array found;
	for (int i = 0; i < tiles.size(); i++) {
		const CashCore *tile = Object::cast_to<CashCore>(tiles[i]);
		if (!tile || tile->bills.is_empty())
			continue;
		const Vector3 at = tile->get_global_position();
		if (Vector2(p.x - at.x, p.z - at.z).length() <= reach)
			found.append(tiles[i]);
	}
	return found;
}

} // namespace godot
