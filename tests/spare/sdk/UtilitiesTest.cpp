/*
 * Covers utilities for JSON, timing, scenes, enums, texts and lists, in tests that stand alone.
 * Where time matters, a test moves it on by itself, with frames of the TestApplication or updates
 * of the object, so the expected counts follow from the number and length of these steps.
 */
#include "engine/files/Files.h"
#include "engine/scene/Scenes.h"
#include "sdk/services/ServiceRoot.h"
#include "spare/sdk/assets/ScenesLoader.h"
#include "spare/sdk/time/ActionTimer.h"
#include "spare/sdk/time/TargetScheduler.h"
#include "spare/sdk/utilities/EnumHelper.h"
#include "spare/sdk/utilities/Extensions.h"
#include "spare/sdk/utilities/JsonSerializationTool.h"
#include "spare/sdk/values/JsonConverters.h"
#include "tests/TestApplication.h"

using namespace Modules::General;

TEST(JsonSerializationTool, ReplacesTypeNames) {
    using Tool = Dodi::JsonSerializationTool;
    struct Basket {
        std::vector<int> items{1, 2};
        void Describe(Base::Fields& f) { FIELDS(f, items); }
    };
    EXPECT_EQ(Tool::SerializeObject(Basket(), Tool::TypeNameHandlingNone), R"({"items":[1,2]})");
    EXPECT_EQ(Tool::DeserializeObject<Basket>(R"({"items":[3]})", Tool::TypeNameHandlingNone)->items,
              std::vector<int>{3});
    EXPECT_FALSE(Tool::DeserializeObject<Basket>("{", Tool::TypeNameHandlingAll));
    // With type names on, an object carries a "$type", and a list moves into "$values" because a
    // JSON array has no place for a name of its own.
    const char* const named = R"({"$type":"Basket, Dodi","items":{"$type":"List, Dodi","$values":[1,2]}})";
    EXPECT_EQ(Tool::SerializeObject(Basket(), Tool::TypeNameHandlingAll), named);
    EXPECT_EQ(Tool::DeserializeObject<Basket>(named, Tool::TypeNameHandlingAll)->items.size(), 2u);
    // The class name is exchanged even deep inside the brackets of a generic type; the names
    // around it stay as they are.
    EXPECT_EQ(Tool::Types().ClassName("Map[[Text, System],[Dodi.LocalStatisticsManager, Game]], System"),
              "Map[[Text, System],[Dodi.Save.SaveData, Game]]");

    using Dodi::SecondEpochConverter;
    const auto date = Base::DateTime(1970, 1, 1) + Base::TimeSpan::FromSeconds(30);
    EXPECT_EQ(SecondEpochConverter::WriteJson(date).ToText(), "30");
    EXPECT_EQ(SecondEpochConverter::ReadJson(Engine::Json(30)), date);
    EXPECT_FALSE(SecondEpochConverter::ReadJson({}));

    using namespace Modules::Vorrel::Serialization::Json;
    // Channels from 0 to 255 become fractions from 0 to 1, so 255 is written as 1.0. An object
    // with nothing but "r" gives no colour.
    const HelperClasses::Color32 red{255, 0, 0, 255};
    EXPECT_EQ(ColorConverter::WriteJson(red).ToText(), R"({"a":1.0,"r":1.0,"g":0.0,"b":0.0})");
    EXPECT_EQ(ColorConverter::ReadJson32(ColorConverter::WriteJson(red)), red);
    EXPECT_FALSE(ColorConverter::ReadJson(Engine::Json::Object({{"r", 1}})));
    // Switching Vector3 off changes the answer of CanConvert, while direct reading and writing
    // still work. Two components are not enough to read a Vector3.
    const VectorConverter flat{.EnableVector3 = false};
    EXPECT_TRUE(flat.CanConvert<Base::Vector2>() && !flat.CanConvert<Base::Vector3>());
    EXPECT_EQ(flat.ReadJson<Base::Vector3>(flat.WriteJson(Base::Vector3(1, 2, 3))), Base::Vector3(1, 2, 3));
    EXPECT_FALSE(flat.ReadJson<Base::Vector3>(flat.WriteJson(Base::Vector2(1, 2))));
}

