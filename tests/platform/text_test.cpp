#include "core/text.h"
#include "support/error_trap.h"

#include <godot_cpp/classes/json.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

#include <gtest/gtest.h>

#include <unordered_map>

using namespace godot;

TEST(Text, ReadsLiteralsAsLatin1AndUtf8OnlyWhenAsked) {
	EXPECT_EQ(String("\xc3\xa9").length(), 2);
	EXPECT_EQ(String::utf8("\xc3\xa9").length(), 1);
	EXPECT_EQ(String::utf8("مزرعة 🐔").length(), 7);
	EXPECT_TRUE(String::utf8("مزرعة 🐔") == String(U"مزرعة 🐔"));
	EXPECT_TRUE(String::utf8("مزرعة 🐔") == String(u"مزرعة 🐔"));
	EXPECT_STREQ(String(U"مزرعة 🐔").utf8().get_data(), "مزرعة 🐔");
	EXPECT_TRUE(String(U"مزرعة 🐔").to_utf8_buffer().get_string_from_utf8() == U"مزرعة 🐔");
}

TEST(Text, ReplacesBytesThatAreNoCharacter) {
	struct { const char *bytes; const char32_t *text; } cases[] = {
		{ "a\xff" "b", U"a\uFFFDb" },
		{ "a\xe2\x82", U"a\uFFFD" }, // cut off
		{ "\xc0\xaf", U"\uFFFD\uFFFD" }, // a slash in disguise
		{ "\xed\xa0\x80", U"\uFFFD" }, // half a pair
		{ "\xf4\x90\x80\x80", U"\uFFFD" }, // beyond the last one
	};
	for (const auto &c : cases)
		EXPECT_EQ(String::utf8(c.bytes).utf32()._std(), c.text);
}

TEST(Text, HashIsTheSameInEveryRunAndForNames) {
	struct { const char *text; int64_t hash; } cases[] = {
		{ "", 5381 }, { "mountains", 855852931 }, { "city", 2090149662 }, { "desert", 4169620204 }, { "volcano", 2313062231 },
	};
	for (const auto &c : cases) {
		EXPECT_EQ(String(c.text).hash(), c.hash);
		EXPECT_EQ(StringName(c.text).hash(), c.hash);
		EXPECT_EQ(UtilityFunctions::hash(String(c.text)), c.hash);
	}
}

TEST(Text, CopiesDontShareChanges) {
	String a = "wheat";
	String b = a;
	b[0] = U'c';
	b += "!";
	EXPECT_EQ(to_std(a), "wheat");
	EXPECT_EQ(to_std(b), "cheat!");
	a += a;
	EXPECT_EQ(to_std(a), "wheatwheat");

	EXPECT_EQ(b.hash(), String("cheat!").hash());
	b[4] = U'p';
	EXPECT_EQ(b.hash(), String("cheap!").hash());
}

TEST(Text, ReadsNumbers) {
	struct { const char *text; int64_t whole; bool is_int; bool is_float; bool is_hex; } cases[] = {
		{ "12", 12, true, true, true },
		{ "-7", -7, true, true, true },
		{ "+7", 7, true, true, true },
		{ "3x", 3, false, false, false },
		{ "a1b2", 12, false, false, true },
		{ "abc", 0, false, false, true },
		{ "12.9", 12, false, true, false },
		{ ".5", 0, false, true, false },
		{ "1e3", 13, false, true, true },
		{ "", 0, false, false, false },
		{ "-", 0, false, false, false },
		{ ".", 0, false, false, false },
	};
	for (const auto &c : cases) {
		SCOPED_TRACE(c.text);
		EXPECT_EQ(String(c.text).to_int(), c.whole);
		EXPECT_EQ(String(c.text).is_valid_int(), c.is_int);
		EXPECT_EQ(String(c.text).is_valid_float(), c.is_float);
		EXPECT_EQ(String(c.text).is_valid_hex_number(), c.is_hex);
	}
	struct { const char *text; double number; } floats[] = {
		{ "12.5", 12.5 }, { " -0.25kg", -0.25 }, { "1e3", 1000 }, { "+2", 2 }, { "inf", 0 }, { "x", 0 }, { "", 0 }, { "1e999", HUGE_VAL },
	};
	for (const auto &c : floats)
		EXPECT_EQ(String(c.text).to_float(), c.number) << c.text;

	ErrorTrap trap;
	EXPECT_EQ(String("99999999999999999999").to_int(), INT64_MAX);
	EXPECT_EQ(trap.take(), 1u);
}

