// The presence ping. A player without internet hands it to the host of the game, who sends it on as a guest.

#include "game/data/farm_data.h"
#include "game/net/net.h"
#include "game/profile/reports.h"
#include "game/profile/save.h"
#include "game/profile/web.h"
#include "game/world/trade_home.h"
#include "game/world/world.h"
#include "support/records.h"

#include <godot_cpp/classes/os.hpp>
#include <godot_cpp/classes/project_settings.hpp>
#include <godot_cpp/classes/time.hpp>

namespace godot {

namespace {

constexpr double kPingEvery_s = 20, kPingAfterFailure_s = 60;
constexpr double kGuestStays_s = 45;
constexpr int kGuestsAPing = 8, kMostGuests = 32;
constexpr int kShortestDeviceId = 16, kLongestText = 64;

// clang-format off
struct Counter { const char *key, *counter; };
constexpr Counter kCounters[] = {
	{ "earned",   "earn"    },
	{ "sold",     "sell"    },
	{ "orders",   "order"   },
	{ "upgrades", "upgrade" },
	{ "lands",    "regions" },
};
// clang-format on

double unix_time() {
	return Time::get_singleton()->get_unix_time_from_system();
}

Dictionary standing(int level, int percent, int64_t money) {
	return dictionary_of({ { "lv", level }, { "pct", percent }, { "money", money } });
}

Dictionary saved_standing(const Dictionary &state) {
	const Array levels = read_dictionary(state, "levels").values();
	int64_t sum = 0;
	for (int i = 0; i < levels.size(); i++)
		sum += as_int(levels[i]);
	return standing(FarmData::level_for_xp(as_int(sum, 0, 0)), int(Save::farm_progress(state) * 100), read_int64(state, "money"));
}

// Only these keys of a peer's record, and only with the right type
Dictionary only(const Dictionary &record, std::initializer_list<const char *> texts, std::initializer_list<const char *> numbers) {
	Dictionary kept;
	for (const char *key : texts)
		if (record.get(key, Variant()).get_type() == Variant::STRING)
			kept[key] = read_text(record, key, String(), kLongestText);
	for (const char *key : numbers)
		if (is_number(record.get(key, Variant())))
			kept[key] = read_int64(record, key);
	return kept;
}

Dictionary valid_summary(const Dictionary &sent) {
	const Array sent_farms = read_array(sent, "farms");
	Array farms;
	for (int i = 0; i < sent_farms.size() && i < Save::kMostFarms; i++)
		farms.append(only(as_dictionary(sent_farms[i]), { "n" }, { "lv", "pct", "money" }));
	Dictionary summary = only(sent, { "outfit" },
			{ "active", "lv", "pct", "money", "gold", "earned", "sold", "orders", "upgrades", "lands", "workers", "trucks", "pets", "decor", "streak", "loan" });
	summary["farms"] = farms;
	return summary;
}

} // namespace

// --- Sending

void Reports::tick_ping(double dt) {
	ping_timer -= dt;
	if (ping_timer > 0)
		return;
	ping_timer = kPingEvery_s;
	send_ping();
}

void Reports::send_ping() {
	if (ping_url.is_empty() || device_id.is_empty() || is_busy(ping_request))
		return;
	forget_gone_guests();
	Dictionary body = ping_body();
	body["rtt"] = rtt_ms;
	body["guests"] = guests.values().slice(0, kGuestsAPing);
	ping_sent_ms = Time::get_singleton()->get_ticks_msec();
	if (!post_json(ping_request, ping_url, body))
		ping_timer = kPingAfterFailure_s;
}

void Reports::_ping_done(int result, int response_code, const PackedStringArray &headers, const PackedByteArray &body) {
	if (is_answered(result, response_code)) {
		rtt_ms = int64_t(Time::get_singleton()->get_ticks_msec() - ping_sent_ms);
		inbox_due |= read_int(object_in(body), "inbox") > 0;
		return;
	}
	rtt_ms = 0;
	ping_timer = kPingAfterFailure_s;
	if (Net *net = Net::instance; net && net->online() && !net->is_host())
		net->_send(kHostPeer, "pres", ping_body());
}

// --- What it says

Dictionary Reports::device_record() const {
	const OS *os = OS::get_singleton();
	return dictionary_of({
		{ "device", device_id },
		{ "name", Save::instance ? Save::instance->name : String() },
		{ "version", ProjectSettings::get_singleton()->get_setting("application/config/version", "") },
		{ "os", os->get_name() },
		{ "model", os->get_model_name() },
		{ "locale", os->get_locale() },
	});
}

Dictionary Reports::ping_body() const {
	Dictionary body = device_record();
	body["state"] = Net::instance && Net::instance->online() ? "friends" : TradeHome::home_world() ? "farm" : "menu";
	body["game"] = game_summary();
	return body;
}

Dictionary Reports::game_summary() {
	const Save *profile = Save::instance;
	if (!profile)
		return Dictionary();
	const Dictionary state = profile->farm_state();
	const World *world = TradeHome::home_world();
	Dictionary summary = world ? standing(world->farm_level(), world->farm_percent(), world->money) : saved_standing(state);

	Array farms;
	for (int i = 0; i < profile->farms.size(); i++) {
		const Dictionary slot = as_dictionary(profile->farms[i]);
		Dictionary row = i == profile->active ? summary.duplicate() : saved_standing(read_dictionary(slot, "farm"));
		row["n"] = read_text(slot, "name");
		farms.append(row);
	}

	const Dictionary counted = read_dictionary(read_dictionary(state, "ach"), "c");
	for (const Counter &row : kCounters)
		summary[row.key] = read_int64(counted, row.counter);
	summary.merge(dictionary_of({
		{ "farms", farms },
		{ "active", profile->active },
		{ "gold", world ? world->gold_eggs : read_int(state, "gold_eggs") },
		{ "workers", read_dictionary(state, "staff").size() },
		{ "trucks", read_int64(state, "trucks") },
		{ "pets", read_array(state, "pets").size() },
		{ "decor", read_array(state, "decor").size() },
		{ "streak", read_int(read_dictionary(state, "daily"), "streak") },
		{ "loan", read_int64(read_dictionary(read_dictionary(state, "bank"), "loan"), "principal") },
		{ "outfit", read_text(state, "outfit") },
	}));
	return summary;
}

// --- Guests

// A peer may send anything under any number of ids, and it would go out in this device's name.
void Reports::saw_guest(const Dictionary &record) {
	const String device = read_text(record, "device");
	if (device.length() < kShortestDeviceId || device.length() > kLongestText || device == device_id)
		return;
	forget_gone_guests();
	if (guests.size() >= kMostGuests && !guests.has(device))
		return;
	Dictionary guest = only(record, { "device", "name", "version", "os", "model", "locale", "state" }, {});
	guest["game"] = valid_summary(read_dictionary(record, "game"));
	guest["seen"] = unix_time();
	guests[device] = guest;
}

void Reports::forget_gone_guests() {
	const Array devices = guests.keys();
	for (int i = 0; i < devices.size(); i++)
		if (unix_time() - read_number(read_dictionary(guests, devices[i]), "seen") > kGuestStays_s)
			guests.erase(devices[i]);
}

} // namespace godot
