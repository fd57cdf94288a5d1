// A thief's visit: in from behind the farm, six seconds at the fullest tray, and off with part of the money.

#include "game/management/farm_security.h"

#include "game/data/entry.h"
#include "game/data/farm_data.h"
#include "game/hud/hud.h"
#include "game/management/raiders.h"
#include "game/people/player.h"
#include "game/profile/save.h"
#include "game/sound/sfx.h"
#include "game/stations/money_stack.h"
#include "game/stations/producer.h"
#include "game/world/world.h"
#include "support/clock.h"
#include "support/counted.h"
#include "support/lanes.h"
#include "support/lasting.h"
#include "support/maths.h"
#include "support/random.h"

#include <algorithm>

namespace godot {

namespace {

constexpr float kSteal_s = 6, kPerGood_s = 0.8f;
constexpr int kMostGoods = 10;
constexpr float kSneak = 4.4f, kEscape = 5.5f, kFlee = 8; // metres a second
constexpr float kEntry_z = -35, kExit_z = -36;

} // namespace

bool FarmSecurity::thieves_active() const {
	if (world->visiting || !world->sky)
		return false;
	const Entry entry = Entry::of(WORD("security"));
	return !entry.is_empty() && world->is_offered(entry);
}

int64_t FarmSecurity::steal_cash() const {
	const float wanted = std::max(60.0f * world->open_regions.size(), float(world->earn_rate) * 45);
	return int64_t(std::max(0.0f, std::min(wanted, float(world->money) * 0.1f)));
}

void FarmSecurity::_await_thief(float dt) {
	if ((t_next -= dt) > 0)
		return;
	t_next = Save::switches().has("--thief") ? 25 : random_between(170, 280);
	_spawn_thief();
}

void FarmSecurity::_spawn_thief() {
	if (posts.empty())
		posts = _make_posts();
	if (posts.empty() || thief.node)
		return;
	const std::vector<int> open = open_posts();
	const int chosen = !open.empty() && chance(0.75) ? open[random_index(open.size())] : random_index(posts.size());
	const Post &post = posts[chosen];
	const Producer *house = raiders::fullest_house(world, [&post](const Producer *one) {
		return post.x0 < one->get_position().x && one->get_position().x < post.x1;
	});
	const Vector3 target = house ? house->zone->pos + Vector3(1, 0, 0.6f) : Vector3(post.x(), 0, -12);
	if (world->mortgaged_near(target.x)) // where the bank has frozen everything
		return;

	Walker *man = memnew(Walker);
	world->add_child(man);
	man->build(thief_look());
	thief_sack(man->model);
	man->speed = kSneak;
	const float x = std::clamp(target.x + random_between(-4, 4), post.x0 + 2, post.x1 - 2);
	man->set_position({ x, 0, kEntry_z });
	man->walk_to(way_round(man->get_position(), target, world->player->blockers));
	thief = { .node = man, .mark = raiders::mark(world), .post = chosen, .house = house, .target = target };
	thief.mark->set_position({ x, 2.6f, kEntry_z });

	if (!_is_manned(chosen)) {
		world->hud->toast_now("A THIEF! NO GUARD THERE - CHASE HIM!", Hud::WARNING);
		Sfx::instance->play("fox");
	}
	Array unguarded;
	for (int i : open)
		unguarded.append(i);
	UtilityFunctions::print("KESTOVA thief post=", chosen, " open=", unguarded, " house=", house ? house->kind : String("-"));
}

void FarmSecurity::_thief_tick(float dt) {
	Walker *man = thief.node.get();
	if (!thief.can_be_chased() && man->arrived()) {
		man->queue_free();
		thief.mark->queue_free();
		thief = {};
		return;
	}
	if (thief.state == Thief::STEALING)
		_thief_steals(dt);
	else if (thief.state == Thief::COMING && man->arrived())
		thief.state = Thief::STEALING;
	if (raiders::meets_farmer(world, man->get_position()))
		chase_thief(WORD("player"));

	man->step_path(dt);
	raiders::bob_mark(thief.mark.get(), man, 2.6f, clock_s() / 0.12, thief.can_be_chased());
}

void FarmSecurity::_thief_steals(float dt) {
	const Vector3 at = thief.node->get_position();
	const int grabs_before = int(thief.steal_t / kPerGood_s);
	thief.steal_t += dt;
	thief.node->face(thief.target - at, dt);
	const bool grabs = int(thief.steal_t / kPerGood_s) > grabs_before && thief.stolen < kMostGoods;
	if (grabs && raiders::snatch(thief.house.get(), at + Vector3(0, 1.2f, 0.3f))) {
		thief.stolen++;
		Sfx::instance->play_at("fox_steal", at);
	}
	if (thief.steal_t >= kSteal_s)
		_thief_escapes();
}

void FarmSecurity::_thief_runs(float speed) {
	thief.node->speed = speed;
	const Vector3 at = thief.node->get_position();
	thief.node->walk_to(way_round(at, { at.x, 0, kExit_z }, world->player->blockers));
}

void FarmSecurity::_thief_escapes() {
	thief.state = Thief::ESCAPING;
	const int64_t cash = steal_cash();
	if (cash > 0) {
		world->money -= cash;
		world->player->money_stack->set_amount(std::min<int64_t>(world->money, INT32_MAX));
	}
	_thief_runs(kEscape);
	const String goods = counted("%d GOOD(S)", thief.stolen);
	const String loot = thief.stolen == 0 ? vformat("$%d", cash) : cash == 0 ? goods : vformat("$%d AND %s", cash, goods);
	const auto sells = [this](const char *id) { return world->is_for_sale(FarmData::entry_by_id(id)); };
	const char *news = sells("guards") ? "A THIEF STOLE %s! HIRE GUARDS AT THE SECURITY OFFICE" : sells("security") ? "A THIEF STOLE %s! BUILD THE SECURITY OFFICE IN SERVICES" : "A THIEF STOLE %s!";
	if (cash > 0 || thief.stolen > 0)
		world->hud->toast(vformat(news, loot), Hud::BAD);
	else
		world->hud->toast("THE THIEF FOUND NOTHING AND LEFT");
	world->mission_event("thief", "", 1);
	UtilityFunctions::print("KESTOVA thief got away cash=", cash, " items=", thief.stolen);
}

// --- The chase

Vector3 FarmSecurity::thief_at(int post) const {
	return thief.post == post && thief.can_be_chased() ? thief.node->get_position() : nowhere();
}

Vector3 FarmSecurity::thief_pos() const {
	return thief.node && thief.post < int(posts.size()) && !_is_manned(thief.post) ? thief_at(thief.post) : nowhere();
}

void FarmSecurity::chase_thief(const String &by) {
	if (!thief.can_be_chased())
		return;
	thief.state = Thief::CHASED;
	_thief_runs(kFlee);
	const Vector3 at = thief.node->get_position(), hands = at + Vector3(0, 0.8f, 0);
	raiders::give_back(thief.house.get(), thief.stolen, hands);
	Sfx::instance->play_at("lunch_whistle", at);
	if (by == "guard") {
		world->hud->toast("YOUR GUARD CHASED A THIEF AWAY!", Hud::GOOD);
	} else {
		const int64_t reward = std::max<int64_t>(steal_cash() / 4, 20);
		world->gain(reward, hands);
		world->hud->toast(vformat("THIEF CHASED! +$%d", reward), Hud::GOOD);
		Sfx::instance->play("jingle_small");
	}
	UtilityFunctions::print("KESTOVA thief chased by ", by);
}

} // namespace godot
