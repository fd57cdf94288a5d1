#include "game/hud/lang.h"

#include "support/lasting.h"

#include <godot_cpp/classes/engine.hpp>
#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/classes/reg_ex_match.hpp>
#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/classes/translation_server.hpp>
#include <godot_cpp/classes/window.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>

namespace godot {

namespace {

constexpr int kCacheLimit = 3001;

// "بـ $40": no line break between the two.
String arabic_of(const Lang::Row &row) {
	return String::utf8(row.arabic).replace(U"ـ ", U"ـ\u00a0");
}

} // namespace

bool Lang::trace_misses = false;

String &Lang::code() {
	static String &language = lasting<String>("en");
	return language;
}

Ref<Lang> &Lang::instance() {
	static Ref<Lang> &translation = lasting<Ref<Lang>>();
	return translation;
}

void Lang::reset_statics() {
	code() = "en";
	instance() = Ref<Lang>();
}

void Lang::setup() {
	shutdown();
	instance().instantiate();
	instance()->prepare();
	TranslationServer::get_singleton()->add_translation(instance());
	apply(code());
}

void Lang::shutdown() {
	if (instance().is_null())
		return;
	TranslationServer::get_singleton()->remove_translation(instance());
	instance().unref();
}

void Lang::apply(const String &l) {
	code() = l;
	// Always the same locale: the engine would look for another translation, or mirror the whole screen.
	TranslationServer::get_singleton()->set_locale("en");
	SceneTree *tree = Object::cast_to<SceneTree>(Engine::get_singleton()->get_main_loop());
	if (tree && tree->get_root())
		tree->get_root()->propagate_notification(Node::NOTIFICATION_TRANSLATION_CHANGED);
}

bool Lang::arabic() {
	return code() == WORD("ar");
}

String Lang::t(const String &s) {
	if (instance().is_null() || !arabic())
		return s;
	return instance()->isolate_numbers(instance()->translate_cached(s));
}

StringName Lang::_get_message(const StringName &src_message, const StringName &context) const {
	if (!arabic() || letter.is_null())
		return StringName();
	const String s = src_message;
	if (letter->search(s).is_null() || number_only->search(s).is_valid())
		return StringName();
	const String translated = translate_cached(s);
	return translated == s ? StringName() : StringName(isolate_numbers(translated));
}

// The engine lays out such a line from the left: it goes by the first letter, even by the K of a marked 1.5K.
static bool is_arabic_after_latin(const String &line) {
	bool latin = false;
	for (int64_t i = 0; i < line.length(); i++) {
		const char32_t c = line[i];
		if (c == 0x200F || (c >= 0x0590 && c < 0x0900))
			return latin;
		latin = latin || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') || (c >= 0xC0 && c < 0x0590);
	}
	return false;
}

String Lang::isolated(const String &text, const Ref<RegEx> &runs) {
	const Array found = runs->search_all(text);
	String marked;
	int done = 0;
	for (int i = 0; i < found.size(); i++) {
		const Ref<RegExMatch> run = found[i];
		marked += text.substr(done, run->get_start() - done) + String::chr(0x2066) + run->get_string() + String::chr(0x2069);
		done = run->get_end();
	}
	PackedStringArray lines = (marked + text.substr(done)).split("\n");
	for (int i = 0; i < lines.size(); i++)
		if (is_arabic_after_latin(lines[i]))
			lines.set(i, String::chr(0x200F) + lines[i]);
	return String("\n").join(lines);
}

void Lang::prepare() {
	letter = RegEx::create_from_string("[A-Za-z]");
	number_only = RegEx::create_from_string("^[-+$0-9.,:%/KMBH ]*$|^II$");
	number = RegEx::create_from_string("[-+$]*[0-9][0-9.,:/KMBH]*%?");
	number_and_noun = RegEx::create_from_string(R"(^(\+?)([0-9]\S*) (.+)$)");
	set_locale("en");
	for (const Row &row : exact_rows())
		exact[String::utf8(row.english)] = arabic_of(row);
	for (int i = 0; i < int(counted_rows().size()); i++)
		for (const char *ending : { "", "S" })
			nouns[String(counted_rows()[i].english).replace("(S)", ending)] = i;
	patterns = _compile(pattern_rows());
	compositions = _compile(composition_rows());
}

std::vector<Lang::Pattern> Lang::_compile(std::span<const Row> rows) {
	std::vector<Pattern> compiled;
	for (const Row &row : rows) {
		Pattern &entry = compiled.emplace_back();
		String source = "^";
		const PackedStringArray parts = String::utf8(row.english).split("{");
		for (int i = 0; i < parts.size(); i++) {
			String literal = parts[i];
			const bool phrase = literal.begins_with("}");
			if (i > 0 && (phrase || literal.begins_with("#}"))) {
				source += phrase ? "(.+?)" : "([-+$0-9.,:%/KMBH]+)";
				entry.is_phrase.push_back(phrase);
				literal = literal.substr(phrase ? 1 : 2);
			}
			source += escape_regex(literal);
			entry.literals += literal.length();
		}
		entry.regex = RegEx::create_from_string(source.replace(escape_regex("(S)"), "S?") + "$");
		entry.arabic = arabic_of(row);
	}
	std::stable_sort(compiled.begin(), compiled.end(), [](const Pattern &a, const Pattern &b) { return a.literals > b.literals; });
	return compiled;
}

String Lang::escape_regex(const String &part) {
	String escaped;
	for (int i = 0; i < part.length(); i++) {
		const String sign = String::chr(part[i]);
		escaped += WORD("\\^$.|?*+()[]{}").contains(sign) ? "\\" + sign : sign;
	}
	return escaped;
}

String Lang::translate_cached(const String &s) const {
	if (const Variant known = cache.get(s, Variant()); known.get_type() == Variant::STRING)
		return known;
	const String translated = translate_raw(s);
	if (cache.size() >= kCacheLimit)
		cache.clear();
	cache[s] = translated;
	return translated;
}

String Lang::translate_raw(const String &s) const {
	if (exact.has(s))
		return exact[s];
	if (const String trimmed = s.strip_edges(); trimmed != s && !trimmed.is_empty())
		return s.replace(trimmed, translate_cached(trimmed));
	if (letter->search(s).is_null())
		return s;
	if (const String counted = translate_counted(s); !counted.is_empty())
		return counted;
	if (const String filled = _match(s, patterns); !filled.is_empty())
		return filled;
	for (const char *separator : { "\n", "   ", "  " }) // lines, then columns
		if (s.contains(separator))
			return translate_parts(s, separator);
	if (const String filled = _match(s, compositions); !filled.is_empty())
		return filled;

	if (trace_misses && !misses.has(s)) {
		misses[s] = true;
		UtilityFunctions::print("TRMISS ", s);
	}
	return s;
}

// "5 EGGS". For one and two the noun alone says how many, without the number.
String Lang::translate_counted(const String &s) const {
	const Ref<RegExMatch> found = number_and_noun->search(s);
	if (found.is_null())
		return String();
	const String plus = found->get_string(1), amount = found->get_string(2), noun = found->get_string(3);
	if (!nouns.has(noun))
		return String();

	const CountedRow &row = counted_rows()[int(nouns[noun])];
	const int64_t n = amount.is_valid_int() ? amount.to_int() : 0; // "1.5K" is many
	if (n == 1 || n == 2)
		return (plus.is_empty() ? "" : "+ ") + String::utf8(n == 1 ? row.one : row.two);
	const bool few = n % 100 >= 3 && n % 100 <= 10; // 103 as well
	return plus + amount + " " + String::utf8(few ? row.few : row.one);
}

String Lang::translate_parts(const String &s, const String &separator) const {
	PackedStringArray parts = s.split(separator);
	for (int i = 0; i < parts.size(); i++)
		parts.set(i, translate_cached(parts[i]));
	return separator.join(parts);
}

String Lang::_match(const String &s, const std::vector<Pattern> &entries) const {
	for (const Pattern &entry : entries) {
		const Ref<RegExMatch> found = entry.regex->search(s);
		if (found.is_null())
			continue;
		Array values;
		for (int slot = 0; slot < int(entry.is_phrase.size()); slot++) {
			const String value = found->get_string(slot + 1);
			values.push_back(entry.is_phrase[slot] ? translate_cached(value) : value);
		}
		return entry.arabic.format(values);
	}
	return String();
}

void Lang::_bind_methods() {
	ClassDB::bind_static_method("Lang", D_METHOD("setup"), &Lang::setup);
	ClassDB::bind_static_method("Lang", D_METHOD("shutdown"), &Lang::shutdown);
	ClassDB::bind_static_method("Lang", D_METHOD("apply", "l"), &Lang::apply);
	ClassDB::bind_static_method("Lang", D_METHOD("arabic"), &Lang::arabic);
	ClassDB::bind_static_method("Lang", D_METHOD("t", "s"), &Lang::t);
}

} // namespace godot
