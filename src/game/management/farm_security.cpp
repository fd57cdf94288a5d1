#include "game/management/farm_security.h"

#include "game/data/entry.h"
#include "game/data/farm_data.h"
#include "game/data/regions.h"
#include "game/management/guard.h"
#include "game/models/models.h"
#include "game/people/player.h"
#include "game/profile/save.h"
#include "game/sky/farm_sky.h"
#include "game/world/unlock_tile.h"
#include "game/world/world.h"
#include "support/countdown.h"
#include "support/maths.h"
#include "support/records.h"

#include <godot_cpp/classes/cpu_particles3d.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>

namespace godot {

namespace {

Node3D *put_up(Node3D *prop, const Vector3 &at, Node *world) {
	prop->set_position(at);
	world->add_child(prop);
	return prop;
}

void light(Node3D *fire, bool on) {
	Object::cast_to<CPUParticles3D>(fire->get_node_or_null("Flame"))->set_emitting(on);
	Object::cast_to<Node3D>(fire->get_node_or_null("Glow"))->set_visible(on);
}

} // namespace

void FarmSecurity::_ready() {
	Quorvel::slow_add(this);
	set_process_priority(100);
	_listen_to_friends();
}

void FarmSecurity::load_from(const Dictionary &d) {
	t_next = Save::switches().has("--thief") ? 6 : read_number(d, "t_next", kFirstThief_s, 0, 1e6);
}

Dictionary FarmSecurity::to_save() const {
	return dictionary_of({ { "t_next", t_next } });
}

void FarmSecurity::_process(double delta) {
	if (runs_out(posts_t, delta, 1)) {
		if (posts_regions != world->open_regions.size())
			_rebuild_posts();
		_update_posts();
		thieves_come = thieves_active();
	}
	if (thieves_come && !thief.node)
		_await_thief(delta);
}

void FarmSecurity::move_people(float dt) {
	if (thief.node)
		_thief_tick(dt);
	_gate_tick(dt);
}

// --- Office and guards

void FarmSecurity::place_office(const Entry &entry) {
	if (office)
		return;
	office = put_up(Models::bake_children(office_model(), "guard_office", true, false), on_ground(entry.pos()), world);
	world->player->blockers.push_back(rect_around(office->get_position(), { 4.2f, 3.4f }).grow_individual(0, 0.4f, 0, 0)); // with what its roof hides
	posts_regions = -1;
}

void FarmSecurity::set_guards(int n) {
	guards_hired = n;
	for (int i = guards.count(); i < n; i++) {
		Guard *guard = memnew(Guard);
		guard->security = this;
		put_up(guard, office ? office->get_position() + Vector3(1.5f, 0, 2.5f) : Vector3(), world);
		guards.add(guard);
	}
	_assign_posts();
}

int64_t FarmSecurity::_price_of_next() const {
	const UnlockTile *tile = world->tile_of("guards");
	return tile ? tile->remaining() : world->next_cost(Entry::of("guards"));
}

int64_t FarmSecurity::price_of_missing() const {
	const Array costs = Entry::of("guards").costs();
	int64_t price = _price_of_next();
	for (int level = guards_hired + 1; level < MIN(guard_capacity(), int(costs.size())); level++)
		price += int64_t(costs[level]);
	return price;
}

bool FarmSecurity::hire_missing(int64_t price) {
	if (!has_guard_room())
		return true; // all were hired since the price was shown
	const int64_t rest = world->money - std::min(price, price_of_missing()); // some may have been hired since
	if (rest < 0)
		return false;
	bool has_hired = false;
	while (has_guard_room() && world->money - _price_of_next() >= rest && world->hire_guard().is_empty())
		has_hired = true;
	return has_hired;
}

// --- Posts

std::vector<FarmSecurity::Post> FarmSecurity::_make_posts() const {
	std::vector<Post> made;
	int owned = 0;
	for (const Region &region : Region::all()) {
		if (region.is_service() || !world->open_regions.has(region.id))
			continue;
		if (owned++ % 2 == 0)
			made.push_back({ region.x - FarmData::kHalfRegion, region.x + FarmData::kHalfRegion });
		else
			made.back().x1 = region.x + FarmData::kHalfRegion;
	}
	return made;
}

void FarmSecurity::_rebuild_posts() {
	for (const Post &post : posts)
		for (Node3D *prop : { post.booth.get(), post.fire.get() })
			if (prop)
				prop->queue_free();
	posts_regions = world->open_regions.size();
	const bool first = posts.empty();
	posts = office ? _make_posts() : std::vector<Post>();

	Array centres;
	for (Post &post : posts) {
		post.booth = put_up(Models::bake_children(booth_model(), "guard_booth", true, false), { post.x(), 0, kBooth_z }, world);
		post.zzz = sleep_label(post.booth.get());
		post.fire = put_up(fire_model(), { post.x() + 1.8f, 0, kFire_z }, world);
		centres.append(post.x());
	}
	_assign_posts();
	if (first && !posts.empty()) // the farm was just loaded: they don't all come from the office
		for (Guard *guard : guards)
			guard->set_position(guard->home());
	_offer_guards();
	UtilityFunctions::print("KESTOVA posts ", centres);
}

// The day shifts are filled first.
void FarmSecurity::_assign_posts() {
	const int count = std::max(int(posts.size()), 1);
	int i = 0;
	for (Guard *guard : guards) {
		guard->post = i % count;
		guard->night = i++ >= count;
	}
}

// After a purchase or a load, the posts follow with some delay: by then the tiles have been made, with the old number.
void FarmSecurity::_offer_guards() {
	if (UnlockTile *tile = world->tile_of("guards"))
		tile->set_title(world->tile_text(tile->d, guards_hired));
	else if (has_guard_room())
		world->_refresh_tiles();
}

void FarmSecurity::_update_posts() {
	const bool night = world->sky->is_night();
	for (int i = 0; i < int(posts.size()); i++) {
		bool sleeping = false;
		for (const Guard *guard : guards)
			sleeping |= guard->post == i && guard->asleep;
		if (Node3D *fire = posts[i].fire.get())
			light(fire, night && _is_manned(i));
		if (Node3D *zzz = posts[i].zzz.get())
			zzz->set_visible(sleeping);
	}
}

bool FarmSecurity::_is_manned(int post) const {
	for (const Guard *guard : guards)
		if (guard->post == post && guard->on_duty())
			return true;
	return false;
}

std::vector<int> FarmSecurity::open_posts() const {
	std::vector<int> open;
	for (int i = 0; i < int(posts.size()); i++)
		if (!_is_manned(i))
			open.push_back(i);
	return open;
}

} // namespace godot
