// Remote calls, their transport and plain datagrams. KESTOVA_FUZZ sets the number of random packets.

#include "core/log.h"
#include "net/network.h"
#include "net/wire.h"
#include "support/fixture.h"
#include "support/fn_callable.h"
#include "support/records.h"

#include <godot_cpp/classes/e_net_connection.hpp>
#include <godot_cpp/classes/e_net_multiplayer_peer.hpp>
#include <godot_cpp/classes/e_net_packet_peer.hpp>
#include <godot_cpp/classes/ip.hpp>
#include <godot_cpp/classes/multiplayer_api.hpp>
#include <godot_cpp/classes/packet_peer_udp.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

#include <gmock/gmock.h>

#include <list>
#include <random>

namespace godot {

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

constexpr int kPort = 47900;

class Listener : public Node {
	GDCLASS(Listener, Node)

public:
	Ref<MultiplayerAPI> api;
	std::vector<std::string> heard; // words and signals
	Dictionary last;
	int last_sender = 0;
	std::function<void()> on_word;

	void say(const String &word, const Dictionary &d) {
		heard.push_back(text(word));
		last = d;
		last_sender = api->get_remote_sender_id();
		if (on_word)
			on_word();
	}
	void order() { heard.push_back("order"); }

protected:
	static void _bind_methods() {
		ClassDB::bind_method(D_METHOD("say", "word", "d"), &Listener::say);
		ClassDB::bind_method(D_METHOD("order"), &Listener::order);
	}
};

// Every end has a listener of its own in the one tree, and an API that is read after each frame.
struct LanRemoteCalls : KestovaTest {
	struct End {
		Listener *node;
		Ref<ENetMultiplayerPeer> link;

		int id() const { return link->get_unique_id(); }
		Error say(const End &to, const String &word, const Dictionary &d = {}) const { return node->api->_call_remote(to.id(), to.node, "say", Array::make(word, d)); }
		void send(const PackedByteArray &packet) const { link->_send(1, MultiplayerPeer::TRANSFER_MODE_RELIABLE, 0, packet); }
		std::vector<std::string> news() const { return std::exchange(node->heard, {}); }
	};
	std::list<End> ends;

	End &add_end() {
		if (!ClassDB::_find("Listener"))
			GDREGISTER_CLASS(Listener)
		Listener *node = memnew(Listener);
		node->set_name("End" + itos(int64_t(ends.size())));
		add(node);
		node->api = ends.empty() ? node->get_multiplayer() : Ref<MultiplayerAPI>(memnew(MultiplayerAPI));
		node->rpc_config("say", dictionary_of({ { "rpc_mode", int(MultiplayerAPI::RPC_MODE_ANY_PEER) } }));
		node->rpc_config("order", dictionary_of({ { "rpc_mode", int(MultiplayerAPI::RPC_MODE_AUTHORITY) } }));
		for (const char *signal : { "peer_connected", "peer_disconnected", "connected_to_server", "connection_failed", "server_disconnected" })
			node->api->connect(signal, fn(node, [node, signal] { node->heard.push_back(signal); }));
		return ends.emplace_back(End{ node, memnew(ENetMultiplayerPeer) });
	}
	End &host(int room = 7) {
		End &end = add_end();
		EXPECT_EQ(end.link->create_server(kPort, room, 4), OK);
		end.node->api->set_multiplayer_peer(end.link);
		return end;
	}
	End &client(int id = 0) {
		End &end = add_end();
		end.link->_wanted_id = id;
		EXPECT_EQ(end.link->create_client("127.0.0.1", kPort, 4), OK);
		end.node->api->set_multiplayer_peer(end.link);
		pass();
		return end;
	}
	void pass(double seconds = 0.3) {
		for (; seconds > 0; seconds -= 0.05) {
			frame(0.05); // which reads the first end's
			for (auto end = std::next(ends.begin()); end != ends.end(); ++end)
				end->node->api->poll();
		}
	}
	void forget() {
		for (const End &end : ends)
			end.news();
	}
	void TearDown() override {
		ends.clear();
		KestovaTest::TearDown();
	}
};

Dictionary all_kinds() {
	Dictionary d = dictionary_of({ { "int", 1 }, { "float", 1.0 }, { "big", INT64_MIN }, { "bytes", String("abc").to_utf8_buffer() }, { "name", String::utf8("مزرعة") },
			{ "list", Array::make(true, Variant(), Array::make(0.1), PackedInt32Array({ 1, 2 }), PackedStringArray({ "a" })) } });
	d[7] = dictionary_of({ { "n", "Ann" } });
	return d;
}

} // namespace

