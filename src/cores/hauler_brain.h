#pragma once

#include "cores/farm_items.h"
#include "cores/quorvel.h"

#include <vector>

namespace godot {

// A hired hauler's mind: carries goods from the zones that make them to the zones of one destination group.
// It claims goods and room before it sets off, and walks along the road line.
class HaulerBrain : public WalkerBrain {
	GDCLASS(HaulerBrain, WalkerBrain)

protected:
	static void _bind_methods();

public:
	enum State : int32_t { PLAN, TO_SOURCE, PICK, TO_DESTINATION, DROP, IDLE, BRING_BACK };

	~HaulerBrain();
	void think(float dt) override;

	bool can_break() const { return (state == PLAN || state == IDLE) && _empty_handed(); }
	bool quiet() const { return state == IDLE && _empty_handed(); }
	// Whether the animals' troughs are low enough to bring feed.
	bool feed_needed();
	void release_claims();
	// A spot of his own near a place, until he takes another. Without it, all who wait there would stand in one body.
	Vector3 take_spot(const Vector3 &place);

	static void set_road_z(float z) { road_z = z; }
	// The farm's zones. The list is shared: zones may join it at any time.
	void set_zones(const Array &v);
	Array get_zones() const { return zones; }
	void set_kinds(const Array &v);
	Array get_kinds() const { return kinds; }
	// Groups or stations joined by "|", or "@feed" for the animals' troughs.
	void set_dst_group(const String &v);
	String get_dst_group() const { return dst_group; }
	void set_state(int32_t v) { state = v; }
	int32_t get_state() const { return state; }
	void set_trough_half(int32_t v) { trough_half = v; }
	int32_t get_trough_half() const { return trough_half; }
	void set_sfx(Object *v) { sfx = v; }
	Object *get_sfx() const { return sfx; }

	// Shared by all haulers
	static void reset_statics();
	inline static float road_z = 0;
	// Hens are shared out between the hen stall and the poultry plant.
	inline static int32_t hens_to_stall = 0, hens_to_plant = 0;
	inline static uint64_t stall_planned_ms = 0; // 0: never

	Array kinds; // the first ones are put down first; use its setter
	int32_t state = PLAN;
	int32_t trough_half = 0; // a trough with more room than this needs feed
	Object *sfx = nullptr;
	const std::vector<Rect2> *buildings = nullptr; // the farm's, which it walks round

private:
	using Zones = std::vector<Ref<ZoneCore>>;
	struct Source {
		Ref<ZoneCore> zone;
		int32_t kind; // its index in `kinds`
	};
	struct Offer {
		ZoneCore *from;
		int32_t kind; // its index in `kinds`
		int32_t there; // goods that nobody else has claimed
	};
	struct HaulCandidate {
		ZoneCore *to;
		int32_t kind;
		int32_t room;
	};

	void _classify();
	bool _is_dst(const ZoneCore &zone, const PackedStringArray &names) const;
	bool _feeds() const;
	bool _troughs_want(const String &kind) const;
	int32_t _feed_reserve(const String &kind) const;
	int32_t _available(ZoneCore &zone, const String &kind) const;
	bool _machine_wants(const String &kind, int32_t there) const;
	static void _note_stall_plan();
	bool _may_take(const String &kind, const Offer &offer) const;
	const Offer *_best_src(const std::vector<Offer> &offers, const HaulCandidate &trip) const;
	Ref<ZoneCore> _best_dst() const;

	void _plan();
	bool _set_off(const HaulCandidate &trip, const Offer *offer);
	void _pick();
	void _drop();
	void _drop_blocked();
	void _bring_back();
	void _finish();
	void _give_up();

	bool _source_lives() const { return _from.is_valid() && _from->active && _from->pile; }
	bool _empty_handed() const { return !walker || walker->carried_count() == 0; }
	void _go(const Vector3 &place);
	void _sfx(const StringName &sound) const;

	Array zones;
	String dst_group;
	int64_t _classified = -1; // number of zones when the lists were made
	Variant _last_classified;
	Zones _destinations, _troughs, _machines;
	std::vector<Source> _sources; // of the goods that it carries
	Dictionary _feed; // its keys are the goods that the troughs take

	// The trip
	Ref<ZoneCore> _from, _to;
	String _kind;
	int32_t _delivered = 0;
	float _timer = 0; // towards the next good, or until it plans again
	float _retarget_t = 0, _stuck_t = 0; // seconds that it couldn't put anything down
};

} // namespace godot
