#include "support/fixture.h"

#include "core/clock.h"
#include "core/log.h"
#include "core/message_queue.h"
#include "net/network.h"
#include "sound/sound.h"
#include "support/start_game.h"

#include <godot_cpp/classes/display_server.hpp>
#include <godot_cpp/classes/input.hpp>
#include <godot_cpp/classes/os.hpp>
#include <godot_cpp/classes/time.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>
#include <cmath>
#include <filesystem>

namespace godot {

namespace {

std::string make_folder() {
	std::string name = (std::filesystem::temp_directory_path() / "kestova_test_XXXXXX").string();
	return mkdtemp(name.data()) ? name : std::string();
}

} // namespace

void KestovaTest::SetUp() {
	static bool started = false;
	if (!started)
		start_game();
	started = true;
	log_error_list = &printed;
	log_quiet = true;
	log_strict = true;
	engine_clock = Clock();
	engine_clock.follow_steps = true;
	Input::get_singleton()->_start_anew();
	seed_random(1);
	user_dir = make_folder();
	ASSERT_FALSE(user_dir.empty()) << "no temporary folder";
	OS::get_singleton()->_set_user_data_dir(String::utf8(user_dir.c_str()));

	tree = memnew(SceneTree);
	root = tree->get_root();
	tree->_start();
}

void KestovaTest::TearDown() {
	memdelete(tree);
	clear_deferred();
	reset_sound();
	network() = Network();
	DisplayServer::get_singleton()->_keyboard_height = 0;
	DisplayServer::get_singleton()->_phone_window = Vector2i();
	OS::get_singleton()->_set_name("Linux");
	OS::get_singleton()->_set_version("");
	OS::get_singleton()->_set_unique_id("");
	OS::get_singleton()->_set_user_data_dir("");
	Time::get_singleton()->_set_unix_time(0);
	reset_core_statics();
	std::error_code ignored;
	std::filesystem::remove_all(user_dir, ignored);
	log_error_list = nullptr;

	for (const std::string &part : expected)
		EXPECT_TRUE(std::any_of(printed.begin(), printed.end(), [&](const std::string &line) { return line.find(part) != std::string::npos; }))
				<< "missing error line: " << part;
	for (const std::string &line : printed)
		EXPECT_TRUE(std::any_of(expected.begin(), expected.end(), [&](const std::string &part) { return line.find(part) != std::string::npos; }))
				<< "unexpected error line: " << line;
}

void KestovaTest::step(double seconds, double delta) {
	const int frames = std::max(1, int(std::lround(seconds / delta)));
	for (int i = 0; i < frames; i++)
		tree->_frame(delta);
}

void KestovaTest::seed_random(int64_t seed) {
	UtilityFunctions::seed(seed);
}

void KestovaTest::expect_error(const std::string &part) {
	expected.push_back(part);
}

std::string text(const String &string) {
	return to_std(string);
}

} // namespace godot
