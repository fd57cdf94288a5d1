#pragma once

// Play-throughs in a game with made-up friends.

#include "game/friends/team_ui.h"
#include "game/hud/ui.h"
#include "game/net/net.h"
#include "game/net/voice_chat.h"
#include "play/panel_play.h"
#include "support/made_up_peer.h"

namespace godot {

class RoomPlay : public CompanyPlay {
public:
	RoomPlay() { frame_s = 0.05; }

	std::vector<MadeUpPeer *> friends; // by their ids, as in the room bar

	Hud *hud() const { return world()->hud; }
	Net *net() const { return Net::instance; }
	TeamUI *team() const { return hud()->team_ui; }

	void play_small_farm() {
		play_farm({ { "coop_a", 3 } }, { { "money", 500 } });
		hud()->set_drag_hint(false);
	}
	void host_game(int guests = 0, const String &mode = "sep") {
		play_small_farm();
		host_with({}, mode, "mountains");
		hud()->close_panel();
		fill_room(guests);
	}
	void fill_room(int guests) {
		const char *kNames[] = { "Salma", "Omar", "Maximiliane Wolf", "Rosalie", "Kim", "Noor", "Yusuf" };
		while (int(friends.size()) < guests)
			friends.push_back(&bring_in(kNames[friends.size()], { { "m", 12345 }, { "p", 42 } }, 10 + friends.size()));
		wait(0.6);
	}

	void let_news_pass() { step(20, 0.5); } // about who has joined, and the rewards for that

	void leaves(int who) {
		says(who, "bye");
		settle();
		friends[who]->close();
		settle();
	}
	void says(int who, const String &type, Entries entries = {}) {
		friends[who]->send(type, entries);
		settle();
	}
	void writes(int who, const String &words, const String &to = String(), const String &reaction = String()) {
		says(who, "chat", { { "id", vformat("id%d", ++written) }, { "t", words }, { "p", reaction }, { "to", to } });
	}

	static Rect2 on_screen(const Control *control) { return PanelPlay::on_screen(control); }
	template <class T>
	static T *around(Node *node) { return PanelPlay::around<T>(node); }

	void expect_on_screen(const Control *control) const {
		ASSERT_TRUE(control);
		EXPECT_TRUE(root->get_visible_rect().grow(1).encloses(on_screen(control))) << text(on_screen(control));
	}
	void picture(const std::string &name) { shot("room_" + name + (window == kWide ? "_wide" : "")); }

private:
	int written = 0;
};

} // namespace godot
