#include "support/gui_fixture.h"

#include "gui/text_shaping.h"

#include <godot_cpp/classes/font.hpp>
#include <godot_cpp/classes/label.hpp>
#include <godot_cpp/classes/line_edit.hpp>
#include <godot_cpp/classes/translation.hpp>
#include <godot_cpp/classes/translation_server.hpp>

namespace godot {

struct Texts : GuiTest {
	const FontStack &fonts() { return hud->get_theme_default_font()->_stack(); }

	// The characters of a line from left to right, as they are seen.
	std::u32string seen(std::u32string_view text) {
		std::u32string order;
		for (const PlacedGlyph &glyph : shape_line(fonts(), 34, text)->glyphs) {
			for (int i = glyph.first; i < glyph.last; i++) { // an invisible mark was merged into its neighbour
				if (text[size_t(i)] < 0x2000)
					order += text[size_t(i)];
			}
		}
		return order;
	}
};

TEST_F(Texts, RightToLeftOrder) {
	const struct {
		const char32_t *text, *seen;
	} cases[] = {
		{ U"abc", U"abc" },
		{ U"بتث", U"ثتب" },
		{ U"بت 25 ث", U"ث 25 تب" }, // numbers keep their order
		{ U"بت \u2066$1,250\u2069 ث", U"ث $1,250 تب" }, // and isolated ones their signs
		{ U"ب (ت)", U")ت( ب" }, // brackets turn round
		{ U"\u200Fabc!", U"!abc" }, // a mark sets the direction and isn't seen
		{ U"\u2066بت\u2069 abc", U"abc تب" }, // and so does the first letter, also an isolated one
		{ U"\u2066abc\u2069 بت", U"abc تب" },
	};
	for (const auto &one : cases)
		EXPECT_EQ(seen(one.text), one.seen) << text(String(one.text));
}

TEST_F(Texts, ArabicLettersJoin) {
	Line together = shape_line(fonts(), 34, U"ببب");
	ASSERT_EQ(together->glyphs.size(), 3u);
	uint32_t alone = shape_line(fonts(), 34, U"ب")->glyphs[0].index;
	for (const PlacedGlyph &glyph : together->glyphs)
		EXPECT_NE(glyph.index, alone);
	EXPECT_EQ(shape_line(fonts(), 34, U"لا")->glyphs.size(), 1u); // lam-alef is one sign
	EXPECT_EQ(shape_line(fonts(), 34, U"\u200E\u2066\u2069")->width, 0);
}

TEST_F(Texts, MissingSignsComeFromOtherFaces) {
	Line line = shape_line(fonts(), 34, U"A★●ب☎");
	ASSERT_EQ(line->glyphs.size(), 5u);
	EXPECT_GE(line->keep.size(), 3u);
	for (const PlacedGlyph &glyph : line->glyphs)
		EXPECT_NE(glyph.index, 0u);
}

TEST_F(Texts, AFullAtlasStartsOver) {
	const Line line = shape_line(fonts(), 34, U"ABCDEFGHIJ");
	GlyphAtlas atlas(1);
	for (float size = 100; atlas.page_count() < 3; size++)
		for (const PlacedGlyph &glyph : line->glyphs)
			atlas.picture(*glyph.face, glyph.index, size);
	const uint32_t before = atlas.page_version(0);
	atlas.clear();
	EXPECT_EQ(atlas.page_count(), 0) << "or it would count as full for good";
	atlas.picture(*line->glyphs[0].face, line->glyphs[0].index, 100);
	EXPECT_GT(atlas.page_version(0), before);
}

TEST_F(Texts, LinesHaveTheHeightThatCardsCountOn) {
	Ref<Font> font = hud->get_theme_default_font();
	for (int size : { 16, 22, 34, 60 })
		EXPECT_NEAR(font->get_height(size), 1.362f * float(size), 1); // the fallback makes no line higher
}

TEST_F(Texts, BreaksBeforeItReorders) {
	const std::u32string_view text = U"بب تت abc def ثث";
	std::vector<Line> lines = shape_lines(fonts(), 34, text, BaseDirection::BY_TEXT, LineBreaks::WORDS, 170);
	ASSERT_GT(lines.size(), 1u);
	for (size_t i = 0; i < lines.size(); i++) {
		EXPECT_TRUE(lines[i]->right_to_left);
		EXPECT_LE(lines[i]->width, 170);
		EXPECT_EQ(lines[i]->first, i == 0 ? 0 : lines[i - 1]->last + 1); // without the blank at the break
	}
	EXPECT_EQ(shape_lines(fonts(), 34, U"WATERMELON", BaseDirection::BY_TEXT, LineBreaks::WORDS, 60).size(), 1u);
	EXPECT_GT(shape_lines(fonts(), 34, U"WATERMELON", BaseDirection::BY_TEXT, LineBreaks::WORDS_OR_ANYWHERE, 60).size(), 2u);
	EXPECT_EQ(shape_lines(fonts(), 34, U"a\n\nb").size(), 3u);
	EXPECT_LE(shape_trimmed(fonts(), 34, U"A very long name", BaseDirection::BY_TEXT, 120)->width, 120);
}

TEST_F(Texts, StrayMarksDoNoHarm) {
	for (std::u32string_view text : { U"\u2069\u2069\u202E", U"\u0301", U"a\u0001\r\tb", U"\u200D\u064B\u064B", U"\xFFFFFFFF\xD800" }) {
		Line line = shape_line(fonts(), 34, text);
		EXPECT_GE(line->width, 0);
		for (int i = 0; i <= int(text.size()); i++)
			EXPECT_TRUE(std::isfinite(line->caret_x(i)));
	}
}

struct Shouting : Translation {
	StringName _get_message(const StringName &source, const StringName &context) const override {
		return source == "EGG" ? StringName("A RATHER LARGE EGG") : StringName();
	}
};

TEST_F(Texts, TranslatedWhenShown) {
	auto *label = memnew(Label("EGG"));
	hud->add_child(label);
	auto *plain = memnew(Label("EGG"));
	plain->set_auto_translate_mode(Node::AUTO_TRANSLATE_MODE_DISABLED);
	hud->add_child(plain);
	float width = label->get_size().x;
	Ref<Translation> words(memnew(Shouting));
	TranslationServer::get_singleton()->add_translation(words);
	root->propagate_notification(Node::NOTIFICATION_TRANSLATION_CHANGED);
	frame();
	EXPECT_GT(label->get_size().x, width * 2);
	EXPECT_EQ(plain->get_size().x, width);
	EXPECT_EQ(text(label->get_text()), "EGG");
	TranslationServer::get_singleton()->remove_translation(words);
	root->propagate_notification(Node::NOTIFICATION_TRANSLATION_CHANGED);
	EXPECT_EQ(label->get_combined_minimum_size().x, width);
}

} // namespace godot
