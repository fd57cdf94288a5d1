#include "support/hostile_play.h"

#include "game/net/net.h"
#include "game/world/farm_now.h"
#include "game/world/trade_home.h"
#include "support/fn_callable.h"

#include <algorithm>
#include <set>

namespace godot {

namespace {

constexpr const char *kSignals[] = { "join_requested", "offer_received", "offer_closed", "visit_ready", "note", "friend_event", "rekeyed", "urgent",
	"chat_changed", "chat_received", "avatar_ready", "slots_changed", "plot_changed", "ship_started", "ship_ended", "follow_asked", "follow_answer" };

std::string in_short(const Variant &value) {
	return text(value.stringify().left(200));
}

std::string news_for(const MadeUpPeer &listener) {
	static const std::set<std::string> kByTheClock = { "st", "co", "cw", "pres", "plot" };
	std::string types;
	for (const Array &arguments : listener.calls_of("_m"))
		if (!kByTheClock.contains(text(arguments[0])) && !(String(arguments[0]) == "fwd" && kByTheClock.contains(text(read_text(arguments[1], "t")))))
			types += in_short(arguments) + " ";
	return types;
}

} // namespace

Array HostilePlay::odd_values() {
	PackedByteArray bytes;
	bytes.resize(9000);
	bytes.fill(0xff);
	Array many;
	many.resize(1000);
	many.fill(Array::make(1));
	return Array::make(Variant(), true, 0, -1, INT64_MAX, INT64_MIN, int64_t(1) << 32, 1e300, Math_NAN, -Math_INF, "", "%s%d|../", String("W").repeat(10000),
			Vector3(1, 2, 3), Array(), many, Dictionary(), dictionary_of({ { "n", Array() } }), bytes);
}

std::vector<Dictionary> HostilePlay::spoiled(const Dictionary &body) {
	std::vector<Dictionary> bodies = { Dictionary() };
	const Array keys = body.keys(), values = odd_values();
	for (int k = 0; k < keys.size(); k++) {
		bodies.emplace_back(body.duplicate()).erase(keys[k]);
		for (int v = 0; v < values.size(); v++)
			bodies.emplace_back(body.duplicate())[keys[k]] = values[v];
	}
	return bodies;
}

std::string HostilePlay::standing() {
	const Net &net = *Net::instance;
	const Save &save = *Save::instance;
	Array all = Array::make(int(net.state), net.my_id(), net.session_id, net.mode, net.theme, net.successor, net.successor_address, net.error_text, int(net.pending.size()));
	for (const NetMember &one : net.members) {
		all.append(Array::make(one.id, one.name, one.token, one.color, one.away, one.slot, one.muted, one.act));
		if (one.id != net.my_id())
			all.append(one.status_dict());
	}
	all.append(Array::make(int(net.chat.lines.size()), int(net.my_offers().size()), net.ships, net.plots, save.net_await, save.net_gift, save.net_ship, save.net_done));
	all.append(Array::make(TradeHome::home_money(), FarmNow::visited_peer));
	return text(Variant(all).stringify());
}

// A ping follows the rest through the same channel, and its answer shows that all was read.
void HostilePlay::deliver(MadeUpPeer &sender) {
	sender.call("_pi", --stamp);
	const auto is_echo = [this](const wire::Call &call) { return call.method == "_po" && int64_t(call.arguments[0]) == stamp; };
	EXPECT_TRUE(wait_until([&] { return !sender.is_connected() || std::ranges::any_of(sender.calls, is_echo); }, 20)) << "the game doesn't answer " << text(sender.name);
}

void HostilePlay::expect_ignored(std::initializer_list<Row> rows) {
	wait(2.1); // for all that a join sets off
	std::string raised;
	Node *ear = add(memnew(Node));
	for (const char *signal : kSignals)
		Net::instance->connect(signal, fn(ear, [&raised, signal] { raised += std::string(signal) + " "; }));
	for (const Row &row : rows) {
		const Dictionary body = dictionary_of(row.body);
		SCOPED_TRACE(std::string(row.sender) + " sends " + row.type + " " + in_short(body));
		std::vector<MadeUpPeer *> listeners = { &peer(row.sender) };
		for (const NetMember &one : Net::instance->members)
			listeners.push_back(&peer(one.name));
		for (MadeUpPeer *listener : listeners)
			listener->forget();
		const std::string before = standing();
		peer(row.sender).send(row.type, body);
		deliver(peer(row.sender));
		EXPECT_EQ(standing(), before);
		EXPECT_EQ(std::exchange(raised, ""), "");
		for (const MadeUpPeer *listener : listeners)
			EXPECT_EQ(news_for(*listener), "") << "to " << text(listener->name);
	}
	memdelete(ear);
}

void HostilePlay::send_spoiled(const char *sender, const char *type, Entries body, const std::function<void()> &check) {
	for (const Dictionary &d : spoiled(dictionary_of(body))) {
		SCOPED_TRACE(std::string(sender) + " sends " + type + " " + in_short(d));
		peer(sender).forget();
		peer(sender).send(type, d);
		deliver(peer(sender));
		check();
		if (HasFailure())
			return;
	}
}

} // namespace godot
