/*
 * Checks how text is broken into lines, styled, shrunk and ordered. Most tests measure a piece of
 * the text first and use its width as the room available, so the expected breaks don't depend on
 * the exact metrics of the font. LineOf turns a line back into a string for comparison. The last
 * tests cover fonts that are damaged or have huge letters.
 */
#include "engine/text/TextLayout.h"

#include "engine/files/Files.h"
#include "engine/text/Font.h"
#include "tests/OwnFolder.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace {

struct TextLayoutTest : testing::Test {
    // Tests change this style freely, as each gets a fixture of its own. The path is relative, so
    // the tests must run where the content folder is.
    TextStyle style{.font = Font::Load("content/fonts/Nunito-ExtraBold.ttf"), .size = 20};
    static constexpr Base::Rect area{0, 0, 200, 100};

    // Each letter beyond ASCII becomes one question mark, so "Ключи" reads as five of them,
    // however many bytes it takes.
    std::string LineOf(const TextLayout& layout, int line) const {
        std::string text;
        for (const auto& letter : layout.letters)
            if (letter.line == line) text += letter.code < 128 ? static_cast<char>(letter.code) : '?';
        return text;
    }
};

} // namespace

TEST_F(TextLayoutTest, BreaksLinesBetweenWords) {
    Base::Rect narrow = area;
    // Leaves no room for the blank after "garden". That blank must stay on the first line all the
    // same, without widening it or pushing the word down.
    narrow.width = TextLayout::Measure("Restore the garden", style).x;
    const auto layout = TextLayout::Make("Restore the garden of grandma\nToday", style, narrow);
    ASSERT_EQ(layout.lines.size(), 3u);
    EXPECT_EQ(LineOf(layout, 0), "Restore the garden ");
    EXPECT_EQ(LineOf(layout, 2), "Today");
    EXPECT_NEAR(layout.size.x, narrow.width, 0.01f); // the blank at the end does not count
    for (const auto& letter : layout.letters) EXPECT_TRUE(!letter.isVisible || letter.bounds.Overlaps(narrow));
    // The y axis points up, so later lines have smaller baselines.
    EXPECT_GT(layout.lines[0].baseline, layout.lines[1].baseline);

    style.wrap = false;
    EXPECT_EQ(TextLayout::Make("Restore the garden of grandma", style, area).lines.size(), 1u);
    style.wrap = true;
    EXPECT_GT(TextLayout::Make("Donaudampfschifffahrtsgesellschaft", style, area).lines.size(), 1u);
}

TEST_F(TextLayoutTest, AvoidsSingleWordsOnTheLastLineOfCentredText) {
    const std::string text = "Each level that you win brings one star.";
    Base::Rect narrow = area;
    // There is room for everything but the last word. Left-aligned text leaves "star." alone,
    // while centred text breaks earlier, into two lines of about the same length. The number of
    // lines stays two.
    narrow.width = TextLayout::Measure("Each level that you win brings one ", style).x;
    style.align = TextAlign::Left;
    EXPECT_EQ(LineOf(TextLayout::Make(text, style, narrow), 1), "star.");
    style.align = TextAlign::Center;
    const auto layout = TextLayout::Make(text, style, narrow);
    ASSERT_EQ(layout.lines.size(), 2u);
    EXPECT_EQ(LineOf(layout, 1), "win brings one star.");
}

TEST_F(TextLayoutTest, KeepsWordsTogetherThatBelongTogether) {
    style.align = TextAlign::Left;
    // Makes the text exactly as wide as roomFor and returns its first line. A result shorter than
    // roomFor shows that a word which had room moved down to stay with its neighbour.
    const auto firstLine = [this](std::string_view text, std::string_view roomFor) {
        Base::Rect narrow = area;
        narrow.width = TextLayout::Measure(roomFor, style).x;
        return LineOf(TextLayout::Make(text, style, narrow), 0);
    };
    // A dash must not begin a line. It has no room here, so it takes "step" along to the next one.
    EXPECT_EQ(firstLine("Each step \u2014 one gift", "Each step"), "Each ");
    EXPECT_EQ(firstLine("Each step \u2014 one gift", "Each step \u2014"), "Each step ? ");
    EXPECT_EQ(firstLine("Each brings a star", "Each brings a"), "Each brings ");
    EXPECT_EQ(firstLine("Win 12 500 coins", "Win 12"), "Win ");
    EXPECT_EQ(firstLine("Collect 15 eggs", "Collect 15"), "Collect ");
    EXPECT_EQ(firstLine("Restore the garden", "Restore the"), "Restore ");
    EXPECT_EQ(firstLine("Ключи на столе", "Ключи на"), "????? ");
    EXPECT_EQ(firstLine("Restore «Rose bed»", "Restore «Rose"), "Restore ");
    // "the" would normally stay with its noun, but both don't fit on one line here, and a third
    // line would be needed.
    EXPECT_EQ(firstLine("See the summerhouse", "summerhouse"), "See the ") << "no line must be added for this";
    EXPECT_EQ(firstLine("A star", "A s"), "A ") << "no word must be cut for this";
    EXPECT_EQ(firstLine("star", "sta"), "sta") << "a word that is too long must still be cut";
}