TEST(TargetScheduler, FindsCallsByTargetAndMethod) {
    TestApplication application;
    ServiceRoot root;
    TargetScheduler scheduler;
    struct Lamp {
        std::string seen;
        void Blink() { seen += 'b'; }
        void Hum() { seen += 'h'; }
    } lamp, other;
    const auto seen = [&](int seconds) {
        for (int i = 0; i < seconds; ++i) application.RunFrame(1);
        return std::exchange(lamp.seen, {});
    };
    scheduler.ScheduleMethod<&Lamp::Blink>(lamp, 9);
    scheduler.ScheduleMethod<&Lamp::Blink>(lamp, 2); // replaces the interval of the first call
    // Delayed calls add up where ScheduleMethod replaces: both hums come after 1 second and the
    // blinks at 2 and 4, which gives "hhbb".
    scheduler.CallMethodWithDelay<&Lamp::Hum>(lamp, 1);
    scheduler.CallMethodWithDelay<&Lamp::Hum>(lamp, 1);
    // Without an interval the method runs in each frame, so four checks of four frames give the 16
    // calls expected at the end. Nothing done to lamp affects this target.
    scheduler.ScheduleMethod<&Lamp::Hum>(other);
    EXPECT_EQ(seen(4), "hhbb");
    scheduler.PauseMethod<&Lamp::Blink>(&lamp);
    scheduler.ScheduleMethod<&Lamp::Hum>(lamp, 4);
    EXPECT_EQ(seen(4), "h");
    scheduler.UnpauseAllMethodForTarget(&lamp);
    scheduler.UnscheduleMethod<&Lamp::Hum>(&lamp);
    EXPECT_EQ(seen(4), "bb");
    scheduler.UnscheduleAllMethodForTarget(&lamp);
    EXPECT_EQ(seen(4), "");
    EXPECT_EQ(other.seen.size(), 16u);
}

TEST(ActionTimer, DropsTimeBeyondThePeriod) {
    Dodi::ActionTimer timer(1), once(1, true);
    int periods = 0, singlePeriods = 0;
    const auto counting = timer.PeriodLeft.Subscribe([&] { ++periods; }),
               stopping = once.PeriodLeft.Subscribe([&] { ++singlePeriods; });
    // Six updates of 0.5 make 3 seconds but only two periods: a sum of exactly 1 does not end the
    // period yet, the next update does.
    for (int i = 0; i < 6; ++i) timer.Update(0.5f), once.Update(0.5f);
    EXPECT_EQ(periods, 2);
    EXPECT_EQ(singlePeriods, 1);
}

TEST(CoroutineSyncPoint, OpensOnceForAllRoutines) {
    TestApplication application;
    Dodi::CoroutineSyncPoint gate;
    int passed = 0;
    const auto pass = [&]() -> Engine::Routine {
        co_await gate.Wait();
        ++passed;
    };
    application.scenes.routines.Start(pass);
    application.scenes.routines.Start(pass);
    for (int i = 0; i < 3; ++i) application.RunFrame(0.1);
    EXPECT_EQ(passed, 0);
    gate.Sync();
    // Gives the two waiting routines a frame to go on. A routine started after Sync() needs none,
    // as it passes within Start.
    application.RunFrame(0.1);
    EXPECT_EQ(passed, 2);
    application.scenes.routines.Start(pass);
    EXPECT_EQ(passed, 3) << "after Sync() routines do not wait any more";
}

TEST(ScenesLoader, LoadsOneSceneAtATime) {
    TestApplication application;
    application.scenes.Create("Game");
    for (const char* name : {"Street", "Yard"})
        Engine::Files::Write(TestApplication::Folder() + "/content/templates/Scenes/" + name + ".json",
                             R"({"children": [{"name": "Tree"}]})");
    Dodi::ScenesLoader loader;
    EXPECT_TRUE(loader.IsDone());
    loader.LoadScenesAsync({"Street", "Yard"});
    EXPECT_THROW(loader.UnloadScenesAsync({"Street"}), std::logic_error);
    application.RunUntil([&] { return loader.IsDone(); });
    EXPECT_TRUE(application.scenes.Find("Street") && application.scenes.Find("Yard"));
    loader.UnloadScenesAsync({"Street", "Nowhere"});
    EXPECT_FALSE(loader.IsDone());
    application.RunFrame(0.1);
    EXPECT_TRUE(loader.IsDone());
    EXPECT_FALSE(application.scenes.Find("Street"));

    application.scenes.Create("Yard"); // a second scene with this name
    // An unload removes one scene per name, so with two scenes called "Yard" the first pass leaves
    // one and the second none.
    for (const bool isOneLeft : {true, false}) {
        loader.UnloadScenesAsync({"Yard"});
        application.RunFrame(0.1);
        EXPECT_TRUE(loader.IsDone());
        EXPECT_EQ(application.scenes.Find("Yard") != nullptr, isOneLeft);
    }
}

