#pragma once

#include <godot_cpp/classes/ref.hpp>
#include <godot_cpp/classes/reg_ex.hpp>
#include <godot_cpp/classes/translation.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/variant/dictionary.hpp>
#include <godot_cpp/variant/string.hpp>

#include <span>
#include <vector>

namespace godot {

// The language of the game's texts: "en", as they are in the code, or "ar". Labels and buttons are translated when
// they are shown; code that assembles a text calls t().
class Lang : public Translation {
	GDCLASS(Lang, Translation)

public:
	static String &code(); // `Save` chooses it before setup()
	static bool trace_misses; // log texts that have no translation

	static void setup();
	static void shutdown();
	static void apply(const String &l); // switches the language while the game runs
	static bool arabic();
	static String t(const String &s);
	static String isolated(const String &text, const Ref<RegEx> &runs); // every match marked to read left to right

	static void reset_statics();

	StringName _get_message(const StringName &src_message, const StringName &context) const override;

	// The tables, in UTF-8. In English "{#}" is a number and "{}" a phrase; in Arabic "{0}", "{1}" stand for them. Where there
	// is a number, "DAY(S)" matches both DAY and DAYS.
	struct Row {
		const char *english;
		const char *arabic;
	};
	static std::vector<Row> exact_rows();
	static std::vector<Row> pattern_rows();
	static std::span<const Row> composition_rows(); // the last resort: texts made of other texts

	// A noun after a number: from 11 on it is the same as after 1.
	struct CountedRow {
		const char *english;
		const char *one, *two, *few;
	};
	static std::span<const CountedRow> counted_rows();

protected:
	static void _bind_methods();

private:
	struct Pattern {
		Ref<RegEx> regex;
		String arabic;
		int literals = 0; // characters outside the slots
		std::vector<bool> is_phrase; // by slot
	};

	static Ref<Lang> &instance();
	static std::vector<Pattern> _compile(std::span<const Row> rows);
	static String escape_regex(const String &part);

	void prepare();
	String translate_cached(const String &s) const;
	String translate_raw(const String &s) const;
	String translate_counted(const String &s) const;
	String translate_parts(const String &s, const String &separator) const;
	String _match(const String &s, const std::vector<Pattern> &entries) const;
	String isolate_numbers(const String &s) const { return isolated(s, number); }

	Dictionary exact;
	Dictionary nouns; // that follow a number, with their places in counted_rows()
	std::vector<Pattern> patterns, compositions; // the most literal first
	mutable Dictionary cache, misses;
	Ref<RegEx> letter, number_only, number, number_and_noun;
};

} // namespace godot
