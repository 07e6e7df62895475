#pragma once

#include "features/cups/CupController.h"
#include "features/leaderboards/LocalLeaderboard.h"
#include "meta/match3/UnseenCoins.h"

namespace Dodi {

class CashCupFeatureConfig final : public ZephOnline::RemoteConfigWithInstance<CashCupFeatureConfig, CupConfig> {
public:
    std::int32_t MatchExtra3StepOrder = 0;
    /// Opponents get hard in the last minutes of the cup. The number of minutes is random, between these two.
    std::int32_t LeftMinutesToHardModeMin = 0, LeftMinutesToHardModeMax = 0;
    void Describe(Base::Fields& f) override;
};

class CashCupSave final : public CupSave {
public:
    static constexpr std::string_view StorageTypeName = "CashCup";
    static constexpr int StorageVersion = 1;

    bool StartWindowShown = false, StartRewardsClaimed = false, StartRewardsPresented = false;
    Base::TimeSpan LeftTimeForHardMode;
    LeaderboardPlayerResultInfo LastPresentedPlayerRating; // as the player saw it last

    void Describe(Base::Fields& f) override;
};

/// Cup with prizes for many places. The first place always goes to an opponent in the end.
class CashCupFeatureController final : public CupFeature<CashCupFeatureConfig, CashCupSave>,
                                       public IMatch3FinalExtraStepsHandler,
                                       public ILevelCoinsPayer {
public:
    CashCupFeatureController(MainManager& game, LeaderboardsManager& leaderboards, const CashCupFeatureConfig& config);

    void EnterMeta(GameState from) override;
    using CupController::GetPriority; // at home
    int GetPriority(AfterLevel) const override;
    /// After a won level, shows the standings and how the player climbs.
    void CheckExtraStep(Engine::Completion<> next) override;
    bool HasEndLevelAnimation() const override {
        return CupController::HasEndLevelAnimation() || button.IsAboutToUnlock();
    }
    void PlayEndLevelAnimation(Engine::Completion<> done) override;
    /// Coins of the start reward: they are paid with the first won level, but shown later.
    int UnseenCoins() const override;
    /// Default picture of what flies to the button.
    std::shared_ptr<Engine::Sprite> CollectionItemIcon() const override;

private:
    bool IsInvitationDue() const override { return !save.StartWindowShown; }
    bool IsStartRewardDue() const override { return State() == CupState::InProgress && !save.StartRewardsPresented; }
    void LevelPlayed(bool isWin, int points) override;
    void Begin_ByCheats() override { StartCup(); }
    void MarkInvited() override;
    void BeforeStartReward() override;
    int Difficulty() const override;
    void CorrectPlaces(bool isForced) override;
    void OnRest() override;
    int TakePreviousPlace() override;
    bool HasExtraStep() const;
    int FinalPlace() const override;
    int ReportedPlace() const override { return PlayerPlace(); } // 0 without a leaderboard
    void SendAnalytics(const char* event, std::initializer_list<Engine::Json::Member> values) const override;
    void ResumeCup() override;
    bool StartCup();
    void PickHardModeTime();
    int LowestLevel() const override { return config.StartEventTriggerData.Match3LevelIndex; }
    std::string FirstPrizeText() const override;
    CupScreens& Screens() const override { return *screens; }

    const std::unique_ptr<CupScreens> screens = std::make_unique<CupScreens>(game, *this, button, config);
    bool hasWonLevel = false;
    int placeBeforeLevel = 0; // before the last won level; 0 = the standings have been shown since
};

} // namespace Dodi
