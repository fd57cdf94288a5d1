#include "game/profile/reports.h"
#include "game/profile/updater.h"

#include "core/log.h"
#include "support/fixture.h"
#include "support/fn_callable.h"
#include "support/web_server.h"

#include <godot_cpp/classes/dir_access.hpp>
#include <godot_cpp/classes/file_access.hpp>
#include <godot_cpp/classes/json.hpp>
#include <godot_cpp/classes/os.hpp>
#include <godot_cpp/classes/project_settings.hpp>
#include <godot_cpp/classes/time.hpp>

#include <algorithm>
#include <chrono>
#include <thread>

using namespace godot;

namespace {

std::string said;

struct WebService : KestovaTest {
	void (*sink)(LogKind, const std::string &) = nullptr;

	void SetUp() override {
		KestovaTest::SetUp();
		ProjectSettings::get_singleton()->set_setting("debug/file_logging/log_path", "user://logs/godot.log");
		for (const char *folder : { "user://logs", "user://reports" })
			DirAccess::make_dir_recursive_absolute(folder);
		said.clear();
		sink = log_sink;
		log_sink = [](LogKind, const std::string &line) { said += line; };
	}
	void TearDown() override {
		log_sink = sink;
		words({});
		ProjectSettings::get_singleton()->set_setting("kestova/web/service", Variant());
		KestovaTest::TearDown();
	}

	void words(const PackedStringArray &user) { OS::get_singleton()->_set_launch_words(user); }
	void use(const WebServer &server) { ProjectSettings::get_singleton()->set_setting("kestova/web/service", server.address().c_str()); }

	// Frames in real time until the game has printed this.
	testing::AssertionResult prints(const char *part) {
		for (int i = 0; i < 1500 && said.find(part) == std::string::npos; i++) {
			frame(0.001);
			std::this_thread::sleep_for(std::chrono::milliseconds(2));
		}
		if (said.find(part) != std::string::npos)
			return testing::AssertionSuccess();
		return testing::AssertionFailure() << "it printed: " << said;
	}
};

struct ReportQueue : WebService {
	static constexpr const char *kLive = "user://logs/godot.log";

	void log(const char *path, const String &lines) {
		Ref<FileAccess> file = FileAccess::open(path, FileAccess::file_exists(path) ? FileAccess::READ_WRITE : FileAccess::WRITE);
		file->seek_end();
		file->store_string(lines);
	}
	static PackedStringArray queue() {
		PackedStringArray days;
		for (const String &name : DirAccess::get_files_at("user://reports"))
			if (name.left(4).is_valid_int())
				days.append(name);
		return days;
	}
	static Array entries() {
		const PackedStringArray days = queue();
		if (days.size() != 1)
			return Array();
		const Dictionary day = JSON::parse_string(FileAccess::get_file_as_string("user://reports/" + days[0]));
		return Dictionary(day["entries"]).values();
	}
};

} // namespace

TEST_F(ReportQueue, FindsErrorsAndCrashes) {
	Reports *reports = add(memnew(Reports));
	EXPECT_EQ(reports->device_id.length(), 24);
	log(kLive, "hello\nUSER SCRIPT ERROR: bad egg\n   at: lay (coop.gd:3)\nERROR: no feed\nfine\nERROR: half a li");
	reports->log_tick();
	Array found = entries();
	ASSERT_EQ(found.size(), 2);
	const Dictionary first = found[0], second = found[1];
	const Dictionary egg = text(first["kind"]) == "script" ? first : second;
	EXPECT_EQ(text(egg["msg"]), "bad egg");
	EXPECT_EQ(text(egg["at"]), "lay (coop.gd:3)");

	log(kLive, "ne\nERROR: no feed\n");
	reports->log_tick();
	found = entries();
	ASSERT_EQ(found.size(), 3);
	int twice = 0;
	for (int i = 0; i < found.size(); i++)
		twice += int(Dictionary(found[i])["count"]) == 2;
	EXPECT_EQ(twice, 1);

	String crash = "handle_crash: Program crashed\n";
	for (int i = 0; i < 45; i++)
		crash += i == 41 ? "ERROR: after the trace\n" : vformat("[%d] somewhere\n", i);
	log(kLive, crash);
	reports->log_tick();
	found = entries();
	ASSERT_EQ(found.size(), 5);
	int traced = 0;
	for (int i = 0; i < found.size(); i++) {
		const Dictionary entry = found[i];
		traced += text(entry["kind"]) == "crash" && String(entry["trace"]).split("\n").size() == 39;
	}
	EXPECT_EQ(traced, 1);

	String flood;
	for (int i = 0; i < 300; i++)
		flood += vformat("ERROR: number %d\n", i);
	log(kLive, flood);
	reports->log_tick();
	EXPECT_EQ(entries().size(), 150);
}

