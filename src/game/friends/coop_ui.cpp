#include "game/friends/coop_ui.h"

#include "game/data/goods.h"
#include "game/friends/farm_coop.h"
#include "game/hud/hud.h"
#include "game/hud/ui.h"
#include "game/models/models.h"
#include "game/net/net.h"
#include "game/sound/sfx.h"
#include "game/world/trade_home.h"
#include "support/clock_text.h"
#include "support/counted.h"
#include "support/records.h"

#include <algorithm>
#include <cstdlib>

namespace godot {

namespace {

constexpr int kTeamBoxTier = 3;
constexpr int64_t kLeastMoney = 100, kFirstMoney = 10'000; // of a gift, unless its limit is lower

const Color kHint = "90a4ae"_c;

Color done_color(bool done) {
	return done ? Hud::col_forest : Hud::col_bark;
}

int count_today(const char *key, int most) {
	return std::min(FarmCoop::get_int(key), most);
}

String gifts_text() {
	return vformat("GIFTS SENT TODAY: %d / %d", count_today("gifts", FarmCoop::kGiftsADay), FarmCoop::kGiftsADay);
}

void box_row(Hud *hud) {
	const FarmCoop *coop = Net::instance->coop;
	const int left_s = coop->box_seconds_left();
	const bool waiting = left_s >= 0 && !coop->is_counting();
	String sub = left_s < 0 ? String("ALL TEAM BOXES OF TODAY EARNED. MORE TOMORROW!") : vformat("NEXT TEAM BOX IN %s", minutes_and_seconds(left_s));
	if (waiting)
		sub = (coop->is_active() ? "WAITING FOR AN ACTIVE FRIEND\n" : "MOVE AROUND: THE TIMER COUNTS ONLY WHILE YOU PLAY\n") + sub;
	hud->_list_row(vformat("TEAM BOXES %d / %d", count_today("boxes", FarmCoop::kBoxesADay), FarmCoop::kBoxesADay), sub, done_color(!waiting), {}, Hud::plain_gift_icon(kTeamBoxTier));
}

void streak_row(Hud *hud, const String &first_line, const Color &color) {
	const int days = FarmCoop::get_int("streak");
	hud->_list_row(days < 1 ? String("TEAM STREAK") : counted("TEAM STREAK: %d DAY(S)", days),
			vformat("%s\nDAILY BONUS x%s", first_line, FarmCoop::mult_text(FarmCoop::streak_mult())), color, {}, Hud::trophy_icon());
}

Ref<Texture2D> unlock_icon(const String &unlock) {
	if (FarmCoop::unlock_outfits().has(unlock))
		return Hud::outfit_icon(FarmCoop::unlock_outfits()[unlock]);
	if (unlock == "statue")
		return Hud::decor_icon("friends");
	return unlock == "badge" ? Hud::trophy_icon() : Hud::plain_gift_icon(kTeamBoxTier);
}

void goal_row(Hud *hud, const FarmCoop::Goal &goal) {
	const bool done = FarmCoop::goal_done(goal.key);
	String sub = done ? String("DONE!") : vformat("%d / %d", std::min(FarmCoop::goal_progress(goal.key), goal.target), goal.target);
	if (*goal.unlock)
		sub += vformat("\nREWARD: %s", read_text(FarmCoop::unlock_names(), goal.unlock));
	hud->_list_row(goal.text, sub, done_color(done), {}, unlock_icon(goal.unlock));
}

// 1000 from 1000 on, 10'000 from 10'000 on
int64_t money_step(int64_t amount) {
	int64_t step = kLeastMoney;
	while (10 * step <= amount)
		step *= 10;
	return step;
}

Ref<Texture2D> cash_icon() {
	return Hud::model_icon("cash_case", Models::builder([] { return Models::money("case"); }));
}

void send_gift(Hud *hud, int peer, const String &name) {
	if (const String refusal = Net::instance->send_gift(peer, hud->trade_kind, hud->trade_n); !refusal.is_empty())
		return hud->toast(refusal, Hud::REFUSAL);
	hud->toast_now(vformat("GIFT SENT TO %s!", name), Hud::GOOD);
	Sfx::instance->play("jingle_small");
	hud->trade_kind = String();
}

} // namespace

String CoopUI::trade_bonus_text() {
	return vformat("TRADE BONUS +5%%: %d / %d TODAY", count_today("trades", FarmCoop::kBonusesADay), FarmCoop::kBonusesADay);
}

void CoopUI::rewards(Hud *hud) {
	FarmCoop *coop = Net::instance->coop;
	coop->roll_day();
	hud->_body_text("CO-OP REWARDS", Hud::col_indigo, 28);
	box_row(hud);
	hud->_body_text(counted("%d PLAYER(S): BOXES x%s%s", coop->room_size(), FarmCoop::mult_text(coop->box_mult()), Net::instance->is_host() ? "\nHOST BONUS +10%" : ""), Hud::col_bark, 21);
	const bool played = FarmCoop::played_today();
	streak_row(hud, played ? "TODAY'S TEAM BONUS: DONE!" : "PLAY TOGETHER TODAY FOR A BONUS", done_color(played));
	hud->_body_text(vformat("%s\n%s", trade_bonus_text(), gifts_text()), Hud::col_bark, 21);
	_week_card(hud);
}

void CoopUI::_week_card(Hud *hud) {
	const FarmCoop *coop = Net::instance->coop;
	if (!coop->weekly_on())
		return hud->_body_text("SHARED MAP ROOMS ALSO HAVE A WEEKLY TEAM GOAL", kHint, 20);
	if (!coop->team || !coop->team->has_my_quota) {
		hud->_list_row("WEEKLY TEAM GOAL", "STARTS AFTER 10 MINUTES TOGETHER ON THE MAP", Hud::col_bark);
		return;
	}
	const FarmCoop::TeamGoal &goal = *coop->team;
	const bool done = FarmCoop::week_done();
	const String sub = done ? String("DONE! REWARD COLLECTED") : vformat("%d / %d\nYOUR PART: %d (AT LEAST %d)", goal.sold, goal.target, FarmCoop::my_sold(goal.good), coop->min_part());
	hud->_list_row(vformat("SELL %d %s TOGETHER", goal.target, Good::title(goal.good)), sub, done ? Hud::col_forest : Hud::col_rust, {}, Hud::item_icon(goal.good));
	hud->_body_text(U"WEEKLY GOAL: BIG CASH + 5 GOLDEN EGGS · NEW GOAL EVERY MONDAY", kHint, 20);
}

void CoopUI::_goals(Hud *hud) {
	Net::instance->coop->roll_day();
	hud->_body_text("PLAY WITH FRIENDS ON THE SAME WI-FI\nEVERY CO-OP GOAL: CASH + 3 GOLDEN EGGS", Hud::col_bark, 23);
	for (const FarmCoop::Goal &goal : FarmCoop::goals())
		goal_row(hud, goal);
	hud->_body_text("TEAM REWARDS", Hud::col_indigo, 28);
	hud->_body_text("A TEAM BOX EVERY 10 MINUTES YOU PLAY WITH A FRIEND (3 A DAY)\n"
					"BIGGER ROOMS: x1.25 FOR 3 PLAYERS, x1.5 FOR 4. HOST +10%\n"
					"FIRST GAME TOGETHER EACH DAY: A BONUS, BIGGER WITH YOUR STREAK\n"
					"A MISSED DAY ONLY TAKES ONE DAY OFF THE STREAK\n"
					"EVERY TRADE: +5% BONUS FOR BOTH (10 A DAY)",
			Hud::col_bark, 21);
	streak_row(hud, counted("BEST: %d DAY(S)", FarmCoop::get_int("best")), Hud::col_bark);
	_week_card(hud);
}

void CoopUI::gift_page(Hud *hud, int peer, const String &name) {
	const String limit = Net::instance->coop->gift_limit_text(); // first, as this may begin a new day
	hud->_body_text(vformat("A GIFT FROM YOUR OWN FARM TO %s\n%s", name, gifts_text()), Hud::col_bark, 22);
	for (const GiftRecord &gift : Net::gifts_for(Net::instance->token_of(peer)))
		hud->_body_text(vformat("ON THE WAY: %s", Net::gift_text(gift.kind, gift.n)), Hud::col_rust, 22);
	if (!limit.is_empty())
		hud->_body_text(limit, Hud::col_crimson, 24);
	else if (hud->trade_kind.is_empty())
		_pick_list(hud);
	else
		_gift_composer(hud, peer, name);
}

void CoopUI::_pick_list(Hud *hud) {
	const int lines_above = hud->panel_body->get_child_count();
	if (FarmCoop::gift_cap() > 0)
		_pick_row(hud, Net::kind_cash(), vformat("YOU HAVE $%s", Hud::money(TradeHome::home_money())));
	hud->_list_trade_kinds();
	for (const String &kind : hud->trade_kinds) {
		const String house = Good::house_of(kind), stock = vformat("YOU HAVE %d", TradeHome::home_count(kind));
		_pick_row(hud, kind, house.is_empty() ? stock : vformat("%s\n%s", house, stock));
	}
	if (hud->panel_body->get_child_count() == lines_above)
		hud->_body_text("NOTHING YET", kHint, 23);
}

void CoopUI::_pick_row(Hud *hud, const String &kind, const String &sub) {
	const bool cash = kind == Net::kind_cash();
	const Callable pick = hud->_refreshing([hud, kind, cash] {
		hud->trade_kind = kind;
		hud->trade_n = cash ? std::min(money_step(FarmCoop::gift_cap() / 10), kFirstMoney) : 1;
	});
	hud->_list_row(cash ? String("MONEY") : Good::title(kind), sub, Hud::col_bark, { { "PICK", Hud::col_blue, pick } }, cash ? cash_icon() : Hud::animal_icon(kind));
}

void CoopUI::_gift_composer(Hud *hud, int peer, const String &name) {
	const String kind = hud->trade_kind;
	const bool cash = kind == Net::kind_cash();
	const int64_t most = cash ? FarmCoop::gift_cap() : std::min(TradeHome::home_count(kind), Net::max_count(kind));
	const int64_t least = cash ? std::clamp<int64_t>(most, 1, kLeastMoney) : 1;
	const auto set_amount = [=](int64_t n) { hud->trade_n = std::clamp(n, least, std::max(most, least)); };
	set_amount(hud->trade_n);

	hud->_body_text(vformat("GIFT FOR %s", name), Hud::col_slate, 28);
	HBoxContainer *steps = UI::add(hud->panel_body, UI::row(8, BoxContainer::ALIGNMENT_CENTER));
	// At most ten large steps reach the limit. The small ones follow the amount, so that a rich farm can give little, too.
	const int64_t small = cash ? money_step(most / 10) : 1;
	const int64_t down = std::min(small, money_step(hud->trade_n - 1)), up = std::min(small, money_step(hud->trade_n));
	for (const int64_t step : { -10 * small, -down, up, 10 * small }) {
		const String amount = Hud::short_money(std::abs(step)).replace(".0", "");
		Button *button = UI::add(steps, UI::button((step < 0 ? "-" : "+") + amount, Hud::col_brown, cash ? 24 : 26, Vector2(cash ? 120 : 100, 70)));
		const int64_t whole = std::min(std::abs(step), small); // the sum stays round, also after the largest gift
		button->connect("pressed", hud->_refreshing([=] { set_amount((hud->trade_n + step) / whole * whole); }));
	}
	hud->panel_body->add_child(UI::label(Net::gift_text(kind, hud->trade_n), 36, Hud::col_slate));
	if (cash)
		hud->_body_text(vformat("UP TO $%s PER GIFT (ABOUT 30 MINUTES OF YOUR INCOME)", Hud::money(most)), Hud::col_bark, 20);
	hud->_body_text(vformat("IT COMES FROM YOUR FARM: NOTHING IS MADE FROM NOTHING%s", Net::instance->is_shared_map() ? "\nA TRUCK TAKES IT OVER THE MAP" : ""), kHint, 20);
	hud->_list_row("SEND GIFT", String(), Hud::col_bark, {
		{ "SEND", "d81b60"_c, hud->_refreshing([=] { send_gift(hud, peer, name); }) },
		{ "BACK", Hud::col_brown, hud->_refreshing([hud] { hud->trade_kind = String(); }) },
	});
}

} // namespace godot
