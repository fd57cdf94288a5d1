// On a farm with guards the owner is asked once whether a friend may follow him. A friend who is refused can't come in either.

#include "game/management/farm_security.h"

#include "game/friends/ghost.h"
#include "game/hud/hud.h"
#include "game/hud/ui.h"
#include "game/management/guard.h"
#include "game/map/shared_map.h"
#include "game/net/net.h"
#include "game/people/player.h"
#include "game/profile/save.h"
#include "game/sound/sfx.h"
#include "game/world/world.h"
#include "support/fn_callable.h"
#include "support/timer.h"

#include <godot_cpp/variant/callable_method_pointer.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

namespace godot {

namespace {

constexpr double kAskAgain_s = 10; // the friend may have lost the question in a reload
constexpr double kAtOnce_s = 0.5; // longer than a question is on its way
constexpr float kKeepOff = 0.6f; // metres from a barred plot
constexpr float kGateSight = 10;
constexpr float kStride = 10; // more than he runs between two checks, even in slow frames

Rect2 plot_of(int peer) {
	const Rect2 plot = SharedMap::home_rect();
	return Rect2(plot.position + from_above(SharedMap::plot_offset(peer)), plot.size);
}

// A farm's last lands reach into the east neighbour's plot: his guard has no say there.
bool is_too_near(const Player *farmer, const Vector3 &point, int peer) {
	return plot_of(peer).grow(kKeepOff).has_point(from_above(point)) && !farmer->at_home(point);
}

} // namespace

void FarmSecurity::_listen_to_friends() {
	Net::instance->connect("follow_asked", callable_mp(this, &FarmSecurity::_on_follow_asked));
	Net::instance->connect("follow_answer", callable_mp(this, &FarmSecurity::_on_follow_answer));
	if (Save::switches().has("--foltest"))
		_fol_test();
}

void FarmSecurity::rekey(const Dictionary &map) {
	rekey_table(asking, map);
	std::set<int> renamed;
	for (int peer : barred)
		renamed.insert(rekeyed(peer, map));
	barred = renamed;
}

// --- Asking a friend

void FarmSecurity::ask_follow(int peer) {
	const String name = Net::instance->name_of(peer);
	if (barred.contains(peer)) {
		world->hud->toast(vformat("%s'S GUARD SAID NO", name), Hud::WARNING);
		return;
	}
	if (asking.contains(peer) && Net::now_s() - asking[peer] < kAskAgain_s)
		return;
	asking[peer] = Net::now_s();
	Net::instance->ask_follow(peer);
	world->hud->toast(vformat("ASKING %s...", name), Hud::INFO);
}

void FarmSecurity::_on_follow_answer(int peer, bool ok, const String &why) {
	if (world->building || world->closed)
		return;
	const bool asked = asking.erase(peer) > 0;
	const bool at_friend = world->visiting && World::visited_peer == peer;
	const bool at_home = why == "home";
	if (ok) {
		if (asked)
			world->start_follow(peer);
		return;
	}
	if (!asked && !at_friend && !(at_home && Net::instance->awaits_farm_of(peer)))
		return;
	barred.insert(peer);
	world->set_following(false);
	const char *answer = at_home || at_friend ? "%s'S GUARD WON'T LET YOU IN WHILE THEY ARE HOME" : "%s'S GUARD SAID NO - YOU CAN'T FOLLOW";
	const String news = vformat(answer, Net::instance->name_of(peer));
	world->hud->toast(news, Hud::WARNING);
	if (at_friend) {
		world->parting_news = news;
		after(world, 2, [farm = world] { farm->leave_visit(); });
	}
}

// --- Being asked

void FarmSecurity::_on_follow_asked(int peer) {
	if (world->building || world->closed) // it doesn't know its guards yet
		return;
	const String token = Net::instance->token_of(peer), name = Net::instance->name_of(peer);
	if (follow_ok.contains(token) || guards_hired == 0 || world->visiting) { // on a visit the guards are a friend's
		_tell_follower(peer, !guard_refused(peer));
		return;
	}
	if (const std::optional<String> answer = Save::switches().first("--folanswer=")) {
		_answer_follow(peer, token, answer->ends_with("yes"));
		UtilityFunctions::print("FOLTEST answered ", follow_ok[token]);
		return;
	}
	const String key = "fol_" + token;
	if (world->hud->has_prompt(key))
		return;
	const Callable allow = fn(this, [this, peer, token] { _answer_follow(peer, token, true); });
	const Callable refuse = fn(this, [this, peer, token, name] {
		_answer_follow(peer, token, false);
		world->hud->toast(vformat("YOUR GUARD WILL KEEP %s OUT WHILE YOU ARE HOME", name), Hud::INFO);
	});
	world->hud->_prompt(key, vformat("YOUR GUARD: %s WANTS TO FOLLOW YOU", name), "ALLOW", "NO", allow, refuse,
			{ .icon = UI::icon("friends"), .sub = "SAY NO AND THEY CANNOT COME INTO YOUR FARM WHILE YOU ARE IN IT", .automatic = false, .announced = true });
}

void FarmSecurity::_answer_follow(int peer, const String &token, bool ok) {
	follow_ok[token] = ok;
	const int now = Net::instance->peer_by_token(token); // he may have got another id while the question was open
	_tell_follower(now != 0 ? now : peer, ok);
}

// Of two who follow each other only the one who asked last goes on, or they would run round each other for ever. If both ask
// at once, it is the one with the higher id.
void FarmSecurity::_tell_follower(int peer, bool ok) {
	if (ok && world->following && world->follow_target() == peer)
		world->set_following(false);
	if (ok && peer > Net::instance->my_id() && asking.contains(peer) && Net::now_s() - asking[peer] < kAtOnce_s)
		asking.erase(peer); // so his answer changes nothing
	Net::instance->answer_follow(peer, ok, String());
}

bool FarmSecurity::guard_refused(int peer) const {
	const auto answer = follow_ok.find(Net::instance->token_of(peer));
	return answer != follow_ok.end() && !answer->second;
}

// --- On the shared map, the edge of a friend's plot

void FarmSecurity::_gate_tick(float dt) {
	gate_toast_t -= dt;
	const int peer = _barring_friend();
	const Vector3 farmer = world->player->get_position();
	Vector3 gate = nowhere();
	if (peer != 0 && !world->player->at_home()) {
		const Rect2 inside = plot_of(peer).grow(-1);
		gate = on_ground(from_above(farmer).clamp(inside.position, inside.get_end()));
	}
	if (peer != 0 && is_too_near(world->player, farmer, peer))
		_turn_back(peer);
	else
		free_pos = farmer;
	_post_gate_guard(gate, dt);
}

// A friend who has refused me and is at home; 0: none
int FarmSecurity::_barring_friend() const {
	if (!world->shared_map || !world->shared_map->on)
		return 0;
	for (int peer : barred)
		if (const Ghost *ghost = world->ghost_of(peer); ghost && plot_of(peer).has_point(from_above(ghost->get_position())))
			return peer;
	return 0;
}

void FarmSecurity::_turn_back(int peer) {
	Player *farmer = world->player;
	if (!free_pos.is_finite() || is_too_near(farmer, free_pos, peer)) { // he was inside already: out onto the road between the rows
		const Rect2 beside = plot_of(peer).grow(2);
		free_pos = Vector3(farmer->get_position().x, 0, SharedMap::slot_of(peer) < 2 ? beside.get_end().y : beside.position.y);
	}
	if (ground_distance(free_pos, farmer->get_position()) > kStride) { // he travelled here by the map
		world->bring_farmer(free_pos);
		world->snap_camera();
	} else {
		farmer->set_position(free_pos);
	}
	world->set_following(false); // or a friend who stands there would lead him in again
	if (gate_toast_t > 0)
		return;
	gate_toast_t = 4;
	world->hud->toast("THE GUARD WON'T LET YOU IN", Hud::WARNING);
	Sfx::instance->play_at("lunch_whistle", free_pos);
}

void FarmSecurity::_post_gate_guard(const Vector3 &gate, float dt) {
	const Vector3 farmer = world->player->get_position();
	Walker *guard = gate_guard.get();
	if (!gate.is_finite() || ground_distance(farmer, gate) >= kGateSight) {
		if (guard)
			guard->queue_free();
		gate_guard = {};
		return;
	}
	if (!guard) {
		gate_guard = guard = memnew(Walker);
		world->add_child(guard);
		guard->build(Guard::look());
		guard->speed = 6;
		guard->set_position(gate);
	}
	if (guard->arrived() && ground_distance(guard->get_position(), gate) > 0.8f)
		guard->walk_by({ gate });
	guard->step_path(dt);
	if (guard->arrived())
		guard->face(farmer - guard->get_position(), dt);
}

// For the developer: asks the host, and then walks towards the host's plot.
void FarmSecurity::_fol_test() {
	const auto at = [this](double seconds, std::function<void()> step) { after(this, seconds, std::move(step), Waits::REAL_TIME); };
	const auto plot_end = [] { return plot_of(kHostPeer).get_end().x; };
	at(14, [this] {
		UtilityFunctions::print("FOLTEST ask ghost=", world->has_ghost(kHostPeer));
		world->follow_friend(kHostPeer);
	});
	at(18, [this, plot_end] {
		UtilityFunctions::print("FOLTEST follow=", world->following, " barred=", barred.contains(kHostPeer));
		world->set_following(false);
		world->player->set_position(Vector3(plot_end() + 7, 0, 20));
		World::forced_move = Vector2(-1, 0);
	});
	for (int look = 1; look <= 4; look++)
		at(18 + 2 * look, [this, plot_end, look] {
			UtilityFunctions::print("FOLTEST x=", Math::snapped(double(world->player->get_position().x), 0.1), " plot_end=", plot_end(), " gate=", bool(gate_guard));
			if (look == 4)
				World::forced_move.reset();
		});
}

} // namespace godot
