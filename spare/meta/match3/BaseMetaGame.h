/*
 * Answers a match's questions with fixed or stored values, so that a level can run without an
 * economy behind it. The match reports through Notify(), which raises signals, and reads back the
 * level, boosters and settings that were set here. BaseMetaGame keeps the small state: current
 * level, chosen start boosters, attempts and haptics. DummyBrixMetaGame fills in stock and
 * purchases with constants, so buying or spending changes nothing.
 */
#pragma once

#include "app/economy/BoostersManager.h"
#include "match3/session/BrixMetaGame.h"

namespace Puzzle {
// A declaration is enough here, because the header only keeps a reference to the repository.
class LevelRepository;
}

namespace Dodi {

/// Host for levels without currencies, lives and events, which always reports the first level. Derived classes override
/// what they need.
class BaseMetaGame : public Puzzle::Match3::IBrixMetaGame {
public:
    template <class T>
    using LotInfo = Puzzle::Match3::BoosterLot<T>;
    template <class T>
    using PresentInfo = Puzzle::Match3::BoosterPresent<T>;
    using StartBoosters = std::map<StartBoosterType, int>;

    /// `settings` say from which level on boosters are available. Levels are counted through all chains.
    BaseMetaGame(const Puzzle::LevelRepository& levels, const BoostersSettings& settings, Icon background)
        : levels(levels), settings(settings), background(std::move(background)) {}

    // Raised from Notify(): the first for a won or lost level, the second for a started one. They
    // carry no data.
    Base::Signal<> OnMatch3WantsClose, OnLevelStarted;

    void Notify(const Puzzle::Match3::IMatch3Event& event) override;
    // Goes through the virtual GetLevelData(), so a derived class that overrides that one changes
    // this result too.
    Puzzle::Match3::LevelMetaData CurrentLevelData() const override { return GetLevelData(currentLevelUid); }
    Puzzle::Match3::LevelMetaData GetLevelData(const std::string& levelUid) const override;
    // Does not move on: the level stays current until SetCurrentLevel() names another.
    void CompleteCurrentLevel() override {}
    void SetCurrentLevel(const std::string& levelUid) override { currentLevelUid = levelUid; }
    void ResetCurrentLevel() override {}

    int Money() const override { return 0; }
    int Energy() const override { return 0; }
    int Lives() const override { return 0; }
    int LevelAttempts() const override { return levelAttempts; }
    bool IsSFXMuted() const override { return false; }
    bool IsMusicMuted() const override { return false; }
    // Reports the stored switch, which is on at first; IsHapticAvailable() here stays false
    // whatever the switch says.
    bool IsHapticEnable() const override { return isHapticEnabled; }
    void SetHapticEnable(bool isEnabled) { isHapticEnabled = isEnabled; }
    bool IsHapticAvailable() const override { return false; }
    int PerformanceDevice() const override { return 0; }

    bool AllowFinishSequence() const override { return false; }
    std::optional<Puzzle::Match3::PiggyBankFill> LastPiggyBankFill() const override { return {}; }
    int GetAdditionalMovesOnStart() const override { return 0; }
    int GetReducedMovesOnStart() const override { return 0; }
    Icon GetCurrentLevelBackground() const override { return background; }
    // Calls back at once, before returning, as there is nothing to wait for. `onCompleted` must
    // hold a function: calling an empty std::function throws.
    void CheckRestartExtraSteps(std::function<void()> onCompleted) override { onCompleted(); }

    bool IsStartBoosterAvailable(StartBoosterType type) const;
    Puzzle::Match3::LevelMetaData GetStartBoosterAccessibilityLevel(StartBoosterType type) const;
    StartBoosters GetStartBoosterActivity() const override { return startBoosterActivity; }
    // Replaces the whole map. Types that the new map lacks count as not selected, and a count
    // above 0 as selected.
    void SetStartBoosterActivity(StartBoosters activity) { startBoosterActivity = std::move(activity); }
    bool IsStartBoosterSelected(StartBoosterType type) const override;
    // Stores the flag as a count, 1 or 0, so an earlier larger count is lost: 3 becomes 1 on
    // selecting.
    void SelectStartBooster(StartBoosterType type, bool isSelected) override {
        startBoosterActivity[type] = isSelected;
    }
    std::vector<StartBoosterType> GetWinStreakBoosters() const override { return {}; }
    int GetWinStreakLevel() const override { return 0; }
    Icon GetStartBoosterIcon(StartBoosterType, bool) const override { return nullptr; }