static std::string joined(const PackedStringArray &parts) {
	return to_std(String("|").join(parts)) + "/" + std::to_string(parts.size());
}

TEST(Text, Splits) {
	EXPECT_EQ(joined(String("a,,b,").split(",")), "a||b|/4");
	EXPECT_EQ(joined(String("a,,b,").split(",", false)), "a|b/2");
	EXPECT_EQ(joined(String("").split(",")), "/1");
	EXPECT_EQ(joined(String("").split(",", false)), "/0");
	EXPECT_EQ(joined(String("a,b,c").split(",", true, 1)), "a|b,c/2");
	EXPECT_EQ(joined(String("a,b,c").rsplit(",", true, 1)), "a,b|c/2");
	EXPECT_EQ(joined(String("abc").split("")), "a|b|c/3");
	EXPECT_EQ(to_std(String("a/b/c").get_slice("/", 1)), "b");
	EXPECT_EQ(to_std(String("a/b/c").get_slice("/", 3)), "");
}

TEST(Text, TakesPartsAndPaths) {
	struct { String got; const char *wanted; } cases[] = {
		{ String("wheat").substr(1, 3), "hea" },
		{ String("wheat").substr(2), "eat" },
		{ String("wheat").substr(9), "" },
		{ String("wheat").left(2), "wh" },
		{ String("wheat").left(-1), "whea" },
		{ String("wheat").right(2), "at" },
		{ String("wheat").left(99), "wheat" },
		{ String(" \t a b\n").strip_edges(), "a b" },
		{ String("res://a/b.tar.gz").get_base_dir(), "res://a" },
		{ String("res://a.txt").get_base_dir(), "res://" },
		{ String("a.txt").get_base_dir(), "" },
		{ String("/a").get_base_dir(), "/" },
		{ String("res://a/b.tar.gz").get_file(), "b.tar.gz" },
		{ String("res://a/b.tar.gz").get_basename(), "res://a/b.tar" },
		{ String("res://a/b.tar.gz").get_extension(), "gz" },
		{ String("res://a.b/c").get_extension(), "" },
		{ String("user://").path_join("save.json"), "user://save.json" },
		{ String("/a/./b/../c//d").simplify_path(), "/a/c/d" },
		{ String("aXbXc").replace("X", "--"), "a--b--c" },
		{ String("5").lpad(3, "0"), "005" },
		{ String("-1.5").pad_zeros(3), "-001.5" },
		{ String("1.239").pad_decimals(2), "1.23" },
		{ String("1").pad_decimals(2), "1.00" },
		{ String("move_local_x").capitalize(), "Move Local X" },
		{ String("Node2DName").to_snake_case(), "node_2d_name" },
		{ String("a.b:c@d/e\"f%g").validate_node_name(), "a_b_c_d_e_f_g" },
		{ String(U"a b&ä").uri_encode(), "a%20b%26%C3%A4" },
		{ String("a%20b%26%C3%A4%").uri_decode(), "a b&ä%" },
		{ String(U"İstanbul ÄÖ жук").to_upper(), "İSTANBUL ÄÖ ЖУК" },
	};
	for (const auto &c : cases)
		EXPECT_EQ(to_std(c.got), c.wanted);
	EXPECT_LT(String("file 9").naturalcasecmp_to("file 10"), 0);
	EXPECT_TRUE(String("save_3.json").match("save_*.json"));
	EXPECT_FALSE(String("save_3.json.tmp").match("save_*.json"));
}

