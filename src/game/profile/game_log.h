#pragma once

#include <godot_cpp/classes/file_access.hpp>
#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/variant/string.hpp>

namespace godot {

// Keeps readable logs of this run and the one before, beside the program, on desktops only.
class GameLog : public Node {
	GDCLASS(GameLog, Node)

public:
	static GameLog *instance;

	GameLog();
	~GameLog();
	void _ready() override;
	void _process(double dt) override;
	void _notification(int what);

	void line(const String &msg);

protected:
	static void _bind_methods();

private:
	String log_dir_choice() const;
	void rotate() const;
	void write_header();
	void copy_engine_log();
	String engine_log_path() const;

	String log_dir;
	Ref<FileAccess> file;
	float perf_timer = 0;
	int64_t engine_len = -1; // bytes of the engine's log that are copied
};

} // namespace godot
