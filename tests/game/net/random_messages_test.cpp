// Random and mutated messages and packets of every kind. KESTOVA_MESSAGES=1000000 sends that many in each test.

#include "game/friends/farm_coop.h"
#include "game/net/net.h"
#include "game/net/position_record.h"
#include "game/net/voice_chat.h"
#include "game/world/world.h"
#include "support/hostile_play.h"

#include <cstdlib>
#include <random>

namespace godot {

namespace {

constexpr int kBatch = 60;

struct Message {
	const char *type;
	Dictionary body;
};

struct LanNoise : HostilePlay {
	const int count = getenv("KESTOVA_MESSAGES") ? atoi(getenv("KESTOVA_MESSAGES")) : 3000;
	std::mt19937 random{ getenv("KESTOVA_RANDOM_SEED") ? uint32_t(atoi(getenv("KESTOVA_RANDOM_SEED"))) : std::mt19937::default_seed };
	Array odd = odd_values();

	LanNoise() { frame_s = 0.1; }
	int below(int64_t n) { return int(random() % n); }
	template <class T>
	T any_of(const std::vector<T> &list) { return list[below(list.size())]; }

	// Picks from a few ids, so that answers match their questions.
	String some_id() {
		const std::vector<TradeOffer> &mine = Net::instance->my_offers();
		const Array gifts = Save::instance->net_gift.keys();
		if (!mine.empty() && below(4) == 0)
			return any_of(mine).id;
		return !gifts.is_empty() && below(4) == 0 ? String(gifts[0]) : vformat("id%d", below(30));
	}
	int some_peer() { return Net::instance->members.size() > 0 ? any_of(Net::instance->members.ids()) : 0; }

	Message sound_message() {
		const auto d = dictionary_of;
		const String id = some_id(), hash = "0123456789abcdef", kind = any_of<const char *>({ "egg", "milk", "a:egg", "$", "wheat" });
		const Dictionary line = d({ { "id", id }, { "k", "tokenMal" }, { "n", "Mal" }, { "t", "HELLO" }, { "p", "hi" }, { "at", 5 }, { "av", "p:g2" }, { "to", "" } });
		const Dictionary answer = d({ { "id", id }, { "why", "home" }, { "sh", below(20) - 1.0 } });
		const Dictionary week = d({ { "w", FarmCoop::week() }, { "n", 2 }, { "g", 50 }, { "h", 20 }, { "k", kind }, { "s", d({ { "egg", 4 } }) } });
		return any_of<Message>({
				{ "st", d({ { "id", some_peer() }, { "n", "Mal" }, { "m", 5 }, { "p", 5 }, { "v", true }, { "vp", some_peer() }, { "o", "farmer" }, { "c", "egg:2" }, { "cap", 6 }, { "pets", Array::make("dog") }, { "hl", 2 }, { "cl", 1 }, { "ip", "10.0.0.2" }, { "av", "u:" + hash }, { "ac", true }, { "bd", 1 }, { "nd", "egg,wheat" } }) },
				{ "chat", line },
				{ "chat_hist", d({ { "l", Array::make(line) } }) },
				{ "av_req", d({ { "h", hash } }) },
				{ "av_data", d({ { "h", hash }, { "i", below(3) }, { "n", 1 + below(3) }, { "b", noise(100) } }) },
				{ "act", d({ { "t", "BUILT" }, { "l", 2 }, { "w", "" } }) },
				{ "hold", d({ { "s", 20.0 } }) },
				{ "pres", d({ { "device", hash + id }, { "name", "Mal" }, { "state", "farm" }, { "game", d({ { "money", 5 } }) } }) },
				{ any_of<const char *>({ "co", "cw" }), week },
				{ "farm", d({ { "f", "{\"money\":5}" } }) },
				{ any_of<const char *>({ "farm_req", "fol_ask", "fol_ok", "fol_no", "plot_req", "" }), answer },
				{ "offer", d({ { "id", id }, { "side", below(2) ? "buy" : "sell" }, { "kind", kind }, { "n", 2 }, { "price", 10 } }) },
				{ any_of<const char *>({ "accept", "go", "gift_ok", "chat_ok" }), answer },
				{ any_of<const char *>({ "decline", "fail", "busy", "cancel", "gone", "gift_no" }), answer },
				{ "gift", d({ { "id", id }, { "kind", kind }, { "n", 2 } }) },
				{ "ship_seen", d({ { "id", id }, { "from", below(4) }, { "to", below(4) }, { "left", 5.0 } }) },
				{ "plot", d({ { "rev", below(4) }, { "full", below(2) == 0 }, { "base", below(4) }, { "r", "" }, { "x", "" }, { "m", "" }, { "b", "coop_a:3,stall_egg:1" } }) },
				{ "join_req", d({ { "n", "Eve" }, { "proto", 6 }, { "tok", id }, { "sess", Net::instance->session_id }, { "ip", "" } }) },
		});
	}
	// These can end a client's session, or empty its roster.
	Message host_word() {
		Dictionary roster;
		for (int id : Net::instance->members.ids())
			roster[below(4) ? id : below(6) - 1] = dictionary_of({ { "n", "X" }, { "tok", Net::instance->token_of(below(4) ? id : some_peer()) }, { "col", 1 }, { "away", false }, { "slot", below(4) }, { "mu", below(2) == 0 } });
		const char *type = below(3) ? "roster" : any_of<const char *>({ "join_ok", "join_no", "kicked", "bye", "migrate" });
		return { type, dictionary_of({ { "roster", roster }, { "sess", "s" }, { "succ", some_peer() }, { "peer", some_peer() }, { "sip", "" }, { "ip", "" }, { "why", "NO" }, { "mode", "map" }, { "th", "city" } }) };
	}

