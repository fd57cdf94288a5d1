// Before a game is hosted or joined: which farm to bring, and how the farms are laid out.

#include "game/data/farm_data.h"
#include "game/hud/hud_own.h"
#include "game/hud/lang.h"
#include "game/hud/ui.h"
#include "game/map/shared_map.h"
#include "game/net/hotspot.h"
#include "game/net/net.h"
#include "game/profile/save.h"
#include "support/fn_callable.h"
#include "support/records.h"

#include <godot_cpp/classes/grid_container.hpp>

#include <algorithm>
#include <utility>

namespace godot {

namespace {

struct ThemeColor {
	const char *theme;
	const char *color;
};
constexpr ThemeColor kThemeColors[] = {
	{ "mountains", "81a86b" },
	{ "desert", "e9c46a" },
	{ "city", "90a4ae" },
	{ "volcano", "e57373" },
};

Color theme_color(const String &theme) {
	for (const ThemeColor &entry : kThemeColors)
		if (theme == entry.theme)
			return Color::html(entry.color);
	return "a5d6a7"_c;
}

Dictionary farm_slot(int index) {
	const Array &farms = Save::instance->farms;
	return index >= 0 && index < farms.size() ? as_dictionary(farms[index]) : Dictionary();
}

String progress_text(const Dictionary &farm) {
	if (!Save::has_progress(farm))
		return "NEW";
	return vformat(U"%d%% · $%s", FarmData::progress(read_dictionary(farm, "levels")).percent(), Hud::money(read_int64(farm, "money")));
}

// It is selected while `pick` has that value under that key
VBoxContainer *pick_tile(Hud *hud, Node *grid, const char *key, const Variant &value) {
	return Hud::_tile(grid, hud->pick.get(key, Variant()) == value, hud->_refreshing([hud, key, value] { hud->pick[key] = value; }), Hud::col_green, "e8f5e9"_c);
}

void farm_tiles(Hud *hud) {
	const Save *save = Save::instance;
	hud->_status_row("WHICH FARM DO YOU BRING?");
	GridContainer *grid = hud->_grid2();
	for (int i = 0; i < save->farms.size(); i++) {
		VBoxContainer *tile = pick_tile(hud, grid, "farm", i);
		Hud::_name_text(tile, Lang::t(read_text(farm_slot(i), "name")), 28, Hud::col_cocoa);
		if (i == save->active)
			Hud::_text(tile, "PLAYING NOW", 20, Hud::col_forest);
		Hud::_text(tile, progress_text(i == save->active ? save->farm_state() : read_dictionary(farm_slot(i), "farm")), 20, Hud::col_bark);
	}
	Hud::_text(hud->panel_body, "EVERYTHING YOU EARN TOGETHER GOES TO THIS FARM", 20, Hud::col_brown);
}

void mode_tiles(Hud *hud) {
	hud->_status_row("HOW DO YOU PLAY TOGETHER?");
	GridContainer *grid = hud->_grid2();
	const auto add = [&](const String &mode, GridContainer *preview, const String &blurb) {
		VBoxContainer *tile = pick_tile(hud, grid, "mode", mode);
		tile->add_child(preview);
		Hud::_text(tile, Hud::_mode_title(mode), 26, Hud::col_cocoa);
		Hud::_text(tile, blurb, 19, read_text(hud->pick, "mode") == mode ? Hud::col_forest : Hud::col_bark);
	};
	add(Net::mode_sep(), Hud::_swatch_grid(2, { { "a5d6a7"_c }, { "e0e0e0"_c } }, 96, 40), vformat(U"EACH ON OWN LAND · VISIT TO SEE A FRIEND · UP TO %d PLAYERS", Net::kMostPlayers));
	add(Net::mode_map(), Hud::_swatch_grid(2, std::vector<Hud::Swatch>(kMapFarms, { "66bb6a"_c }), 96, 18), vformat("UP TO %d FARMS SIDE BY SIDE, ROADS BETWEEN", kMapFarms));
}

void theme_tiles(Hud *hud) {
	hud->_status_row("WHAT IS AROUND THE FARMS?");
	GridContainer *grid = hud->_grid2();
	const Array &themes = SharedMap::theme_list();
	for (int i = 0; i < themes.size(); i++) {
		VBoxContainer *tile = pick_tile(hud, grid, "theme", themes[i]);
		UI::add(tile, UI::plate(UI::style_box(theme_color(themes[i]), 18)))->set_custom_minimum_size(Vector2(0, 52));
		Hud::_text(tile, read_text(SharedMap::theme_titles(), themes[i]), 25, Hud::col_cocoa);
		Hud::_text(tile, read_text(SharedMap::theme_blurbs(), themes[i]), 18, Hud::col_bark);
	}
}

} // namespace

String Hud::_mode_title(const String &mode) {
	return mode == Net::mode_map() ? "SHARED MAP" : "SEPARATE FARMS";
}

String Hud::Own::mode_and_theme(const String &mode, const String &theme) {
	const String title = read_text(SharedMap::theme_titles(), theme);
	return mode == Net::mode_map() && !title.is_empty() ? vformat(U"%s · %s", _mode_title(mode), title) : _mode_title(mode);
}

const FoundHost *Hud::Own::found_game(const String &address) {
	const std::vector<FoundHost> &found = Net::instance->found;
	const auto game = std::ranges::find(found, address, &FoundHost::address);
	return game == found.end() ? nullptr : &*game;
}

void Hud::_net_act(const String &act, const String &ip) {
	Save *save = Save::instance;
	if (save->farms.is_empty()) // a first farm gets its slot with the first save
		save->write_file();
	pick = dictionary_of({ { "act", act }, { "ip", ip }, { "farm", save->active }, { "mode", Net::mode_sep() }, { "theme", SharedMap::themes()[0] } });
	if (act == "join" && save->farms.size() == 1)
		_go_pick(); // there is nothing to choose
	else
		refresh_panel();
}

void Hud::_fill_pick() {
	const bool hosts = read_text(pick, "act") == "host", by_phone = read_flag(pick, "phone");
	const String mode = read_text(pick, "mode"), address = read_text(pick, "ip");
	const FoundHost *game = Own::found_game(address);
	const int farm = read_int(pick, "farm");
	const String farm_name = read_text(farm_slot(farm), "name");

	VBoxContainer *title = _lines(own->back_row([this] { pick = Dictionary(); }), 0);
	title->set_alignment(BoxContainer::ALIGNMENT_CENTER);
	_text(title, hosts ? String("HOST THE GAME") : vformat("JOIN %s'S GAME", game ? game->name : address), 32, col_indigo);
	if (hosts)
		_text(title, by_phone ? U"NO INTERNET · YOUR PHONE MAKES THE NETWORK" : U"SAME WI-FI", 20, col_teal);
	if (farm != Save::instance->active)
		_text(panel_body, vformat("YOUR FARM IS SAVED, THEN %s OPENS", farm_name), 21, col_rust);
	farm_tiles(this);

	const Callable go = fn(this, [this] { _go_pick(); });
	if (!hosts) {
		_foot_note(game ? vformat(U"%s · %s", farm_name, _mode_title(game->mode)) : farm_name);
		return _action_row({ { "JOIN", col_blue, go } });
	}
	mode_tiles(this);
	if (mode == Net::mode_map())
		theme_tiles(this);
	_foot_note(vformat(U"%s · %s", farm_name, Own::mode_and_theme(mode, read_text(pick, "theme"))));
	_action_row({ { by_phone ? "MAKE NETWORK + HOST" : "HOST THE GAME", col_green, go } });
}

void Hud::_go_pick() {
	const Dictionary choice = std::exchange(pick, Dictionary());
	Net *net = Net::instance;
	net->set_finding(false);
	if (auto *sheet = open_page<Own::FriendsPage>())
		sheet->finder_rests = true;
	if (read_flag(choice, "phone"))
		Hotspot::instance->start();
	const int farm = read_int(choice, "farm");
	if (farm != Save::instance->active)
		close_panel();
	// The session owns what follows: loading another farm frees this HUD.
	net->play_farm(farm, fn(net, [net, choice] { net->begin(read_text(choice, "act"), read_text(choice, "ip"), read_text(choice, "mode"), read_text(choice, "theme")); }));
}

} // namespace godot
