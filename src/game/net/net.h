#pragma once

#include "game/data/goods.h"
#include "game/net/chat_log.h"
#include "game/net/net_records.h"
#include "game/net/net_session.h"
#include "game/net/net_talk.h"
#include "game/net/net_trade.h"
#include "support/weak_node.h"

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>

#include <memory>

namespace godot {

class ENetMultiplayerPeer;
class FarmCoop;
class NetHarness;
class StackCore;
class VoiceChat;
class World;
struct LanSockets;

// The session with friends. The project creates the only instance, which lives for the whole run. Everybody simulates
// only their own farm; one player hosts, and everything that the others send each other passes through him.
//
// Signals: see `_bind_methods`. `changed` follows nearly everything; `note` carries a toast.
class Net : public Node {
	GDCLASS(Net, Node)

public:
	inline static Net *instance = nullptr;
	static constexpr int kMostPlayers = 8; // on separate farms

	Net();
	~Net();
	void _ready() override;
	void _process(double delta) override; // net_frame.cpp

	// ---- Who is here (net.cpp)

	static double now_s(); // this process's own clock
	static const String &mode_sep(); // separate farms
	static const String &mode_map(); // one shared map

	bool is_host() const { return state == NetState::HOSTING; }
	bool online() const { return is_host() || state == NetState::JOINED; }
	bool in_session() const { return online() || state == NetState::RECONNECTING; }
	bool is_shaky() const; // the link to the host is in doubt
	double silence(int peer) const; // seconds; 0 while he is on hold
	bool visiting() const; // the player isn't on a running farm of his own

	int my_id() const;
	const NetMember &member(int peer) const; // a blank one for a stranger
	String name_of(int peer) const { return member(peer).name; }
	String token_of(int peer) const { return member(peer).token; }
	int peer_by_token(const String &tok) const; // 0 for nobody
	int present_count() const;
	bool is_full() const;
	String full_text() const;

	bool is_shared_map() const;
	int slot_of(int peer) const; // -1: none
	Dictionary map_slots() const; // slot -> peer id
	int free_slot() const;

	static PackedStringArray local_ips();
	static String local_ip();

	NetState state = NetState::OFF;
	MemberTable members; // myself too
	std::vector<JoinRequest> pending; // waiting for the host's answer
	std::vector<FoundHost> found;
	std::vector<String> feed; // the news, newest first
	String error_text;
	String session_id;
	String mode, theme;
	String host_address, host_name; // the address also while connecting
	int successor = 0; // he takes over when the host is lost
	String successor_address;
	NetSwitches switches;
	WeakNode<World> world; // once it is built
	VoiceChat *voice = nullptr; // its children
	FarmCoop *coop = nullptr;

	// ---- Starting and ending (net_start.cpp). A returned String is the reason for a failure, or empty.

	void begin(const String &kind, const String &address, const String &p_mode, const String &p_theme); // "host", or else join
	String host(const String &p_session_id, const String &p_mode, const String &p_theme);
	String join(const String &address);
	void leave();
	void set_world(World *w);
	void play_farm(int slot, const Callable &then);

	// ---- Joining (net_roster.cpp), a change of host (net_reconnect.cpp), finding games (net_discovery.cpp)

	void accept_join(int peer);
	void decline_join(int peer, const String &why); // when the player says no
	String hand_over(int peer, bool stay);
	void set_finding(bool on);
	bool is_finding() const;

	// ---- Messages (net_messages.cpp)

	void _send(int to, const String &type, const Dictionary &d);
	void send_all(const String &type, const Dictionary &d); // to the others who aren't away
	void _m(const String &type, const Dictionary &d); // remote
	void _handle(int from, const String &type, const Dictionary &d);

	// ---- The scripted test (net_harness.cpp)

	void test_log(const String &text) const; // prints only with "--nettest="
	int test_replies() const;

	// ---- Presence (net_presence.cpp)

