// The running session is noted in the profile, so that a game that was closed or killed can return to it.

#include "game/hud/hud.h"
#include "game/net/hotspot.h"
#include "game/net/net.h"
#include "game/profile/save.h"
#include "game/world/world.h"
#include "support/records.h"
#include "support/unix_now.h"

#include <godot_cpp/variant/callable_method_pointer.hpp>

namespace godot {

namespace {

constexpr int64_t kUnaskedWithin_s = 300, kOfferedWithin_s = 7200;
constexpr double kRejoinWindow_s = 60;
constexpr float kFirstRejoinTry_s = 0.2f;
constexpr int kMostMuted = 64;
constexpr int kLongestKeys = 8 * 33; // of eight sessions

Array list_of(const auto &texts) {
	Array list;
	for (const String &text : texts)
		list.append(text);
	return list;
}

} // namespace

void Net::_save_last() {
	if (!online())
		return;
	Save *save = Save::instance;
	save->net_last = dictionary_of({
			{ "ip", is_host() ? local_ip() : host_address },
			{ "n", is_host() ? save->name : host_name },
			{ "sess", session_id },
			{ "at", unix_now() },
			{ "host", is_host() },
			{ "sip", successor_address },
			{ "mode", mode },
			{ "theme", theme },
			{ "farm", save->farm_id(-1) },
			{ "slot", slot_of(my_id()) },
			{ "phone", Hotspot::instance && Hotspot::instance->active() },
	});
	save->net_last.merge(_ties_record());
	if (const String latest = ties.key + String(" "); !ties.key.is_empty() && !save->net_keys.begins_with(latest))
		save->net_keys = (latest + save->net_keys.replace(latest, "")).left(kLongestKeys);
}

// For what the next run can't do without: who belongs to the session, whom I muted, and whether I host it.
void Net::_write_last() {
	_save_last();
	Save::instance->write_file();
}

void Net::_forget_last() {
	Save::instance->net_last = Dictionary();
}

// What has to outlive a host, in the profile and in every roster: how members find each other again, and whom he has muted
Dictionary Net::_ties_record() const {
	return dictionary_of({ { "toks", door.seen_list() }, { "adds", list_of(ties.addresses) }, { "outs", list_of(ties.shunned) },
			{ "key", ties.key }, { "tickets", ties.tickets }, { "muted", list_of(door.muted) } });
}

bool Net::_recall_ties(const Dictionary &record) {
	const Array addresses = read_array(record, "adds"), outs = read_array(record, "outs"), muted = read_array(record, "muted");
	for (int i = 0; i < addresses.size(); i++)
		ties.met_at(as_text(addresses[i], String(), kLongestToken));
	for (int i = 0; i < outs.size(); i++) // besides those whom I know of: this host may have been away when they were removed
		ties.shun(as_text(outs[i], String(), kLongestToken));
	ties.key = read_text(record, "key", String(), kLongestToken);
	ties.tickets = read_flag(record, "tickets");
	door.muted.clear();
	for (int i = 0; i < muted.size() && i < kMostMuted; i++)
		door.muted.insert(as_text(muted[i], String(), kLongestToken));
	return door.take_seen_list(read_array(record, "toks"));
}

void Net::_launch_rejoin() {
	Save *save = Save::instance;
	const Dictionary last = save->net_last;
	if (last.is_empty() || state != NetState::OFF || !switches.net.is_empty())
		return;
	const int64_t age_s = unix_now() - read_int64(last, "at", 0, 0);
	const String farm = read_text(last, "farm");
	const int slot = farm.is_empty() ? save->active : save->farm_index(farm);
	if (age_s < 0 || age_s > kOfferedWithin_s || read_flag(last, "phone") || slot < 0) {
		_forget_last();
		return;
	}
	if (slot != save->active) {
		play_farm(slot, callable_mp(this, &Net::_launch_rejoin));
		return;
	}

	if (age_s >= kUnaskedWithin_s)
		_ask_rejoin(read_flag(last, "host"), read_text(last, "n", "?", kLongestPeerName));
	else
		_rejoin_last();
}

void Net::_ask_rejoin(bool hosted, const String &whose) {
	const World *shown = world.get();
	if (!shown || !shown->hud)
		return;
	const Callable yes = callable_mp(this, &Net::_rejoin_last), no = callable_mp(this, &Net::_forget_last);
	if (hosted)
		shown->hud->ask_friends("rejoin", "HOST YOUR GAME AGAIN?", "HOST AGAIN", yes, no);
	else
		shown->hud->ask_friends("rejoin", vformat("REJOIN %s'S GAME?", whose), "REJOIN", yes, no);
}

// A former host finds his session with somebody else, or hosts it again.
void Net::_rejoin_last() {
	const Dictionary last = Save::instance->net_last;
	session_id = read_text(last, "sess", String(), kLongestToken);
	const bool hosted = read_flag(last, "host");
	host_address = hosted ? String() : read_text(last, "ip", String(), kLongestToken);
	host_name = hosted ? String() : read_text(last, "n", String(), kLongestPeerName);
	successor = 0;
	successor_address = read_text(last, "sip", String(), kLongestToken);
	_set_game(read_text(last, "mode"), read_text(last, "theme"));
	_recall_ties(last);
	_start_reconnecting(false, kRejoinWindow_s, kFirstRejoinTry_s);
	if (!hosted)
		_note(vformat("REJOINING %s'S GAME...", host_name));
	_changed();
}

} // namespace godot
