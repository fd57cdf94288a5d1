// The market's card and its five tabs.

#include "game/data/entry.h"
#include "game/data/farm_data.h"
#include "game/data/goods.h"
#include "game/data/regions.h"
#include "game/economy/trader_market.h"
#include "game/hud/hud_own.h"
#include "game/hud/lang.h"
#include "game/hud/ui.h"
#include "game/management/farm_security.h"
#include "game/people/hauler.h"
#include "game/sound/sfx.h"
#include "game/world/world.h"
#include "support/clock_text.h"
#include "support/fn_callable.h"
#include "support/records.h"

#include <godot_cpp/classes/line_edit.hpp>

#include <memory>
#include <utility>

namespace godot {

struct Hud::MarketRow {
	Ref<Texture2D> icon;
	String title, sub;
	RowAction action;
	Color sub_color = Hud::col_bark;
	Ref<Texture2D> badge{}; // over the icon's corner
};

namespace {

struct RoleFilter {
	const char *target; // of a helper who has that role
	const char *caption;
};
// clang-format off
constexpr RoleFilter kRoleFilters[] = {
	{ "@feed",      "FEEDS ANIMALS" },
	{ "flour_mill", "FILLS MACHINES" },
	{ "stall_egg",  "SELLS ON STALLS" },
	{ "truck",      "LOADS TRUCKS" },
};
// clang-format on

struct MarketPage : Hud::Page {
	VBoxContainer *hires = nullptr; // only on the tab of the helpers
	Label *countdown = nullptr; // only on the tab of the deals
	int seconds_shown = -1;
};

void market_note(Node *list, const String &text) {
	list->add_child(UI::wrapped(UI::label(text, 24, Hud::col_bark), 560));
}

Ref<Texture2D> offer_icon(const MarketOffer &offer) {
	switch (offer.type) {
		case MarketOffer::BOOST:
			return Hud::_boost_icon(offer.kind);
		case MarketOffer::HELPER:
			return Hud::helper_icon(Entry::of(offer.kind).dst());
		case MarketOffer::TOOL:
			return Hud::tool_icon(offer.kind);
		case MarketOffer::GOODS:
			break;
	}
	return Hud::item_icon(offer.kind);
}

const char *word_for(Barred barred) {
	return barred == Barred::SOLD ? "SOLD" : barred == Barred::LOCKED ? "LOCKED" : "MAX";
}

// All words by which a helper can be found, in both languages and in lower case
String search_text(const HelperOffer &helper, const String &role_text, const String &region) {
	String text = vformat("%s %s %s %s %s %s", helper.title, role_text, region, Lang::t(helper.title), Lang::t(role_text), Lang::t(region));
	const Array kinds = helper.entry.kinds();
	for (int i = 0; i < kinds.size(); i++)
		text += vformat(" %s %s", kinds[i], Lang::t(Good::title(kinds[i])));
	return text.to_lower();
}

Button *role_button(const RoleFilter &filter, bool selected) {
	auto *button = memnew(Button);
	button->set_custom_minimum_size(Vector2(138, 130));
	const Ref<StyleBox> face = selected ? UI::style_box("ffe082"_c, 16, "f9a825"_c, 3) : UI::style_box("fff8e1"_c, 16, "d7ccc8"_c, 3);
	UI::set_faces(button, face, face);
	VBoxContainer *inside = UI::add(button, UI::column(0), Control::PRESET_FULL_RECT, Rect2(6, 0, -12, 0));
	inside->add_child(UI::picture(Hud::helper_icon(filter.target), Vector2(0, 70)));
	inside->add_child(UI::wrapped(UI::label(filter.caption, 20, Hud::col_bark), 126));
	return button;
}

// "10.5": together, a pack's goods must cost what the pack costs
String price_of_one(int64_t price, int pack) {
	return price % pack == 0 ? itos(price / pack) : vformat("%.2f", double(price) / pack).trim_suffix("0");
}

// --- Goods

// The bank may have frozen the place for them since the row was made: then it isn't the money that is missing.
RowAction goods_action(Hud *hud, int64_t price, const std::function<Barred()> &barred, const std::function<bool()> &buy) {
	if (const Barred reason = barred(); reason != Barred::NO)
		return greyed(word_for(reason));
	return priced(price, fn(hud, [=] {
		if (hud->own->still_as_shown(barred() == Barred::NO))
			hud->own->afforded(buy());
	}));
}

void fill_deals(Hud *hud) {
	TraderMarket *market = hud->market;
	for (int i = 0; i < int(market->offers.size()); i++) {
		const MarketOffer &offer = market->offers[i];
		const String deal = TraderMarket::deal_text(offer);
		const auto barred = [market, i, offer] { return i < int(market->offers.size()) && market->offers[i] == offer ? market->barred(offer) : Barred::SOLD; };
		const RowAction buy = goods_action(hud, offer.price, barred, [market, i] { return market->buy(i); });
		Hud::_market_row(hud->panel_body, { offer_icon(offer), TraderMarket::offer_text(offer), deal, buy, offer.mult < 1 ? Hud::col_forest : Hud::col_crimson });
	}
}

void fill_packs(Hud *hud) {
	VBoxContainer *list = hud->panel_body;
	TraderMarket *market = hud->market;
	market_note(list, "PACKS DELIVERED TO YOUR FARM");
	const Array open = market->buyable_goods();
	for (int i = 0; i < TraderMarket::trade_goods().size(); i++) {
		const String good = TraderMarket::trade_goods()[i];
		const int pack = TraderMarket::pack_size(good);
		const int64_t price = TraderMarket::rush_price(good);
		const RowAction buy = goods_action(hud, price, [=] { return market->barred(good, pack); }, [=] { return market->rush_buy(good); });
		const String title = vformat("%d %s", pack, Good::name_of(good));
		if (open.has(good))
			Hud::_market_row(list, { Hud::item_icon(good), title, vformat("$%s EACH", price_of_one(price, pack)), buy });
		else
			Hud::_market_row(list, { Hud::item_icon(good), title, TraderMarket::gate_text(good, *hud->world), buy, "9e9e9e"_c });
	}
}

void fill_sales(Hud *hud) {
	VBoxContainer *list = hud->panel_body;
	TraderMarket *market = hud->market;
	World *world = hud->world;
	const int eggs = world->gold_eggs;
	const int64_t next = world->gold_egg_value(eggs + 1) - world->gold_egg_value(eggs);
	const String worth = vformat(eggs == 0 ? "YOUR PIG FINDS THEM ($%d EACH)" : "NEXT EGG: $%d", next);
	const RowAction sell_eggs = { "SELL $" + Hud::money(world->gold_egg_value(eggs)), "ffa000"_c, fn(hud, [=] {
		if (hud->own->still_as_shown(world->gold_eggs == eggs))
			market->sell_gold_eggs();
	}) };
	Hud::_market_row(list, { Hud::golden_egg_icon(), vformat("GOLDEN EGGS x%d", eggs), worth, eggs == 0 ? greyed("NONE") : sell_eggs, Hud::col_rust });

	market_note(list, "QUICK CASH AT UP TO 75% PRICE\nCUSTOMERS GET LESS HAPPY");
	const Array held = market->held_goods();
	if (held.is_empty())
		market_note(list, "NOTHING TO SELL YET");
	for (int i = 0; i < held.size(); i++) {
		const String good = held[i];
		const int count = market->held_count(good);
		const int64_t each = market->sell_price(good);
		const Callable sell = fn(hud, [=] {
			if (hud->own->still_as_shown(market->sell_price(good) == each))
				hud->own->still_as_shown(market->sell(good, count) > 0); // or the helpers were quicker
		});
		Hud::_market_row(list, { Hud::item_icon(good), vformat("%s x%d", Good::name_of(good), count), vformat("$%d EACH", each), { "SELL $" + Hud::money(each * count), Hud::col_orange, sell } });
	}
}

// --- Buildings

void fill_buildings(Hud *hud) {
	VBoxContainer *list = hud->panel_body;
	TraderMarket *market = hud->market;
	market_note(list, "NEW HOUSES, FIELDS AND FACTORIES ARE\nBUILT ON THE LAND BEHIND YOUR FARM");
	const Array kinds = market->extra_kinds();
	for (int i = 0; i < kinds.size(); i++) {
		const String kind = kinds[i];
		const Array row = read_array(FarmData::kinds(), kind);
		const bool staffed = String(row[FarmData::ENTRY_KIND]) == "field" || String(row[FarmData::ENTRY_KIND]) == "machine";
		const int bought = hud->world->extra_count(kind);
		const Callable buy = fn(hud, [=] {
			if (hud->own->accepted(market->buy_extra(kind)))
				hud->close_panel();
		});
		Hud::_market_row(list, { Hud::kind_icon(kind), row[FarmData::TITLE], bought > 0 ? vformat("YOU BOUGHT %d", bought) : String(staffed ? "+2 WORKERS" : ""), priced(market->extra_price(kind), buy) });
	}
}

// --- Guards, helpers and tools

void add_guard_row(Hud *hud) {
	World *world = hud->world;
	const Entry entry = Entry::of("guards");
	if (!world->security || !world->is_offered(entry))
		return;
	const int64_t price = world->next_cost(entry);
	const Callable hire = fn(hud, [=] {
		if (hud->own->still_as_shown(world->next_cost(entry) == price) && hud->own->accepted(world->hire_guard()))
			hud->refresh_panel();
	});
	const String count = vformat("GUARDS %d - THE FARM ASKS FOR %d", world->security->guards_hired, world->security->guard_capacity());
	market_note(hud->panel_body, "GUARDS");
	Hud::_market_row(hud->panel_body, { Hud::helper_icon("stall"), "HIRE A GUARD", count, price < 1 ? greyed("MAX") : priced(price, hire) });
}

void fill_more(Hud *hud) {
	VBoxContainer *list = hud->panel_body;
	TraderMarket *market = hud->market;
	add_guard_row(hud);
	market_note(list, "HIRE MORE HELPERS");
	list->add_child(Hud::_line_edit(hud->hire_search, "SEARCH: NAME, GOODS OR PLACE", false, hud->own->text_handler([hud](const String &text) {
		hud->hire_search = text;
		hud->_fill_hires(); // not the whole list: the field keeps its focus
	})));
	hud->_helper_legend();
	hud->open_page<MarketPage>()->hires = UI::add(list, UI::column(10));
	hud->_fill_hires();
	if (const int unopened = market->unopened_posts(); unopened > 0)
		market_note(list, unopened == 1 ? String("1 MORE HELPER OPENS AS YOUR FARM GROWS. BUY IT ON ITS TILE, THEN HIRE MORE HERE")
										: vformat("%d MORE HELPERS OPEN AS YOUR FARM GROWS. BUY THE FIRST ONE ON ITS TILE, THEN HIRE MORE HERE", unopened));

	market_note(list, "TOOLS");
	for (const MarketTool &tool : TraderMarket::tools()) {
		const RowAction buy = priced(market->tool_price(tool.kind), fn(hud, [hud, market, &tool] {
			if (hud->own->afforded(market->buy_tool(tool.kind)))
				hud->refresh_panel(); // even while the search field has the focus
		}));
		Hud::_market_row(list, { Hud::tool_icon(tool.kind), tool.title, vformat("OWNED %d", market->tool_level(tool.kind)), market->tool_maxed(tool.kind) ? greyed("MAX") : buy });
	}
}

// --- The tabs

struct MarketTab {
	const char *name;
	void (*fill)(Hud *);
};
// clang-format off
constexpr MarketTab kTabs[] = {
	{ "DEALS", fill_deals },
	{ "BUY",   fill_packs },
	{ "SELL",  fill_sales },
	{ "BUILD", fill_buildings },
	{ "MORE",  fill_more },
};
// clang-format on

} // namespace

void Hud::show_market(TraderMarket *p_market) {
	market = p_market;
	if (market_button)
		return;
	market_button = _side_button("MARKET", col_green, fn(this, [this] { _show_market(); }));
	_layout_side();
	market->connect("changed", fn(this, [this] {
		const auto *card = open_page<MarketPage>();
		if (!card)
			return;
		if (card->hires && typing() && !own->panel.finger) // a helper was hired: the search field keeps its focus
			_fill_hires();
		else
			request_refresh();
	}));
}

void Hud::_show_market() {
	if (!market)
		return;
	VBoxContainer *box = _modal_card();
	box->add_child(UI::label("TRADERS MARKET", 50, col_green));
	HBoxContainer *tabs = UI::add(box, UI::row(6, BoxContainer::ALIGNMENT_CENTER));
	for (const MarketTab &tab : kTabs) {
		Button *button = UI::add(tabs, UI::button(tab.name, market_tab == tab.name ? col_orange : col_brown, 22, Vector2(112, 96)));
		button->set_icon_alignment(HORIZONTAL_ALIGNMENT_CENTER); // above the word: there is no room beside it
		button->set_vertical_icon_alignment(VERTICAL_ALIGNMENT_TOP);
		button->add_theme_constant_override("icon_max_width", 40);
		UI::on_press(button, [this, &tab] {
			market_tab = tab.name;
			_show_market();
		});
	}
	Label *countdown = UI::add(box, UI::label(String(), 24, col_bark));
	auto card = std::make_unique<MarketPage>();
	card->countdown = market_tab == "DEALS" ? countdown : nullptr;
	page = std::move(card);
	panel_body = scrolling_list(box, Vector2(590, 790), 10);
	panel_fill = fn(this, [this] { _fill_market(); });
	_fill_market();
	own->close_button(box);
}

void Hud::Own::market_tick() {
	auto *card = hud->open_page<MarketPage>();
	if (!card || !card->countdown)
		return;
	const int left = hud->market->refresh_in();
	if (std::exchange(card->seconds_shown, left) != left)
		card->countdown->set_text("NEW OFFERS IN " + minutes_and_seconds(left));
}

void Hud::_fill_market() {
	for (const MarketTab &tab : kTabs)
		if (market_tab == tab.name)
			tab.fill(this);
}

void Hud::_market_row(Node *list, const MarketRow &content) {
	HBoxContainer *row = UI::add(list, UI::row(10));
	Control *place = UI::add(row, UI::holder(Vector2(100, 100)));
	place->set_v_size_flags(Control::SIZE_SHRINK_CENTER);
	UI::add(place, _icon_frame(content.icon, 100), Control::PRESET_FULL_RECT);
	if (content.badge.is_valid())
		UI::add(place, UI::picture(content.badge), Control::PRESET_TOP_LEFT, Rect2(56, 56, 46, 46));
	row->add_child(row_lines(UI::label(content.title, 28, col_slate), UI::label(content.sub, 20, content.sub_color), 240));
	row->add_child(row_button(content.action, 26, Vector2(200, 76)));
}

void Hud::_helper_legend() {
	HBoxContainer *legend = UI::add(panel_body, UI::row(6));
	for (const RoleFilter &filter : kRoleFilters) {
		const String role = Hauler::role_of(filter.target);
		UI::on_press(UI::add(legend, role_button(filter, role == hire_role)), [this, role] {
			Sfx::instance->play("ui_tap");
			hire_role = role == hire_role ? String() : role;
			refresh_panel();
		});
	}
}

void Hud::_fill_hires() {
	const auto *card = open_page<MarketPage>();
	if (!card || !card->hires)
		return;
	VBoxContainer *list = card->hires;
	UI::free_children(list);
	const String query = hire_search.strip_edges().to_lower();
	String heading; // the region of the last row
	for (const HelperOffer &helper : market->helper_offers()) {
		const String target = helper.entry.dst(), job = TraderMarket::helper_role_text(helper.entry);
		const String region = Region::title_of(helper.entry.region());
		if ((!hire_role.is_empty() && Hauler::role_of(target) != hire_role) || (!query.is_empty() && !search_text(helper, job, region).contains(query)))
			continue;
		if (std::exchange(heading, region) != region)
			market_note(list, region);

		const Array kinds = helper.entry.kinds();
		const RowAction hire = { "+1  $" + money(helper.price), col_green, fn(this, [this, helper] { own->afforded(market->hire(helper.id, helper.price)); }) };
		_market_row(list, { helper_icon(target), helper.title, vformat("%s\nYOU HAVE %d", job, world->level_of(helper.id) + helper.hired), hire, col_bark, kinds.is_empty() ? Ref<Texture2D>() : animal_icon(kinds[0]) });
	}
	if (heading.is_empty())
		market_note(list, "NO HELPER FOUND");
}

} // namespace godot