	bool is_away(int peer) const; // flagged so, silent for too long, or no member
	bool is_ready(int peer) const; // here, and with a farm loaded
	int ping_ms(int peer) const; // -1: unknown
	std::vector<int> room() const; // the others, sorted by colour
	const std::vector<PositionSample> &samples_of(int peer) const; // the last ten, oldest first
	double last_seen(int peer) const; // when the last of them came; 0 for never
	Dictionary my_status() const;
	static String carry_text(const StackCore *stack);

	void _pos(const PackedByteArray &pk); // remote, all four
	void _pi(int64_t t);
	void _po(int64_t t);
	void _lat(const PackedInt32Array &list);

	// ---- What the members do (net_actions.cpp)

	void post_act(const String &text, int level, const String &about); // level 0 enters no feed; `about`: a token, or empty
	void note_sale(const String &kind, int64_t n);
	const MemberFeed &feed_of(int peer) const;
	void mark_feed_seen(int peer);
	void set_unseen(int peer, int lines) { heard[peer].feed.unseen = lines; } // of a made-up member
	void send_hold(); // sent before a farm loads, so that the silence isn't taken for a lost link

	// ---- Visits and following (net_visits.cpp)

	void visit(int peer); // `visit_ready` follows, or `follow_answer` with "home"
	void forget_visit() { farm_asked = 0; }
	bool awaits_farm_of(int peer) const { return peer != 0 && peer == farm_asked; } // still true during that `follow_answer`
	void ask_follow(int peer);
	void answer_follow(int peer, bool ok, const String &why);

	// ---- Chat (net_chat.cpp). A conversation is known by the other player's token; the team's by an empty one.

	static const Dictionary &chat_presets(); // id -> caption, in the order of their buttons
	static String clean_chat(const String &text);
	String send_chat(const String &text, const String &preset, const String &to); // why it failed, or empty
	std::vector<ChatLine> chat_lines(const String &with) const; // oldest first
	int unread_count() const; // of all conversations; of one: `chat.unread_of`
	void mark_read(const String &with);
	void _store_chat(const ChatLine &line, bool incoming);

	ChatLog chat;
	int chat_histories = 0; // that hosts have sent in this run

	// ---- Photos (net_photos.cpp)

	String avatar_of(int peer) const;

	// ---- The host's powers, and the voices that pass through him (net_moderation.cpp)

	bool is_muted(int peer) const { return member(peer).muted; }
	void set_muted(int peer, bool on);
	void kick(int peer); // also bans, for as long as the game runs
	void send_voice(const PackedByteArray &pk);
	void _vo(const PackedByteArray &pk); // remote

	// ---- Offers (net_offers.cpp), gifts (net_gifts.cpp), trucks (net_trucks.cpp) and plots (net_plots.cpp)
	// Each step pays, records, saves and only then sends. The player's actions return why they were refused, or nothing.

	static bool is_animal(const String &kind) { return Good::is_animal(kind); }
	static int max_count(const String &kind) { return is_animal(kind) ? 10 : 50; } // in one trade or gift
	static String kind_cash() { return "$"; }
	String reach_error(int peer) const;
	bool can_reach(int peer) const { return reach_error(peer).is_empty(); }

	String send_offer(int peer, const String &side, const String &kind, int n, int64_t price); // the price of all n
	String answer_offer(const String &id, bool accept);
	bool has_offer(const String &id) const;
	const std::vector<TradeOffer> &my_offers() const { return trades.mine; }
	void cancel_offers();

	String send_gift(int peer, const String &kind, int64_t n);
	static String gift_text(const String &kind, int64_t n);
	static std::vector<GiftRecord> gifts_for(const String &tok);

	float ship_left(const String &id) const; // seconds; -1: no such truck
	static String _pack_counts(const Dictionary &counts); // "coop_a:3,stall_egg:1"
	static Dictionary _unpack_counts(const String &text);

