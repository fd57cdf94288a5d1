// Text and numbers in and out: JSON, patterns, checksums, the engine's text format, translations.

#include "support/fixture.h"
#include "system/text_format.h"

#include <godot_cpp/classes/crypto.hpp>
#include <godot_cpp/classes/hashing_context.hpp>
#include <godot_cpp/classes/json.hpp>
#include <godot_cpp/classes/reg_ex.hpp>
#include <godot_cpp/classes/reg_ex_match.hpp>
#include <godot_cpp/classes/resource.hpp>
#include <godot_cpp/classes/translation.hpp>
#include <godot_cpp/classes/translation_server.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>
#include <cmath>

namespace godot {

namespace {

struct Json : KestovaTest {};

Dictionary nested() {
	Dictionary inner, outer;
	inner["z"] = 1;
	inner["a"] = Array::make(true, Variant(), Dictionary());
	outer["farm"] = inner;
	outer["10"] = 2.5;
	outer["Zoo"] = String();
	return outer;
}

TEST_F(Json, WritesEachKindOfValue) {
	PackedInt32Array packed;
	packed.append(7);
	packed.append(-8);
	const struct {
		Variant value;
		const char *text;
	} kCases[] = {
		{ Variant(), "null" },
		{ true, "true" },
		{ int64_t(9007199254740993), "9007199254740993" }, // more than a double holds
		{ INT64_MIN, "-9223372036854775808" },
		{ 3.0, "3.0" },
		{ -0.25, "-0.25" },
		{ 0.7f, "0.69999998807907" },
		{ 0.1 + 0.2, "0.3" },
		{ 1e-7, "0.0000001" },
		{ 123456789012345680.0, "123456789012345680.0" },
		{ NAN, "null" },
		{ "say \"hay\"\\\n\x01", "\"say \\\"hay\\\"\\\\\\n\\u0001\"" },
		{ String::utf8("قمح ×"), "\"قمح ×\"" },
		{ StringName("barn"), "\"barn\"" },
		{ packed, "[7,-8]" },
		{ Vector2(1.5, 2.5), "\"(1.5, 2.5)\"" },
		{ nested(), R"({"10":2.5,"Zoo":"","farm":{"a":[true,null,{}],"z":1}})" },
	};
	for (const auto &c : kCases)
		EXPECT_EQ(text(JSON::stringify(c.value)), c.text);
	EXPECT_EQ(text(JSON::stringify(nested(), "", false)), R"({"farm":{"z":1,"a":[true,null,{}]},"10":2.5,"Zoo":""})");
	EXPECT_EQ(text(JSON::stringify(Array::make(1, Dictionary()), "\t")), "[\n\t1,\n\t{}\n]");
	EXPECT_EQ(double(JSON::parse_string(JSON::stringify(0.1 + 0.2, "", true, true))), 0.1 + 0.2);
	EXPECT_TRUE(std::isinf(double(JSON::parse_string(JSON::stringify(-INFINITY)))));
}

TEST_F(Json, NumberKeysComeInOrderOfTheirValue) {
	Dictionary slots;
	for (int slot : { 10, 2, 1 })
		slots[slot] = true;
	EXPECT_EQ(text(JSON::stringify(slots)), R"({"1":true,"2":true,"10":true})");
}

// Two ways lead to a number's text, a quick one for common sizes: both round to 14 digits, as the C library does.
TEST_F(Json, NumbersKeepFourteenDigits) {
	for (int i = 0; i < 20000; i++) {
		const double size = std::pow(10, UtilityFunctions::randi_range(-6, 14));
		double number = (UtilityFunctions::randf() - 0.5) * size;
		if (i % 2) // few decimals, as most have
			number = std::round(number * 1000) / 1000;
		char rounded[40];
		snprintf(rounded, sizeof(rounded), "%.13e", number);
		const std::string written = text(JSON::stringify(number));
		EXPECT_EQ(strtod(written.c_str(), nullptr), strtod(rounded, nullptr)) << written;
	}
}

TEST_F(Json, ManyKeysComeInOrder) {
	Dictionary many;
	std::vector<std::u32string> keys;
	for (int i = 0; i < 200; i++) {
		std::u32string key = U"x_coop_";
		for (int64_t n = UtilityFunctions::randi_range(0, 12); n > 0; n--)
			key += U"a1\u00ff\u0100\u0645"[UtilityFunctions::randi_range(0, 4)];
		if (!many.has(String(key.c_str())))
			keys.push_back(key);
		many[String(key.c_str())] = i;
	}
	std::sort(keys.begin(), keys.end());
	const Array in_order = Dictionary(JSON::parse_string(JSON::stringify(many))).keys();
	ASSERT_EQ(in_order.size(), int64_t(keys.size()));
	for (size_t i = 0; i < keys.size(); i++)
		EXPECT_EQ(String(in_order[int64_t(i)]), String(keys[i].c_str()));
}

TEST_F(Json, ReadsBackWhatItWrote) {
	Ref<JSON> json;
	json.instantiate();
	String written = JSON::stringify(nested());
	ASSERT_EQ(json->parse(written), OK);
	EXPECT_EQ(text(JSON::stringify(json->get_data(), "", false)), R"({"10":2.5,"Zoo":"","farm":{"a":[true,null,{}],"z":1.0}})");
	Dictionary farm = Dictionary(json->get_data())["farm"];
	EXPECT_EQ(farm["z"].get_type(), Variant::FLOAT);
}

TEST_F(Json, ReadsWhatOthersWrite) {
	const struct {
		const char *text;
		Variant value;
	} kCases[] = {
		{ " 12 ", 12.0 },
		{ "-0.5e3", -500.0 },
		{ "12345678901234567890", 12345678901234567890.0 },
		{ "1e999", INFINITY },
		{ R"("\u0642\ud83d\ude00\/\t")", String(U"\u0642\U0001F600/\t") },
		{ "\"two\nlines\"", "two\nlines" },
		{ "[1,]", Array::make(1.0) },
	};
	Ref<JSON> json;
	json.instantiate();
	for (const auto &c : kCases) {
		EXPECT_EQ(json->parse(String::utf8(c.text)), OK) << c.text << ": " << text(json->get_error_message());
		EXPECT_TRUE(json->get_data() == c.value) << c.text;
	}
}

TEST_F(Json, BrokenTextIsAnErrorAndNil) {
	const char *kCases[] = {
		"", " ", "{", "[", "[1", "[1 2]", "{\"a\"", "{\"a\":", "{\"a\":1", "{\"a\" 1}", "{a:1}", "{\"a\":1 \"b\":2}", "\"open", "\"\\", "\"\\u12",
		"\"\\u12x4\"", "\"\\ud800\"", "\"\\ud800\\u0041\"", "\"\\udc00\"", "\"\\x\"", "\"\\u0000\"", "-", "1.5.2", "1e", "+1", "tru", "nul", "NaN",
		"{}}", "[] 1", "1,2", "]",
	};
	Ref<JSON> json;
	json.instantiate();
	for (const char *broken : kCases) {
		EXPECT_EQ(json->parse(broken), ERR_PARSE_ERROR) << broken;
		EXPECT_TRUE(json->get_data().get_type() == Variant::NIL) << broken;
		EXPECT_FALSE(json->get_error_message().is_empty()) << broken;
	}
	EXPECT_EQ(json->parse("{\n\"a\": 1,\n\"b\" 2}"), ERR_PARSE_ERROR);
	EXPECT_EQ(json->get_error_line(), 2);

	// no stack overflow, however deep
	EXPECT_EQ(json->parse(String("[").repeat(1000000)), ERR_PARSE_ERROR);
	Array ring;
	ring.append(ring);
	expect_error("too deep");
	EXPECT_EQ(json->parse(JSON::stringify(ring)), OK);
	ring.clear();

	expect_error("Parse JSON failed");
	EXPECT_TRUE(JSON::parse_string("{").get_type() == Variant::NIL);
}

TEST_F(Json, LongTextsKeepEachCharacter) {
	// plain letters are handled in runs: other characters have to work at every place in one
	for (int before = 0; before < 40; before++) {
		String text_of_all = String("a").repeat(before) + String(U"\u0642\U0001F600\n\u00e9") + String("z").repeat(40);
		EXPECT_TRUE(JSON::parse_string(JSON::stringify(text_of_all)) == text_of_all) << before;
		EXPECT_TRUE(String::utf8(text_of_all.utf8().get_data()) == text_of_all) << before;
	}
}

TEST_F(Json, EveryCutOfASaveIsRefused) {
	String whole = JSON::stringify(nested());
	Ref<JSON> json;
	json.instantiate();
	for (int64_t length = 0; length < whole.length(); length++)
		EXPECT_EQ(json->parse(whole.left(length)), ERR_PARSE_ERROR) << length;
}

struct Patterns : KestovaTest {};

TEST_F(Patterns, FindTheirGroups) {
	const struct {
		const char *pattern, *subject, *groups; // joined by "|"; null: no match
	} kCases[] = {
		{ "^(.+) IS READY$", "BARN IS READY", "BARN IS READY|BARN" },
		{ "^(.+?) (\\d+)/(\\d+)$", "EGGS 3/12", "EGGS 3/12|EGGS|3|12" },
		{ "(?:A|B)([0-9]*)(x)?", "zB7", "B7|7|" },
		{ "[^a-z]+$", "abc", nullptr },
		{ "a.c", "a\nc", nullptr },
		{ "<.+>", "<a><b>", "<a><b>" },
		{ "<.+?>", "<a><b>", "<a>" },
		{ "[\\x{0600}-\\x{06ff}]+", "go قمح", "قمح" },
	};
	for (const auto &c : kCases) {
		Ref<RegEx> pattern = RegEx::create_from_string(c.pattern);
		Ref<RegExMatch> match = pattern->search(String::utf8(c.subject));
		ASSERT_EQ(match.is_valid(), c.groups != nullptr) << c.pattern;
		if (match.is_valid()) {
			EXPECT_EQ(text(String("|").join(match->get_strings())), c.groups);
		}
	}
}

TEST_F(Patterns, CountInCharactersAndGoOnAfterEmptyFinds) {
	Ref<RegEx> digits = RegEx::create_from_string("(?<n>\\d*)");
	Ref<RegExMatch> match = digits->search(String::utf8("قمح 42"), 4);
	EXPECT_EQ(match->get_start(), 4);
	EXPECT_EQ(match->get_end("n"), 6);
	EXPECT_EQ(match->get_group_count(), 1);
	EXPECT_EQ(digits->search_all("a1").size(), 3); // before the a, the 1, the end
	EXPECT_EQ(text(RegEx::create_from_string("(\\w)(\\w)")->sub("abcd", "$2${1}$$", true)), "ba$dc$");
}

TEST_F(Patterns, BrokenOnesAreErrors) {
	Ref<RegEx> pattern;
	pattern.instantiate();
	expect_error("missing closing parenthesis");
	EXPECT_NE(pattern->compile("(a"), OK);
	EXPECT_FALSE(pattern->is_valid());
	expect_error("isn't compiled");
	EXPECT_TRUE(pattern->search("a").is_null());
}

struct Checksums : KestovaTest {};

TEST_F(Checksums, AreTheKnownOnes) {
	// sizes around the block's end count: the padding differs
	const struct {
		HashingContext::HashType type;
		int letters;
		const char *digest;
	} kCases[] = {
		{ HashingContext::HASH_MD5, 1, "0cc175b9c0f1b6a831c399e269772661" },
		{ HashingContext::HASH_MD5, 55, "ef1772b6dff9a122358552954ad0df65" },
		{ HashingContext::HASH_MD5, 56, "3b0c8ac703f828b04c6c197006d17218" },
		{ HashingContext::HASH_MD5, 64, "014842d480b571495a4a0363793f7367" },
		{ HashingContext::HASH_SHA256, 1, "ca978112ca1bbdcafac231b39a23dc4da786eff8147c4e72b9807785afee48bb" },
		{ HashingContext::HASH_SHA256, 64, "ffe054fe7ae0cb6dc65c3af9b61d5209f439851db43d0ba5997337df154668eb" },
	};
	for (const auto &c : kCases) {
		Ref<HashingContext> hash;
		hash.instantiate();
		ASSERT_EQ(hash->start(c.type), OK);
		PackedByteArray letters;
		letters.resize(c.letters);
		letters.fill('a');
		if (c.letters > 1) {
			hash->update(letters.slice(0, 1));
			hash->update(letters.slice(1));
		} else {
			hash->update(letters);
		}
		EXPECT_EQ(text(hash->finish().hex_encode()), c.digest) << c.letters;
	}
	Ref<HashingContext> hash;
	hash.instantiate();
	hash->start(HashingContext::HASH_MD5);
	expect_error("chunk");
	EXPECT_NE(hash->update(PackedByteArray()), OK);
}

TEST_F(Checksums, RandomBytesDiffer) {
	Ref<Crypto> crypto;
	crypto.instantiate();
	EXPECT_EQ(crypto->generate_random_bytes(12).size(), 12);
	EXPECT_NE(text(crypto->generate_random_bytes(12).hex_encode()), text(crypto->generate_random_bytes(12).hex_encode()));
}

struct TextFormat : KestovaTest {};

TEST_F(TextFormat, ReadsValues) {
	const struct {
		const char *written, *value;
	} kCases[] = {
		{ "Vector3(1, -2.5, 3e1)", "(1.0, -2.5, 30.0)" },
		{ "{\n\"a\": [1, 2.0, &\"n\"], ; a note\n\"b\": {}\n}", "{ \"a\": [1, 2.0, &\"n\"], \"b\": { } }" },
		{ "PackedStringArray(\"a\", \"b\")", "[\"a\", \"b\"]" },
		{ "Array[int]([1, 2])", "[1, 2]" },
		{ "\"q\\\"\\n\\u0642\"", "q\"\nق" },
		{ "-17", "-17" },
		{ "null", "<null>" },
	};
	for (const auto &c : kCases) {
		std::string source = c.written;
		TextReader reader(source);
		Variant value;
		EXPECT_TRUE(reader.value(value)) << c.written << ": " << reader.error;
		EXPECT_EQ(text(String(value)), c.value);
	}
}

TEST_F(TextFormat, BrokenFilesSayWhere) {
	const struct {
		const char *written;
		int line;
	} kCases[] = {
		{ "a=1\nb", 2 }, { "[x\ny=1", 2 }, { "a=\n\n[b]", 3 }, { "a=Vector3(1, 2)", 1 }, { "a=\"open\n", 2 }, { "a=fish", 1 }, { "a=[1 2]", 1 },
		{ "a={1}", 1 }, { "a=1x", 1 }, { "a=Object(NoSuchClass)", 1 }, { "a=ExtResource(\"1\")", 1 }, { "a=(", 1 },
	};
	for (const auto &c : kCases) {
		std::string source = c.written;
		TextReader reader(source);
		TextSection section;
		while (reader.next(section)) {}
		EXPECT_NE(reader.error, "") << c.written;
		EXPECT_EQ(reader.line, c.line) << c.written;
	}
	std::string deep = "a=" + std::string(100000, '[');
	TextReader reader(deep);
	TextSection section;
	EXPECT_FALSE(reader.next(section));
}

struct Translations : KestovaTest {};

class TestShouting : public Translation {
	GDCLASS(TestShouting, Translation)

protected:
	static void _bind_methods() {}

public:
	StringName _get_message(const StringName &src, const StringName &) const override { return src == StringName("EGG") ? StringName("EGG!") : StringName(); }
};

TEST_F(Translations, AnswerForTheirLanguageOnly) {
	TranslationServer *server = TranslationServer::get_singleton();
	Ref<Translation> shouting(memnew(TestShouting));
	server->add_translation(shouting);
	EXPECT_EQ(text(server->translate("EGG")), "EGG!");
	EXPECT_EQ(text(server->translate("MILK")), "MILK");
	shouting->set_locale("ar");
	EXPECT_EQ(text(server->translate("EGG")), "EGG");
	server->remove_translation(shouting);
	EXPECT_FALSE(server->_has_translations());
}

} // namespace

} // namespace godot
