/*
 * Checks how typed values are kept: as preferences, as data states under dotted paths, and as the
 * player's statistics. The fixture provides fresh preferences, and tests read them directly where
 * the stored form matters. Data states and statistics are created a second time to see what was
 * really saved. Listeners write each change into a text, which shows the number and order of the
 * calls at once.
 */
#include "base/DateTime.h"
#include "base/Text.h"
#include "engine/files/Preferences.h"
#include "sdk/player/StatisticsManager.h"
#include "sdk/services/ServiceRoot.h"
#include "sdk/services/Services.h"
#include "sdk/values/DataStateService.h"
#include "tests/TestApplication.h"

#include <gtest/gtest.h>

using namespace Modules::General;

namespace {

struct Offer {
    int price = 0;
    std::string name;
    void Describe(Base::Fields& f) { f("price", price)("name", name); }
};

struct ValuesTest : testing::Test {
    TestApplication application;
    ServiceRoot services;
    Engine::Preferences& preferences = application.preferences;
};

} // namespace

TEST_F(ValuesTest, PreferencesKeepTheStoredFormOfEachType) {
    const auto date = Base::DateTime(2024, 2, 29).As(Base::DateKind::Utc);
    CustomPrefs::Set("bool", true);
    CustomPrefs::Set("int", -5);
    CustomPrefs::Set("float", 0.1f);
    CustomPrefs::Set("double", 0.1);
    CustomPrefs::Set("date", date);
    CustomPrefs::Set("offer", Offer{3, "x"}, true);
    EXPECT_EQ(preferences.GetInteger("bool"), 1);
    // Written with 17 significant digits, which are enough to read any double back exactly.
    EXPECT_EQ(preferences.GetText("double"), "0.10000000000000001");
    EXPECT_EQ(preferences.GetText("date"), std::to_string(date.ToBinary()));

    EXPECT_TRUE(CustomPrefs::Get<bool>("bool"));
    EXPECT_EQ(CustomPrefs::Get<int>("int"), -5);
    EXPECT_EQ(CustomPrefs::Get<float>("float"), 0.1f);
    EXPECT_EQ(CustomPrefs::Get<double>("double"), 0.1);
    EXPECT_EQ(CustomPrefs::Get<Base::DateTime>("date"), date);
    EXPECT_EQ(CustomPrefs::Get<Offer>("offer").name, "x");

    const std::map<std::string, int> defaults{{"lamp", 1}}, stored{{"vase", 2}};
    CustomPrefs::Set("prices", stored);
    // The result has only the vase: the default's lamp must not be added.
    EXPECT_EQ(CustomPrefs::Get("prices", defaults), stored) << "a stored map must not be mixed with the default";

    using OptionalOffer = std::optional<Offer>;
    CustomPrefs::Set("offer", OptionalOffer());
    EXPECT_EQ(CustomPrefs::Get("offer", OptionalOffer(Offer{7}))->price, 7) << "a stored null must read as the default";
}

TEST_F(ValuesTest, PreferenceOfAnotherTypeReadsAsTheDefault) {
    preferences.SetInteger("whole", 2);
    preferences.SetText("text", "{broken");
    // Reading with a type that doesn't fit must give the default and not throw. This holds for
    // broken JSON, too.
    EXPECT_FALSE(CustomPrefs::Get("whole", false)) << "of whole numbers, only 1 must read as true";
    EXPECT_EQ(CustomPrefs::Get<std::string>("whole", "none"), "none");
    EXPECT_EQ(CustomPrefs::Get("whole", Offer{7}).price, 7);
    EXPECT_TRUE(CustomPrefs::Get("text", true));
    EXPECT_EQ(CustomPrefs::Get("text", 7), 7);
    EXPECT_EQ(CustomPrefs::Get("text", 0.5), 0.5);
    EXPECT_EQ(CustomPrefs::Get("text", Offer{7}).price, 7);
    EXPECT_EQ(CustomPrefs::Get("text", Base::DateTime::Latest), Base::DateTime::Latest);
}