	Dictionary ships; // the trucks under way, by id: { id, from, to (slots), t0, dur }
	Dictionary plots; // of the other farms, by peer id: { rev, r, b, x, m }

protected:
	static void _bind_methods();
	void _notification(int what);

private:
	// ==== What only the net_….cpp files use: the receivers of the messages, the ticks and their state ====

	friend class NetHarness;

	// For every topic (net.cpp, net_messages.cpp)
	void _changed();
	void _note(const String &text);
	void _push_feed(const String &line);
	int _hear_sender(); // returns who made the current remote call, and notes that he was heard
	bool _is_connected(int peer) const;
	String _address_of(int peer) const;
	std::vector<int> _guests() const; // the host's connected and accepted peers
	void _flush();
	void _disconnect(int peer);
	void _disconnect_soon(int peer); // once all that was sent to him has left
	Ref<ENetMultiplayerPeer> _enet() const;
	std::map<int, double> last_heard; // by peer
	std::map<int, double> holds; // by peer: until then he counts as heard

	// Starting and ending
	void _read_switches();
	void _run_net_switch();
	void _set_game(const String &p_mode, const String &p_theme); // anything unknown becomes the default
	bool _start_server();
	bool _connect(const String &address);
	void _close_peer(bool flush);
	void _poll_parting();
	void _end_parting();
	void _end_run();
	void _reset();
	void _fail(const String &why);
	void _publish_slots();
	Ref<ENetMultiplayerPeer> parting; // the link of a session that was left, while the last messages go out
	int own_id = 0; // 0: unknown
	Callable after_reload;
	bool net_switch_done = false, rejoin_offered = false;
	String slot_signature;

	// The roster, on the host
	void _on_peer_connected(int peer);
	void _on_peer_disconnected(int peer);
	void _turn_away(int passer_by);
	void _got_join_req(int from, const Dictionary &d);
	String _refusal(const JoinRequest &request, int protocol) const;
	bool _is_himself(const JoinRequest &request) const;
	bool _has_room_for(const JoinRequest &request) const;
	String _own_ticket();
	String _tickets() const;
	void _turn_down(int peer, const String &why, const String &proof = String());
	void _drop_request(int peer);
	void _admit(const JoinRequest &request);
	void _accept(const JoinRequest &request);
	void _tell_arrival(const String &name, bool back);
	void _keep_place(NetMember &absent);
	void _drop_overdue();
	void _drop_member(int peer);
	void _send_roster();
	int _free_color() const;
	Dictionary _session_info() const;
	Dictionary _status_for(int peer) const;
	Door door;

	// On a client
	void _on_connected();
	void _joined(int from, const Dictionary &d);
	bool _is_ours(const Dictionary &info) const;
	void _got_join_no(int from, const Dictionary &d);
	void _got_roster(int from, const Dictionary &d);
	void _tell_changes(const MemberTable &before);
	bool _apply_roster(const Dictionary &d);
	using RosterRow = std::pair<int, Dictionary>;
	std::vector<RosterRow> _roster_rows(const Dictionary &roster) const;
	void _follow_tokens(const std::vector<RosterRow> &rows);
	void _got_kicked(int from, const Dictionary &d);
	void _sent_away(const String &why, const String &toast);

	// On both
	void _set_patience(int peer);
	void _update_self();
	void _got_bye(int from, const Dictionary &d);
	void _remove_member(int peer);
	void _forget_peer(int peer);
	void _rekey(const Dictionary &map);

	// Messages
	enum class Speaker;
	struct MessageType;
	static const MessageType *_message_type(const String &name);
	bool _listens_to(int from, const MessageType &type) const;
	void _act(int from, const String &type, const Dictionary &d); // what one member says to another
	void _got_fwd(int from, const Dictionary &d);
	void _got_via(int from, const Dictionary &d);

