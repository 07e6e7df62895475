/*
 * Checks the small helpers of the SDK: logging, the build record, digests, deep links, JSON, the
 * loading of resources and scenes, timers, enum descriptions, and changes to names, lists and
 * rectangles. Tests that need files, scenes or frames create a TestApplication first and write
 * their input below its folders, where the helper under test then finds it. Helpers that only
 * compute are called directly and their results compared with fixed values. Log messages are
 * collected through a subscription to Engine::Log::Written().
 */
#include "engine/files/Files.h"
#include "engine/scene/Scenes.h"
#include "sdk/assets/ResourcesLoader.h"
#include "sdk/assets/ScenesLoader.h"
#include "sdk/log/CustomDebug.h"
#include "sdk/time/ActionTimer.h"
#include "sdk/utilities/DeepLinkParser.h"
#include "sdk/utilities/EnumHelper.h"
#include "sdk/utilities/Extensions.h"
#include "sdk/utilities/HashUtilities.h"
#include "sdk/utilities/JsonSerializationTool.h"
#include "tests/sdk/TestApplication.h"

using namespace Modules::General;

TEST(CustomDebug, WritesInDebugBuildsOnly) {
    using enum Engine::LogKind;
    std::vector<std::pair<Engine::LogKind, std::string>> written;
    const auto connection = Engine::Log::Written().Subscribe(
        [&](Engine::LogKind kind, const std::string& text, const std::string&) { written.emplace_back(kind, text); });
    CustomDebug::Log("{0}");
    CustomDebug::LogWarningFormat("{0} of {1}", 1, "two");
    CustomDebug::LogError("no");
    decltype(written) expected;
    // Without logging the list stays empty. With it, Log keeps "{0}" as it stands, while the
    // Format variant fills in its arguments.
    if (CustomDebug::Enable()) expected = {{Message, "{0}"}, {Warning, "1 of two"}, {Error, "no"}};
    EXPECT_EQ(written, expected);
}

TEST(BuildInfo, ReadsTheRecordOnce) {
    const std::string path = TestApplication::Folder() + "/content/jenkins_build_info.json";
    {
        TestApplication application;
        // No record exists yet, so the answer is empty. This answer must not outlive the
        // application, as the next one has to read the file written below.
        EXPECT_EQ(BuildInfo::GetInfoByKey(BuildInfo::BuildNumberKey), "");
    }
    TestApplication application;
    Engine::Files::Write(path, R"({"BuildNumber": "1234"})");
    EXPECT_EQ(BuildInfo::GetInfoByKey(BuildInfo::BuildNumberKey), "1234");
    EXPECT_EQ(BuildInfo::GetInfoByKey(BuildInfo::BranchKey), "");
    Engine::Files::Delete(path);
    // The file is gone by now, so the number can only come from what the first read kept.
    EXPECT_EQ(BuildInfo::GetInfoByKey(BuildInfo::BuildNumberKey), "1234");
}