TEST_F(LanRemoteCalls, ValuesKeepTheirTypesAndTheSenderIsTheConnection) {
	EXPECT_EQ(root->get_multiplayer()->get_unique_id(), 1);
	EXPECT_TRUE(Ref<ENetMultiplayerPeer>(root->get_multiplayer()->get_multiplayer_peer()).is_null());
	End &ann = host(), &bob = client();
	EXPECT_THAT(bob.news(), ElementsAre("peer_connected", "connected_to_server"));
	End &cem = client();
	EXPECT_EQ(bob.node->api->get_peers().size(), 2);
	forget();

	Dictionary d = all_kinds();
	d["farm"] = String("x").repeat(1 << 20);
	tree->set_pause(true);
	bob.say(ann, "long", d);
	bob.say(ann, "short", d = all_kinds());
	bob.say(cem, "passed on", dictionary_of({ { "name", StringName("never kept") } }));
	pass(3);
	EXPECT_THAT(ann.news(), ElementsAre("long", "short"));
	EXPECT_EQ(UtilityFunctions::var_to_bytes(ann.node->last), UtilityFunctions::var_to_bytes(d));
	EXPECT_EQ(ann.node->last_sender, bob.id());
	EXPECT_THAT(cem.news(), ElementsAre("passed on"));
	EXPECT_EQ(cem.node->last["name"].get_type(), Variant::STRING);
	EXPECT_EQ(cem.node->last_sender, bob.id());
	EXPECT_EQ(ann.node->api->get_remote_sender_id(), 0);

	expect_error("to oneself");
	expect_error("not connected");
	EXPECT_NE(ann.node->rpc_id(1, "order"), OK);
	EXPECT_NE(ann.node->rpc_id(5, "order"), OK);
}

TEST_F(LanRemoteCalls, LastMessagesAreLostIfTheDisconnectIsReadWithThem) {
	End &ann = host(), &bob = client(), &cem = client();
	forget();
	ann.say(cem, "kicked");
	ann.link->disconnect_peer(cem.id());
	EXPECT_THAT(ann.news(), IsEmpty());
	pass();
	EXPECT_THAT(cem.news(), ElementsAre("kicked", "peer_disconnected", "server_disconnected"));
	EXPECT_THAT(ann.news(), ElementsAre("peer_disconnected"));
	EXPECT_THAT(bob.news(), ElementsAre("peer_disconnected"));

	ann.node->on_word = [&] { // in the middle of reading messages
		ann.say(bob, "bye");
		ann.link->get_host()->flush();
		ann.node->api->set_multiplayer_peer(nullptr);
	};
	bob.say(ann, "first");
	bob.say(ann, "second");
	pass();
	EXPECT_THAT(ann.news(), ElementsAre("first", "server_disconnected"));
	EXPECT_THAT(bob.news(), ElementsAre("bye"));
	ann.link->poll();
	ann.link->close();
	pass();
	EXPECT_THAT(bob.news(), ElementsAre("peer_disconnected", "server_disconnected"));
	expect_error("isn't currently active");
	EXPECT_TRUE(ann.link->get_host().is_null());
}

TEST_F(LanRemoteCalls, ATakenPortATakenIdAndAFullHostRefuse) {
	End &ann = host(2);
	EXPECT_NE(Ref<ENetMultiplayerPeer>(memnew(ENetMultiplayerPeer))->create_server(kPort), OK);
	EXPECT_NE(Ref<ENetMultiplayerPeer>(memnew(ENetMultiplayerPeer))->create_client("192.168.1", kPort), OK);
	for (const int id : { 5, 5, 1, -3, 6 })
		client(id);
	End &late = client();
	pass(8);
	EXPECT_EQ(ann.node->api->get_peers(), PackedInt32Array({ 5, 6 }));
	EXPECT_THAT(late.news(), IsEmpty());
	pass(30);
	EXPECT_THAT(late.news(), ElementsAre("connection_failed"));
}

TEST_F(LanRemoteCalls, LossesAreMadeUpForAndADeadLinkTimesOutOnTheEnginesClock) {
	End &ann = host(), &bob = client();
	ann.link->get_peer(bob.id())->set_timeout(32, 12000, 30000);
	forget();
	network().loss = 0.2;
	std::vector<std::string> words;
	for (int i = 0; i < 50; i++) {
		bob.say(ann, words.emplace_back(std::to_string(i)).c_str());
		pass(0.05);
	}
	network().loss = 0;
	pass(5);
	EXPECT_EQ(ann.news(), words);

	network().is_cut = true;
	pass(11.5);
	EXPECT_THAT(ann.news(), IsEmpty());
	pass(25);
	EXPECT_THAT(ann.news(), ElementsAre("peer_disconnected"));
}

