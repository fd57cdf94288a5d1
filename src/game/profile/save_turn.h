#pragma once

#include <godot_cpp/variant/string.hpp>

namespace godot {

// One copy's turn at a save. Several copies of the game may run on one save, and the engine can't lock a file. But only
// one can rename a folder: beside each save is "….turn/free", and before a copy reads or changes the save, it gives that
// folder a name of its own. Every file that becomes the save, or was the save, passes through the folder.
//
// A copy that is killed leaves the folder under its name. After a moment the next copy renames it anyway, and undoes what
// was begun. If the first was only slow, its next step fails, because its path leads through a folder that is gone: it
// has changed nothing behind the other's back, and takes a new turn.
class SaveTurn {
public:
	explicit SaveTurn(const String &path); // waits for the others
	~SaveTurn();
	SaveTurn(const SaveTurn &) = delete;

	explicit operator bool() const; // false: it got no turn, or another copy has taken it over
	String draft() const { return folder.path_join(kDraft); }
	String fresh() const { return folder.path_join(kFresh); }
	bool replace(); // replaces the save by `fresh`; the old one becomes the backup
	bool take_away(const String &to);

private:
	String old() const { return folder.path_join(kOld); }
	bool take(bool from_anybody);
	void clear_away();
	void settle(const String &left);

	static constexpr char kDraft[] = "draft", kFresh[] = "new", kOld[] = "old";

	const String path;
	const String shared; // holds the one folder, and so it can't be made twice
	const String folder; // its name during this turn, which no other turn has
};

} // namespace godot
