#pragma once

#include "features/cups/CupController.h"
#include "features/leaderboards/LocalLeaderboard.h"
#include "meta/match3/CoinsToCome.h"

namespace Dodi {

class CashCupFeatureConfig final : public ZephOnline::RemoteConfigWithInstance<CashCupFeatureConfig, CupConfig> {
public:
    std::int32_t MatchExtra3StepOrder = 0;
    /// Before the end it gets hard, by a chance between them.
    std::int32_t LeftMinutesToHardModeMin = 0, LeftMinutesToHardModeMax = 0;
    void Describe(Base::Fields& f) override;
};

class CashCupSave final : public CupSave {
public:
    static constexpr std::string_view StorageTypeName = "CashCup";
    static constexpr int StorageVersion = 1;

    bool StartWindowShown = false, StartRewardsClaimed = false, StartRewardsPresented = false;
    Base::TimeSpan LeftTimeForHardMode;
    LeaderboardPlayerResultInfo LastPresentedPlayerRating; // what the player has seen last of himself

    void Describe(Base::Fields& f) override;
};

/// The cup with a bag of coins for many. The best place is always taken by somebody else in the end.
class CashCupFeatureController final : public CupFeature<CashCupFeatureConfig, CashCupSave>,
                                       public IMatch3FinalExtraStepsHandler,
                                       public IPayerInLevels {
public:
    CashCupFeatureController(MainManager& game, LeaderboardsManager& leaderboards, const CashCupFeatureConfig& config);

    /// Asked after a level, and again at home.
    int GetPriority() const override;
    /// The player sees at once how his level has moved him up.
    void CheckExtraStep(Engine::Completion<> next) override;
    bool HasEndLevelAnimation() const override {
        return CupController::HasEndLevelAnimation() || button.IsAboutToUnlock();
    }
    void PlayEndLevelAnimation(Engine::Completion<> done) override;
    /// What the player gets for taking part is paid with the level that lets him in.
    int CoinsToCome() const override;
    /// As its button has it.
    std::shared_ptr<Engine::Sprite> CollectionItemIcon() const override;

private:
    bool IsInvitationDue() const override { return !save.StartWindowShown; }
    bool IsStartRewardDue() const override { return State() == CupState::InProgress && !save.StartRewardsPresented; }
    void LevelPlayed(bool isWin, int points) override;
    void Begin_ByCheats() override { StartCup(); }
    void Invited() override;
    void Welcome() override;
    int Difficulty() const override;
    void ArrangePlaces(bool isFinal) override;
    void Forgotten() override;
    int PreviousPlace() override;
    int FinalPlace() const override;
    int ToldPlace() const override { return PlayerPlace(); } // 0 without a table
    void Tell(const char* event, std::initializer_list<Engine::Json::Member> values) const override;
    void ResumeCup() override;
    bool StartCup();
    void DrawHardTime();
    int LowestLevel() const override { return config.StartEventTriggerData.Match3LevelIndex; }
    std::string FirstPrizeText() const override;
    CupScreens& Screens() const override { return *screens; }

    const std::unique_ptr<CupScreens> screens = std::make_unique<CupScreens>(game, *this, button, config);
    bool hasWonLevel = false;
};

} // namespace Dodi