TEST_F(LanRemoteCalls, WrongCallsAreDroppedWithAnErrorLine) {
	End &ann = host(), &bob = client();
	const auto call = [](const char *method, const Array &arguments, const char *path = "/root/End0") { return wire::write_call({ path, method, arguments }); };
	const PackedByteArray good = call("say", Array::make("word", Dictionary()));
	PackedByteArray bottomless({ wire::CALL }), object = good;
	for (int depth = 0; depth < 100000; depth++)
		bottomless.append_array(PackedByteArray({ Variant::ARRAY, 0, 0, 0, 0, 1, 0, 0 }));
	object.encode_u32(object.size() - 8, Variant::OBJECT);
	const PackedByteArray wrong[] = {
		call("order", Array()), call("queue_free", Array()), call("say", Array::make("word", Dictionary()), "/root"), call("say", Array::make("word")),
		call("say", Array::make(1, Dictionary())), call("say", Array::make("word", Variant())), good.slice(0, good.size() - 1), PackedByteArray(), bottomless, object,
		wire::write_about(wire::CAME, 9), wire::write_about(wire::WENT, 1), wire::write_about(wire::RELAYED, 1, good),
	};
	forget();
	expect_error("dropped");
	for (const PackedByteArray &packet : wrong) {
		bob.send(packet);
		pass(0.25); // only a few of a flood are logged
	}
	bob.send(good);
	pass(3);
	EXPECT_THAT(ann.news(), ElementsAre("word"));
	EXPECT_EQ(errors().size(), std::size(wrong));
}

TEST_F(LanRemoteCalls, RandomAndMutatedPacketsDoNoHarm) {
	End &ann = host(), &bob = client();
	const int count = getenv("KESTOVA_FUZZ") ? atoi(getenv("KESTOVA_FUZZ")) : 4000;
	const PackedByteArray good = wire::write_call({ "/root/End0", "say", Array::make("word", all_kinds()) });
	std::mt19937 chance(1);
	std::vector<std::string> lines;
	std::vector<std::string> *const kept = std::exchange(log_error_list, &lines);
	size_t taken = 0;
	for (int i = 1; i <= count; i++) {
		PackedByteArray packet = good;
		if (chance() % 4 == 0)
			packet.resize(chance() % good.size() + 5);
		for (int changes = i % 10 == 0 ? 200 : 1 + int(chance() % 3); changes > 0; changes--) {
			const uint32_t words[] = { uint32_t(chance()), uint32_t(chance() % 40), uint32_t(chance() % 40 | 1 << 16), 0x7FFFFFFF, 0xFFFFFFFF };
			const int64_t at = chance() % (packet.size() - 4);
			chance() % 2 ? packet.encode_u8(at, chance()) : packet.encode_u32(at / 4 * 4 + 1, words[chance() % std::size(words)]);
		}
		bob.send(packet);
		ann.link->_send(bob.id(), MultiplayerPeer::TRANSFER_MODE_RELIABLE, 0, packet);
		if (i % 50 == 0) {
			pass(0.1);
			taken += ann.news().size();
			lines.clear();
		}
	}
	pass(1);
	log_error_list = kept;
	EXPECT_GT(taken, size_t(count / 50)) << "the changes are too coarse to get far";
	forget();
	bob.send(good);
	pass();
	EXPECT_THAT(ann.news(), ElementsAre("word"));
}

struct LanDatagrams : KestovaTest {};

TEST_F(LanDatagrams, ATakenPortFailsAndAnUnboundSocketHearsItsAnswers) {
	const Ref<PacketPeerUDP> beacon = memnew(PacketPeerUDP), finder = memnew(PacketPeerUDP);
	ASSERT_EQ(beacon->bind(kPort), OK);
	finder->set_broadcast_enabled(true);
	EXPECT_NE(finder->bind(kPort), OK);
	ASSERT_EQ(finder->set_dest_address("127.255.255.255", kPort), OK);
	EXPECT_EQ(finder->put_packet(PackedByteArray()), OK);
	EXPECT_EQ(finder->put_packet(String("FIND").to_utf8_buffer()), OK);

	ASSERT_EQ(beacon->get_available_packet_count(), 2);
	EXPECT_TRUE(beacon->get_packet().is_empty());
	EXPECT_EQ(text(beacon->get_packet().get_string_from_utf8()), "FIND");
	EXPECT_EQ(text(beacon->get_packet_ip()), "127.0.0.1");
	beacon->set_dest_address(beacon->get_packet_ip(), beacon->get_packet_port());
	beacon->put_packet(String("HERE").to_utf8_buffer());
	EXPECT_EQ(text(finder->get_packet().get_string_from_utf8()), "HERE");
	EXPECT_EQ(finder->get_packet_port(), kPort);

	finder->set_dest_address("192.168.1.255", kPort);
	EXPECT_NE(finder->put_packet(PackedByteArray({ 1 })), OK) << "no route leads there";
	EXPECT_TRUE(IP::get_singleton()->get_local_addresses().has("127.0.0.1"));
}

} // namespace godot
