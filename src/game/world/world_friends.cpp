// Friends on the farm that is shown: their farmers, walking along with one of them, and being a guest.

#include "game/world/world_own.h"

#include "game/friends/ghost.h"
#include "game/hud/hud.h"
#include "game/management/farm_security.h"
#include "game/map/shared_map.h"
#include "game/net/net.h"
#include "game/people/player.h"
#include "game/profile/save.h"
#include "game/stations/money_stack.h"
#include "game/world/launch.h"
#include "game/world/trade_home.h"
#include "game/world/wardrobe.h"
#include "support/countdown.h"
#include "support/records.h"
#include "support/timer.h"

#include <algorithm>
#include <optional>

namespace godot {

namespace {

constexpr const char *kNotConnected = "THIS PLAYER IS NOT CONNECTED";
const Vector3 kBeside(1.2f, 0, 1.2f); // where the farmer arrives, relative to the friend
const Vector3 kAtHeel(0.8f, 0, 1.6f); // where he follows, in the frame of the friend's body
constexpr float kLostSight = 12; // metres: a follower who is further behind jumps
constexpr double kFresh_s = 1; // he is heard twice a second
constexpr float kElbowRoom = 1; // metres between friends
constexpr int kRows = 3; // of places beside a friend: the later ones count where closed land pushes a whole row onto one point

// Whether a member's farmer stands on the farm of `owner`, or anywhere on the map that is shown
bool is_here(int peer, int owner, bool on_map) {
	const Net *net = Net::instance;
	if (!net->in_session() || !net->members.has(peer) || peer == net->my_id() || net->samples_of(peer).empty())
		return false;
	if (on_map && net->slot_of(peer) >= 0)
		return true;
	const int viewed = net->member(peer).viewed_farm;
	return (viewed != 0 ? viewed : peer) == owner;
}

// Several with one friend stand side by side: to his right and left in turn, each further out. `first` is the first one's place.
Vector3 nth_place(int n, const Vector3 &first) {
	const int column = n % Net::kMostPlayers, row = n / Net::kMostPlayers;
	return first * Vector3((column % 2 == 0 ? 1 : -1) * (column / 2 * 2 + 1), 1, row + 1);
}

bool is_taken(const World *farm, const Vector3 &place) {
	return std::ranges::any_of(farm->ghosts, [&](const auto &entry) { return ground_distance(entry.second->get_position(), place) < kElbowRoom; });
}

// Rather further out than where a wall or closed land would push the farmer away
Vector3 free_place_beside(const World *farm, const Vector3 &friend_at) {
	const Player *farmer = farm->player;
	std::optional<Vector3> makeshift;
	for (int n = 0; n < kRows * Net::kMostPlayers; n++) {
		const Vector3 wanted = friend_at + nth_place(n, kBeside), place = farmer->open_place(farmer->reachable(wanted));
		if (is_taken(farm, place))
			continue;
		if (place == wanted)
			return place;
		if (!makeshift)
			makeshift = place;
	}
	return makeshift.value_or(friend_at + kBeside);
}

// Those near a friend may all follow him. They keep the order of their colours, which every copy knows.
Vector3 place_at_heel(const World *farm, const Ghost *followed) {
	const Net *net = Net::instance;
	const int my_color = net->member(net->my_id()).color;
	const int before_me = int(std::ranges::count_if(farm->ghosts, [&](const auto &entry) {
		const auto &[peer, ghost] = entry;
		return ghost != followed && net->member(peer).color < my_color && ground_distance(ghost->get_position(), followed->get_position()) < kLostSight;
	}));
	Vector3 place = followed->get_position() + followed->model->get_basis().xform(nth_place(before_me, kAtHeel));
	for (const auto &[peer, ghost] : farm->ghosts) // one of them may just stand there
		if (const Vector3 other = ghost->get_position(); ghost != followed && ground_distance(other, place) < kElbowRoom)
			place = other + (place - other).normalized() * kElbowRoom;
	return place;
}

} // namespace

// --- Their farmers

void World::_sync_ghosts(float dt) {
	if (!runs_out(own->ghost_t, dt, 0.25f))
		return;
	const Net *net = Net::instance;
	const int owner = visiting ? visited_peer : net->my_id();
	const bool on_map = shared_map && shared_map->on && net->is_shared_map();

	std::erase_if(ghosts, [&](const auto &entry) {
		const bool gone = !is_here(entry.first, owner, on_map);
		if (gone)
			entry.second->queue_free();
		return gone;
	});
	for (const NetMember &member : net->members)
		if (is_here(member.id, owner, on_map))
			own->show_ghost(member, on_map ? SharedMap::plot_offset(member.id) : Vector3());

	if (follow_peer != 0 && !has_ghost(follow_peer)) {
		follow_peer = 0;
		set_following(false);
	}
	if (visiting && !own->friend_left && !launch.test_visit && !net->members.has(visited_peer)) {
		own->friend_left = true;
		hud->toast("YOUR FRIEND LEFT", Hud::WARNING);
		parting_news = net->in_session() ? String("YOUR FRIEND LEFT") : net->error_text;
		after(this, 1.5, [this] { leave_visit(); });
	}
}

void World::Own::show_ghost(const NetMember &member, const Vector3 &offset) {
	Ghost *&ghost = world->ghosts[member.id];
	if (!ghost) {
		ghost = memnew(Ghost);
		ghost->peer = member.id;
		ghost->world = world;
	}
	if (ghost->offset != offset) { // his farm has moved to another plot
		ghost->set_position(ghost->get_position() + offset - ghost->offset);
		ghost->offset = offset;
	}
	if (!ghost->is_inside_tree())
		world->add_child(ghost);
	if (ghost->rev != member.rev) {
		ghost->rev = member.rev;
		ghost->show_status(member);
	}
}

Ghost *World::ghost_of(int peer) const {
	const auto found = ghosts.find(peer);
	return found == ghosts.end() ? nullptr : found->second;
}

void World::_on_rekeyed(const Dictionary &map) {
	const std::map<int, Ghost *> before = ghosts;
	rekey_table(ghosts, map);
	for (const auto &[old_id, ghost] : before) {
		ghost->peer = rekeyed(old_id, map);
		if (ghost_of(ghost->peer) != ghost) // another has taken its id
			ghost->queue_free();
	}
	follow_peer = rekeyed(follow_peer, map);
	security->rekey(map);
}

// --- Following

void World::follow_friend(int peer) {
	if (!has_ghost(peer))
		hud->toast(kNotConnected, Hud::REFUSAL);
	else if (peer > 0 && Net::instance->in_session())
		security->ask_follow(peer);
	else
		start_follow(peer);
}

void World::start_follow(int peer) {
	if (visiting && peer == visited_peer) {
		set_following(true);
	} else if (has_ghost(peer)) {
		follow_peer = peer;
		set_following(true);
		hud->toast(vformat(U"FOLLOWING %s · MOVE TO WALK", Net::instance->name_of(peer)), Hud::INFO);
	}
}

void World::set_following(bool on) {
	if (following && !on) { // his friend may have led him over a tile, or up to one
		own->hold_off_tiles(player->get_position());
		if (_input_dir() == Vector2())
			player->velocity = Vector3();
	}
	following = on && (visiting || follow_peer != 0);
	if (!on && !visiting)
		follow_peer = 0;
	hud->set_follow(following);
}

void World::go_to_friend(int peer) {
	const Ghost *ghost = ghost_of(peer);
	if (!ghost) {
		hud->toast(kNotConnected, Hud::REFUSAL);
		return;
	}
	const Vector3 place = free_place_beside(this, ghost->get_position());
	const bool is_with = ground_distance(place, ghost->get_position()) <= kLostSight;
	teleport(place, vformat(is_with ? "YOU ARE WITH %s" : "AS NEAR AS YOU CAN GET TO %s", Net::instance->name_of(peer)));
}

Node3D *World::Own::followed_farmer() const {
	return world->ghost_of(world->follow_target());
}

float World::follow_distance() const {
	const Node3D *followed = own->followed_farmer();
	return followed ? ground_distance(cam_at, followed->get_position()) : -1;
}

Vector2 World::_follow_steer() {
	const Ghost *ghost = ghost_of(follow_target());
	if (!ghost)
		return Vector2();
	const Vector2 target = from_above(player->reachable(place_at_heel(this, ghost)));
	const Vector2 way = target - from_above(player->get_position());
	const float distance = way.length();
	if (distance <= kLostSight)
		return distance < 0.25f ? Vector2() : way / distance * std::clamp(0.8f * distance, 0.2f, 1.0f);
	// A farm on the shared map may have moved with both on it: then his figure is there only after he has been heard again.
	const std::vector<PositionSample> &news = Net::instance->samples_of(ghost->peer);
	if (news.empty() || Net::now_s() - news.back().t > kFresh_s)
		return Vector2();
	if (ground_distance(Vector3(news.back().x, 0, news.back().z) + ghost->offset, player->get_position()) > kLostSight / 2)
		bring_farmer(on_ground(target));
	return Vector2();
}

// --- Visits

// The farm is the friend's, but the farmer, his clothes and his money are the player's own.
void World::visit_setup() {
	player->money_stack->set_amount(std::min<int64_t>(TradeHome::home_money(), INT32_MAX));
	guide_arrow->hide();
	guide_mark->hide();
	const String worn = read_text(Save::instance->farm_state(), "outfit");
	player->set_look(Wardrobe::look(Wardrobe::outfits().has(worn) ? worn : String("farmer")));
	_sync_ghosts(0); // other guests may be here already
	const Ghost *host = ghost_of(visited_peer);
	player->stand_at(free_place_beside(this, host ? host->get_position() : player->get_position())); // or where he will come home to
	snap_camera();
	own->place_camera();
}

// One of them may have waited just where the farmer comes home to.
void World::Own::step_beside_guests() {
	world->_sync_ghosts(0);
	const Vector3 place = world->player->get_position();
	if (!is_taken(world, place))
		return;
	world->bring_farmer(free_place_beside(world, place));
	world->snap_camera();
}

void World::leave_visit() {
	if (closed) // the button, the guard and the friend's leaving may all call this
		return;
	close();
	Net::instance->send_hold();
	emit_signal("go_home");
}

void World::_trade_friend() {
	hud->open_trade(visited_peer);
}

} // namespace godot