	// A change of host
	void _pick_successor();
	void _on_connect_failed();
	void _on_server_disconnected();
	void _got_migrate(int from, const Dictionary &d);
	void _lost_host(bool planned);
	void _start_reconnecting(bool planned, double window_s, float first_try_s);
	double _my_turn_s() const;
	void _reconnect_tick(float dt);
	bool _may_get_in() const;
	bool _follows_host() const { return reconnect.planned && successor == 0; } // to a new host who may be a stranger
	void _reached_host();
	enum class Kin { NONE, MAYBE, SURE };
	Kin _kin(const FoundHost &heard) const; // is that my session?
	PackedStringArray _reconnect_targets() const;
	void _try_next_target();
	void _retry_later();
	void _give_up();
	void _take_over();
	void _become_peer_one();
	void _take_first_slot();
	void _announce_move(int new_host, const String &address, const String &name, bool stay);
	void _step_down(bool planned, int new_host, const String &address);
	void _give_way();
	Reconnect reconnect;
	Ties ties;

	// The session in the profile (net_rejoin.cpp)
	void _save_last();
	void _write_last();
	void _forget_last();
	Dictionary _ties_record() const;
	bool _recall_ties(const Dictionary &record); // returns whether the list of those who belong to the session has changed
	void _launch_rejoin();
	void _ask_rejoin(bool hosted, const String &whose);
	void _rejoin_last();

	// Finding games
	void _open_beacon();
	void _close_beacon();
	void _lan_tick(float dt);
	void _beacon_tick(float dt);
	void _finder_tick(float dt);
	void _forget_silent_hosts();
	PackedStringArray _probe_targets() const;
	void _got_call(const String &address, const PackedByteArray &datagram);
	void _got_answer(const String &address, const String &text);
	void _got_seals(const String &address, const String &text);
	String _host_answer() const;
	String _seals() const;
	std::unique_ptr<LanSockets> lan;

	// The frame
	void _catch_up();
	void _tick2();
	NetClock clock;
	std::unique_ptr<NetHarness> harness;

	// Presence
	const Heard &_heard_of(int peer) const;
	void _pos_tick(float dt);
	void _unpack_pos(const PositionRecord &record);
	void _relay_pos(const std::optional<PositionRecord> &mine);
	void _ping_tick();
	PackedInt32Array _latency_list() const;
	void _status_tick(float dt);
	void _resend_status() { told.status = String(); } // at the next status tick, changed or not
	void _got_status(int from, const Dictionary &d);
	void _pass_on(int writer, const String &type, const Dictionary &d); // the host, to all other clients who aren't away
	void _shift_talk(double gap_s); // after a stall: moves the times at which latencies came
	void _forget_talk(int peer);
	void _rekey_talk(const Dictionary &map);
	void _reset_talk();
	std::map<int, Heard> heard;
	Told told;

	// What the members do
	void _got_act(int from, const Dictionary &d);
	void _got_hold(int from, const Dictionary &d);
	void _got_presence(int from, const Dictionary &d);
	void _got_week(int from, const Dictionary &d);
	void _got_team_week(int from, const Dictionary &d);
	void _post_digest();
	Dictionary digest; // kind: how many were sold since it was last posted

	// Visits and following
	void _got_farm_req(int from, const Dictionary &d);
	void _got_farm(int from, const Dictionary &d);
	void _got_follow_ask(int from, const Dictionary &d);
	void _got_follow_answer(int from, const Dictionary &d, bool ok);
	void _got_follow_yes(int from, const Dictionary &d) { _got_follow_answer(from, d, true); }
	void _got_follow_no(int from, const Dictionary &d) { _got_follow_answer(from, d, false); }
	int farm_asked = 0; // the peer whose farm is awaited

	// Chat
	void _tell_host(const ChatLine &line);
	void _got_chat(int from, const Dictionary &d);
	void _host_chat(int from, const Dictionary &d);
	void _confirm(int writer, const String &id);
	void _got_chat_ok(int from, const Dictionary &d);
	bool _is_news(const ChatLine &line) const;
	void _send_chat_hist(int peer);
	void _got_chat_hist(int from, const Dictionary &d);
	void _repeat_unheard(const ChatLog &history);
	void _repeat_private(int reader);
	void _mark_unheard();
	int chat_count = 0; // of my lines, for their ids

