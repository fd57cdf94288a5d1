#pragma once

// Company for the real game inside the test's own process: bare ends of a session that say whatever the test wants.
// Suites that use them are named Lan….
//
//   struct LanChat : CompanyPlay {};
//   TEST_F(LanChat, ALineIsPassedOn) {
//       host_with({ "Ann", "Bob" });
//       peer("Ann").send("chat", { { "t", "HELLO" } });
//       settle();
//       EXPECT_TRUE(peer("Bob").got("chat"));

#include "net/wire.h"
#include "play/farm_play.h"

#include <godot_cpp/classes/e_net_multiplayer_peer.hpp>

#include <list>

namespace godot {

// It reads in every frame, just before the game does. What it sends leaves at once.
class MadeUpPeer {
public:
	using Entries = FarmPlay::Entries;

	explicit MadeUpPeer(const String &name);
	MadeUpPeer(const MadeUpPeer &) = delete;
	~MadeUpPeer();

	void connect(int wanted_id = 0); // to the game that hosts on this machine; again, under a new id, if it was connected already
	void host();
	void close() { link->close(); }
	bool is_connected() const { return link->_has(game_id); }
	int id() const { return link->get_unique_id(); }

	void send(const String &type, const Dictionary &d) { call("_m", type, d); }
	void send(const String &type, Entries entries = {}) { send(type, dictionary_of(entries)); }
	template <class... A>
	void call(const String &method, const A &...arguments) {
		Array list;
		(list.append(Variant(arguments)), ...);
		callv(method, list);
	}
	void callv(const String &method, const Array &arguments);
	void send_bytes(const PackedByteArray &packet); // as they are; `wire` says what they should be

	// Sends what an honest game would. The entries of `other` replace the usual ones.
	void ask_to_join(Entries other = {});
	void tell_status(Entries other = {}); // with a farm loaded
	void stand_at(float x, float z, int viewed_farm = 0);

	std::vector<Dictionary> messages(const String &type) const; // those it got, oldest first
	bool got(const String &type) const { return !messages(type).empty(); }
	Dictionary last(const String &type) const; // fails the test when none came
	std::vector<Array> calls_of(const String &method) const; // the arguments of each
	void forget() { calls.clear(); }

	String name, token;
	int game_id = 0; // of the real game in this session
	bool is_silent = false; // else it pings every second and answers pings, so that it isn't taken for away
	std::vector<wire::Call> calls; // all that it got

private:
	static void read_all(SceneTree *);
	void read();

	Ref<ENetMultiplayerPeer> link;
	uint64_t ping_at_ms = 0;
};

class CompanyPlay : public FarmPlay {
public:
	// The game hosts, on a new farm unless it runs already, and these have joined with their farms loaded.
	void host_with(const std::vector<String> &names = {}, const String &mode = "sep", const String &theme = "");
	MadeUpPeer &bring_in(const String &name, Entries status = {}, int wanted_id = 0);
	MadeUpPeer &stranger(const String &name, int wanted_id = 0); // connected, and no more
	// The game has joined a made-up host. The others are only names in its roster, with the ids 2, 3, ….
	MadeUpPeer &join_host(const String &name, const std::vector<String> &others = {}, const String &mode = "sep", const String &theme = "");

	MadeUpPeer &peer(const String &name); // made when there is none of that name
	void settle() { wait(3 * frame_s); } // what was sent has been read, and so has the answer

protected:
	void TearDown() override;

private:
	std::list<MadeUpPeer> peers;
};

} // namespace godot
