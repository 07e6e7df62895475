/*
 * Runs the whole game to test what happens around its start: sending analytics events, reporting
 * the start, and taking over an old save. The analytics services are local ones that record their
 * events, so the tests read back what arrived. Web requests are caught and answered by hand, which
 * lets a test stop between the request and its result. The test of the old save closes the game
 * and opens it again, so that its checks see loaded data.
 */
#include "app/storage/StorageManager.h"
#include "meta/crafts/SavedCrafts.h"
#include "meta/match3/Match3Progress.h"
#include "meta/match3/WinStreakManager.h"
#include "meta/quests/QuestTaskData.h"
#include "sdk/analytics/AnalyticsService.h"
#include "spare/app/storage/OldSave.h"
#include "spare/meta/analytics/AnalyticsInitializer.h"
#include "spare/meta/analytics/AnalyticsSender.h"
#include "tests/meta/home/WholeGame.h"

#include <algorithm>

namespace Dodi {
namespace {

TEST_F(WholeGame, EventCanBeBuiltValueByValue) {
    using namespace Modules::General;
    const auto& analyticsServices = services.services.GetRequiredService<AnalyticsManagerSettings>().Services;
    // A cast to a reference throws if the second service is of another class, so a changed order
    // of services shows up here.
    const auto& firebase = dynamic_cast<const LocalAnalyticsService&>(*analyticsServices.at(1));
    AnalyticsSender sender(*game, "quon_start");
    sender.AddLevelNumber().AddQuonID(QuonEnumGames::WOOD_TURNING).AddTimeMilliseconds(2.5).AddHardBalance(7);
    // A parameter can be added once per event; the second hard balance is refused while the first
    // one waits to be sent.
    EXPECT_ANY_THROW(sender.AddHardBalance());
    sender.Send();
    ASSERT_EQ(firebase.events.back().name, "quon_start");
    const AnalyticsParameters& sent = firebase.events.back().parameters;
    // The values are sent as text, and 2.5 ms becomes "2". Further parameters in the event would
    // not fail the loop below.
    const AnalyticsParameters expected{
        {"lvl_nm", "1"}, {"quon_id", "wood_turning"}, {"time_ms", "2"}, {"hard_balance", "7"}};
    for (auto& [key, value] : expected) EXPECT_EQ(sent.find(key)->second, value) << key;
    EXPECT_NO_THROW(sender.AddHardBalance()) << "the sender is empty after Send()";
}

TEST_F(WholeGame, ServicesReceiveTheStartWhenTheConnectionIsKnown) {
    using namespace Modules::General;
    const auto& analyticsServices = services.services.GetRequiredService<AnalyticsManagerSettings>().Services;
    std::vector<Engine::Web::Handler> waiting;
    // Keeps the answers back, so the routine has to wait for the connection check until the test
    // replies.
    app.web.simulated = [&](auto&, auto answer) { waiting.push_back(std::move(answer)); };
    const_cast<InternetConfig&>(*app.content.Load<InternetConfig>("online/InternetConfig")).address = "https://any";
    InternetManager internet;
    const AnalyticsInitializer start(*Services::AnalyticsManager(), internet);
    const auto routine = app.scenes.routines.Start([&] { return start.InitializeRoutine(); });
    // Opening the game may already have sent events; they must not be counted as the result of
    // this routine.
    for (auto& service : analyticsServices) dynamic_cast<LocalAnalyticsService&>(*service).events.clear();
    const auto countServicesWithStart = [&] {
        // Counts services, not events: a service that received the start twice still counts once.
        return std::ranges::count_if(analyticsServices, [](auto& service) {
            const auto& events = dynamic_cast<const LocalAnalyticsService&>(*service).events;
            const auto start = std::ranges::find(events, "game_start", [](auto& event) { return event.name; });
            if (start == events.end()) return false;
            EXPECT_EQ(start->parameters.find("internet_connection")->second, "False");
            return true;
        });
    };
    app.RunFrame(0.1);
    EXPECT_EQ(countServicesWithStart(), 0);
    // The list is emptied before the answers are called, so a request made by one of them can be
    // added without disturbing this loop.
    for (auto& answer : std::exchange(waiting, {})) answer({.result = Engine::WebResult::NoConnection});
    app.RunFrame(0.1);
    EXPECT_EQ(countServicesWithStart(), std::ssize(analyticsServices) - 1) << "Adjust has no token for this event";
}

TEST_F(WholeGame, SavesOfTheFirstVersionAreConverted) {
    game->storage.Delete();
    // The inner saves are JSON texts within JSON strings, hence the escaped quotes. Each of them
    // has to be parsed a second time.
    ASSERT_TRUE(MigrateOldSave(game->storage, R"({"level_number_stub_branch":12,"winstreak_event":"{\"type\":20}",
        "quon_save_data":"{\"MinigameDataResults\":[{\"Key\":\"vase\",\"Result\":\"[1]\"}]}",
        "rooms_save_data":"{\"currentBranch\":1,\"branchSaveInfos\":[{\"branchType\":1,\"currentRoom\":45000,)"
                                              R"(\"roomInfos\":[{\"roomType\":45000,\"slots\":{\"1\":1}}]}]}"})"));
    // Saving, dropping the game and opening it anew makes the checks cover the stored form, not
    // just the objects left in memory by the conversion.
    game->storage.Save();
    game.reset();
    Open();
    EXPECT_EQ(game->progress.GetMainBranchLevelNumber(), 12);
    // The old save holds this type as the number 20.
    EXPECT_EQ(game->storage.GetItem<WinStreakStorage>()->Type, WinStreakType::Winstreak5);
    EXPECT_EQ(game->storage.GetItem<QuonStorage>()->MinigameDataResults.at(0).Key, "vase");
    const RoomState* room = game->storage.GetItem<RoomsStorage>()->roomsStates.FindRoomState(RoomType::Cafe2);
    ASSERT_TRUE(room) << "the room is kept, though this version of the game does not show it";
    EXPECT_EQ(room->questStates.size(), 1u);
}

} // namespace
} // namespace Dodi