	PackedByteArray noise(int size) {
		PackedByteArray bytes;
		for (int i = 0; i < size; i++)
			bytes.append(below(256));
		return bytes;
	}
	Variant mutated(const Variant &value) {
		Dictionary record = as_dictionary(value).duplicate();
		if (value.get_type() == Variant::ARRAY && !Array(value).is_empty() && below(2))
			return Array::make(mutated(Array(value)[0]));
		if (value.get_type() == Variant::STRING && below(3) == 0)
			return String(value).insert(below(String(value).length() + 1), any_of<const char *>({ ":", ",", "-", "99999999999999999999", "%", "\n" }));
		if (record.is_empty())
			return below(3) ? odd[below(odd.size())] : Variant(below(200) - 100);
		const Variant key = record.keys()[below(record.size())];
		if (below(5) == 0)
			record.erase(key);
		else
			record[key] = mutated(record[key]);
		return record;
	}

	void send_mutated(MadeUpPeer &sender, Message message) {
		for (int changes = below(3); changes > 0 && !message.body.is_empty(); changes--)
			message.body = mutated(message.body);
		if (below(4) == 0)
			message = { Net::instance->is_host() ? "fwd" : "via", dictionary_of({ { "to", some_peer() }, { "f", some_peer() }, { "t", message.type }, { "d", message.body } }) };
		PackedByteArray packet = wire::write_call({ "/root/Net", "_m", Array::make(message.type, message.body) });
		if (below(10) == 0)
			packet[below(packet.size())] = uint8_t(below(256));
		sender.send_bytes(below(30) ? packet : packet.slice(0, 1 + below(packet.size())));
	}
	void send_stream(MadeUpPeer &sender) {
		const auto with_id = [&](PackedByteArray bytes) {
			if (bytes.size() >= 4)
				bytes.encode_s32(0, some_peer());
			return bytes;
		};
		PackedInt32Array latencies;
		for (int i = below(8); i > 0; i--)
			latencies.append(below(2) ? some_peer() : int32_t(random()));
		const auto [method, argument] = any_of<std::pair<const char *, Variant>>({
				{ "_pos", with_id(noise(PositionRecord::kBytes * below(3) + below(2))) },
				{ "_vo", with_id(noise(VoicePacket::kBytes - (below(8) == 0))) },
				{ "_pi", int64_t(random()) },
				{ "_po", int64_t(Net::now_s() * 1000) + below(200) - 100 },
				{ "_lat", latencies },
				{ below(2) ? "_m" : "queue_free", Variant() },
		});
		sender.call(method, below(5) ? argument : mutated(argument));
	}
	// The game has offers and gifts of its own open, and answers some of the others'.
	void send_batch(MadeUpPeer &sender) {
		Net &net = *Net::instance;
		net.send_offer(some_peer(), "buy", "egg", 1, 5);
		net.send_gift(some_peer(), "$", 1);
		net.answer_offer(some_id(), true);
		sender.forget();
		for (int i = 0; i < kBatch; i++)
			below(4) ? send_mutated(sender, sound_message()) : send_stream(sender);
		deliver(sender);
		EXPECT_GE(world()->money, 0);
	}
};

TEST_F(LanNoise, AHostAndItsHonestGuestAreUnharmed) {
	expect_error("Remote call of peer");
	play({ "--stage=3" });
	host_with({ "Ann", "Mal" }, "map");
	const int ann = peer("Ann").id();
	const std::string her_status = text(Variant(Net::instance->member(ann).status_dict()).stringify());
	for (int sent = 0; sent < count && !HasFailure(); sent += kBatch) {
		MadeUpPeer &sender = below(6) ? peer("Mal") : peer("Eve").is_connected() ? peer("Eve") : stranger("Eve");
		send_mutated(sender, host_word());
		send_batch(sender);
		EXPECT_TRUE(Net::instance->is_host() && Net::instance->members.size() == 3 && Net::instance->is_ready(ann) && World::visited_peer == 0);
		EXPECT_EQ(text(Variant(Net::instance->member(ann).status_dict()).stringify()), her_status);
		EXPECT_FALSE(peer("Ann").got("kicked") || peer("Ann").got("migrate") || peer("Ann").got("bye"));
		peer("Ann").forget();
	}
	EXPECT_FALSE(Net::instance->chat.lines.empty() || Net::instance->plots.is_empty()) << "nothing sound got through";
}

TEST_F(LanNoise, AClientStaysItselfAndAtHome) {
	expect_error("Remote call of peer");
	play({ "--stage=3" });
	const String token = Save::instance->net_token();
	for (int sent = 0; sent < count && !HasFailure(); sent += 3 * kBatch) {
		Net::instance->leave();
		MadeUpPeer &host = join_host("Mal", { "Ann", "Bob" }, below(2) ? "map" : "sep");
		const int me = Net::instance->my_id();
		for (int round = 0; round < 3 && Net::instance->state == NetState::JOINED; round++) {
			send_batch(host);
			EXPECT_TRUE(Net::instance->my_id() == me && Net::instance->members.has(me) && World::visited_peer == 0);
			send_mutated(host, host_word());
			deliver(host);
		}
	}
	EXPECT_EQ(text(Save::instance->net_token()), text(token));
	EXPECT_GT(Net::instance->chat_histories, 0) << "nothing sound got through";
}

} // namespace

} // namespace godot
