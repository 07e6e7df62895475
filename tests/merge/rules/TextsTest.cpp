/*
 * Checks two lookups that have to cope with gaps in their data: translations by key and language,
 * and the look of an item's stage by skin. Both tests collect the log in one string, because a
 * fallback is only acceptable together with the right message. The string grows during a test, so
 * each comparison covers everything logged since the fixture was created.
 */
#include "merge/rules/LocalizationConfig.h"
#include "tests/merge/rules/TestBoard.h"

using namespace MergeGame;

namespace {

struct MergeTexts : TestBoard {
    std::string logged;
    // The callback writes to the string above, which is declared first so that it is created
    // before the subscription and destroyed after it.
    Base::Connection log = Engine::Log::Written().Subscribe([this](auto, auto& text, auto&) { logged += text + "|"; });
};

TEST_F(MergeTexts, AreExportedToATableForTranslators) {
    LocalizationConfig table;
    // The values are positional: the key, then eleven languages. Two swapped columns would make
    // the loop below fail for both languages.
    table.UpdateList({{"tea", "Tea", "Чай", "お茶", "차", "茶", "Thé", "Tee", "Chá", "Tè", "Té", "茶葉"}});
    const std::map<std::string, std::string> translations{{"English", "Tea"},
                                                          {"Russian", "Чай"},
                                                          {"Japanese", "お茶"},
                                                          {"Korean", "차"},
                                                          {"Chinese Simplified", "茶"},
                                                          {"French", "Thé"},
                                                          {"German", "Tee"},
                                                          {"Portugese (PT)", "Chá"},
                                                          {"Italian", "Tè"},
                                                          {"Spanish", "Té"},
                                                          {"Chinese Traditional", "茶葉"}};
    for (const auto& [language, text] : translations) EXPECT_EQ(table.GetTranslate("tea", language), text) << language;
    // An unknown key gives no text and logs nothing, whereas an unknown language falls back to
    // English and is logged. A misspelled language name therefore shows up as "Tea".
    EXPECT_EQ(table.GetTranslate("coffee", "German"), std::nullopt);
    EXPECT_EQ(logged, "");
    EXPECT_EQ(table.GetTranslate("tea", "Latin"), "Tea");
    EXPECT_EQ(logged, "no language set|");
}

TEST_F(MergeTexts, MissingLooksOfASkinAreReported) {
    AddChain("{'ObjectType': 'DefaultObject12', 'Stages': [{'skinsData': [{'icon': 'all'}]}, "
             "{'skinsData': [{'skinType': 'Default', 'icon': 'usual'}, {'skinType': 'Christmas', 'icon': 'snow'}]}, "
             "{'skinsData': [{'skinType': 'Default', 'icon': 'green'}]}, {}]}");
    // The four stages stand for the four cases: a look without a skin, one look for each skin, a
    // look for another skin only, and no look.
    const ObjectStagesConfig& chain = *config.Find(ObjectType::DefaultObject12);
    EXPECT_EQ(chain.GetSkinsData(0, MergeSkinType::Christmas).icon, "all")
        << "an icon without a skin must be used for all skins";
    EXPECT_EQ(chain.GetSkinsData(1, MergeSkinType::Christmas).icon, "snow");
    EXPECT_EQ(logged, "");
    EXPECT_EQ(chain.GetSkinsData(2, MergeSkinType::Christmas).icon, "") << "the icon of another skin must not be used";
    EXPECT_EQ(chain.GetSkinsData(3, MergeSkinType::Default).icon, "") << "a stage without skinsData must have no icon";
    EXPECT_EQ(logged, "No data found for skinType=Christmas|No data found for skinType=Default|");
}

} // namespace
