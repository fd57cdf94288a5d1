#include "cores/farm_shop.h"

#include <algorithm>

namespace godot {

namespace {

constexpr int32_t kMostOut = 40; // goods on the output pile, whatever the level
constexpr int kMostBatches = 8; // in one tick
constexpr float kCrewIsLate_s = 45;
constexpr float kSoon_s = 1;

} // namespace

void MachineCore::_bind_methods() {
	ClassDB::bind_method(D_METHOD("slow_join"), &MachineCore::slow_join);
	ClassDB::bind_method(D_METHOD("interval"), &MachineCore::interval);
	ClassDB::bind_method(D_METHOD("flavor", "capped"), &MachineCore::flavor, DEFVAL(true));
	ClassDB::bind_method(D_METHOD("set_smoke", "v"), &MachineCore::set_smoke);
	ClassDB::bind_static_method("MachineCore", D_METHOD("set_boost", "v"), &MachineCore::set_boost);
	ClassDB::bind_static_method("MachineCore", D_METHOD("get_boost"), &MachineCore::get_boost);

	BIND_PROPERTY(DICTIONARY, recipe);
	BIND_PROPERTY(DICTIONARY, flavors);
	BIND_PROPERTY(INT, meat_pending);
	BIND_PROPERTY(FLOAT, pend_wait);
	BIND_PROPERTY(OBJECT, input);
	BIND_PROPERTY(OBJECT, output);
	BIND_PROPERTY_VIA(INT, level, set_level_raw, get_level);
}

// While it is broken or frozen, what it needs may come. The tick shows the sign again if it's still short.
void MachineCore::_notification(int what) {
	if (what != NOTIFICATION_DISABLED || !output)
		return;
	emit_while(smoke, false); // the sound of its work follows the smoke
	_need_mask = 0;
	call(INTERNED("show_need"));
}

void MachineCore::slow_join() {
	ERR_FAIL_COND_MSG(!input || !output, "A machine needs its piles before it starts.");
	_inputs = _compile(recipe);
	_flavours.clear();
	const Array products = flavors.keys();
	for (int i = 0; i < products.size(); i++)
		_flavours.push_back({ products[i], _compile(flavors[products[i]]) });
	Quorvel::slow_add_cb(this, [](Node *machine, double elapsed_s) { static_cast<MachineCore *>(machine)->_tick(elapsed_s); });
}

MachineCore::Recipe MachineCore::_compile(const Dictionary &goods) {
	Recipe needs;
	const Array kinds = goods.keys();
	for (int i = 0; i < kinds.size(); i++)
		needs.push_back({ kinds[i], goods[kinds[i]] });
	return needs;
}

float MachineCore::interval() const {
	constexpr float kAtLevel8_s = 0.23642139f; // 1.6 * 0.62^4; from there on, a step gains less
	const int32_t step = level / 2; // every second level is faster
	const float plain_s = level < 10 ? 1.6f * std::pow(0.62f, float(step)) : kAtLevel8_s / (1 + 0.15f * (step - 4));
	return plain_s / boost;
}

// --- What can be made

String MachineCore::flavor(bool capped) const {
	const Flavour *next = _next_flavour(capped);
	return next ? next->product : String();
}

const MachineCore::Flavour *MachineCore::_next_flavour(bool capped) const {
	const Flavour *rarest = nullptr;
	int32_t fewest = capped && !_flavours.empty() ? kMostOut / int32_t(_flavours.size()) : INT32_MAX;
	for (const Flavour &flavour : _flavours) {
		if (!std::all_of(flavour.needs.begin(), flavour.needs.end(), [this](const Need &need) { return _holds(need); }))
			continue;
		const int32_t there = output->count_kind(flavour.product);
		if (there < fewest) {
			fewest = there;
			rarest = &flavour;
		}
	}
	return rarest;
}

// One bit for each input of the base recipe that is short. None while the machine can make some flavour.
uint64_t MachineCore::_missing_mask() const {
	if (_next_flavour(false))
		return 0;
	uint64_t missing = 0;
	for (size_t i = 0; i < _inputs.size(); i++)
		if (!_holds(_inputs[i]))
			missing |= uint64_t(1) << i % 64;
	return missing;
}

bool MachineCore::_can_make(uint64_t missing) const {
	const int32_t there = output->count(), most = 40 * (level / 4) + 40;
	return missing == 0 && there < kMostOut && there + meat_pending < most && (_flavours.empty() || _next_flavour(true));
}

// --- The tick

void MachineCore::_tick(float dt) {
	const Vector3 at = get_global_position();
	const bool near_view = Quorvel::in_view(at, 8);
	if (!_far.due(near_view, 0.25f, dt))
		return;

	if (meat_pending > 0) {
		pend_wait += dt;
		if (pend_wait > kCrewIsLate_s)
			call(INTERNED("deliver_meat"), at + Vector3(2.05f, 1.4f, 0.6f));
	}

	const uint64_t missing = _missing_mask();
	const bool works = _can_make(missing) && !is_dry(this);
	emit_while(smoke, works);
	_short_s = missing == 0 ? 0 : _short_s + dt;
	const bool may_come_soon = _need_mask == 0 && _short_s < kSoon_s; // or the sign would blink between two deliveries
	if (near_view && missing != _need_mask && !may_come_soon) {
		_need_mask = missing;
		call(INTERNED("show_need"));
	}
	if (!works) {
		_make_t = 0;
		return;
	}

	_make_t += dt;
	const float batch_s = interval();
	for (int i = 0; i < kMostBatches && _make_t >= batch_s; i++) {
		_make_t -= batch_s;
		call(INTERNED("make"));
		if (!_can_make(_missing_mask())) {
			_make_t = 0;
			return;
		}
	}
	_make_t = std::min(_make_t, batch_s);
}

} // namespace godot
