// The Arabic tables against the texts in the game's sources and tables.

#include "game/data/farm_data.h"
#include "game/data/goods.h"
#include "game/economy/trader_market.h"
#include "game/hud/lang.h"
#include "support/play.h"

#include <filesystem>
#include <fstream>
#include <map>
#include <regex>
#include <set>

namespace godot {
namespace {

// Files and calls whose texts only a developer reads
const std::regex kDeveloperFiles(R"(/(hud/arabic/|hud/lang|support/|screens/(main|bot)|profile/(game_log|reports|save\.|updater)|net/net_(harness|discovery)))");
const std::regex kDeveloperCalls(R"(UtilityFunctions::(print|push_)|RegEx::|\b(test_)?log\w*\(|#include)");

// clang-format off
const std::set<std::string> kNeverShown = {
	// names of a pet's legs, of a sound bus, and of a machine's perk
	"FL", "FR", "HL", "HR", "UI", "INPUT",
	// what the phone answers or is asked for, and the network's code
	"PERMISSION", "LOCATION_OFF", "HOTSPOT_ON", "BUSY", "NO_CHANNEL", "DISALLOWED", "UNSUPPORTED", "NOT_FOUND", "NOT_A_CODE", "RECORD_AUDIO",
	"WPA", "WIFI:", "WIFI:T:%s;S:%s;P:%s;;",
	// words that are looked for in a note to choose its colour or sound
	"LOST", "LEFT", "ENDED", "EXPIRED", "SAID NO", "CANCELLED", "FAILED", "COULD NOT", "DIFFERENT", "JOINED", "IS BACK", "HOST NOW", "NEW HOST", "AGAIN", "MUTED YOU", "NOT ALLOWED",
	// made-up friends and what they type
	"SALMA", "TEST FRIEND", "HELLO TEAM!", "NETTEST", "NETTEST REPLY TO ",
};
const std::set<std::string> kLatinInBoth = { "KESTOVA", "ENGLISH" };

// Pieces of joined texts, and formats that "MILK" and 12 don't fit, each with a whole text that it stands in
const std::map<std::string, std::string> kWholeTexts = {
	{ " CREW", "BAKERY CREW" },                 { " BELTS", "BAKERY BELTS" },
	{ " BUILT!", "COOP BUILT!" },               { " FACTORY BUILT!", "MAYO FACTORY BUILT!" },
	{ " OPEN!", "STEAKHOUSE OPEN!" },           { " HIRED!", "PLUMBER HIRED!" },
	{ " FASTER!", "BAKERY FASTER!" },           { "FASTER ", "FASTER WEAVER!" },
	{ " HOLDS MORE!", "WEAVER HOLDS MORE!" },   { "NEW LAND: ", "NEW LAND: NEW LAND 2!" },
	{ "LV", "LV3" },                            { "BOUGHT NEW LAND: ", "YOU: BOUGHT NEW LAND: APIARY" },
	{ "UPGRADED ", "YOU: UPGRADED MAYO CREW" }, { "GO TO ", "GO TO BARN" },
	                   { "GET $", "GET $1.5K" },
	{ "PAY ONE DAY $", "PAY ONE DAY $40" },     { "PAY OVERDUE $", "PAY OVERDUE $40" },
	{ "PAY ALL $", "PAY ALL $1.5K" },           { "NEXT PAYMENT IN ", "NEXT PAYMENT IN 1:02:03" },
	{ "NEXT BOX IN ", "NEXT BOX IN 2:03" },     { "NEW OFFERS IN ", "NEW OFFERS IN 2:03" },
	{ "SELL $", "SELL $40" },                   { "YOU WERE AWAY ", "YOU WERE AWAY 2H 5M\nYOU WERE AWAY 5 MIN" },
	{ "TRADE WITH ", "TRADE WITH YOU" },        { "NOT ENOUGH ", "NOT ENOUGH APPLE_JUICE" },
	{ "YOU: ", "YOU: OPENED A GIFT BOX" },      { "ACHIEVEMENT: ", "YOU: ACHIEVEMENT: EARN $10K" },
	{ "SELL %s %s", "SELL 1.5K APPLE JUICE" },
	{ " %s IS FOR SALE", "LEVEL 12! MILK IS FOR SALE" }, { " NEXT: %s AT LEVEL %d", "LEVEL 12! NEXT: MILK AT LEVEL 13" },
	{ "FIND %s GOLDEN EGGS", "FIND 3 GOLDEN EGGS" }, { " %d STAR(S)! +$%d", "MILK 1 STAR! +$12\nMILK 3 STARS! +$12" },
};
// clang-format on

std::string replaced(const std::string &text, const char *what, const char *with) {
	return std::regex_replace(text, std::regex(what), with);
}

// The string literals of a line of code
std::vector<std::string> literals_in(const std::string &line) {
	std::vector<std::string> found;
	for (size_t at = 0; at < line.size() && line.compare(at, 2, "//") != 0; at++) {
		const char quote = line[at];
		if (quote != '"' && (quote != '\'' || (at > 0 && std::isalnum(uint8_t(line[at - 1])))))
			continue;
		std::string literal;
		for (at++; at < line.size() && line[at] != quote; at++)
			literal += line[at] != '\\' || at + 1 == line.size() ? line[at] : line[++at] == 'n' ? '\n' : line[at];
		found.push_back(literal);
	}
	return found;
}

// Two capitals in a row, and no word in small letters
bool is_upper_case(const std::string &text) {
	const auto has_two = [&](char first, char last) {
		return std::ranges::adjacent_find(text, [=](char a, char b) { return std::min(a, b) >= first && std::max(a, b) <= last; }) != text.end();
	};
	return has_two('A', 'Z') && !has_two('a', 'z');
}

// Each with a file that it stands in
std::map<std::string, std::string> texts_of_the_sources() {
	std::map<std::string, std::string> texts;
	const std::filesystem::path sources = std::filesystem::path(KESTOVA_PROJECT_DIR).parent_path() / "src";
	for (const auto &entry : std::filesystem::recursive_directory_iterator(sources)) {
		const std::string name = "/" + entry.path().lexically_relative(sources).string();
		if (!entry.is_regular_file() || std::regex_search(name, kDeveloperFiles))
			continue;
		std::ifstream file(entry.path());
		for (std::string line; std::getline(file, line);)
			for (const std::string &literal : literals_in(line))
				if (is_upper_case(literal) && !std::regex_search(line, kDeveloperCalls))
					texts[literal] = name;
	}
	return texts;
}

std::string filled(std::string format) {
	if (format.find_first_of("%{") == std::string::npos)
		return format;
	if (const std::string plural = replaced(format, "\\(S\\)", "S"); plural != format)
		return filled(plural) + "\n" + filled(replaced(replaced(format, "\\(S\\)", ""), "%d", "1"));
	format = replaced(format, "([$x])%s", "$0112.5K");
	format = replaced(format, "([A-Z]|%d|12.5K)%s", "$1"); // an ending, or one more line
	format = replaced(format, R"(%d|%\.1f|\{#\})", "12");
	return replaced(replaced(format, "%s", "MILK"), "%%", "%");
}

// "{#} OF {}" and "{0} من {1}" both give "{0}{1}"
std::string slots_and_marks(const std::string &text) {
	static const std::regex mark(R"(\{[#0-9]?\}|%[ds]|[%$])");
	std::string marks;
	int slot = 0;
	for (std::sregex_iterator it(text.begin(), text.end(), mark), end; it != end; ++it)
		marks += it->str() == "{}" || it->str() == "{#}" ? "{" + std::to_string(slot++) + "}" : it->str();
	return marks;
}

struct ArabicTables : Play {
	static std::string plain(String shown) { // without the marks of direction
		for (int mark : { 0x200F, 0x2066, 0x2069 })
			shown = shown.replace(String::chr(mark), "");
		return text(shown);
	}
	static bool is_translated(const String &english) {
		static const std::regex latin("[A-Za-z]");
		return !std::regex_search(replaced(text(Lang::t(english)), "[0-9][KMB]|%[ds]", ""), latin);
	}
};

TEST_F(ArabicTables, HaveEveryTextOfTheSources) {
	start({ "--lang=ar" });
	const std::map<std::string, std::string> texts = texts_of_the_sources();
	for (const auto &[literal, file] : texts) {
		if (kNeverShown.contains(literal) || kLatinInBoth.contains(literal))
			continue;
		const std::string whole = kWholeTexts.contains(literal) ? kWholeTexts.at(literal) : filled(literal);
		EXPECT_TRUE(is_translated(String::utf8(whole.c_str()))) << file << ": \"" << literal << "\" as \"" << whole << '"';
	}
	for (const std::string &exception : kNeverShown)
		EXPECT_TRUE(texts.contains(exception)) << "no longer in the sources: " << exception;
}

TEST_F(ArabicTables, HaveEveryGoodAndEveryTitleOfTheFarm) {
	start({ "--lang=ar" });
	const Array goods = FarmData::prices().keys(), catalog = FarmData::catalog();
	for (int i = 0; i < goods.size(); i++)
		for (const String &name : { Good::title(goods[i]), TraderMarket::good_name(goods[i]) })
			EXPECT_TRUE(is_translated(name) && is_translated("NEED " + name + " + EGG") && is_translated(name + " 3/8")) << text(name);
	for (const Good &good : Good::all())
		for (const String &key : { String(good.id), "a:" + String(good.id) })
			EXPECT_TRUE(!Good::is_known(key) || is_translated(Good::counted(1, key))) << text(Good::counted(1, key));
	for (int i = 0; i < catalog.size(); i++) {
		const String title = Dictionary(catalog[i])["title"];
		for (const char *format : { "%s", "%s +1", "%s LV2\nSPEED UP", "YOU: BUILT %s", "YOU: %s REACHED LV5" }) {
			const String whole = vformat(format, title);
			EXPECT_TRUE(is_translated(whole) && Lang::t(whole).contains(Lang::t(title))) << text(whole);
		}
	}
}

TEST_F(ArabicTables, KeepTheSlotsOfTheEnglishAndKnowNoTextTwice) {
	std::set<std::string> known;
	for (const std::vector<Lang::Row> &rows : { Lang::exact_rows(), Lang::pattern_rows() })
		for (const Lang::Row &row : rows) {
			EXPECT_EQ(slots_and_marks(row.arabic), slots_and_marks(row.english)) << row.english;
			EXPECT_TRUE(known.insert(row.english).second) << row.english;
		}
}

TEST_F(ArabicTables, GiveAGoodTheFormThatItsNumberAsksFor) {
	start({ "--lang=ar" });
	const std::pair<const char *, const char *> cases[] = {
		{ "1 EGGS", "بيضة" },
		{ "2 EGGS", "بيضتين" },
		{ "3 EGGS", "3 بيضات" },
		{ "10 EGGS", "10 بيضات" },
		{ "11 EGGS", "11 بيضة" },
		{ "100 EGGS", "100 بيضة" },
		{ "103 EGGS", "103 بيضات" },
		{ "1.5K EGGS", "1.5K بيضة" },
		{ "+2 GOLDEN EGGS", "+ بيضتين دهب" },
		{ "+4 GOLDEN EGGS", "+4 بيضات دهب" },
		{ "2 MILK", "2 حليب" }, // isn't counted
		{ "2 ENERGY DRINK", "مشروبين طاقة" },
		{ "3 ENERGY DRINK", "3 مشروبات طاقة" },
		{ "1 PLAYER: BOXES x1.25", "لاعب واحد: الصناديق ×1.25" },
		{ "HIRE 1 MORE GUARD AT THE SECURITY OFFICE", "وظف حارس كمان من مكتب الأمن" },
		{ "BUY 8 FISH AT THE MARKET NOW", "اشتري 8 سمكات من السوق دلوقتي" },
		{ "SELL 20 HENS TOGETHER", "بيعوا 20 دجاجة سوا" },
		{ "NEED 3 APPLES + 12 BREAD", "محتاج 3 تفاحات + 12 رغيف" },
	};
	for (const auto &[english, arabic] : cases)
		EXPECT_EQ(plain(Lang::t(english)), arabic);
}

TEST_F(ArabicTables, ComposeSentencesInTheirOrder) {
	start({ "--lang=ar" });
	const std::pair<const char *, const char *> cases[] = {
		{ "Omar: BUILT BAKERY CREW", "Omar: إضافة طاقم الفرن" },
		{ "Omar: SOLD 5 TOMATO TO Ann", "Omar: بيع 5 طماطم لـ\u00a0Ann" },
		{ "Ann WANTS TO BUY 5 EGG FROM YOU FOR $302", "طلب شراء من Ann: 5 بيضات بـ\u00a0$302" },
		{ "Ann SENT YOU A GIFT: 3 CALVES (CALF PEN)", "جاتلك هدية من Ann فيها 3 عجول (حظيرة العجول)" },
		{ "NEED\nFLOUR + EGG\n+ MILK", "محتاج\nدقيق + بيض\n+ حليب" },
		{ "DAILY REWARD! BOOST x2 + CASH", "جايزة اليوم! تقوية ×2 + فلوس" },
		{ "YOU HAVE 3 · 1 = 2 CHICKENS", "عندك 3 · الواحدة = دجاجتين" },
		{ "THE VET NEEDS DEWORMER FOR THE SHEEP", "الدكتور محتاج دوا ديدان للخرفان" },
		{ "HIRE ONE MORE EGG HELPER - THE ROAD IS LONG", "وظف واحد كمان مع مساعد البيض - الطريق طويل" }, // is cut at the dash
	};
	for (const auto &[english, arabic] : cases)
		EXPECT_EQ(plain(Lang::t(String::utf8(english))), arabic);
}

} // namespace
} // namespace godot
