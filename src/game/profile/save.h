#pragma once

#include "support/files.h"
#include "support/switches.h"

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/variant/array.hpp>
#include <godot_cpp/variant/dictionary.hpp>
#include <godot_cpp/variant/string.hpp>

namespace godot {

class SaveTurn;

// The player's profile, settings and farms, and the only writer of the save file. Others change the fields below and
// then call write_file(): nothing is kept otherwise.
class Save : public Node {
	GDCLASS(Save, Node)

public:
	static Save *instance;
	static constexpr int kMostFarms = 6;

	String path = "user://save.json"; // "": this run has no save file

	// settings
	bool sound_on = true;
	bool music_on = true;
	bool moved = false; // the player has steered once: the hint is no longer needed
	bool notify_on = true;
	bool notify_asked = false;
	bool vibrate_on = true;
	double vol_music = 0.8;
	double vol_ambience = 0.8;
	double vol_effects = 0.8;
	double vol_voice = 0.8;
	bool voice_open = false;
	int zoom = 1; // 0 to 2
	int quality = 0; // of the picture: 0 full to 3 lowest
	bool quality_chosen = false; // by the player or by measuring; until then it depends on the machine
	String lang; // "" follows the system
	String name;
	String avatar;

	// what multiplayer and co-op keep from one run to the next
	String net_tok;
	int64_t net_nudge_at = 0; // Unix time
	String net_own_key; // that no other player has
	String net_keys; // of the latest sessions, the last one first: they let me in again
	Dictionary net_last;
	Dictionary net_done;
	Dictionary net_await;
	Dictionary net_ship;
	Dictionary net_gift;
	Dictionary coop;

	// The farms, { name, id, farm } each. `farm` is the one on the screen: the same Dictionary as that of the active slot,
	// but during a visit the friend's, while the player's own waits in `home_stash`.
	Array farms;
	int active = 0;
	Dictionary farm;
	Dictionary home_stash;
	bool visiting = false;

	int64_t writes = 0; // how many have reached the disk in this run
	bool unsaved = false; // the last write failed: what is new lasts only as long as the game runs
	bool unsaved_told = false; // as the player last heard
	static constexpr char kUnsavedText[] = "YOUR FARM CAN'T BE SAVED! MAKE ROOM ON THE DISK, OR ASK A GROWN-UP.";

	// Set when a save can't be read, until the title has said so: what was read in its place, and where the file is now.
	const char *read_instead = nullptr;
	String unread;

	// Another copy of the game has written the file. What this run had is in a file of its own, and nothing more is
	// written until the title screen has read the other copy's farm.
	bool overtaken = false;

	Save();
	~Save();
	void _ready() override;
	void _exit_tree() override;

	void write_file();
	bool catch_up(); // reads the file again if it has changed; only while no farm is open
	String set_aside() const; // the names of files that the player hasn't heard of yet
	void forget_set_aside(const String &told);
	void set_lang(const String &code);
	String net_token();

	Dictionary farm_state() const; // the player's own farm, also during a visit
	void begin_visit(const Dictionary &state);
	void end_visit();

	String farm_id(int i); // of the active farm when i < 0
	int farm_index(const String &id) const; // -1 when there is none
	void switch_farm(int i);
	bool new_farm();
	void delete_farm(int i);

	bool started() const;
	static bool has_progress(const Dictionary &state);
	static float farm_progress(const Dictionary &state); // 0 to 1

	// The words that the program was started with, and those of the debug file.
	static Array launch_args();
	static Switches switches() { return Switches(launch_args()); }

protected:
	static void _bind_methods() {}

private:
	void load_file();
	bool load_farms(const Dictionary &data);
	bool read_newest(Dictionary &data, SaveTurn &turn);
	String language() const;
	bool replace_file(const String &text);
	bool step_aside(const String &text);
	void ensure_ids();
	void play_slot(int i);
	Dictionary slot(int i) const;

	FileMark known; // the save file as this run last read or wrote it
};

} // namespace godot