TEST_F(ValuesTest, DataStatesAreSharedAndSavedOnRequest) {
    auto& state = DataStateService::Instance();
    EXPECT_EQ(&state, Services::GetService<DataStateService>());
    std::string changes;
    const auto listener = state.AddListener<int>(
        "ads.shown", [&](int before, int now) { changes += std::to_string(before) + ">" + std::to_string(now) + " "; });
    EXPECT_EQ(state.TryGet<int>("ads.shown"), std::nullopt);
    // Reading with a default stores that default if there is no value. Hence the next call returns
    // 7 and not 8, and the listener is told of "0>7". `TryGet` above stores nothing.
    EXPECT_EQ(state.Get("ads.shown", 7), 7);
    EXPECT_EQ(state.Get("ads.shown", 8), 7);
    state.Set("ads.shown", 9, true);
    // Listeners are called even if the value stays the same, which gives "9>9". The last argument
    // says whether to save.
    state.Set("ads.shown", 9, false);
    EXPECT_EQ(changes, "0>7 7>9 9>9 ");
    // A new service knows only what was saved, here the 9 from the first of the two calls.
    EXPECT_EQ(DataStateService().Get<int>("ads.shown"), 9);
    // Unlike preferences, a state read as another type throws instead of giving the default.
    EXPECT_THROW((void)state.Get<std::string>("ads.shown"), std::bad_any_cast);

    state.Remove("ads"); // ignored: "ads" has no value itself
    EXPECT_TRUE(state.TryGet<int>("ads.shown"));
    state.Set<std::string>("ads", "on", false);
    state.Set("adsense", 1, false);
    // Now that "ads" has a value, removing it also removes "ads.shown" below it. "adsense" only
    // begins with the same letters and stays.
    state.Remove("ads");
    EXPECT_FALSE(state.TryGet<int>("ads.shown"));
    EXPECT_TRUE(state.TryGet<int>("adsense"));
}

TEST(DataState, ListenersCanBeRemovedSinglyByPathOrByGroup) {
    DataState state;
    std::string changes;
    // Each listener appends its name and the value before the change.
    const auto listen = [&](char name) {
        return state.AddListener<int>("a.b",
                                      [&changes, name](int before, int) { changes += name + std::to_string(before); });
    };
    const auto first = listen('1'), second = listen('2');
    // Listeners added from now on belong to this group. The first two are in "default".
    state.Listen("others");
    auto third = listen('3');
    state.Set("a.b", 5);
    // Removes only the listener that was added first. The text is "10", "20", "30" from the first
    // change and "25", "35" from the second.
    state.RemoveListener("a.b");
    state.Set("a.b", 6);
    EXPECT_EQ(std::exchange(changes, {}), "1020302535");
    EXPECT_EQ(state.GetListeners("a.b").front()->GroupName, "default");
    // Ends the second listener, the only one left in this group. The third then reports its 6
    // alone.
    state.Stop("default");
    state.Set("a.b", 7);
    EXPECT_EQ(std::exchange(changes, {}), "36");
    third.Disconnect();
    state.Set("a.b", 8);
    EXPECT_EQ(changes, "");
    // A value at "a.b" gives "a" none of its own.
    EXPECT_FALSE(state.TryGet<int>("a") || !state.GetListeners("a.b").empty());
}

TEST_F(ValuesTest, StatisticsReportANewLevelOnce) {
    StatisticsManager statistics;
    EXPECT_TRUE(statistics.IsMusicEnabled);
    EXPECT_EQ(statistics.CurrentLevelNumber(), 1);
    int raised = 0;
    const auto connection = statistics.OnCurrentLevelChanged.Subscribe([&](int level) {
        ++raised;
        // The new level must be in place before the event is raised.
        EXPECT_EQ(statistics.CurrentLevelNumber(), level);
    });
    // The level is 1 already, so only the next call raises the event.
    statistics.SetCurrentLevelNumber(1);
    statistics.SetCurrentLevelNumber(2);
    EXPECT_EQ(raised, 1);
    statistics.IsMusicEnabled = false;
    statistics.CountryCode = "ch";
    EXPECT_TRUE(statistics.IsLocatedInChina());
    EXPECT_FALSE(StatisticsManager().IsMusicEnabled);
    EXPECT_EQ(preferences.GetInteger("current_level_number"), 2);
}