// What the last run logged at its very end is in a log that the engine has renamed since: it does so in two ways.
TEST_F(ReportQueue, FindsTheLastRunsCrash) {
	for (const char *renamed : { "user://logs/godot2026-12-26T07.46.00.log", "user://logs/godot_2026-12-27T07.46.00.log" }) {
		Reports *reports = add(memnew(Reports));
		log(kLive, "ERROR: seen\n");
		reports->log_tick();
		const int64_t before = entries().size();
		memdelete(reports);
		log(kLive, String("ERROR: at the end of ") + renamed + "\n");
		ASSERT_EQ(DirAccess::rename_absolute(kLive, renamed), OK);

		for (int start = 0; start < 2; start++)
			memdelete(add(memnew(Reports)));
		EXPECT_EQ(entries().size(), before + 1) << renamed;
		const Array found = entries();
		for (int i = 0; i < found.size(); i++)
			if (String(Dictionary(found[i])["msg"]).begins_with("at the end")) {
				EXPECT_EQ(int(Dictionary(found[i])["count"]), 1);
			}
	}
}

TEST_F(ReportQueue, SendsTheOldestDayAndKeepsWhatFails) {
	std::string body = "{\"ok\":true}";
	int status = 500;
	WebServer server([&](const WebServer::Request &) { return WebServer::Answer{ status, body }; });
	use(server);
	Reports *reports = add(memnew(Reports));
	for (const char *day : { "2026-01-03", "2026-01-02" })
		log((std::string("user://reports/") + day + ".json").c_str(), String(R"({"made":12.0,"entries":{"1":{"kind":"error","msg":"%s","count":2.0},"2":7}})") % day);

	reports->send_reports();
	EXPECT_TRUE(prints("REPORTS not sent (0 / 500): kept for later"));
	EXPECT_EQ(queue(), (PackedStringArray{ "2026-01-02.sending.json", "2026-01-03.json" }));

	status = 200;
	body = "{\"sorry\":1}";
	reports->send_reports();
	EXPECT_TRUE(prints("REPORTS not sent (0 / 200): kept for later"));

	body = std::string(2 << 20, ' ') + "\"ok\"";
	reports->send_reports();
	EXPECT_TRUE(prints("REPORTS not sent (7 / "));

	body = "{\"ok\":true}";
	reports->send_reports();
	EXPECT_TRUE(prints("REPORTS sent 2026-01-02.sending.json"));
	EXPECT_EQ(queue(), PackedStringArray{ "2026-01-03.json" });

	const std::vector<WebServer::Request> requests = server.requests();
	ASSERT_EQ(requests.size(), 4u);
	EXPECT_EQ(requests[3].method + " " + requests[3].path, "POST /api/report");
	EXPECT_NE(requests[3].headers.find("Content-Type: application/json"), std::string::npos);
	const Dictionary report = JSON::parse_string(requests[3].body.c_str());
	EXPECT_EQ(text(report["id"]), text(reports->device_id) + "-2026-01-02-12");
	EXPECT_EQ(Array(report["entries"]).size(), 1);
	EXPECT_NE(requests[3].body.find(R"("count":2,)"), std::string::npos) << "a whole number, though the file gives back floats";
}

