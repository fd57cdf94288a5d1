#include <godot_cpp/classes/reg_ex.hpp>

#include <godot_cpp/classes/reg_ex_match.hpp>
#include <godot_cpp/core/error_macros.hpp>

#define PCRE2_CODE_UNIT_WIDTH 32
#include <pcre2.h>

namespace godot {

ENGINE_CLASS_IMPL(RegExMatch)
ENGINE_CLASS_IMPL(RegEx)

// ---- a find ----

const RegExMatch::Span *RegExMatch::group(const Variant &name) const {
	int64_t index = -1;
	if (name.get_type() == Variant::INT || name.get_type() == Variant::FLOAT)
		index = int64_t(name);
	else if (names.has(String(name)))
		index = int64_t(names[String(name)]);
	return index >= 0 && index < int64_t(groups.size()) ? &groups[size_t(index)] : nullptr;
}

String RegExMatch::get_string(const Variant &name) const {
	const Span *span = group(name);
	return span && span->start >= 0 ? subject.substr(span->start, span->end - span->start) : String();
}

int32_t RegExMatch::get_start(const Variant &name) const {
	const Span *span = group(name);
	return span ? span->start : -1;
}

int32_t RegExMatch::get_end(const Variant &name) const {
	const Span *span = group(name);
	return span ? span->end : -1;
}

PackedStringArray RegExMatch::get_strings() const {
	PackedStringArray texts;
	for (size_t i = 0; i < groups.size(); i++)
		texts.append(get_string(int64_t(i)));
	return texts;
}

// ---- a pattern ----

namespace {

const pcre2_code *code_of(void *code) { return static_cast<const pcre2_code *>(code); }
pcre2_match_data *room_of(void *found) { return static_cast<pcre2_match_data *>(found); }
PCRE2_SPTR text_of(const String &text) { return reinterpret_cast<PCRE2_SPTR>(text.length() > 0 ? text.ptr() : U""); }

} // namespace

RegEx::~RegEx() {
	clear();
}

void RegEx::clear() {
	pcre2_match_data_free(room_of(found));
	pcre2_code_free(static_cast<pcre2_code *>(code));
	found = code = nullptr;
	names = Dictionary(); // earlier finds keep theirs
	pattern = String();
}

Ref<RegEx> RegEx::create_from_string(const String &pattern, bool show_error) {
	Ref<RegEx> made;
	made.instantiate();
	made->compile(pattern, show_error);
	return made;
}

Error RegEx::compile(const String &as, bool show_error) {
	String kept = as; // may be our own text
	clear();
	int error = 0;
	PCRE2_SIZE offset = 0;
	code = pcre2_compile(text_of(kept), PCRE2_SIZE(kept.length()), PCRE2_DUPNAMES, &error, &offset, nullptr);
	if (!code) {
		if (show_error) {
			PCRE2_UCHAR why[256];
			pcre2_get_error_message(error, why, std::size(why));
			ERR_PRINT(vformat("%d: %s", int64_t(offset), String(reinterpret_cast<const char32_t *>(why))));
		}
		return FAILED;
	}
	// matches about twice as fast afterwards; on a machine without a JIT the pattern works all the same
	pcre2_jit_compile(static_cast<pcre2_code *>(code), PCRE2_JIT_COMPLETE);
	found = pcre2_match_data_create_from_pattern(code_of(code), nullptr);
	pattern = kept;

	uint32_t count = 0, width = 0;
	PCRE2_SPTR table = nullptr;
	pcre2_pattern_info(code_of(code), PCRE2_INFO_NAMECOUNT, &count);
	pcre2_pattern_info(code_of(code), PCRE2_INFO_NAMEENTRYSIZE, &width);
	pcre2_pattern_info(code_of(code), PCRE2_INFO_NAMETABLE, &table);
	for (uint32_t i = 0; i < count; i++, table += width)
		names[String(reinterpret_cast<const char32_t *>(table + 1))] = int64_t(table[0]);
	return OK;
}

Ref<RegExMatch> RegEx::search(const String &subject, int32_t offset, int32_t end) const {
	ERR_FAIL_COND_V_MSG(!is_valid(), Ref<RegExMatch>(), "The pattern isn't compiled.");
	ERR_FAIL_COND_V_MSG(offset < 0, Ref<RegExMatch>(), "RegEx search offset must be >= 0");
	int32_t length = int32_t(subject.length());
	if (end >= 0 && end < length)
		length = end;
	if (offset > length)
		return Ref<RegExMatch>();
	int count = pcre2_match(code_of(code), text_of(subject), PCRE2_SIZE(length), PCRE2_SIZE(offset), 0, room_of(found), nullptr);
	if (count < 0)
		return Ref<RegExMatch>();

	Ref<RegExMatch> match;
	match.instantiate();
	match->subject = subject;
	match->names = names;
	const PCRE2_SIZE *places = pcre2_get_ovector_pointer(room_of(found));
	uint32_t groups = pcre2_get_ovector_count(room_of(found));
	for (uint32_t i = 0; i < groups; i++) {
		bool took_part = int(i) < count && places[i * 2] != PCRE2_UNSET;
		match->groups.push_back(took_part ? RegExMatch::Span{ int32_t(places[i * 2]), int32_t(places[i * 2 + 1]) } : RegExMatch::Span{ -1, -1 });
	}
	return match;
}

TypedArray<RegExMatch> RegEx::search_all(const String &subject, int32_t offset, int32_t end) const {
	TypedArray<RegExMatch> list;
	Ref<RegExMatch> match = search(subject, offset, end);
	while (match.is_valid()) {
		list.push_back(match);
		int32_t from = match->get_end();
		if (from == match->get_start())
			from++; // an empty match: step on, or it is found for ever
		match = search(subject, from, end);
	}
	return list;
}

String RegEx::sub(const String &subject, const String &replacement, bool all, int32_t offset, int32_t end) const {
	ERR_FAIL_COND_V_MSG(!is_valid(), String(), "The pattern isn't compiled.");
	String result;
	int32_t copied = 0;
	Ref<RegExMatch> match = search(subject, offset, end);
	while (match.is_valid()) {
		result += subject.substr(copied, match->get_start() - copied);
		// "$1", "${1}" and "${name}" stand for groups, "$$" for a dollar
		for (int64_t i = 0; i < replacement.length(); i++) {
			char32_t c = replacement[i];
			if (c != '$' || i + 1 >= replacement.length()) {
				result += String::chr(c);
				continue;
			}
			String name;
			char32_t next = replacement[i + 1];
			if (next == '{') {
				int64_t close = replacement.find("}", i);
				if (close < 0)
					break;
				name = replacement.substr(i + 2, close - i - 2);
				i = close;
			} else if (next >= '0' && next <= '9') {
				name = String::chr(next);
				i++;
			} else {
				result += next == '$' ? String("$") : String("$") + String::chr(next);
				i++;
				continue;
			}
			result += name.is_valid_int() ? match->get_string(name.to_int()) : match->get_string(name);
		}
		copied = match->get_end();
		int32_t from = copied > match->get_start() ? copied : copied + 1;
		match = all ? search(subject, from, end) : Ref<RegExMatch>();
	}
	return result + subject.substr(copied);
}

} // namespace godot
