/*
 * Checks text components inside a running application: layouts that follow each change without a
 * frame, fonts that stand in for missing letters, emoji, and animations of single letters. The
 * last test adds a TermText, which writes into the Text of the same object whenever its term or
 * the language changes.
 */
#include "engine/text/Text.h"

#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/files/Files.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Font.h"
#include "engine/text/Languages.h"
#include "engine/text/LetterMoves.h"
#include "engine/text/TermText.h"
#include "tests/OwnFolder.h"
#include "tests/TestApplication.h"

#include <gtest/gtest.h>

using namespace Engine;

TEST(Text, LayoutIsUpToDateImmediately) {
    TestApplication app{"content"};
    auto& text = app.scenes.Add("text").Add<Text>();
    text.Rectangle().SetSize({300, 100});
    text.SetText("Hi, Ёж");
    // Counts letters and not bytes, of which the two Cyrillic ones take two each.
    EXPECT_EQ(text.Layout().letters.size(), 6u);

    text.Letters()[0].colors[0] = Base::Color::Clear;
    // Shows the changed letters without laying the text out again, which would bring the old
    // colour back.
    text.Redraw();
    EXPECT_EQ(text.Layout().letters[0].colors[0], Base::Color::Clear);

    // No frame runs in this test, so the new width must already count when the layout is next
    // asked for.
    text.Rectangle().SetSize({80, 100});
    EXPECT_EQ(text.Layout().lines.size(), 2u);
    text.SetText("Hi");
    EXPECT_EQ(text.Layout().letters.size(), 2u);
    EXPECT_GT(text.Wish(Axis::Horizontal).preferred, 0);
}

TEST(Text, UsesOtherFontsForMissingLetters) {
    TestApplication app{"content"};
    Font& font = *app.fonts.Find("");
    EXPECT_EQ(font.Name(), "Nunito-ExtraBold");
    EXPECT_EQ(&font.FontFor(U'Ж'), &font);
    for (const char32_t letter : {U'გ', U'ש', U'م'}) EXPECT_NE(&font.FontFor(letter), &font) << "code " << int(letter);
}

TEST(Text, ShowsEmojiWithoutBoxes) {
    TestApplication app{"content"};
    // Counts log messages from warnings upwards, which is how a letter without a picture would
    // show itself.
    int missing = 0;
    const auto counting =
        Log::Written().Subscribe([&](LogKind kind, auto&, auto&) { missing += kind >= LogKind::Warning; });
    auto& text = app.scenes.Add("name").Add<Text>();
    // With a variation selector, a skin tone, a joiner and the frame of a key.
    text.SetText("🌷 Anna ❤️ 👍🏽 👩‍🚀 7️⃣");
    std::u32string visible;
    for (const TextLetter& letter : text.Layout().letters)
        if (letter.isVisible) visible += letter.code;
    // Blanks and the modifying codes take part in the layout but aren't visible. The joined
    // astronaut appears as its two separate parts.
    EXPECT_EQ(visible, U"🌷Anna❤👍👩🚀7");
    EXPECT_EQ(missing, 0) << "no letter may be shown as a box";
}

TEST(Text, LettersCanBeAnimatedSingly) {
    TestApplication app{"content"};
    auto& text = app.scenes.Add("text").Add<Text>();
    text.SetText("Hi");
    FadeLetterTo(text, 1, 0, 0.2f);
    PunchLetterScale(text, 0, {1, 1}, 0.2f);
    app.RunFrame(0.05);
    EXPECT_GT(text.PoseOf(0).scale.x, 1);
    // Six frames make 0.3 s, more than the 0.2 s of both animations. The fade stays at its target,
    // while the punch returns to the normal scale.
    for (int i = 0; i < 5; ++i) app.RunFrame(0.05);
    EXPECT_EQ(text.PoseOf(1).alpha, 0);
    EXPECT_NEAR(text.PoseOf(0).scale.x, 1, 1e-4);
}

TEST(TermText, FollowsTheLanguageAndFillsItsParameters) {
    const std::string folder = OwnFolder("term-text-test");
    Files::Write(folder + "/texts/English.json", R"({"seats": "{COUNT} seats in the {ROOM}", "hall": "hall"})");
    Files::Write(folder + "/texts/Russian.json", R"({"seats": "{ROOM}: {COUNT}", "hall": "Зал"})");
    Application app{{.contentFolder = folder, .dataFolder = folder}};
    app.languages.Switch("English");
    SceneObject& object = app.scenes.Add("label");
    auto& text = object.Add<Text>();
    auto& label = object.Add<TermText>();
    int localized = 0;
    const auto counting = label.Localized.Subscribe([&] { ++localized; });
    label.SetParameter("COUNT", "4");
    // The value is itself a term and is translated too, so "hall" becomes "Зал" after the switch
    // to Russian.
    label.SetParameter("ROOM", "hall", TermText::Parameter::Term);
    EXPECT_EQ(localized, 0);
    label.SetTerm("seats");
    EXPECT_EQ(text.GetText(), "4 seats in the hall");
    app.languages.Switch("Russian");
    EXPECT_EQ(text.GetText(), "Зал: 4");
    label.SetTerm("nothing");
    EXPECT_EQ(text.GetText(), "Зал: 4");
    // Counted are the first term and the change of language. Parameters without a term and an
    // unknown term don't count, and the latter leaves the old text standing.
    EXPECT_EQ(localized, 2);
    Files::Delete(folder);
}
