#include "game/sound/sound_table.h"

#include "support/fixture.h"

#include <godot_cpp/classes/audio_stream.hpp>
#include <godot_cpp/classes/file_access.hpp>
#include <godot_cpp/classes/reg_ex.hpp>
#include <godot_cpp/classes/reg_ex_match.hpp>
#include <godot_cpp/classes/resource_loader.hpp>

#include <filesystem>
#include <set>

namespace godot {

using SoundTable = KestovaTest;

// The game itself ignores a missing file silently.
TEST_F(SoundTable, EverySoundHasItsFilesAndEveryFileItsSound) {
	std::set<std::string> wanted(std::begin(music_tracks), std::end(music_tracks)), there;
	for (const Sound &sound : sound_table())
		for (const String &path : sound.paths())
			wanted.insert(text(path));
	for (const std::string bed : ambience_beds)
		wanted.insert("res://assets/sfx/amb/" + bed + ".ogg");
	for (const auto &file : std::filesystem::recursive_directory_iterator(KESTOVA_PROJECT_DIR))
		if (file.path().extension() == ".wav" || file.path().extension() == ".ogg")
			there.insert("res://" + file.path().lexically_relative(KESTOVA_PROJECT_DIR).string());
	EXPECT_EQ(wanted, there);
	for (const std::string &path : wanted) {
		const Ref<AudioStream> stream = ResourceLoader::get_singleton()->load(path.c_str());
		EXPECT_TRUE(stream.is_valid() && stream->get_length() > 0.02) << path;
	}
}

TEST_F(SoundTable, EveryIdThatTheSourcesPlayIsKnown) {
	// what is handed to Sfx or to a helper that passes it on, or put into a variable named "sound"
	const Ref<RegEx> plays = RegEx::create_from_string(R"((?:\bplay|_play(?=\(INTERNED)|->loop|play_at|sound)(\((?:[^()]|(?1))*\))|(?<!bool )sound = [^;]*;)");
	const Ref<RegEx> ids = RegEx::create_from_string(R"re((?<![=!]= )"([a-z][a-z_0-9]*[a-z0-9])")re");
	std::set<std::string> played;
	for (const auto &file : std::filesystem::recursive_directory_iterator(KESTOVA_PROJECT_DIR "/../src")) {
		if (file.path().extension() != ".cpp")
			continue;
		const Array calls = plays->search_all(FileAccess::get_file_as_string(file.path().c_str()));
		for (int call = 0; call < calls.size(); call++) {
			const Array words = ids->search_all(Ref<RegExMatch>(calls[call])->get_string());
			for (int i = 0; i < words.size(); i++) {
				const String id = Ref<RegExMatch>(words[i])->get_string(1);
				EXPECT_TRUE(find_sound(id) || id == "thunder") << text(id) << " in " << file.path();
				played.insert(text(id));
			}
		}
	}
	EXPECT_GT(played.size(), 40u) << "the search has gone blind";
}

} // namespace godot
