#include "game/profile/farm_inbox.h"

#include "game/data/entry.h"
#include "game/data/farm_data.h"
#include "game/data/goods.h"
#include "game/economy/farm_gifts.h"
#include "game/economy/rewards.h"
#include "game/hud/hud.h"
#include "game/hud/lang.h"
#include "game/hud/ui.h"
#include "game/net/net.h"
#include "game/profile/reports.h"
#include "game/profile/save.h"
#include "game/profile/web.h"
#include "game/world/trade_home.h"
#include "game/world/unlock_tile.h"
#include "game/world/world.h"
#include "support/counted.h"
#include "support/records.h"
#include "support/unix_now.h"

#include <godot_cpp/classes/time.hpp>
#include <godot_cpp/variant/callable_method_pointer.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>
#include <cmath>
#include <optional>

namespace godot {

namespace {

constexpr double kTimeout_s = 8;
constexpr double kPollEvery_s = 120, kPollBehindCard_s = 15, kNextItem_s = 6;
constexpr double kTopAnswered = -2;
constexpr int64_t kNudgeEvery_s = 3 * 24 * 3600;
constexpr int64_t kMostBoxes = 100, kMostHelpers = 20;

// --- Reading an item

// JSON has only floats, and the engine's versions differ in how they write a whole one.
Variant whole_as_int(const Variant &value) {
	const bool whole = value.get_type() == Variant::FLOAT && double(value) == std::floor(double(value)) && std::abs(double(value)) < 9e18;
	return whole ? Variant(int64_t(double(value))) : value;
}

Variant id_of(const Dictionary &item) {
	return whole_as_int(item.get("id", Variant()));
}

String done_key(const Dictionary &item) {
	return FarmInbox::kTakenMark + id_of(item).stringify();
}

String kind_of(const Dictionary &item) {
	return whole_as_int(item.get("kind", "")).stringify(); // a tier may come as a number
}

int64_t amount_of(const Dictionary &item) {
	return as_int64(item.get("n", 1));
}

// --- Giving it

struct Gift {
	World *world;
	String kind;
	int64_t n; // 1 or more
	Dictionary meta;
};
using Given = std::optional<String>; // in the words of the card; none when it can't be given now

String times(int64_t n, const String &title) {
	return vformat(String::utf8("%d × %s"), n, Lang::t(title));
}

String title_of(const String &id) {
	return Entry::of(id).title();
}

// As much of n as a save can hold
int64_t fitting(int64_t n, int64_t owned, int64_t most) {
	return std::max<int64_t>(0, std::min(n, most - owned));
}

int add_gold_eggs(World *world, int64_t n) {
	const int added = int(fitting(n, world->gold_eggs, FarmData::kMostGoldEggs));
	world->gold_eggs += added;
	world->hud->set_gold_eggs(world->gold_eggs, added > 0);
	return added;
}

Given give_boxes(const Gift &gift) {
	const int tier = as_int(gift.kind.to_float(), 1, 1, FarmGifts::kTiers), count = int(std::min(gift.n, kMostBoxes));
	gift.world->gifts->add_sent(tier, count);
	return times(count, FarmGifts::tier_names()[tier - 1]);
}

Given give_reward(const Gift &gift) {
	give_boxes(gift);
	add_gold_eggs(gift.world, read_int64(gift.meta, "g"));
	return String();
}

Given give_money(const Gift &gift) {
	const int64_t amount = fitting(gift.n, gift.world->money, FarmData::kMostMoney);
	TradeHome::add_money(amount);
	return "$" + Hud::money_text(amount);
}

Given give_gold(const Gift &gift) {
	return counted("%d GOLD EGG(S)", add_gold_eggs(gift.world, gift.n));
}

Given give_goods(const Gift &gift) {
	if (!World::is_known_good(gift.kind) || TradeHome::home_room(gift.kind) < gift.n)
		return std::nullopt;
	TradeHome::add_goods(gift.kind, int(gift.n));
	return times(gift.n, Good::full_title(gift.kind));
}

Given give_helpers(const Gift &gift) {
	if (gift.world->level_of(gift.kind) == 0 || !Entry::of(gift.kind).takes_helpers())
		return std::nullopt;
	const int64_t count = std::min(gift.n, kMostHelpers);
	for (int64_t i = 0; i < count; i++)
		gift.world->add_helper(gift.kind);
	return times(count, title_of(gift.kind));
}

Given give_building(const Gift &gift) {
	UnlockTile *tile = gift.world->tile_of(gift.kind);
	if (!tile || tile->done)
		return std::nullopt;
	tile->paid = tile->price;
	tile->complete();
	return Lang::t(title_of(gift.kind));
}

struct Group {
	const char *name;
	Given (*give)(const Gift &);
};
// clang-format off
constexpr Group kGroups[] = {
	{ "reward", give_reward   },
	{ "money",  give_money    },
	{ "box",    give_boxes    },
	{ "gold",   give_gold     },
	{ "goods",  give_goods    },
	{ "helper", give_helpers  },
	{ "build",  give_building },
};
// clang-format on

} // namespace

String FarmInbox::service() {
	return Save::switches().last("--inboxurl=").value_or(Reports::service_url("/api/inbox"));
}

void FarmInbox::_ready() {
	url = service();
	if (Save::switches().has("--inboxurl="))
		poll_timer = 2;
	poll_request = add_web_request(this, kTimeout_s, callable_mp(this, &FarmInbox::_on_items));
	ack_request = add_web_request(this, kTimeout_s);
	top_request = add_web_request(this, kTimeout_s, callable_mp(this, &FarmInbox::_on_top));
}

void FarmInbox::_process(double dt) {
	if (Reports *reports = Reports::instance; reports && reports->inbox_due) {
		reports->inbox_due = false;
		poll_timer = 0;
	}
	poll_timer -= dt;
	if (poll_timer <= 0) {
		poll_timer = kPollEvery_s;
		poll();
	}
	if (top_timer > 0) {
		top_timer = std::max(0.0, top_timer - dt);
		if (top_timer == 0)
			fetch_top();
	}
	if (board_due && !board_shown && world->hud->panel_closed()) {
		board_shown = true;
		UI::hold_taps(world->hud->panel_layer);
		world->hud->show_board("TODAY");
	}
}

bool FarmInbox::can_ask() const {
	return !url.is_empty() && Reports::instance && !Reports::instance->device_id.is_empty();
}

// --- The inbox

void FarmInbox::poll() {
	if (can_ask())
		post_json(poll_request, url, Reports::instance->device_record());
}

void FarmInbox::_on_items(int result, int response_code, const PackedStringArray &headers, const PackedByteArray &body) {
	if (TradeHome::home_world() != world) // closed meanwhile: what it took would never be saved
		return;
	if (!is_answered(result, response_code)) {
		fails++;
		offline_check();
		return;
	}
	fails = 0;
	const Array items = read_records(object_in(body), "items");
	if (!items.is_empty() && !world->hud->panel_closed()) {
		poll_timer = kPollBehindCard_s;
		return;
	}
	Array acks;
	for (int i = 0; i < items.size(); i++) {
		const Dictionary item = items[i];
		if (Save::instance->net_done.has(done_key(item))) {
			acks.append(id_of(item));
		} else if (take(item)) {
			acks.append(id_of(item));
			poll_timer = kNextItem_s;
			break;
		}
	}
	if (!acks.is_empty())
		acknowledge(acks);
}

// The mark comes first: hiring and building save the farm themselves, and no file may hold the gift without it.
bool FarmInbox::take(const Dictionary &item) {
	Dictionary &done = Save::instance->net_done;
	done[done_key(item)] = unix_now();
	String what;
	if (!apply_item(item, what)) {
		done.erase(done_key(item));
		return false;
	}
	announce(item, what);
	return true;
}

bool FarmInbox::apply_item(const Dictionary &item, String &what) {
	what = String();
	if (read_text(item, "type") == "message")
		return true;
	const Gift gift = { world, kind_of(item), amount_of(item), read_dictionary(item, "meta") };
	if (gift.n <= 0)
		return false;
	for (const Group &group : kGroups)
		if (read_text(item, "group") == group.name) {
			const Given given = group.give(gift);
			what = given.value_or(String());
			return given.has_value();
		}
	return false;
}

void FarmInbox::announce(const Dictionary &item, const String &what) {
	const String type = read_text(item, "type"), group = read_text(item, "group"), text = read_text(item, "text");
	if (group == "reward")
		world->hud->show_manager(read_dictionary(item, "meta"));
	else if (type == "gift")
		world->hud->show_manager(dictionary_of({ { "kind", "gift" }, { "group", group }, { "item", kind_of(item) }, { "what", what }, { "text", text } }));
	else
		world->hud->show_inbox("A MESSAGE FOR YOU", what, text);
	UtilityFunctions::print(vformat("KESTOVA inbox %s %s x%d", type, kind_of(item), amount_of(item)));
}

// The service forgets what is acknowledged, so the gifts must be on the disk first. If not, they come again.
void FarmInbox::acknowledge(const Array &ids) {
	const int64_t writes = Save::instance->writes;
	world->save_now();
	if (Save::instance->writes != writes && can_ask())
		post_json(ack_request, url + "/ack", dictionary_of({ { "device", Reports::instance->device_id }, { "ids", ids } }));
}

void FarmInbox::offline_check() {
	if (fails < 2 || !world->hud->panel_closed())
		return;
	int64_t &nudged_at = Save::instance->net_nudge_at;
	if (nudged_at == 0) {
		nudged_at = unix_now();
	} else if (nudged_at <= unix_now() - kNudgeEvery_s) {
		nudged_at = unix_now();
		world->hud->show_manager(dictionary_of({ { "kind", "offline" } }));
	}
}

// --- The leaderboard

void FarmInbox::request_top() {
	board_shown = true;
	fetch_top();
}

void FarmInbox::fetch_top() {
	if (can_ask() && !top_loading)
		top_loading = post_json(top_request, url.replace("/api/inbox", "/api/top"), dictionary_of({ { "device", Reports::instance->device_id } }));
}

void FarmInbox::_on_top(int result, int response_code, const PackedStringArray &headers, const PackedByteArray &body) {
	top_loading = false;
	top = is_answered(result, response_code) ? object_in(body) : Dictionary();
	if (!top.is_empty())
		board_due = top_timer != kTopAnswered && !Save::switches().has("--nodaily");
	top_timer = kTopAnswered;
	world->hud->refresh_board();
}

} // namespace godot
