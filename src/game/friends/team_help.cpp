#include "game/friends/team_help.h"

#include "game/data/goods.h"
#include "game/hud/hud.h"
#include "game/hud/ui.h"
#include "game/net/net.h"
#include "game/profile/save.h"
#include "game/world/trade_home.h"
#include "game/world/world.h"
#include "support/countdown.h"
#include "support/fn_callable.h"
#include "support/lasting.h"
#include "support/timer.h"

#include <godot_cpp/classes/h_slider.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>
#include <map>

namespace godot {

namespace {

constexpr const char *kPrompt = "team_help";
constexpr float kCheck_s = 5;
constexpr double kAgainAfter_s = 360;
constexpr int kSpareAnimals = 1;
constexpr int kUsualAmount = 10; // of a good

constexpr int kSamplePeer = -1, kSampleStock = 34;

bool is_sample(int peer) {
	return peer < 1;
}

// When help was last suggested, by the friend's token and the kind. It outlasts this farm, which a visit ends.
std::map<std::pair<String, String>, double> &last_suggested() {
	static auto &all = lasting<std::map<std::pair<String, String>, double>>();
	return all;
}

String name_of(int peer) {
	return is_sample(peer) ? String("SALMA") : Net::instance->name_of(peer);
}

// A slider below the line that shows its value
struct Dial {
	Label *line = nullptr;
	HSlider *slider = nullptr;

	int64_t value() const { return slider ? int64_t(slider->get_value()) : 0; }
};

Dial add_dial(Node *box, HSlider *slider) {
	Label *line = UI::add(box, UI::label(String(), 26, Hud::col_slate));
	return { line, UI::add(box, slider) };
}

} // namespace

void TeamHelp::reset_statics() {
	last_suggested().clear();
}

void TeamHelp::_ready() {
	if (!Save::switches().has("--helptest"))
		return;
	after(this, 4, [this] {
		world->hud->close_panel();
		_suggest(kSamplePeer, "flour", kSampleStock);
	});
	after(this, 7, [this] {
		world->hud->close_panel();
		_amount(kSamplePeer, "flour", true);
	});
}

void TeamHelp::_process(double delta) {
	if (!runs_out(check_in, delta, kCheck_s))
		return;
	if (!asked_about.is_empty() && Net::instance->peer_by_token(asked_about) == 0)
		world->hud->_close_prompt(kPrompt);
	if (!_may_suggest())
		return;
	for (int peer : Net::instance->members.ids())
		if (_suggest_to(peer))
			return;
}

bool TeamHelp::_may_suggest() const {
	const Net *net = Net::instance;
	return net && net->in_session() && !net->visiting() && !world->visiting && !world->hud->has_prompt(kPrompt);
}

bool TeamHelp::_suggest_to(int peer) {
	const Net *net = Net::instance;
	if (!net->can_reach(peer))
		return false;
	const double now = Net::now_s();
	for (const String &kind : net->member(peer).needs.split(",", false)) {
		if (!World::is_known_good(kind))
			continue;
		const int have = TradeHome::home_count(kind);
		const std::pair asked_for = { net->token_of(peer), kind };
		const auto last = last_suggested().find(asked_for);
		if (have < (Net::is_animal(kind) ? kSpareAnimals : kPlenty) || (last != last_suggested().end() && now - last->second < kAgainAfter_s))
			continue;
		last_suggested()[asked_for] = now;
		_suggest(peer, kind, have);
		return true;
	}
	return false;
}

// While a question is open the friend's id may pass to somebody else, as the host's does: the token finds the right one.
Callable TeamHelp::_answer(int peer, std::function<void(int)> then) {
	return fn(this, [this, peer, then, token = Net::instance->token_of(peer)] {
		if (const int same = is_sample(peer) ? peer : Net::instance->peer_by_token(token); same != 0)
			then(same);
		else
			world->hud->toast("THIS PLAYER IS NOT CONNECTED", Hud::REFUSAL);
	});
}

void TeamHelp::_suggest(int peer, const String &kind, int have) {
	asked_about = Net::instance->token_of(peer);
	const auto choose_amount = [&](bool sell) { return _answer(peer, [this, kind, sell](int to) { _amount(to, kind, sell); }); };
	world->hud->_prompt(kPrompt, vformat("%s NEEDS %s - CAN YOU HELP?", name_of(peer), Good::full_title(kind)), "GIFT", "LATER", choose_amount(false), Callable(),
			{ .icon = Hud::animal_icon(kind), .sub = vformat(String::utf8("YOU HAVE %d · SEND A GIFT OR SELL IT"), have), .alt = RowAction{ "SELL", Hud::col_orange, choose_amount(true) }, .modest = true });
	UtilityFunctions::print("NETTEST help suggest ", name_of(peer), " ", kind, " have=", have);
}

void TeamHelp::_amount(int peer, const String &kind, bool sell) {
	const int have = is_sample(peer) ? kSampleStock : TradeHome::home_count(kind);
	const int most = std::clamp(have, 1, Net::max_count(kind));
	const int64_t fair = Hud::fair_price(kind, 1);

	VBoxContainer *box = UI::column(4);
	const Dial amount = add_dial(box, Hud::_slider(1, most, 1, Net::is_animal(kind) ? 1 : std::min(most, kUsualAmount)));
	const Dial price = sell ? add_dial(box, Hud::_slider(0, 3 * fair, std::max<int64_t>(1, fair / 10), fair)) : Dial();
	const auto write_lines = [amount, price] {
		amount.line->set_text(vformat("AMOUNT: %d", amount.value()));
		if (price.line)
			price.line->set_text(vformat(String::utf8("PRICE: $%d EACH · $%d IN ALL"), price.value(), amount.value() * price.value()));
	};
	write_lines();
	for (HSlider *slider : { amount.slider, price.slider })
		if (slider)
			slider->connect("value_changed", fn(box, write_lines));

	const Callable send = _answer(peer, [this, kind, sell, amount, price](int to) { _send(to, kind, sell, amount.value(), amount.value() * price.value()); });
	const Callable back = _answer(peer, [this, kind, have](int to) { _suggest(to, kind, have); });
	world->hud->_prompt(kPrompt, vformat(sell ? "SELL %s TO %s" : "GIFT %s TO %s", Good::full_title(kind), name_of(peer)), "SEND", "BACK", send, back,
			{ .icon = Hud::animal_icon(kind), .sub = vformat("YOU HAVE %d", have), .body = box, .automatic = false, .modest = true });
}

void TeamHelp::_send(int peer, const String &kind, bool sell, int n, int64_t price) {
	Hud *hud = world->hud;
	if (is_sample(peer)) {
		hud->toast(sell ? "SOLD (TEST)" : "GIFT SENT (TEST)", Hud::GOOD);
		UtilityFunctions::print("NETTEST help send sell=", sell, " n=", n, " price=", price);
		return;
	}
	const String refusal = sell ? Net::instance->send_offer(peer, "sell", kind, n, price) : Net::instance->send_gift(peer, kind, n);
	if (!refusal.is_empty())
		hud->toast(refusal, Hud::REFUSAL);
	else if (sell)
		hud->toast_now(vformat("WAITING FOR %s...", name_of(peer)));
	else
		hud->toast_now(vformat("GIFT SENT TO %s!", name_of(peer)), Hud::GOOD);
}

} // namespace godot
