#include "game/profile/updater.h"

#include "game/profile/reports.h"
#include "game/profile/save.h"
#include "game/profile/web.h"
#include "support/records.h"

#include <godot_cpp/classes/os.hpp>
#include <godot_cpp/classes/project_settings.hpp>
#include <godot_cpp/variant/callable_method_pointer.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

namespace godot {

namespace {

// clang-format off
struct Platform { const char *os, *key; };
constexpr Platform kPlatforms[] = {
	{ "Android", "android" },
	{ "Windows", "windows" },
	{ "macOS",   "mac"     },
};
// clang-format on

String platform_key() {
	for (const Platform &platform : kPlatforms)
		if (OS::get_singleton()->get_name() == platform.os)
			return platform.key;
	return "linux";
}

// The system opens an address with whatever program it finds fit, so only web pages are allowed.
bool is_web_address(const String &address) {
	const String lower = address.to_lower();
	return lower.begins_with("https://") || lower.begins_with("http://");
}

} // namespace

void Updater::_bind_methods() {
	ClassDB::bind_method(D_METHOD("_on_done", "result", "code", "_headers", "body"), &Updater::_on_done);
	ADD_SIGNAL(MethodInfo("found", PropertyInfo(Variant::DICTIONARY, "info")));
}

void Updater::_ready() {
	const String url = Save::switches().last("--updurl=").value_or(Reports::service_url("/latest.json"));
	if (url.is_empty())
		return;
	request = memnew(HTTPRequest);
	request->set_timeout(6);
	request->set_body_size_limit(kMostAnswerBytes);
	add_child(request);
	request->connect("request_completed", callable_mp(this, &Updater::_on_done));
	if (request->request(url) != OK)
		UtilityFunctions::print("UPDATE check skipped (no request)");
}

void Updater::_on_done(int result, int code, const PackedStringArray &_headers, const PackedByteArray &body) {
	if (request)
		request->queue_free();
	request = nullptr;
	if (!is_answered(result, code)) {
		UtilityFunctions::print(vformat("UPDATE no answer (result %d, http %d): carry on", result, code));
		return;
	}
	const Dictionary manifest = object_in(body);
	if (!manifest.has("version")) {
		UtilityFunctions::print("UPDATE bad answer: carry on");
		return;
	}
	const String version = manifest["version"];
	UtilityFunctions::print(vformat("UPDATE server %s, mine %s", version, my_version()));
	if (is_newer(version, my_version()))
		emit_signal("found", manifest);
}

String Updater::my_version() {
	return Save::switches().first("--fakever=").value_or(String(ProjectSettings::get_singleton()->get_setting("application/config/version", "1.0")));
}

bool Updater::is_newer(const String &a, const String &b) {
	const PackedStringArray left = a.split("."), right = b.split(".");
	for (int64_t i = 0; i < MAX(left.size(), right.size()); i++) {
		const int64_t x = i < left.size() ? left[i].to_int() : 0;
		const int64_t y = i < right.size() ? right[i].to_int() : 0;
		if (x != y)
			return x > y;
	}
	return false;
}

String Updater::download_url(const Dictionary &manifest) {
	for (const String &address : { read_text(read_dictionary(manifest, "files"), platform_key()), read_text(manifest, "page"), Reports::service_url("") })
		if (is_web_address(address))
			return address;
	return String();
}

} // namespace godot
