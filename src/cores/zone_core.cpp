#include "cores/farm_items.h"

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

	ClassDB::bind_method(D_METHOD("set_pile", "v"), &ZoneCore::set_pile);
	ClassDB::bind_method(D_METHOD("get_pile"), &ZoneCore::get_pile);

	BIND_PROPERTY(VECTOR3, pos);
	BIND_PROPERTY(VECTOR2, size);
	BIND_PROPERTY(STRING, mode);
	ADD_PROPERTY(PropertyInfo(Variant::OBJECT, "pile", PROPERTY_HINT_NODE_TYPE, "PileCore"), "set_pile", "get_pile");
	BIND_PROPERTY(DICTIONARY, accepts);
	BIND_PROPERTY(STRING, makes);
	BIND_PROPERTY(STRING, group);
	BIND_PROPERTY(BOOL, active);
}

bool ZoneCore::has_point(const Vector3 &p) const {
	return std::abs(p.x - pos.x) < size.x / 2 && std::abs(p.z - pos.z) < size.y / 2;
}

int32_t ZoneCore::room(const String &kind) const {
	static const String &give = lasting<String>("give");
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

bool ZoneCore::awaits_feed() const {
	return !buys && group.ends_with(WORD("_feed"));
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

void ZoneCore::claim_at_least(const void *owner, const String &kind, int32_t n) {
	for (Claim &claim : _claims)
		if (claim.owner == owner) {
			claim.n = std::max(claim.n, n);
			return;
		}
	claim(owner, kind, n);
}

void ZoneCore::use_claim(const void *owner) {
	for (Claim &claim : _claims)
		if (claim.owner == owner && claim.n > 0)
			claim.n--;
}

void ZoneCore::unclaim(const void *owner) {
	std::erase_if(_claims, [owner](const Claim &claim) { return claim.owner == owner; });
}

// --- Cash tiles

void CashCore::_bind_methods() {
	ClassDB::bind_static_method("CashCore", D_METHOD("near", "tiles", "p", "reach"), &CashCore::near);
	BIND_PROPERTY(ARRAY, bills);
}

Array CashCore::near(const Array &tiles, const Vector3 &p, float reach) {
	Array found;
	for (int i = 0; i < tiles.size(); i++) {
		const CashCore *tile = Object::cast_to<CashCore>(tiles[i]);
		if (tile && !tile->bills.is_empty() && ground_distance(p, tile->get_global_position()) <= reach)
			found.append(tiles[i]);
	}
	return found;
}

} // namespace godot
