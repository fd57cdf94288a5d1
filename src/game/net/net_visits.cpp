// A visit is a copy of the friend's saved farm. His guard decides who may come in, or follow (`FarmSecurity`).

#include "game/management/farm_security.h"
#include "game/net/net.h"
#include "game/profile/save.h"
#include "game/world/trade_home.h"
#include "game/world/world.h"
#include "support/records.h"

#include <godot_cpp/classes/json.hpp>

namespace godot {

namespace {

constexpr const char *kOwnerIsHome = "home"; // why a visit is refused
constexpr int kLongestReason = 16;

} // namespace

void Net::visit(int peer) {
	if (!online() || peer == my_id() || !is_ready(peer))
		return;
	TradeHome::remember(world.get());
	farm_asked = peer;
	_send(peer, "farm_req", Dictionary());
	_note(vformat("OPENING %s'S FARM...", name_of(peer)));
}

void Net::_got_farm_req(int from, const Dictionary &) {
	World *home = TradeHome::home_world();
	if (home && home->security && home->security->guard_refused(from)) {
		answer_follow(from, false, kOwnerIsHome);
		return;
	}
	if (home)
		home->save_now();
	_send(from, "farm", dictionary_of({ { "f", JSON::stringify(Save::instance->farm_state()) } }));
}

// If nobody asked for it, it would throw the player off his own farm.
void Net::_got_farm(int from, const Dictionary &d) {
	if (!awaits_farm_of(from))
		return;
	farm_asked = 0;
	const Ref<JSON> json = memnew(JSON);
	if (json->parse(read_text(d, "f")) != OK || json->get_data().get_type() != Variant::DICTIONARY)
		return;
	TradeHome::remember(world.get());
	post_act(vformat("VISITED %s'S FARM", name_of(from)), 1, String());
	send_hold();
	emit_signal("visit_ready", from, json->get_data());
}

void Net::ask_follow(int peer) {
	_send(peer, "fol_ask", Dictionary());
}

void Net::answer_follow(int peer, bool ok, const String &why) {
	_send(peer, ok ? "fol_ok" : "fol_no", dictionary_of({ { "why", why } }));
}

void Net::_got_follow_ask(int from, const Dictionary &) {
	emit_signal("follow_asked", from);
}

void Net::_got_follow_answer(int from, const Dictionary &d, bool ok) {
	const String why = clean_chat(read_text(d, "why", String(), kLongestReason));
	emit_signal("follow_answer", from, ok, why);
	if (!ok && why == kOwnerIsHome && awaits_farm_of(from))
		farm_asked = 0;
}

} // namespace godot
