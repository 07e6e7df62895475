#pragma once

#include "app/economy/LivesManager.h"
#include "app/time/CheckedTime.h"
#include "meta/match3/EventsInLevels.h"
#include "meta/match3/LevelBoosters.h"
#include "meta/match3/LevelGains.h"
#include "meta/match3/LevelSoundSettings.h"
#include "meta/match3/LevelWindowsContent.h"
#include "meta/match3/MovesOffers.h"
#include "meta/match3/WonReward.h"

#include <optional>

namespace Dodi {

class Campaign;
class LevelAnalytics;
class MultiplierManager;
class SettingsManager;
enum class RoomType : std::int32_t;

/// Connects levels with the rest of the game: they cost lives and boosters, and bring coins, stars and points for
/// events.
class DodiMetaGame final : public LevelBoosters,
                           public MovesOffers,
                           public LevelWindowsContent,
                           public LevelSoundSettings,
                           public EventsInLevels,
                           public LevelGains {
public:
    struct Game {
        Currencies& currencies;
        LivesManager& lives;
        BoostersManager& boosters;
        MultiplierManager& multiplier;
        Match3Progress& progress;
        WinStreakManager& winStreak;
        FeaturesManager& features;
        SettingsManager& settings;
        const Analytics& analytics;
        LevelAnalytics& levelAnalytics;
        const BaseDataConfig& data;
        const Campaign& campaign;
        LevelKinds& kinds;
        const LevelRewards& rewards;
        CheckedTime now;
        std::function<RoomType()> currentRoom;
        /// Opens the bank over the level until the player has enough, and calls `closed` when they are back.
        std::function<void(bool isOpenByUser, std::function<bool()> hasEnough, std::function<void()> closed)> openBank;
        /// Offers lives to a player who has none left and wants to play.
        std::function<void()> sellLives;
    };
    explicit DodiMetaGame(const Game& game);

    Base::Signal<> OnLevelStarted, OnMoveSpent;
    // To count levels for an event, use IMatch3LevelCompleteHandler instead of these two signals: it is called even if
    // the player closes the game during the celebration.

    /// Raised when a level is lost, or when it is won and the celebration has ended. A player who leaves an undecided
    /// level has lost it.
    Base::Signal<bool /*won*/> OnMatch3LevelEnd;
    /// Raised when a level reports its end for analytics: at once after a defeat, but after a victory only when the
    /// player leaves its window. Also raised with the reason "pause" whenever the game is paused during a level. Other
    /// reasons are "menu" (the player has left) and "game". The result is -1 (undecided), 0 (lost) or 1 (won).
    Base::Signal<const std::string& /*reason*/, int /*result*/, int /*turns left*/> OnMatch3LevelFinish;

    WonReward LastRewardToPay;
    /// Difficulty of the last level that was won; 0 = simple.
    int WonDifficulty() const { return wonDifficulty; }

    // --- called by the level

    Puzzle::Match3::LevelMetaData CurrentLevelData() const override;
    Puzzle::Match3::LevelMetaData GetLevelData(const std::string& levelUid) const override;
    void CompleteCurrentLevel() override {} // the next level becomes current when the reward is paid
    void SetCurrentLevel(const std::string& levelUid) override;
    void ResetCurrentLevel() override {} // players don't return to the first level
    void Notify(const Puzzle::Match3::IMatch3Event& event) override;

    int Money() const override; // coins
    bool ShowBank(int neededCoins, std::function<void()> onClosed) override;
    int Energy() const override; // stars
    int Lives() const override { return game.lives.CurrentLivesCount(); }
    int LevelAttempts() const override { return game.progress.GetCurrentLevelAttempt(); }
    int PerformanceDevice() const override { return game.features.IsHighQualityActive ? 0 : 1; }

    bool AllowFinishSequence() const override;
    std::optional<Puzzle::Match3::PiggyBankFill> LastPiggyBankFill() const override { return run.piggyBankFill; }
    Icon GetCurrentLevelBackground() const override;
    Puzzle::Match3::LevelCompletionReward GetCurrentLevelCompletionReward(int levelDifficulty) const override;
    void PredictCurrentLevelCompletionReward(int newDifficulty, int bonusMoney) override;
    bool AwardCurrentLevelCompletionReward(int levelDifficulty, int bonusMoney) override;

    StartBoosters GetStartBoosterActivity() const override { return run.startBoosters; }
    bool SpendInGameBooster(InGameBoosterType type) override;
    Puzzle::Match3::LevelMetaData GetInGameBoosterAccessibilityLevel(InGameBoosterType type) const override;

    bool IsHintEnabled() const override;
    bool MayPlayOn() const override;
    bool HasWonKey() const override;
    bool MayTryAgain() override;
    bool HandlesBackButton() const override;
    bool HasEndlessLives() const override { return run.isFree || game.lives.IsInfinityLives(); }
    bool IsEnableSettingsButton() const override { return game.progress.GetMainBranchLevelNumber() > 1; }
    bool IsEnableBoostersPanel() const override { return true; }
    bool IsEnableGoalsPanel() const override { return true; }

private:
    void CorrectPaidCoins(int coins);
    void FillPiggyBank();
    void StartLevel(const Puzzle::Match3::StartLevelValues& values);
    void FinishLevel(const Puzzle::Match3::FinishLevelValues& values);
    void EndLevel(bool hasWon);

    const Game game;

    /// State of one attempt at a level.
    struct LevelRun {
        StartBoosters startBoosters;
        std::optional<RewardToPay> paid;
        std::optional<Puzzle::Match3::PiggyBankFill> piggyBankFill;
        bool isFree = false; // begun with unlimited lives, so no life was taken
    };
    LevelRun run; // kept until the next attempt begins

    int wonDifficulty = 0;
};

} // namespace Dodi