	// Photos
	void _want_avatars();
	int _avatar_owner(const String &hash) const; // 0 for nobody
	void _ask_avatar(const String &hash);
	void _got_av_req(int from, const Dictionary &d);
	void _send_avatar(int peer, const String &hash);
	void _got_av_data(int from, const Dictionary &d);
	std::map<String, PhotoRequest> photo_requests; // by hash

	// The host's powers
	void _muted_changed(bool on);
	void _relay_voice(int talker, PackedByteArray pk);

	// Trades, for the session
	void _offer_tick(float dt);
	void _resend_accepts();
	void _resend_gifts();
	void _expire_trades();
	void _ship_tick();
	void _plot_tick(float dt); // on a shared map
	void _land_lost_ships(); // those of an earlier run, once the home farm stands
	void _slots_moved(); // sends my whole plot and the trucks again
	void _forget_trades_with(int peer);
	void _land_ships_of(const String &tok);
	void _forget_plot(int peer) { plots.erase(peer); }
	void _rekey_trades(const Dictionary &map); // and the plots
	void _reset_trades(); // and the plots; call it while the link is still up

	// Offers
	String _next_trade_id();
	void _got_accept(int from, const Dictionary &d);
	void _got_refusal(int from, const Dictionary &d, const String &type);
	void _got_decline(int from, const Dictionary &d) { _got_refusal(from, d, "decline"); }
	void _got_fail(int from, const Dictionary &d) { _got_refusal(from, d, "fail"); }
	void _got_busy(int from, const Dictionary &d) { _got_refusal(from, d, "busy"); }
	TradeOffer _take_offer(const String &id);
	void _cancel_offer(const String &id);
	void _withdraw(const TradeOffer &offer);
	void _got_offer(int from, const Dictionary &d);
	void _tell_offer(const IncomingOffer &offer);
	void _close_received(const String &id);
	void _got_go(int from, const Dictionary &d);
	void _got_withdrawal(int from, const Dictionary &d, bool expired);
	void _got_cancel(int from, const Dictionary &d) { _got_withdrawal(from, d, false); }
	void _got_gone(int from, const Dictionary &d) { _got_withdrawal(from, d, true); }
	void _refund_await(const String &id);
	void _trade_done(const Deal &deal, bool bought, int partner, bool by_truck, const String &role);
	void _urgent_once(const String &id, const String &text, bool by_truck);
	Dictionary _partner_record(int peer) const;
	bool _is_partner(int peer, const Dictionary &records, const String &id) const;
	int _present_partner(const Dictionary &records, const String &id) const; // 0: not here

	// Gifts
	GiftRecord _take_gift(const String &id);
	void _got_gift_ok(int from, const Dictionary &d);
	void _got_gift_no(int from, const Dictionary &d);
	void _expire_gifts();
	void _gift_back(const String &id);
	void _got_gift(int from, const Dictionary &d);

	// Trucks. A returned float is the length of the trip in seconds, or `kNoTruck`.
	bool _has_road_to(int peer) const;
	float _deliver(const String &id, int peer, bool outgoing, const Cargo &cargo, float duration);
	float _start_ship(const String &id, int peer, bool outgoing, const Cargo &cargo, float duration);
	float _show_ship(const String &id, int from, int to, float duration);
	void _announce_ship(const String &id);
	void _got_ship_seen(int from, const Dictionary &d);
	void _ship_arrived(const String &id);

	// Plots
	void _send_whole_plot_within(float seconds);
	void _send_plot();
	void _got_plot(int from, const Dictionary &d);
	void _got_plot_req(int, const Dictionary &) { _send_whole_plot_within(0.2f); }
	void _rekey_plots(const Dictionary &map);
	void _reset_plots();

	Trades trades;
	SentPlot sent_plot;
};

} // namespace godot