enum class Mood { Calm, Wild, Other };
ENUM_NAMES(Mood, Calm, Wild, Other);
// The parameter serves only to select this overload by its enum type. Calm and Wild share one
// text, which goes to the first of them; Wild and the unlisted Other yield an empty description.
static std::vector<std::pair<Mood, std::string>> DescriptionsOf(Mood) {
    return {{Mood::Calm, "at rest"}, {Mood::Wild, "at rest"}};
}

TEST(EnumHelper, ReturnsDescriptionsOfValues) {
    EXPECT_EQ(Dodi::EnumHelper::ToDescription(Mood::Calm), "at rest");
    EXPECT_EQ(Dodi::EnumHelper::ToDescription(Mood::Wild), "");
    EXPECT_EQ(Dodi::EnumHelper::ToDescription(Mood::Other), "");
}

TEST(Extensions, ConvertNamesListsAndRectangles) {
    using namespace Dodi::AdditionalStringUtils;
    EXPECT_EQ(SnakeCaseToPascal("player_level_count"), "playerLevelCount");
    EXPECT_EQ(SnakeCaseToPascalFirstUpper("player_level_count"), "PlayerLevelCount");
    // An underscore goes where a capital follows a small letter, so the run of capitals in
    // "HUDPanel" is not split, and a dot separates words without one.
    for (const auto& [name, snake] : {std::pair("PlayerLevel.MaxCount", "player_level.max_count"),
                                      std::pair("HUDPanel", "hudpanel"), std::pair("already_snake", "already_snake")})
        EXPECT_EQ(StringToSnakeCase(name), snake);

    std::vector<int> cards{1, 2, 3};
    // The top is the end of the list: index 0 moves the 1 there, and index 3 lies outside the list
    // and changes nothing.
    Dodi::ListExtensions::PutOnTop(cards, 0);
    Dodi::ListExtensions::PutOnTop(cards, 3);
    EXPECT_EQ(cards, (std::vector<int>{2, 3, 1}));

    std::vector<Base::Rect> walls{{0, 0, 1, 1}, {5, 5, 1, 1}, {1, 0, 1, 1}, {2, 0, 1, 1}, {6, 6, 1, 1}};
    // The three squares at y = 0 touch along whole sides and merge into one of width 3, placed
    // last. Those at 5 and 6 share only a corner and stay separate.
    Dodi::RectCombiner::CombineWallRects(walls);
    EXPECT_EQ(walls, (std::vector<Base::Rect>{{5, 5, 1, 1}, {6, 6, 1, 1}, {0, 0, 3, 1}}));
}

TEST(FieldsValuesCollector, FindsFieldsInNestedTexts) {
    TestApplication application;
    const std::string path = TestApplication::Folder() + "/storage.json";
    // The value of "data" is itself JSON, stored as a text with escaped quotes, and the collector
    // has to search inside it.
    Engine::Files::Write(
        path, R"({"data": "{\"user_id\": \"7\",\n\"a\": {\"$type\" : \"Dodi.LocalStatisticsManager, Game\"},)"
              R"(\"b\": {\"$type\": \"Common\"}, \"c\": {\"$type\": \"Common\"}}"})");
    using Dodi::FieldsValuesCollector;
    // "Common" occurs twice but is listed once, in alphabetical and not in file order, and the
    // other type name is replaced as in the JSON tool.
    EXPECT_EQ(FieldsValuesCollector::GetTypes(path, true),
              (std::vector<std::string>{"Common", "Dodi.Save.SaveData, Game"}));
    EXPECT_EQ(FieldsValuesCollector::GetUserId(path), "7");
    EXPECT_EQ(FieldsValuesCollector::GetDeviceId(path), "");
    Engine::Files::Write(path, R"({"$type": 5})");
    EXPECT_THROW(FieldsValuesCollector::GetTypes(path, true), std::runtime_error);
    EXPECT_THROW(FieldsValuesCollector::GetUserId(path + "?"), std::runtime_error);
}