TEST(HashUtilities, MakesTheKnownDigests) {
    // The two parts are hashed as one text, so "ab" and "c" give the digest of "abc".
    EXPECT_EQ(HashUtilities::Md5Hash("ab", "c"), "900150983cd24fb0d6963f7d28e17f72");
    EXPECT_EQ(HashUtilities::Sha1Hash("abc"), "a9993e364706816aba3e25717850c26c9cd0d89d");
    EXPECT_EQ(HashUtilities::Sha256Hash("abc"), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
    // The message comes first and the key second, and the result is Base64, unlike the hexadecimal
    // digests above.
    EXPECT_EQ(HashUtilities::SHA256HMAC("what do ya want for nothing?", "Jefe"),
              "W9zBRr9gdU5qBCQmCJV1x1oAPwidJzmDnexYuWTsOEM=");
}

TEST(DeepLinkParser, FindsParameters) {
    const std::string link = "game://host/a/b?open=shop&x=1";
    EXPECT_EQ(DeepLinkParser::GetParameterValue(link, "open"), "shop");
    EXPECT_EQ(DeepLinkParser::GetParameterValue(link, "x"), "1");
    EXPECT_EQ(DeepLinkParser::GetParameterValue(link, "y"), "");
    // The link holds a parameter named a.c. The question mark in "a?c" must not act as a wildcard
    // that matches its dot.
    EXPECT_EQ(DeepLinkParser::GetParameterValue("game://host?a.c=1", "a?c"), "");
}

TEST(FieldsValuesCollector, FindsNamesInATextWithinAText) {
    TestApplication application;
    const std::string path = TestApplication::Folder() + "/storage.json";
    // The fields sit in JSON that is itself a string value, so their quotes are escaped. The space
    // before one colon and the escaped line break must not hinder the search.
    Engine::Files::Write(
        path, R"({"data": "{\"user_id\": \"7\",\n\"a\": {\"$type\" : \"Dodi.LocalStatisticsManager, Game\"},)"
              R"(\"b\": {\"$type\": \"Common\"}, \"c\": {\"$type\": \"Common\"}}"})");
    using Dodi::FieldsValuesCollector;
    // "Common" occurs twice but is returned once, and the old name Dodi.LocalStatisticsManager
    // comes back as Dodi.Save.SaveData. The order differs from that in the file.
    EXPECT_EQ(FieldsValuesCollector::GetTypes(path, true),
              (std::vector<std::string>{"Common", "Dodi.Save.SaveData, Game"}));
    EXPECT_EQ(FieldsValuesCollector::GetUserId(path), "7");
    EXPECT_EQ(FieldsValuesCollector::GetDeviceId(path), "");
    // A "$type" that is a number is an error, whereas a missing device id merely gives an empty
    // text.
    Engine::Files::Write(path, R"({"$type": 5})");
    EXPECT_THROW(FieldsValuesCollector::GetTypes(path, true), std::runtime_error);
    EXPECT_THROW(FieldsValuesCollector::GetUserId(path + "?"), std::runtime_error);
}

TEST(JsonSerializationTool, ReplacesWhatARecordBeginsWith) {
    using Tool = Dodi::JsonSerializationTool;
    struct Basket {
        // The default items reveal whether reading replaces or appends: reading [3] must give {3},
        // not {1, 2, 3}.
        std::vector<int> items{1, 2};
        void Describe(Base::Fields& f) { FIELDS(f, items); }
    };
    EXPECT_EQ(Tool::SerializeObject(Basket(), Tool::TypeNameHandlingNone), R"({"items":[1,2]})");
    EXPECT_EQ(Tool::DeserializeObject<Basket>(R"({"items":[3]})", Tool::TypeNameHandlingNone)->items,
              std::vector<int>{3});
    // Broken JSON gives an empty result instead of an exception.
    EXPECT_FALSE(Tool::DeserializeObject<Basket>("{", Tool::TypeNameHandlingAll));
    // With type names, a list becomes an object that keeps its elements in "$values". Reading it
    // back must give 2 items, not 4.
    const char* const named = R"({"$type":"Basket, Dodi","items":{"$type":"List, Dodi","$values":[1,2]}})";
    EXPECT_EQ(Tool::SerializeObject(Basket(), Tool::TypeNameHandlingAll), named);
    EXPECT_EQ(Tool::DeserializeObject<Basket>(named, Tool::TypeNameHandlingAll)->items.size(), 2u);
    // Renaming also reaches type names nested in the brackets of a generic type and leaves the
    // others alone.
    EXPECT_EQ(Tool::Types().ClassName("Map[[Text, System],[Dodi.LocalStatisticsManager, Game]], System"),
              "Map[[Text, System],[Dodi.Save.SaveData, Game]]");

    using Dodi::SecondEpochConverter;
    const auto date = Base::DateTime(1970, 1, 1) + Base::TimeSpan::FromSeconds(30);
    EXPECT_EQ(SecondEpochConverter::WriteJson(date).ToText(), "30");
    EXPECT_EQ(SecondEpochConverter::ReadJson(Engine::Json(30)), date);
    EXPECT_FALSE(SecondEpochConverter::ReadJson({}));
}

TEST(ResourcesLoader, SaysWhatIsMissing) {
    TestApplication application;
    Engine::Files::Write(application.settings.contentFolder + "/templates/Lamp.json", "{}");
    std::string log;
    const auto listening = Engine::Log::Written().Subscribe([&](auto, auto& text, auto&) { log += text; });
    EXPECT_TRUE(Dodi::ResourcesLoader::Load<Engine::SceneObject>("Lamp"));
    // Checked before the failing load, because both loads add to the same text.
    EXPECT_EQ(log, "");
    EXPECT_FALSE(Dodi::ResourcesLoader::Load<Engine::SceneObject>("Moon"));
    EXPECT_EQ(log, "Fail to load Resources asset: Moon");
}

TEST(ActionTimer, DropsWhatIsBeyondThePeriod) {
    Dodi::ActionTimer timer(1), once(1, true);
    int periods = 0, last = 0;
    const auto counting = timer.PeriodLeft.Subscribe([&] { ++periods; }),
               stopping = once.PeriodLeft.Subscribe([&] { ++last; });
    // Six steps of 0.5 make 3 seconds, yet the period of 1 ends twice: once every three steps, at
    // 1.5, with the extra 0.5 dropped. The second timer stops after its first period.
    for (int i = 0; i < 6; ++i) timer.Update(0.5f), once.Update(0.5f);
    EXPECT_EQ(periods, 2);
    EXPECT_EQ(last, 1);
}

TEST(ScenesLoader, DoesOneThingAtATime) {
    TestApplication application;
    application.scenes.Create("Game");
    for (const char* name : {"Street", "Yard"})
        Engine::Files::Write(TestApplication::Folder() + "/content/templates/Scenes/" + name + ".json",
                             R"({"children": [{"name": "Tree"}]})");
    Dodi::ScenesLoader loader;
    EXPECT_TRUE(loader.IsDone());
    loader.LoadScenesAsync({"Street", "Yard"});
    // Loading is still under way, so another operation is refused with an exception rather than
    // queued.
    EXPECT_THROW(loader.UnloadScenesAsync({"Street"}), std::logic_error);
    application.RunUntil([&] { return loader.IsDone(); });
    EXPECT_TRUE(application.scenes.Find("Street") && application.scenes.Find("Yard"));
    // An unknown scene in the list must neither throw nor keep the loader busy forever. Unloading
    // takes effect with the next frame, not within the call.
    loader.UnloadScenesAsync({"Street", "Nowhere"});
    EXPECT_FALSE(loader.IsDone());
    application.RunFrame(0.1);
    EXPECT_TRUE(loader.IsDone());
    EXPECT_FALSE(application.scenes.Find("Street"));
}

enum class Mood { Calm, Wild, Other };
ENUM_NAMES(Mood, Calm, Wild, Other);
// The argument selects the overload for Mood and is not read. Both entries share one text on
// purpose: Calm gets it, while Wild is treated like Other, which has no entry.
static std::vector<std::pair<Mood, std::string>> DescriptionsOf(Mood) {
    return {{Mood::Calm, "at rest"}, {Mood::Wild, "at rest"}};
}

TEST(EnumHelper, DescribesEachValueOnce) {
    EXPECT_EQ(Dodi::EnumHelper::ToDescription(Mood::Calm), "at rest");
    EXPECT_EQ(Dodi::EnumHelper::ToDescription(Mood::Wild), "");
    EXPECT_EQ(Dodi::EnumHelper::ToDescription(Mood::Other), "");
}

TEST(Extensions, ChangeNamesListsAndRectangles) {
    using namespace Dodi::AdditionalStringUtils;
    EXPECT_EQ(SnakeCaseToPascal("player_level_count"), "playerLevelCount");
    EXPECT_EQ(SnakeCaseToPascalFirstUpper("player_level_count"), "PlayerLevelCount");
    // An underscore goes between a small letter and a capital, but not after a dot or within a run
    // of capitals, so "HUDPanel" becomes "hudpanel".
    for (const auto& [name, snake] : {std::pair("PlayerLevel.MaxCount", "player_level.max_count"),
                                      std::pair("HUDPanel", "hudpanel"), std::pair("already_snake", "already_snake")})
        EXPECT_EQ(StringToSnakeCase(name), snake);

    std::vector<int> cards{1, 2, 3};
    // The second argument is an index, and the top is the end of the list: {1, 2, 3} becomes {2,
    // 3, 1}. Index 3 is out of range and changes nothing.
    Dodi::ListExtensions::PutOnTop(cards, 0);
    Dodi::ListExtensions::PutOnTop(cards, 3);
    EXPECT_EQ(cards, (std::vector<int>{2, 3, 1}));

    // The three unit squares in the row y = 0 merge into one of width 3, which goes to the end.
    // The squares at 5 and 6 touch only at a corner and stay separate.
    std::vector<Base::Rect> walls{{0, 0, 1, 1}, {5, 5, 1, 1}, {1, 0, 1, 1}, {2, 0, 1, 1}, {6, 6, 1, 1}};
    Dodi::RectCombiner::CombineWallRects(walls);
    EXPECT_EQ(walls, (std::vector<Base::Rect>{{5, 5, 1, 1}, {6, 6, 1, 1}, {0, 0, 3, 1}}));
}