TEST(Text, ValuesReadAsTheEngineWritesThem) {
	Array mixed = Array::make(1, "a \"b\"", 2.0, StringName("n"));
	Dictionary entries;
	entries["k"] = 1;
	entries[2] = Array::make(true, Variant());
	struct { Variant value; const char *text; } cases[] = {
		{ Variant(), "<null>" },
		{ true, "true" },
		{ -5, "-5" },
		{ 12.0, "12.0" },
		{ 0.7f, "0.69999998807907" },
		{ 0.1 + 0.2, "0.3" },
		{ 1234567.891, "1234567.891" },
		{ -0.5, "-0.5" },
		{ -0.0, "0.0" },
		{ HUGE_VAL, "inf" },
		{ Vector2(2.8f, 1.4f), "(2.8, 1.4)" },
		{ Vector2(1, 2), "(1.0, 2.0)" },
		{ Vector2i(1, -2), "(1, -2)" },
		{ Vector3(0.1f, 100.25f, -3), "(0.1, 100.25, -3.0)" },
		{ Color(0.5f, 0.33333f, 0, 1), "(0.5, 0.3333, 0, 1)" },
		{ mixed, "[1, \"a \\\"b\\\"\", 2.0, &\"n\"]" },
		{ Array(), "[]" },
		{ entries, "{ \"k\": 1, 2: [true, <null>] }" },
		{ PackedInt32Array({ 1, 2 }), "[1, 2]" },
	};
	for (const auto &c : cases)
		EXPECT_EQ(to_std(UtilityFunctions::str(c.value)), c.text);
	EXPECT_EQ(to_std(UtilityFunctions::str("a", 1, 2.5, "b")), "a12.5b");

	whole_floats_have_point = false;
	EXPECT_EQ(to_std(UtilityFunctions::str(12.0, Vector2(1, 2))), "12(1, 2)");
	EXPECT_EQ(to_std(JSON::stringify(3.0)), "3");
	whole_floats_have_point = true;

	mixed.append(mixed); // a list that contains itself comes to an end, too
	EXPECT_GT(UtilityFunctions::str(mixed).length(), 100);
	mixed.clear();
}

TEST(Text, NumbersWithDecimals) {
	struct { double number; int decimals; const char *text; } cases[] = {
		{ 3.14159, 3, "3.142" }, { 2.0, 2, "2" }, { 1.50, 2, "1.5" }, { 12.25, 1, "12.2" }, { 0.7, -1, "0.7" }, { 100, -1, "100" }, { -0.126, 2, "-0.13" },
	};
	for (const auto &c : cases)
		EXPECT_EQ(to_std(String::num(c.number, c.decimals)), c.text);
	EXPECT_EQ(to_std(String::num_int64(INT64_MIN)), "-9223372036854775808");
	EXPECT_EQ(to_std(String::num_int64(255, 16)), "ff");
}

TEST(Format, FillsPlaces) {
	struct { const char *format; Variant value; const char *text; } cases[] = {
		{ "%s", 1.0, "1.0" }, { "%5s|", "ab", "   ab|" }, { "%-5s|", "ab", "ab   |" },
		{ "%d", 3.9, "3" }, { "%d", -3.9, "-3" }, { "%03d", 7, "007" }, { "%03d", -7, "-07" }, { "%5d", -42, "  -42" },
		{ "%-5d|", 42, "42   |" }, { "%+d", 5, "+5" }, { "%08x", 0xBEEF, "0000beef" }, { "%X", 255, "FF" },
		{ "%f", 1.5, "1.500000" }, { "%.0f", 2.5, "2" }, { "%.1f", 12.25, "12.2" }, { "%5.1f", 2.55, "  2.5" }, { "%.2f", -0.005, "-0.01" },
		{ "%07.2f", -3.14159, "-003.14" }, { "%v", Vector2(1, 2.5f), "(1.000000, 2.500000)" }, { "%.1v", Vector3(1, 2, 3), "(1.0, 2.0, 3.0)" },
		{ "%c", 65, "A" }, { "%c", "b", "b" }, { "100%% %s", "ok", "100% ok" },
	};
	for (const auto &c : cases)
		EXPECT_EQ(to_std(String(c.format) % c.value), c.text) << c.format;
	EXPECT_EQ(to_std(vformat("%s has %d of %s", "Ann", 3, StringName("wheat"))), "Ann has 3 of wheat");
}

TEST(Format, FaultsGiveAnErrorTextInsteadOfTheResult) {
	ErrorTrap trap;
	struct { const char *format; Array values; const char *part; } cases[] = {
		{ "%d %d", Array::make(1), "not enough" }, { "%d", Array::make(1, 2), "not all" }, { "%d", Array::make("1"), "number" },
		{ "%d", Array::make(true), "number" }, { "%q", Array::make(1), "unsupported" }, { "50%", Array::make(1), "incomplete" },
	};
	for (const auto &c : cases) {
		EXPECT_NE(to_std(String(c.format) % c.values).find(c.part), std::string::npos) << c.format;
		EXPECT_EQ(trap.take(), 1u);
	}
}