TEST_F(TextLayoutTest, ReadsTagsAndKeepsOtherBrackets) {
    const auto layout = TextLayout::Make("a<color=#FF000080><b>Б</b></color><i>", style, area);
    // The known tags vanish, while <i> stays as three letters. Letter 2 is its bracket, which
    // comes after the end of the colour and is white again.
    EXPECT_EQ(LineOf(layout, 0), "a?<i>");
    EXPECT_EQ(layout.letters[1].colors[0], (Base::Color{1, 0, 0, 128.0f / 255}));
    EXPECT_EQ(layout.letters[2].colors[0], Base::Color::White);
    EXPECT_TRUE(layout.letters[1].isVisible); // the font has Cyrillic letters
    EXPECT_EQ(LineOf(TextLayout::Make("x<color=red>y</color> < 3", style, area), 0), "xy < 3");
    const auto withMaterial = TextLayout::Make("a<material=\"Gold\">b</material>", style, area);
    // A letter holds only an index into the materials of the layout. Index 0 belongs to text
    // without a material tag.
    EXPECT_EQ(withMaterial.materials[withMaterial.letters[1].material], "Gold");
    EXPECT_EQ(withMaterial.letters[0].material, 0u);
    style.tags = false;
    EXPECT_EQ(LineOf(TextLayout::Make("<b>", style, area), 0), "<b>");
}

TEST_F(TextLayoutTest, FindsTheSizeThatFits) {
    style.size = 60;
    style.smallestSize = 8;
    const auto layout = TextLayout::Make("A long way to the next room of the house", style, area);
    EXPECT_LT(layout.fontSize, 60);
    // The lower limit catches a search that shrinks the text much further than it has to.
    EXPECT_GT(layout.fontSize, 15);
    EXPECT_LE(layout.size.x, 200.1f);
    EXPECT_LE(layout.size.y, 100.1f);
}

TEST_F(TextLayoutTest, ShrinksRatherThanCutsWords) {
    style.size = 60;
    style.smallestSize = 8;
    const auto layout = TextLayout::Make("Delivered!", style, area);
    // A word that is too long is cut at a fixed size, but where the size may shrink, it must stay
    // whole.
    EXPECT_EQ(layout.lines.size(), 1u);
    EXPECT_LE(layout.size.x, 200.1f);
}

TEST_F(TextLayoutTest, RightToLeftScriptsRunFromRightToLeft) {
    const auto layout = TextLayout::Make("ab \u05D0\u05D1 12", style, area);
    ASSERT_EQ(layout.letters.size(), 8u);
    EXPECT_EQ(layout.letters[0].code, U'a');
    const auto leftOf = [&](char32_t code) {
        for (const auto& letter : layout.letters)
            if (letter.code == code) return letter.bounds.x;
        return -1.0f;
    };
    // The first Hebrew letter stands right of the second, while the digits after them still run
    // from left to right.
    EXPECT_GT(leftOf(U'\u05D0'), leftOf(U'\u05D1'));
    EXPECT_LT(leftOf(U'1'), leftOf(U'2'));
}

TEST_F(TextLayoutTest, DamagedFontsAreRejected) {
    const std::string path = OwnFolder("font-test.ttf");
    Files::Write(path, "this is no font");
    EXPECT_EQ(Font::Load(path), nullptr);
    EXPECT_EQ(Font::Load("no such font"), nullptr);
    Files::Delete(path);
    EXPECT_TRUE(TextLayout::Make("x", {}, area).letters.empty());
}

TEST_F(TextLayoutTest, LettersTooLargeForTheAtlasAreInvisible) {
    std::string font = Files::Read("content/fonts/Nunito-ExtraBold.ttf").value();
    const std::size_t entry = font.find("head"); // the entry of the table with the units per em
    // An entry holds a tag, a checksum, an offset and a length of four bytes each, highest byte
    // first. Only the lower half of the offset is read, so the table must begin within the first
    // 65536 bytes. The casts keep bytes above 127 from becoming negative.
    const std::size_t head = std::size_t(std::uint8_t(font[entry + 10])) << 8 | std::uint8_t(font[entry + 11]);
    font.replace(head + 18, 2, {0, 16}); // 16 units per em instead of 1000, for huge letters
    const std::string path = OwnFolder("font-test.ttf");
    Files::Write(path, font);
    style.font = Font::Load(path);
    Files::Delete(path);
    // The letters are 1000 / 16 = 62.5 times as large, so size 20 acts like 1250. The letter keeps
    // its place in the layout but isn't drawn.
    const auto letters = TextLayout::Make("W", style, area).letters;
    ASSERT_EQ(letters.size(), 1u);
    EXPECT_FALSE(letters[0].isVisible);
}
