#include "game/profile/reminders.h"

#include "game/economy/farm_gifts.h"
#include "game/hud/lang.h"
#include "game/profile/save.h"
#include "game/world/world.h"

#include <godot_cpp/classes/engine.hpp>

namespace godot {

namespace {

constexpr char kPlugIn[] = "VodoZaz";

struct Reminder {
	int id;
	const char *text;
	int delay_s;
	bool needs_a_gift;
};
// clang-format off
constexpr Reminder kReminders[] = {
	{ 1, "YOUR WAREHOUSE IS FULL, COME COLLECT", 8 * 3600, false },
	{ 2, "A GIFT IS WAITING FOR YOU",            2 * 3600, true  },
};
// clang-format on

bool reminders_on() {
	return Save::instance && Save::instance->notify_on;
}

} // namespace

Object *farm_net() {
	Engine *engine = Engine::get_singleton();
	return engine->has_singleton(kPlugIn) ? engine->get_singleton(kPlugIn) : nullptr;
}

void notify_ask() {
	Object *phone = farm_net();
	if (!phone || !reminders_on() || Save::instance->notify_asked)
		return;
	Save::instance->notify_asked = true;
	Save::instance->write_file();
	phone->call("notifyAsk");
}

void notify_set(const World *world) {
	Object *phone = farm_net();
	if (!phone || !world || !reminders_on() || world->visiting)
		return;
	for (const Reminder &reminder : kReminders)
		if (!reminder.needs_a_gift || !world->gifts->waiting.is_empty())
			phone->call("notifySet", reminder.id, "Kestova", Lang::t(reminder.text), reminder.delay_s);
}

void notify_clear() {
	if (Object *phone = farm_net())
		phone->call("notifyClear");
}

} // namespace godot
