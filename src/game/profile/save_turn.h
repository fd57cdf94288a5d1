#pragma once

#include <godot_cpp/variant/string.hpp>

namespace godot {

// One copy's turn at a save. The game may run several times on one save, and the engine can't lock a file. But only one
// can rename a folder: beside each save lies "….turn/free", and whoever reads or changes the save first gives that folder a
// name of his own. Every file that becomes the save, or has been it, passes through it.
//
// A copy that is killed leaves the folder under its name. After a moment the next one renames it all the same, and
// undoes what was begun. If the first was only slow, its next step fails, since the way leads through a folder that is
// gone: it has changed nothing behind the other's back, and takes a new turn.
class SaveTurn {
public:
	explicit SaveTurn(const String &path); // waits for the others
	~SaveTurn();
	SaveTurn(const SaveTurn &) = delete;

	explicit operator bool() const; // false: there was none to be had, or it has been taken over
	String draft() const { return folder.path_join(kDraft); }
	String fresh() const { return folder.path_join(kFresh); }
	bool replace(); // the save by `fresh`; the old one becomes the backup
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
