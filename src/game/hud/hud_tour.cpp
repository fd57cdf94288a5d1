// "--uitest": a tour of the HUD with a made-up friend, for a developer without a second device. Nothing is sent.

#include "game/friends/team_ui.h"
#include "game/hud/hud.h"
#include "game/hud/ui.h"
#include "game/management/farm_advisor.h"
#include "game/net/net.h"
#include "game/people/player.h"
#include "game/profile/save.h"
#include "game/world/world.h"
#include "support/fn_callable.h"
#include "support/timer.h"
#include "support/unix_now.h"

#include <godot_cpp/variant/callable_method_pointer.hpp>

namespace godot {

namespace {

constexpr int kFriend = 99;
constexpr char kName[] = "SALMA", kToken[] = "t99", kAvatar[] = "p:1", kNews[] = "BUILT THE DAIRY FARM!";

struct SampleAlert {
	const char *key, *title, *fix, *icon;
};
constexpr SampleAlert kAlerts[] = {
	{ "tip", "ANIMALS CAN GET SICK - THERE IS NO PHARMACY YET", "BUILD THE PHARMACY IN SERVICES ($500)", "medicine" },
	{ "m:x", "CHEESE FACTORY IS SHORT OF MILK", "UPGRADE THE COWS (MORE MILK)", "milk" },
	{ "v", "SICK ANIMALS (2) - THEY DIE WITHOUT MEDICINE", "BUY THE MEDICINE ON THE PHARMACY CARD", "medicine" },
};

struct Tour {
	Hud *hud;
	WeakNode<Button> chip{}; // the friend's

	void toasts() {
		hud->toast("GAME SAVED!", Hud::GOOD);
		hud->toast("A FOX! CHASE IT!", Hud::WARNING);
		hud->toast("NOT ENOUGH MONEY", Hud::REFUSAL);
		hud->toast("NOT ENOUGH MONEY", Hud::REFUSAL);
		hud->toast("NEW AREA GOALS: SEE GOALS > AREA");
		if (hud->world && hud->world->player)
			hud->fly_money(970, hud->world->player->get_position() + Vector3(0, 2, 0));
		then(4.5, &Tour::link_lost);
	}

	void link_lost() {
		hud->banner_hold = true;
		hud->_show_link_banner();
		hud->ask_friends("rejoin", "HOST YOUR GAME AGAIN?", "HOST AGAIN", Callable(), Callable());
		hud->push_note_texture(UI::icon("gift"), "DAILY TASK DONE!", "+$970");
		then(3, &Tour::link_back);
	}

	void link_back() {
		hud->_end_link_banner(true);
		hud->banner_hold = false;
		hud->toast(vformat("%s: %s", kName, kNews));
		then(3.5, &Tour::offer);
	}

	void offer() {
		hud->_prompt("t1", vformat("%s WANTS TO BUY 5 EGG FROM YOU FOR $302", kName), "ACCEPT", "NO", Callable(), Callable(),
				{ .icon = Hud::animal_icon("egg"), .sub = vformat("FAIR PRICE ABOUT $%d", Hud::fair_price("egg", 5)) });
		then(3.5, &Tour::meet);
	}

	void meet() {
		NetMember &member = Net::instance->members.add(kFriend, String(), 2);
		member.name = kName;
		member.progress = 42;
		member.avatar = kAvatar;
		Net::instance->set_unseen(kFriend, 3);
		if (hud->room_box) // else the farm is still being built
			fill_room_bar();
		hud->show_visit(kName, fn(hud, [] {}), callable_mp(hud, &Hud::set_follow), fn(hud, [] {}));
		hud->set_follow(true);
		hud->_feed_toast(kFriend, kNews);
		then(3, &Tour::alerts);
	}

	void fill_room_bar() {
		chip = UI::add(hud->room_box, hud->_room_chip(kFriend));
		if (Save::switches().has("--hosttools")) {
			VBoxContainer *tools = UI::add(chip.get(), UI::column(4));
			tools->set_position(Vector2(-44, 2));
			tools->add_child(hud->_room_go(nullptr, kFriend, 0, 38));
			tools->add_child(hud->_room_tool("mute", Hud::col_steel, "MUTE", [] {}));
			tools->add_child(hud->_room_tool("exit", Hud::col_crimson, "REMOVE FROM THE GAME", [] {}));
		} else if (!Net::instance->is_shared_map()) { // there the chip has it already
			hud->_room_go(chip.get(), kFriend, 12, 50);
		}
		hud->room_box->add_child(UI::holder(Vector2(0, 8)));
		hud->room_box->add_child(hud->_leave_chip());
	}

	void alerts() {
		if (FarmAdvisor *advisor = hud->world ? hud->world->advisor : nullptr; advisor && advisor->alerts.empty()) {
			advisor->put_off_scan(99);
			for (const SampleAlert &alert : kAlerts)
				advisor->alerts.push_back({ .title = alert.title, .fixes = { { alert.fix, hud->world->player->get_position() } }, .icon = alert.icon, .key = alert.key });
			hud->set_alert_count(int(advisor->alerts.size()));
		}
		hud->show_alerts();
		Save::switches().has("--chattest") ? then(2, &Tour::chat) : then(2.5, &Tour::trade);
	}

	void chat() {
		Net *net = Net::instance;
		if (NetMember *member = net->members.find(kFriend))
			member->token = kToken;
		const String me = Save::instance->net_token();
		const int64_t now = int64_t(unix_now());
		std::vector<ChatLine> &lines = net->chat.lines;
		lines.push_back({ "c0", kToken, kName, kAvatar, "HELLO TEAM!", "", now - 90, "" });
		lines.push_back({ "c1", kToken, kName, kAvatar, U"عندك دقيق؟ محتاجة 20", "", now - 60, me });
		lines.push_back({ "c2", me, "ME", "", U"أيوه هبعتلك هدية", "", now - 30, kToken });
		net->chat.team_unread = 1;
		net->chat.private_unread[kToken] = 3;
		if (chip)
			hud->_room_dm_badge(chip.get(), kFriend, 17, 6);
		hud->close_panel();
		net->emit_signal("chat_received", lines[1].to_dict());
		then(3, &Tour::private_chat);
	}

	void private_chat() {
		if (hud->team_ui)
			hud->team_ui->show_chat(kToken);
		then(2.5, &Tour::trade);
	}

	void trade() {
		hud->trade_peer = kFriend;
		hud->trade_side = "SELL";
		hud->_open_panel("FRIENDS", Hud::col_indigo, callable_mp(hud, &Hud::_fill_trade));
	}

	void then(double seconds, void (Tour::*step)()) const {
		after(hud, seconds, [tour = *this, step]() mutable { (tour.*step)(); });
	}
};

} // namespace

void Hud::_ui_test() {
	Tour{ this }.then(2, &Tour::toasts);
}

} // namespace godot
