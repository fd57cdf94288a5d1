#pragma once

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

class World;

// Plays the game for long unattended runs. While the world makes the farmer follow the guide, this does the chores and,
// once a minute, the next of its commands, which between them touch every shop and panel. It logs all that it does.
class BotActions : public Node {
	GDCLASS(BotActions, Node)

public:
	static void reset_statics();
	void _process(double delta) override;
	String _do(const String &command); // returns what came of it

	World *world = nullptr;

protected:
	static void _bind_methods() {}

private:
	struct Command {
		const char *name;
		String (BotActions::*run)();
	};
	static const Command kCommands[];

	void _do_chores();
	void _sell_golden_eggs();
	void _log_place() const;
	void _log_hour();
	void _run_next_command();

	bool _can_spare(int64_t price) const;
	String _affordable_pet(std::initializer_list<const char *> kinds) const; // the first that the farm lacks, or ""
	void _close_panel_in(double seconds);

	String _buy_pet();
	String _take_loan();
	String _buy_building();
	String _buy_medicine(); // "" when none is needed
	String _check_medicine();
	String _open_gift();
	String _use_boost();
	String _sell_goods();
	String _read_alerts();
	String _hire_helper();
	String _improve_horse();
	String _move_building();
	String _buy_outfit();
	String _buy_decor();
	String _buy_deal();
	String _toggle_pet();
	String _pause();
	String _pay_bank();

	float command_s = 20, place_s = 5, chores_s = 8; // until each is due

	// Of the whole run: moving a building makes a new world, and a new bot with it.
	inline static int commands_run = 0, buildings_moved = 0, hours_logged = 0;
};

} // namespace godot
