#include "app/configs/GameConfigs.h"
#include "features/tournaments/TournamentEventFeatureController.h"
#include "online/configs/RemoteConfigs.h"
#include "tests/features/GameWithServer.h"

using namespace Dodi;
using Engine::Json;

namespace {

struct Start : GameWithServer {
    Start() : GameWithServer({"LeaderboardsConfig"}) {}
};

TEST_F(Start, WaitsForTheConfigsOfTheServer) {
    Json configs = ZephOnline::RemoteFeaturesContainer::Application()->GetAsJson();
    configs["BaseData"].Set("HardCurrencyDefault", 777);
    configs["BaseData"].Set("LivesRestoreTime", 60);
    configs["TournamentFeature"]["Data"].Set(
        "WeeklyEventConfigs",
        *Json::Parse(
            R"([{"startDayOfWeek":1,"startHour":0,"durationMinutes":77,"startEventMinimumTimeLeftMinutes":0}])"));
    LetServerSay("/configs/get", Json::Object({{"json", configs.ToText()}}).ToText());
    const auto settings = app.content.Load<ZephOnline::RemoteConfigsConfig>("online/RemoteConfigsConfig");
    settings->BuildConfigSource = ZephOnline::ConfigSource::Remote;
    settings->remoteProdUrlPrefix = settings->remoteDevUrlPrefix = server.Address("");

    Open();
    WaitFor([this] { return game->CurrentHome; });
    EXPECT_EQ(game->currencies.GetHardCurrency(), 777);
    game->lives.DecrementLivesCount();
    const auto& tournaments = game->features.FindFeature<TournamentEventFeatureController>()->Tournaments;
    EXPECT_EQ(tournaments.Event.GetWindow(game->now()).DurationMinutes, 77);
    EXPECT_LE(game->lives.NextLifeRecoveryTimeLeft(), Base::TimeSpan::FromMinutes(1));
}

} // namespace