TEST_F(ReportQueue, WhatIsSentNamesNoUser) {
	WebServer server([](const WebServer::Request &) { return WebServer::Answer{ 200, "\"ok\"" }; });
	use(server);
	Reports *reports = add(memnew(Reports));
	log(kLive, "ERROR: no picture C:\\Users\\Zoe Miller\\farm.png\n   at: open (/home/zoe/game/files.cpp:7)\n"
			   "handle_crash: Program crashed\n[1] /run/media/zoe/STICK/kestova(+0x15)\n[2] /Users/zoe\n[3] main\nEND OF BACKTRACE\n");
	reports->send_reports();
	EXPECT_TRUE(prints("REPORTS sent"));
	const std::string sent = server.requests().front().body;
	for (const char *part : { R"(C:\\Users\\~\\farm.png")", "(/home/~/game/files.cpp:7)", R"([1] /run/media/~/STICK/kestova(+0x15)\n[2] /Users/~\n[3] main)" })
		EXPECT_NE(sent.find(part), std::string::npos) << part << " isn't in " << sent;
}

TEST_F(ReportQueue, TestRunsSendNothing) {
	WebServer server([](const WebServer::Request &) { return WebServer::Answer{ 200, "\"ok\"" }; });
	use(server);
	// clang-format off
	struct { PackedStringArray words; bool sends; } cases[] = {
		{ { "--calm" },                                           false },
		{ { "--calm", "--reportnow" },                            true  },
		{ { (server.address() + "/other").insert(0, "--reporturl=").c_str() }, true },
	};
	// clang-format on
	int sent = 0;
	for (const auto &c : cases) {
		words(c.words);
		log("user://reports/2026-01-02.json", R"({"made":1,"entries":{"1":{"kind":"error"}}})");
		Reports *reports = add(memnew(Reports));
		for (int i = 0; i < 30; i++)
			frame(1);
		if (c.sends) {
			EXPECT_TRUE(prints("REPORTS sent"));
		}
		sent += c.sends;
		const std::vector<WebServer::Request> requests = server.requests();
		EXPECT_EQ(std::count_if(requests.begin(), requests.end(), [](const WebServer::Request &request) { return request.path != "/api/ping"; }), sent);
		memdelete(reports);
		said.clear();
		DirAccess::remove_absolute("user://reports/2026-01-02.json");
	}
}

TEST_F(WebService, SilentWithoutAService) {
	add(memnew(Updater));
	Reports *reports = add(memnew(Reports));
	reports->send_reports();
	step(1);
	EXPECT_EQ(said, "");
	EXPECT_EQ(text(Updater::download_url(Dictionary())), "");
}

TEST_F(WebService, UpdateCheck) {
	// clang-format off
	struct { WebServer::Answer answer; const char *line; bool found; } cases[] = {
		{ { 200, R"({"version":"1.10","page":"https://farm.example"})" }, "UPDATE server 1.10, mine 1.9",                        true  },
		{ { 200, R"({"version":"1.9.0"})" },                              "UPDATE server 1.9.0, mine 1.9",                       false },
		{ { 500, "" },                                                    "UPDATE no answer (result 0, http 500): carry on",     false },
		{ { 200, R"({"version":)" },                                      "UPDATE bad answer: carry on",                         false },
		{ { 200, "[1]" },                                                 "UPDATE bad answer: carry on",                         false },
		{ { 200, std::string(2 << 20, ' ') },                             "UPDATE no answer (result 7, ",                         false },
		{ { .hang_up = true },                                            "UPDATE no answer (result ",                           false },
	};
	// clang-format on
	WebServer::Answer answer;
	WebServer server([&](const WebServer::Request &) { return answer; });
	use(server);
	words({ "--fakever=1.9" });
	for (const auto &c : cases) {
		answer = c.answer;
		said.clear();
		int found = 0;
		Updater *updater = memnew(Updater);
		updater->connect("found", fn(updater, [&found] { found++; }));
		add(updater);
		EXPECT_TRUE(prints(c.line));
		EXPECT_EQ(found, int(c.found)) << c.line;
		memdelete(updater);
	}
	EXPECT_EQ(server.requests()[0].path, "/latest.json");
}

TEST_F(WebService, NobodyThereOrGoneMeanwhile) {
	words({ "--updurl=http://127.0.0.1:1/latest.json" });
	add(memnew(Updater));
	EXPECT_TRUE(prints("UPDATE no answer (result 2, http 0): carry on"));

	WebServer slow([](const WebServer::Request &) { return WebServer::Answer{ .body = R"({"version":"9"})", .wait_s = 0.2 }; });
	words({ (slow.address() + "/latest.json").insert(0, "--updurl=").c_str() });
	said.clear();
	Updater *updater = add(memnew(Updater));
	while (slow.requests().empty())
		frame(0.001);
	memdelete(updater); // the menu was closed
	std::this_thread::sleep_for(std::chrono::milliseconds(250));
	frame();
	EXPECT_EQ(said, "");
}

TEST_F(WebService, Versions) {
	struct { const char *a, *b; bool newer; } cases[] = {
		{ "1.10", "1.9", true }, { "1.9", "1.10", false }, { "1.2", "1.2.0", false }, { "1.2.0", "1.2", false }, { "1.2.1", "1.2", true }, { "", "0", false }, { "2", "1.99", true },
	};
	for (const auto &c : cases)
		EXPECT_EQ(Updater::is_newer(c.a, c.b), c.newer) << c.a << " " << c.b;
}

// The system opens the address with whatever program it finds fit.
TEST_F(WebService, DownloadsOnlyFromTheWeb) {
	ProjectSettings::get_singleton()->set_setting("kestova/web/service", "https://root.example/");
	// clang-format off
	struct { const char *manifest, *address; } cases[] = {
		{ R"({"files":{"linux":"https://a.example","windows":"https://b.example"},"page":"https://p.example"})", "https://a.example" },
		{ R"({"files":{"linux":"file:///bin/sh"},"page":"HTTP://p.example"})",                                  "HTTP://p.example"  },
		{ R"({"files":5,"page":"C:\\run.exe"})",                                                                "https://root.example" },
		{ "{}",                                                                                                 "https://root.example" },
	};
	// clang-format on
	for (const auto &c : cases)
		EXPECT_EQ(text(Updater::download_url(JSON::parse_string(c.manifest))), c.address) << c.manifest;
}