    bool IsInGameBoosterAvailable(InGameBoosterType type) const override;
    Puzzle::Match3::LevelMetaData GetInGameBoosterAccessibilityLevel(InGameBoosterType type) const override;
    Icon GetInGameBoosterIcon(InGameBoosterType, bool) const override { return nullptr; }
    Icon GetInGameBoosterShadow(InGameBoosterType) const override { return nullptr; }
    Icon GetInGameBonusSprite(Puzzle::Match3::InGameBonusType) const override { return nullptr; }

    std::vector<std::shared_ptr<Puzzle::ICellObjectData>> GetEventObjects() const override { return {}; }
    bool IsPvpEvent() const override { return false; }
    bool IsEnableVantorre() const override { return false; }
    bool IsEnableSettingsButton() const override { return true; }
    bool IsEnableBoostersPanel() const override { return true; }
    bool IsEnableGoalsPanel() const override { return true; }

protected:
    // Stays 0 unless a derived class changes it, as SetLevelAttemps() does.
    int levelAttempts = 0;

private:
    /// Returns the level from which on a booster is available. If its settings or this level are missing, the result
    /// has the number 0, so the booster is always available.
    template <class Booster>
    Puzzle::Match3::LevelMetaData AccessibilityLevel(Booster type) const;

    // Not owned: the repository and the settings must outlive this object, since availability
    // queries search them anew instead of using a stored result.
    const Puzzle::LevelRepository& levels;
    const BoostersSettings& settings;
    const Icon background;
    std::string currentLevelUid;
    StartBoosters startBoosterActivity{{StartBoosterType::Bomb, 0},
                                       {StartBoosterType::Rocket, 0},
                                       {StartBoosterType::Seeker, 0},
                                       {StartBoosterType::ColorBall, 0}};
    bool isHapticEnabled = true;
};

/// Host for playing a level without the rest of the game. It has nothing to sell, but confirms each purchase.
class DummyBrixMetaGame final : public BaseMetaGame {
public:
    using BaseMetaGame::BaseMetaGame;

    void SetLevelAttemps(int count) { levelAttempts = count; }
    void Notify(const Puzzle::Match3::IMatch3Event& event) override;
    bool AllowFinishSequence() const override { return true; }

    int GetStateBoostersNumber(StartBoosterType) const override { return 0; }
    // Does not run out, since SpendInGameBooster() agrees without counting down.
    int GetInGameBoosterNumber(InGameBoosterType) const override { return 3; }
    LotInfo<StartBoosterType> GetStartBoosterLotInfo(StartBoosterType type) const override {
        return {type, false, 0, 0};
    }
    LotInfo<InGameBoosterType> GetInGameBoosterLotInfo(InGameBoosterType type) const override {
        return {type, false, 0, 0};
    }
    PresentInfo<StartBoosterType> GetStartBoosterPresentInfo(StartBoosterType type) const override { return {type, 0}; }
    PresentInfo<InGameBoosterType> GetInGameBoosterPresentInfo(InGameBoosterType type) const override {
        return {type, 0};
    }
    // Agrees without adding to the stock: GetStateBoostersNumber() is still 0 afterwards.
    bool BuyStartBooster(StartBoosterType) override { return true; }
    bool BuyInGameBooster(InGameBoosterType) override { return true; }
    bool SpendInGameBooster(InGameBoosterType) override { return true; }

    Puzzle::Match3::AdditionalStepsLot GetCurrentAdditionalStepsLot() const override { return {0, 0, {}}; }
    bool BuyCurrentAdditionalStepsLot() override { return true; }
    Puzzle::Match3::LevelCompletionReward GetCurrentLevelCompletionReward(int) const override;
    // Nothing to keep, since the reward does not depend on the arguments.
    void PredictCurrentLevelCompletionReward(int, int) override {}
    bool AwardCurrentLevelCompletionReward(int, int) override { return true; }
};

} // namespace Dodi
