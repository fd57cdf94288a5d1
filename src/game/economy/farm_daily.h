#pragma once

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>

#include <span>

namespace godot {

class World;

// Reasons to come back every day, by the device's calendar: a ladder of seven rewards, and three tasks with a chest.
class FarmDaily : public Node {
	GDCLASS(FarmDaily, Node)

public:
	struct Reward {
		float cash = 0; // minutes of income
		int boosts = 0, gold = 0, stars = 0;
		bool box = false;
	};
	static std::span<const Reward> rewards();
	static String reward_text(int step);
	static String task_text(const Dictionary &task);
	static String today();
	static int days_between(const String &a, const String &b); // 999 unless both are dates

	void _ready() override;
	void _process(double delta) override;

	bool active() const;
	bool can_claim() const { return active() && last != today(); }
	String claim(); // returns what it gave; empty when there was nothing to claim

	void make_tasks();
	void replace_lost_tasks(); // those that the farm can't do any more
	void event(const String &type, const String &kind, int64_t n);
	int done_count() const;

	void load_from(const Dictionary &d);
	Dictionary to_save() const;

	World *world = nullptr;
	int i = 0; // the step of the ladder that comes next
	String last; // the date of the last claim
	int streak = 0, weeks = 0;
	String tday; // the date of `tasks`
	Array tasks; // shaped like missions
	bool chest = false; // given for these tasks

protected:
	static void _bind_methods() {}

private:
	bool may_interrupt() const;
	void fill_up_tasks();
	Array pay_step(int step);
	void pay_task(const Dictionary &task);

	double check_t = 4; // real seconds
	String shown; // the date on which the tab last opened by itself
};

} // namespace godot
