// The FRIENDS sheet's page for buying from one friend, selling to him, and giving.

#include "game/data/farm_data.h"
#include "game/data/goods.h"
#include "game/friends/avatar_view.h"
#include "game/friends/coop_ui.h"
#include "game/friends/farm_coop.h"
#include "game/hud/hud_own.h"
#include "game/hud/ui.h"
#include "game/net/net.h"
#include "game/stations/producer.h"
#include "game/world/trade_home.h"
#include "support/fn_callable.h"
#include "support/timer.h"

#include <godot_cpp/classes/grid_container.hpp>
#include <godot_cpp/classes/line_edit.hpp>
#include <godot_cpp/classes/viewport.hpp>

#include <algorithm>
#include <cmath>
#include <cstdlib>

namespace godot {

namespace {

constexpr HorizontalAlignment kCentred = HORIZONTAL_ALIGNMENT_CENTER;
constexpr const char *kAnimalKinds[] = { "a:egg", "a:hen", "a:milk", "a:calf", "a:fish" };
constexpr double kLaidOut_s = 0.1;
constexpr float kTwoLines = 52;
constexpr int kLongestPrice = 15; // digits; twenty would overflow

const Color kPaleOrange = "fff3e0"_c;

// How many the home farm can part with, or take
int available(const String &kind, bool selling) {
	return selling ? TradeHome::home_count(kind) : TradeHome::home_room(kind);
}

String stock_text(const String &kind, int count, bool selling) {
	const bool animal = Net::is_animal(kind);
	const String stock = selling ? vformat("YOU HAVE %d", count) : animal || count == 0 ? vformat("ROOM FOR %d", count) : String("YOUR FARM USES IT");
	const int in_one = animal ? Producer::per_level(Good::product_of(kind)) : 1;
	return in_one > 1 ? vformat(U"%s · 1 = %d %s", stock, in_one, Good::title(kind)) : stock;
}

void set_trade(Hud *hud, const String &kind, int64_t n) {
	hud->trade_kind = kind;
	hud->trade_n = n;
	hud->trade_price = itos(Hud::fair_price(kind, n));
}

// What was picked for selling stays picked for giving, and the other way round.
void pick_trade_side(Hud *hud, const String &picked) {
	if (!hud->trade_kind.is_empty() && picked != "BUY" && hud->trade_side != "BUY" && TradeHome::home_count(hud->trade_kind) >= 1)
		set_trade(hud, hud->trade_kind, std::max<int64_t>(hud->trade_n, 1));
	else
		hud->trade_kind = String();
	hud->trade_side = picked;
	hud->trade_kinds.clear();
	hud->refresh_panel();
}

// The amount is set below the list, which on a big farm is several screens long.
void pick_trade_kind(Hud *hud, const String &kind) {
	set_trade(hud, kind, 1);
	after(hud->panel_body, kLaidOut_s, [body = hud->panel_body] { Hud::_kb_show(Object::cast_to<Control>(body->get_child(-1))); });
}

void send_offer(Hud *hud) {
	hud->get_viewport()->gui_release_focus();
	if (!hud->trade_price.is_valid_int() || hud->trade_price.to_int() < 0)
		return hud->toast("TYPE A PRICE", Hud::REFUSAL);
	const String refusal = Net::instance->send_offer(hud->trade_peer, hud->trade_side == "SELL" ? "sell" : "buy", hud->trade_kind, int(hud->trade_n), hud->trade_price.to_int());
	if (refusal.is_empty()) {
		hud->toast_now(vformat("WAITING FOR %s...", Net::instance->name_of(hud->trade_peer)));
		hud->trade_kind = String();
	} else {
		hud->toast(refusal, Hud::REFUSAL);
	}
	hud->refresh_panel();
}

} // namespace

int64_t Hud::fair_price(const String &kind, int64_t n) {
	return n * FarmCoop::fair_value(kind, 1);
}

// The goods of a working farm come and go. So that no tile jumps away from under the finger, each keeps its place while the
// page is open, and new ones are added at the end, but not while an amount is being set below.
void Hud::_list_trade_kinds() {
	if (!trade_kinds.empty() && !trade_kind.is_empty())
		return;
	const auto add = [this](const String &kind) {
		if (available(kind, trade_side != "BUY") > 0 && std::ranges::find(trade_kinds, kind) == trade_kinds.end())
			trade_kinds.push_back(kind);
	};
	const Array goods = FarmData::prices().keys();
	for (int i = 0; i < goods.size(); i++)
		add(goods[i]);
	std::ranges::for_each(kAnimalKinds, add);
}

void Hud::_fill_trade() {
	const Net *net = Net::instance;
	if (!net->members.has(trade_peer)) {
		trade_peer = 0;
		return _fill_friends();
	}
	const String name = net->name_of(trade_peer);
	HBoxContainer *header = own->back_row([this] { trade_peer = 0; });
	UI::add(header, member_avatar(trade_peer, 72))->set_v_size_flags(Control::SIZE_SHRINK_CENTER);
	VBoxContainer *title = _lines(header, 0);
	_text(title, "TRADE WITH " + name, 30, col_orange);
	_text(title, CoopUI::trade_bonus_text(), 19, col_brown);
	_seg({ { "BUY", "BUY" }, { "SELL", "SELL" }, { "GIFT", "GIFT" } }, trade_side, [this](const String &side_picked) { pick_trade_side(this, side_picked); }, col_orange);

	for (const TradeOffer &offer : net->my_offers())
		if (offer.peer == trade_peer)
			_text(_card(kPaleOrange, "ffcc80"_c), vformat(offer.buys() ? "WAITING: BUY %s FOR $%d" : "WAITING: SELL %s FOR $%d", Net::gift_text(offer.kind, offer.n), offer.price), 22, "8a4b12"_c);

	if (trade_side == "GIFT")
		return own->fill_in_card([&] { CoopUI::gift_page(this, trade_peer, name); });
	_trade_list(name);
	if (!trade_kind.is_empty())
		_trade_composer(name);
}

void Hud::_trade_list(const String &name) {
	const bool selling = trade_side == "SELL";
	_status_row(vformat(selling ? "WHAT DO YOU WANT TO SELL TO %s?" : "WHAT DO YOU WANT TO BUY FROM %s?", name));
	GridContainer *grid = _grid2();
	grid->set_columns(3);
	_list_trade_kinds();
	for (const String &kind : trade_kinds) {
		const int count = available(kind, selling);
		VBoxContainer *tile = _tile(grid, kind == trade_kind, _refreshing([this, kind] { pick_trade_kind(this, kind); }), col_orange, kPaleOrange);
		tile->set_alignment(BoxContainer::ALIGNMENT_CENTER);
		tile->add_child(UI::picture(animal_icon(kind), Vector2(0, 70)));
		_text(tile, Good::title(kind), 22, col_cocoa, kCentred);
		if (const String house = Good::house_of(kind); !house.is_empty())
			_text(tile, house, 17, col_bark, kCentred);
		Label *stock = _text(tile, stock_text(kind, count, selling), 17, col_bark, kCentred);
		if (!selling)
			stock->set_custom_minimum_size(Vector2(0, kTwoLines)); // or the tiles would grow and shrink with the farm's needs
		_text(tile, vformat("$%d EACH", fair_price(kind, 1)), 17, col_forest, kCentred);
	}
	if (grid->get_child_count() == 0)
		_text(panel_body, selling ? "NOTHING YET" : "YOUR FARM HAS NOTHING THAT USES MORE GOODS", 22, col_taupe, kCentred);
}

void Hud::_trade_composer(const String &name) {
	const bool selling = trade_side == "SELL";
	const int most = std::clamp(available(trade_kind, selling), 1, Net::max_count(trade_kind));
	const int64_t left = std::clamp<int64_t>(trade_n, 1, most);
	if (left != trade_n && trade_price.is_valid_int()) // keeps the price of each
		trade_price = itos(int64_t(std::ceil(double(trade_price.to_int()) * left / trade_n)));
	trade_n = left;

	VBoxContainer *card = _card(UI::white, col_sand, 24);
	_text(card, vformat(selling ? "SELL %s TO %s" : "BUY %s FROM %s", Good::full_title(trade_kind), name), 28, col_cocoa);
	HBoxContainer *row = UI::add(card, UI::row(10));
	const auto add_step = [&](int step) {
		Button *button = UI::add(row, _btn(vformat("%+d", step), step < 0 ? col_brown : col_green, 25, 80));
		button->set_custom_minimum_size(Vector2(std::abs(step) == 10 ? 96 : 82, 80));
		button->set_v_size_flags(Control::SIZE_SHRINK_CENTER);
		button->connect("pressed", _refreshing([this, step, most] { set_trade(this, trade_kind, std::clamp<int64_t>(trade_n + step, 1, most)); }));
	};
	add_step(-10);
	add_step(-1);
	VBoxContainer *amount = _lines(row, 0);
	amount->add_child(UI::label(itos(trade_n), 46, col_cocoa));
	amount->add_child(UI::label("AMOUNT", 17, col_brown));
	add_step(1);
	add_step(10);

	_text(card, vformat("PRICE (FAIR PRICE ABOUT $%d)", fair_price(trade_kind, trade_n)), 21, col_bark);
	LineEdit *price = UI::add(card, own->field_for(trade_price, "$", true));
	price->set_max_length(kLongestPrice);
	_action_row({ { "OTHER ITEM", col_brown, _refreshing([this] { trade_kind = String(); }) }, { "SEND", col_green, fn(price, [this, price] {
		trade_price = Own::number_in(price->get_text());
		send_offer(this);
	}) } });
}

} // namespace godot
