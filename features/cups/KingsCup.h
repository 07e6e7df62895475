#pragma once

#include "features/cups/CupController.h"

namespace Dodi {

class KingsCupEventConfig final : public ZephOnline::RemoteConfigWithInstance<KingsCupEventConfig, CupConfig> {
public:
    void Describe(Base::Fields& f) override;
};

class KingsCupStorage final : public CupSave {
public:
    static constexpr std::string_view StorageTypeName = "KingsCup";
    static constexpr int StorageVersion = 1;

    void Describe(Base::Fields& f) override {
        f("EndTime", EndTime)("StateType", StateType)("KingsCupEventId", EventId)("Wins", Wins);
        f("LeaderboardId", LeaderboardId);
    }
};

/// Cup for everyone who wins a level while it is open. It begins when the player is home again.
class KingsCupEventController final : public CupFeature<KingsCupEventConfig, KingsCupStorage>,
                                      public IFeatureStatsHandler {
public:
    KingsCupEventController(MainManager& game, LeaderboardsManager& leaderboards, const KingsCupEventConfig& config);
    FeatureStats GetStats() const override { return {.eventsWins = save.Wins}; }

private:
    void LevelPlayed(bool isWin, int points) override;
    void Begin_ByCheats() override { StartCup(1); }
    bool IsInvitationDue() const override { return true; } // until the player has won a level
    void OnStartPossible() override;
    /// Levels count only if the player was at home since the cup opened.
    bool CountsFirstLevel() const override { return isStartAnnounced; }
    void OnRest() override { isStartAnnounced = false; }
    void BeforeStartReward() override { StartInTime(1); } // 1 point for the level that has begun the cup
    void SendAnalytics(const char* event, std::initializer_list<Engine::Json::Member> values) const override;
    void ResumeCup() override;
    void StartCup(int points);
    /// Starts the cup for which the player has won a level. If players can't join it any more, they only get the reward
    /// for the start: the opponents begin with the player, so one point could bring the first prize.
    void StartInTime(int points);
    CupScreens& Screens() const override { return *screens; }

    const std::unique_ptr<CupScreens> screens = std::make_unique<CupScreens>(game, *this, button, config);
    bool isStartAnnounced = false; // since the game was started, or since the last cup
};

} // namespace Dodi
