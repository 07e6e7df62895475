/*
 * Checks how a language is chosen from a folder with one JSON file per language, switched at run
 * time and remembered in Preferences. The steps build on one another: the switch to Russian in the
 * inner block decides what a later object with the same preferences starts with.
 */
#include "engine/text/Languages.h"

#include "engine/files/Files.h"
#include "engine/files/Preferences.h"
#include "tests/OwnFolder.h"

#include <gtest/gtest.h>

using namespace Engine;

TEST(Languages, CanBeSwitchedAndAreRemembered) {
    const std::string folder = OwnFolder("languages-test");
    Files::Write(folder + "/texts/English.json", R"({"Play": "Play", "Only": "x"})");
    Files::Write(folder + "/texts/Russian.json", R"({"Play": "Играть"})");
    Files::Write(folder + "/texts/Broken.json", "{");
    Preferences preferences(folder + "/preferences.json");
    int changes = 0;
    {
        // No file exists for Klingon, so English is taken.
        Languages languages(preferences, folder + "/texts", "Klingon");
        const auto counting = languages.Changed.Subscribe([&] { ++changes; });
        EXPECT_EQ(languages.Current(), "English");
        EXPECT_TRUE(languages.Switch("Russian (Russia)"));
        // Succeeds without a change, as Russian is already current. The failed switches don't
        // count either, so changes stays 1.
        EXPECT_TRUE(languages.Switch("Russian"));
        EXPECT_FALSE(languages.Switch("Elvish"));
        EXPECT_FALSE(languages.Switch("Broken"));
        EXPECT_EQ(*languages.Find("Play"), "Играть");
        EXPECT_FALSE(languages.Has("Only"));
        // A missing text isn't taken from English: the key itself is returned.
        EXPECT_EQ(languages.GetLocalizedText("Only"), "Only");
        // The broken file is listed too; it fails only when switched to.
        EXPECT_EQ(languages.All().size(), 3u);
        EXPECT_EQ(changes, 1);
        Files::Write(folder + "/texts/Russian.json", R"({"Play": "Вперёд"})");
        EXPECT_TRUE(languages.Switch("Russian", true));
        EXPECT_EQ(*languages.Find("Play"), "Вперёд") << "the forced switch has to read the changed file";
    }
    EXPECT_EQ(changes, 2);
    EXPECT_EQ(Languages(preferences, folder + "/texts", "English").Current(), "Russian");

    Files::Write(folder + "/texts/Hindi.json", R"({"language.code": "hi"})");
    Preferences otherPreferences(folder + "/others.json");
    EXPECT_EQ(Languages(otherPreferences, folder + "/texts", "English", "hi-IN").Current(), "Hindi")
        << "a new language must need nothing but its file";
    // The same preferences gave Hindi just before, so a language picked by its code isn't
    // remembered, unlike one chosen with Switch.
    EXPECT_EQ(Languages(otherPreferences, folder + "/texts", "Russian", "ru-RU").Current(), "Russian");
    Files::Delete(folder);
}
