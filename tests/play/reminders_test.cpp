#include "game/economy/farm_gifts.h"
#include "game/profile/reminders.h"
#include "panel_play.h"

#include <godot_cpp/classes/engine.hpp>

namespace godot {
namespace {

using Calls = std::vector<std::string>;

class MadeUpPhone : public Node {
	GDCLASS(MadeUpPhone, Node)

public:
	Calls calls;

	void ask() { calls.push_back("ask"); }
	void remind(int id, const String &title, const String &line, int delay_s) { calls.push_back(text(vformat("%d %s: %s in %d", id, title, line, delay_s))); }
	void clear() { calls.push_back("clear"); }

protected:
	static void _bind_methods() {
		ClassDB::bind_method(D_METHOD("notifyAsk"), &MadeUpPhone::ask);
		ClassDB::bind_method(D_METHOD("notifySet", "id", "title", "text", "delay"), &MadeUpPhone::remind);
		ClassDB::bind_method(D_METHOD("notifyClear"), &MadeUpPhone::clear);
	}
};

struct Reminders : PanelPlay {
	MadeUpPhone *phone = nullptr;

	void plug_in() {
		static bool registered = false;
		if (!std::exchange(registered, true)) {
			GDREGISTER_CLASS(MadeUpPhone)
		}
		phone = memnew(MadeUpPhone);
		Engine::get_singleton()->register_singleton("VodoZaz", phone);
	}
	void TearDown() override {
		if (phone) {
			Engine::get_singleton()->unregister_singleton("VodoZaz");
			memdelete(phone);
		}
		PanelPlay::TearDown();
	}

	Calls heard() { return std::exchange(phone->calls, {}); }
	void put_away() { root->propagate_notification(Node::NOTIFICATION_APPLICATION_PAUSED); }
	void come_back() { root->propagate_notification(Node::NOTIFICATION_APPLICATION_RESUMED); }
};

TEST_F(Reminders, AreSetOnlyByThePlayersOwnFarm) {
	const std::string warehouse = "1 Kestova: YOUR WAREHOUSE IS FULL, COME COLLECT in 28800";
	plug_in();
	start();
	put_away();
	EXPECT_EQ(heard(), Calls()) << "in the menu";

	play();
	put_away();
	come_back();
	EXPECT_EQ(heard(), (Calls{ warehouse, "clear" }));
	world()->gifts->add_sent(1, 1);
	put_away();
	EXPECT_EQ(heard(), (Calls{ warehouse, "2 Kestova: A GIFT IS WAITING FOR YOU in 7200" }));

	visit_stored(saved().duplicate(true));
	put_away();
	EXPECT_EQ(heard(), Calls());
}

TEST_F(Reminders, AskOnceAndFollowTheSetting) {
	play();
	world()->gifts->grant("daily", 1, true);
	EXPECT_FALSE(Save::instance->notify_asked) << "on a desktop";

	plug_in();
	world()->gifts->grant("daily", 2, true);
	EXPECT_EQ(heard(), Calls{ "ask" });

	play_again();
	hud()->open_pause();
	wait(0.5);
	const auto flip = [this] { tap("NOTIFICATIONS"); };
	flip();
	put_away();
	EXPECT_EQ(heard(), Calls{ "clear" });
	flip();
	EXPECT_TRUE(Save::instance->notify_on);
	EXPECT_EQ(heard(), Calls());
}

} // namespace
} // namespace godot