TEST(Format, ReplacesNamedPlaces) {
	Dictionary names;
	names["who"] = "Ann";
	names["n"] = 3;
	EXPECT_EQ(to_std(String("{who}: {n}").format(names)), "Ann: 3");
	EXPECT_EQ(to_std(String("{1} {0} {0}").format(Array::make("a", 2))), "2 a a");
	EXPECT_EQ(to_std(String("$who").format(names, "$_")), "Ann");
}

TEST(Names, AreOneForEachText) {
	StringName a("Body"), b(String("Body")), c(U"Body");
	EXPECT_EQ(a.data_unique_pointer(), b.data_unique_pointer());
	EXPECT_EQ(a.data_unique_pointer(), c.data_unique_pointer());
	EXPECT_FALSE(a == StringName("body"));
	EXPECT_TRUE(StringName("") == StringName());
	EXPECT_TRUE(a == "Body" && String("Body") == a);

	// many more than the table starts with
	std::unordered_map<StringName, int> places;
	for (int i = 0; i < 20000; i++)
		places[StringName(vformat("name %d", i))] = i;
	EXPECT_EQ(places.size(), 20000u);
	EXPECT_EQ(places[StringName("name 12345")], 12345);
}

TEST(Names, PathsHaveNamesAndSubnames) {
	NodePath path("/root/Body/LegL:rotation:z");
	EXPECT_TRUE(path.is_absolute());
	EXPECT_EQ(path.get_name_count(), 3);
	EXPECT_TRUE(path.get_name(2) == "LegL");
	EXPECT_TRUE(path.get_concatenated_subnames() == "rotation:z");
	EXPECT_EQ(to_std(String(path)), "/root/Body/LegL:rotation:z");
	EXPECT_TRUE(path == NodePath("/root/Body/LegL:rotation:z"));
	EXPECT_FALSE(path == NodePath("root/Body/LegL:rotation:z"));
	EXPECT_EQ(to_std(String(NodePath("rotation:z").get_as_property_path())), ":rotation:z");
	EXPECT_TRUE(NodePath().is_empty());
}

TEST(PackedArrays, ChangeTheirOwnCopyOnly) {
	PackedStringArray a = { "x", "y" };
	PackedStringArray b = a;
	b.append("z");
	b[0] = "w";
	EXPECT_EQ(joined(a), "x|y/2");
	EXPECT_EQ(joined(b), "w|y|z/3");
	b.insert(1, b[2]);
	b.remove_at(0);
	EXPECT_EQ(joined(b), "z|y|z/3");
	b.append_array(b);
	EXPECT_EQ(joined(b), "z|y|z|z|y|z/6");
	EXPECT_EQ(joined(b.slice(-2)), "y|z/2");
	EXPECT_EQ(joined(b.slice(1, -4)), "y/1");
	b.resize(1);
	EXPECT_EQ(joined(b), "z/1");

	PackedStringArray grown;
	for (int i = 0; i < 1000; i++)
		grown.push_back(itos(i));
	EXPECT_EQ(to_std(grown[999]), "999");
}

TEST(PackedArrays, BytesHoldNumbersInPlaceOnly) {
	PackedByteArray bytes;
	bytes.resize(8);
	bytes.fill(0);
	bytes.encode_u16(0, 0x1234);
	bytes.encode_u32(4, 0xDEADBEEF);
	EXPECT_EQ(to_std(bytes.hex_encode()), "34120000efbeadde");
	EXPECT_EQ(bytes.decode_u16(0), 0x1234);
	EXPECT_EQ(bytes.decode_u32(4), 0xDEADBEEF);
	EXPECT_TRUE(String("34120000efbeadde").hex_decode() == bytes);

	ErrorTrap trap;
	PackedByteArray before = bytes;
	bytes.encode_u32(5, 1);
	EXPECT_EQ(bytes.decode_u32(-1), 0);
	bytes.set(8, 1);
	EXPECT_TRUE(bytes == before);
	EXPECT_EQ(trap.take(), 3u);
}
