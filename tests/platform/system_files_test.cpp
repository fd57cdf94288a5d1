// Files, folders and their faults, settings, resources, and the services of the machine.

#include "support/fixture.h"
#include "core/log.h"
#include "system/files.h"
#include "system/loaders.h"
#include "system/log_file.h"

#include <godot_cpp/classes/dir_access.hpp>
#include <godot_cpp/classes/engine.hpp>
#include <godot_cpp/classes/file_access.hpp>
#include <godot_cpp/classes/os.hpp>
#include <godot_cpp/classes/packed_scene.hpp>
#include <godot_cpp/classes/project_settings.hpp>
#include <godot_cpp/classes/resource_loader.hpp>
#include <godot_cpp/classes/resource_saver.hpp>
#include <godot_cpp/classes/time.hpp>

namespace godot {

namespace {

void write(const String &path, const String &content) {
	Ref<FileAccess> file = FileAccess::open(path, FileAccess::WRITE);
	ASSERT_TRUE(file.is_valid()) << text(path);
	EXPECT_TRUE(file->store_string(content));
}

std::string read(const String &path) {
	return FileAccess::file_exists(path) ? text(FileAccess::get_file_as_string(path)) : "(missing)";
}

struct Files : KestovaTest {
	void TearDown() override {
		FileFaults::clear();
		KestovaTest::TearDown();
	}
};

TEST_F(Files, KeepTextAndPositions) {
	Ref<FileAccess> file = FileAccess::open("user://barn.txt", FileAccess::WRITE);
	ASSERT_TRUE(file.is_valid());
	file->store_string(String::utf8("قمح\n"));
	file->store_line("two");
	EXPECT_EQ(file->get_position(), 11u); // bytes
	expect_error("for writing only");
	file->get_8();
	file->close();
	expect_error("is closed");
	EXPECT_FALSE(file->store_8(1));

	file = FileAccess::open("user://barn.txt", FileAccess::READ);
	EXPECT_EQ(file->get_length(), 11u);
	EXPECT_EQ(text(file->get_line()), "قمح");
	EXPECT_EQ(text(file->get_line()), "two");
	EXPECT_EQ(text(file->get_as_text()), "قمح\ntwo\n");
	file->seek(7);
	EXPECT_EQ(text(file->get_buffer(1000000000000).get_string_from_utf8()), "two\n"); // as much as there is
	EXPECT_EQ(file->get_error(), ERR_FILE_EOF);
	EXPECT_TRUE(file->eof_reached());
}

TEST_F(Files, MissingOnesAreNullAndSayWhy) {
	EXPECT_TRUE(FileAccess::open("user://none.txt", FileAccess::READ).is_null());
	EXPECT_EQ(FileAccess::get_open_error(), ERR_FILE_NOT_FOUND);
	EXPECT_TRUE(FileAccess::open("user://no/folder/x", FileAccess::WRITE).is_null());
	EXPECT_TRUE(FileAccess::open("user://", FileAccess::READ).is_null()); // a folder is no file
	EXPECT_TRUE(DirAccess::open("user://none").is_null());
	EXPECT_NE(DirAccess::remove_absolute("user://none.txt"), OK);
	EXPECT_NE(DirAccess::rename_absolute("user://none.txt", "user://x"), OK);
	expect_error("Can't open file");
	EXPECT_EQ(FileAccess::get_file_as_bytes("user://none.txt").size(), 0);
}

TEST_F(Files, FoldersListRenameAndRemove) {
	ASSERT_EQ(DirAccess::make_dir_recursive_absolute("user://a/b/c"), OK);
	EXPECT_EQ(DirAccess::make_dir_recursive_absolute("user://a/b/c"), OK); // doing it again is no error
	for (const char *name : { "user://a/zebra", "user://a/ant", "user://a/.hidden" })
		write(name, name);
	Ref<DirAccess> dir = DirAccess::open("user://a");
	EXPECT_EQ(text(String(" ").join(dir->get_files())), ".hidden ant zebra");
	EXPECT_EQ(text(String(" ").join(dir->get_directories())), "b");
	EXPECT_EQ(dir->rename("zebra", "ant"), OK); // replaces
	EXPECT_EQ(read("user://a/ant"), "user://a/zebra");
	EXPECT_EQ(dir->copy("ant", "b/ant"), OK);
	EXPECT_NE(dir->remove("b"), OK); // not empty
	EXPECT_EQ(dir->remove("b/ant"), OK);
	EXPECT_FALSE(dir->file_exists("b/ant"));
}

// What a careful writer does; the faults below must reach every step of it.
bool replace(const String &path, const String &content) {
	Ref<FileAccess> file = FileAccess::open(path + ".tmp", FileAccess::WRITE);
	if (file.is_null() || !file->store_string(content) || file->get_error() != OK)
		return false;
	file->close();
	return DirAccess::rename_absolute(path + ".tmp", path) == OK;
}

TEST_F(Files, FaultsStrikeEachOperationOnce) {
	write("user://farm", "old");
	FileFaults::clear();
	ASSERT_TRUE(replace("user://farm", "newer"));
	const int steps = FileFaults::changes();
	EXPECT_EQ(steps, 3); // create, write, rename
	for (FileFaults::Kind kind : { FileFaults::FAIL, FileFaults::STOP }) {
		for (int nth = 1; nth <= steps; nth++) {
			FileFaults::clear();
			DirAccess::remove_absolute("user://farm.tmp");
			write("user://farm", "old");
			FileFaults::arm(nth, kind);
			EXPECT_FALSE(replace("user://farm", "newer"));
			EXPECT_EQ(DirAccess::remove_absolute("user://farm") == OK, kind == FileFaults::FAIL); // afterwards the disk works again, or doesn't
			FileFaults::clear();
			EXPECT_EQ(read("user://farm"), kind == FileFaults::FAIL ? "(missing)" : "old");
			EXPECT_EQ(read("user://farm.tmp"), nth == 1 ? "(missing)" : nth == 2 ? "ne" : "newer");
		}
	}
}

struct Settings : KestovaTest {
	String fault;
	Error load(const char *content) {
		write("user://project.godot", content);
		return ProjectSettings::get_singleton()->_load(OS::get_singleton()->get_user_data_dir(), fault);
	}
	void TearDown() override {
		EXPECT_EQ(ProjectSettings::get_singleton()->_load(KESTOVA_PROJECT_DIR, fault), OK) << text(fault);
		KestovaTest::TearDown();
	}
};

TEST_F(Settings, ReadTheEnginesFormat) {
	ASSERT_EQ(load("config_version=5\n\n[autoload]\n\nSave=\"*res://save.tscn\"\nNet=\"*res://net.tscn\"\n\n[shader_globals]\n\nfarm_wet={\n\"type\": \"float\",\n\"value\": 0.5\n}\n"), OK);
	ProjectSettings *settings = ProjectSettings::get_singleton();
	EXPECT_EQ(text(String(" ").join(settings->_names_in("autoload"))), "Save Net");
	EXPECT_EQ(double(Dictionary(settings->get_setting("shader_globals/farm_wet"))["value"]), 0.5);
	EXPECT_EQ(int(settings->get_setting("none", 7)), 7);
	EXPECT_EQ(text(settings->localize_path(settings->globalize_path("res://a/b"))), "res://a/b");
}

TEST_F(Settings, BrokenOnesChangeNothingAndSayWhere) {
	EXPECT_EQ(load("[application]\nconfig/version=\"1.0\"\nrun/main_scene=oops\n"), ERR_PARSE_ERROR);
	EXPECT_NE(text(fault).find("project.godot, line 3: 'oops'"), std::string::npos) << text(fault);
	EXPECT_EQ(text(ProjectSettings::get_singleton()->get_setting("application/config/name")), "Kestova");
}

TEST_F(Settings, TheProjectHasWhatTheGameCountsOn) {
	ASSERT_EQ(ProjectSettings::get_singleton()->_load(KESTOVA_PROJECT_DIR, fault), OK) << text(fault);
	const struct {
		const char *name;
		Variant value;
	} kCases[] = {
		{ "application/config/name", "Kestova" },
		{ "debug/file_logging/enable_file_logging", true },
		{ "debug/file_logging/log_path", "user://logs/godot.log" },
		{ "audio/driver/enable_input", true },
		{ "rendering/anti_aliasing/quality/msaa_3d", 2 },
		{ "display/window/stretch/mode", "canvas_items" },
		{ "display/window/stretch/aspect", "expand" },
		{ "input_devices/pointing/emulate_touch_from_mouse", true },
		{ "input_devices/pointing/emulate_mouse_from_touch", true },
	};
	ProjectSettings *settings = ProjectSettings::get_singleton();
	for (const auto &c : kCases)
		EXPECT_TRUE(settings->get_setting(c.name) == c.value) << c.name;
	EXPECT_EQ(settings->_names_in("shader_globals").size(), 8);
	EXPECT_FALSE(String(settings->get_setting("application/config/version")).is_empty());
	for (const char *font : { "res://assets/fonts/NotoSans-Black.ttf", "res://assets/fonts/NotoSansArabic-Black.ttf", "res://assets/fonts/OFL.txt" })
		EXPECT_TRUE(FileAccess::file_exists(font)) << font;
}

struct Resources : KestovaTest {};

TEST_F(Resources, ComeFromTheCacheWhileSomebodyHoldsThem) {
	static int loads;
	loads = 0;
	add_resource_loader("crate", [](const String &path) {
		loads++;
		Ref<Resource> made;
		made.instantiate();
		made->set_name(FileAccess::get_file_as_string(path));
		return made;
	});
	write("user://eggs.crate", "eggs");
	ResourceLoader *loader = ResourceLoader::get_singleton();
	Ref<Resource> first = loader->load("user://eggs.crate");
	EXPECT_TRUE(loader->load("user://eggs.crate") == first);
	EXPECT_EQ(loads, 1);
	Ref<Resource> copy = first->duplicate();
	EXPECT_EQ(text(copy->get_name()), "eggs");
	EXPECT_EQ(text(copy->get_path()), "");
	EXPECT_FALSE(loader->load("user://eggs.crate", "", ResourceLoader::CACHE_MODE_IGNORE) == first);
	first.unref();
	EXPECT_FALSE(loader->has_cached("user://eggs.crate"));
	loader->load("user://eggs.crate");
	EXPECT_EQ(loads, 3);

	expect_error("There is no such file");
	EXPECT_TRUE(loader->load("user://none.crate").is_null());
	write("user://eggs.odd", "");
	expect_error("No loader found");
	EXPECT_TRUE(loader->load("user://eggs.odd").is_null());
	EXPECT_EQ(ResourceSaver::get_singleton()->save(copy, "user://eggs.res"), OK);
	EXPECT_EQ(text(loader->load("user://eggs.res")->get_name()), "eggs");
	write("user://bad.res", "garbage");
	expect_error("no resource file");
	expect_error("hold no whole value");
	EXPECT_TRUE(loader->load("user://bad.res").is_null());
}

TEST_F(Resources, ScenesBecomeTrees) {
	write("user://yard.tscn", "[gd_scene format=3]\n[node name=\"Yard\" type=\"Node3D\"]\nposition = Vector3(1, 2, 3)\n"
							  "[node name=\"Barn\" type=\"Node3D\" parent=\".\" groups=[\"houses\"]]\n[node name=\"Door\" type=\"Node\" parent=\"Barn\"]\n");
	write("user://lane.tscn", "[gd_scene format=3]\n[ext_resource type=\"PackedScene\" path=\"user://yard.tscn\" id=\"1\"]\n"
							  "[node name=\"Lane\" type=\"Node\"]\n[node name=\"First\" parent=\".\" instance=ExtResource(\"1\")]\n");
	Ref<PackedScene> scene = ResourceLoader::get_singleton()->load("user://lane.tscn");
	ASSERT_TRUE(scene.is_valid());
	Node *lane = add(scene->instantiate());
	EXPECT_TRUE(lane->get_node_or_null("First/Barn/Door"));
	EXPECT_EQ(tree->get_nodes_in_group("houses").size(), 1);
	EXPECT_EQ(lane->get_node<Node3D>("First")->get_position(), Vector3(1, 2, 3));

	const struct {
		const char *content, *fault;
	} kCases[] = {
		{ "[gd_scene]\n[node name=\"A\" type=\"NoSuchNode\"]\n", "no node class 'NoSuchNode'" },
		{ "[gd_scene]\n[node name=\"A\" type=\"Node\"]\n[node name=\"B\" type=\"Node\" parent=\"X\"]\n", "no parent 'X'" },
		{ "[gd_scene]\n", "no nodes" },
		{ "[gd_scene]\n[node name=\"A\"\ntype=\n", "line 4" },
		{ "[gd_scene]\n[sub_resource type=\"Node\" id=\"1\"]\n", "no resource class 'Node'" },
		{ "", "neither a scene nor a resource" },
	};
	for (const auto &c : kCases) {
		write("user://bad.tscn", c.content);
		expect_error(c.fault);
		Ref<PackedScene> bad = ResourceLoader::get_singleton()->load("user://bad.tscn");
		EXPECT_TRUE(bad.is_null() || !bad->instantiate()) << c.content;
	}
}

struct Services : KestovaTest {};

TEST_F(Services, TimesConvertToTextAndParts) {
	Time *time = Time::get_singleton();
	time->_set_unix_time(1798271160.25); // 2026-12-26 07:46 UTC
	EXPECT_EQ(text(time->get_datetime_string_from_system(true)), "2026-12-26T07:46:00");
	EXPECT_EQ(text(time->get_datetime_string_from_system(true, true)), "2026-12-26 07:46:00");
	EXPECT_EQ(time->get_unix_time_from_system(), 1798271160.25);
	Dictionary parts = time->get_datetime_dict_from_unix_time(1798271160);
	EXPECT_EQ(int(parts["weekday"]), Time::WEEKDAY_SATURDAY);
	EXPECT_EQ(time->get_unix_time_from_datetime_dict(parts), 1798271160);
	int64_t bias = int64_t(time->get_time_zone_from_system()["bias"]) * 60;
	EXPECT_EQ(time->get_unix_time_from_datetime_dict(time->get_date_dict_from_system()), (1798271160 + bias) / 86400 * 86400);
	time->_set_unix_time(0);
}

TEST_F(Services, PlugInsAreFoundByNameWhileTheyLive) {
	Engine *engine = Engine::get_singleton();
	Object *plug = memnew(Object);
	engine->register_singleton("VodoZaz", plug);
	EXPECT_EQ(engine->get_singleton("VodoZaz"), plug);
	memdelete(plug);
	EXPECT_FALSE(engine->has_singleton("VodoZaz"));
	expect_error("non-existent singleton");
	EXPECT_FALSE(engine->get_singleton("VodoZaz"));
	engine->unregister_singleton("VodoZaz");
}

TEST_F(Services, TheEnginesLogKeepsErrorsAndTheRunsBefore) {
	const auto sink = log_sink;
	for (int run = 0; run < 2; run++) {
		ASSERT_TRUE(start_log_file("user://logs/godot.log"));
		expect_error("the pump is dry");
		ERR_PRINT("the pump is dry");
		stop_log_file();
	}
	log_sink = sink;
	PackedStringArray logs = DirAccess::get_files_at("user://logs");
	ASSERT_EQ(logs.size(), 2);
	EXPECT_EQ(text(logs[0]), "godot.log");
	EXPECT_TRUE(logs[1].match("godot2*-*-*T*.*.*.log")) << text(logs[1]);
	EXPECT_TRUE(FileAccess::get_file_as_string("user://logs/godot.log").match("ERROR: *the pump is dry*\n   at: *(*:*)\n"));
}

} // namespace

} // namespace godot
