/*
 * Keeps the state that a level asks its host for, mostly in plain members, and lets tools around
 * the level change it through additional setters. Stocks of boosters are maps in which a missing
 * type means none, and Spend() is the common way to take one out. Spend() raises NeedRefresh,
 * while the simple setters and the methods for presents don't, so whoever calls those has to
 * update the display. Levels are addressed by an index from 0 internally and shown with a number
 * from 1.
 */
#pragma once

#include "engine/content/Config.h"
#include "match3/session/BrixMetaGame.h"

namespace Puzzle {
// Declared only, as the class below needs no more than a pointer and a reference to it.
class LevelRepository;
}

namespace Puzzle::Match3 {

/// Pictures of a booster for the panel below the board.
struct BoosterSpriteData {
    // The braces give the type a defined value even if an entry of the config doesn't name one.
    InGameBoosterType Type{};
    std::shared_ptr<Engine::Sprite> Icon, Shadow;

    void Describe(Base::Fields& f);
};

/// Config of MetaGame: rewards, backgrounds and pictures of boosters.
class MetaGameSettings final : public Engine::Config {
public:
    // Both are compared with level numbers, which start at 1, not with indices. With 4, the finish
    // sequence is allowed from "Level 4" on.
    int firstLevelWithFinishSequence = 4, firstLevelWithPiggyBank = 10;
    // With {100, 150, 200}, difficulty 2 pays 200 and difficulty 3, which has no entry, pays 100.
    // An empty list pays no coins.
    std::vector<int> levelCompletionReward{100}; // coins by difficulty
    std::vector<std::shared_ptr<Engine::Sprite>> backgroundSprites;
    // If null, levels of the type Bank get one of the ordinary backgrounds.
    std::shared_ptr<Engine::Sprite> bankRobberyBackground;
    std::vector<BoosterSpriteData> boosterSprites; // for each type, the first entry is used

    void Describe(Base::Fields& f) override;
};

/// Participant of a duel.
struct PvpPlayerInfo {
    std::string Id;
    int Points = 0;
};

/// Host for playing and editing levels without the rest of the game. Settings and progress are saved in the
/// preferences; money and boosters start anew each time. Purchases cost nothing.
class MetaGame : public IBrixMetaGame {
public:
    // The settings must not be null: several methods read them without a test.
    explicit MetaGame(std::shared_ptr<const MetaGameSettings> settings);

    // --- order of the levels

    void SetupLevelRepository(LevelRepository& levels, std::string_view chainName = "test");
    // Zero until SetupLevelRepository() has found its chain.
    int CountLevels() const { return static_cast<int>(levels.size()); }
    int CurrentLevelIndex() const;
    void SetCurrentLevelIndex(int index);

    LevelMetaData CurrentLevelData() const override;
    LevelMetaData GetLevelData(const std::string& levelUid) const override;
    void CompleteCurrentLevel() override {} // the next level becomes current when the reward is paid
    void SetCurrentLevel(const std::string& levelUid) override;
    // Goes back to the first level of the chain; it doesn't restart the one being played.
    void ResetCurrentLevel() override { SetCurrentLevelIndex(0); }

    void Notify(const IMatch3Event& event) override;

    // --- the player

    int Money() const override { return money; }
    int Energy() const override { return energy; }
    int Lives() const override { return lives; }
    int LevelAttempts() const override; // only lost ones
    void SetLevelAttempts(int value);
    // Raises no signal, unlike the payment of a reward, so the caller has to refresh what shows
    // the money.
    void GiveMoney(int amount) { money += amount; }

    bool IsSFXMuted() const override;
    bool IsMusicMuted() const override;
    bool IsHapticEnable() const override;
    // LevelPlayer copies this into the feedback as CanVibrate, which is therefore false with this
    // host, whatever IsHapticEnable() returns.
    bool IsHapticAvailable() const override { return false; }
    int PerformanceDevice() const override;
    bool IsHighLevelDevice() const { return PerformanceDevice() == 0; }
    void SetIsHighLevelDevice(bool isHighLevel);

    // --- the level

    bool AllowFinishSequence() const override;
    std::optional<PiggyBankFill> LastPiggyBankFill() const override;
    int GetAdditionalMovesOnStart() const override { return additionalMoves; }
    int GetReducedMovesOnStart() const override { return reducedMoves; }
    // Stays in force for each level that is started afterwards, until another value is set;
    // nothing here returns it to zero by itself.
    void SetPersonalRewardAdditionalMoves(int moves) { additionalMoves = moves; }
    void SetPersonalRewardReduceMoves(int moves) { reducedMoves = moves; }
    /// Percentage by which levels are made easier, from 1 to 99; 0 = not set.
    int CustomSimplifyFactor() const;
    void SetCustomSimplifyFactor(int factor);
    Icon GetCurrentLevelBackground() const override;
    /// Replaces the background of all levels; null = no replacement.
    void SetCustomBackground(Icon sprite) { customBackground = std::move(sprite); }
    // May be called any number of times: the counter is only brought into the range of the list
    // when a background is requested.
    void NextBackground() { ++background; }
    LevelCompletionReward GetCurrentLevelCompletionReward(int levelDifficulty) const override;
    void PredictCurrentLevelCompletionReward(int levelDifficulty, int bonusMoney) override;
    bool AwardCurrentLevelCompletionReward(int levelDifficulty, int bonusMoney) override;
    AdditionalStepsLot GetCurrentAdditionalStepsLot() const override;
    bool BuyCurrentAdditionalStepsLot() override;
    // There is nothing to wait for, so the callback runs before this method returns. It must not
    // be empty, because calling an empty std::function throws.
    void CheckRestartExtraSteps(std::function<void()> onCompleted) override { onCompleted(); }

    // --- boosters

    int GetStateBoostersNumber(StartBoosterType type) const override { return ValueOrZero(startBoosters, type); }
    StartBoosterLotInfo GetStartBoosterLotInfo(StartBoosterType type) const override;
    StartBoosterStatus GetStartBoosterStatus(StartBoosterType type) const override;
    bool BuyStartBooster(StartBoosterType type) override;
    bool SpendStartBooster(StartBoosterType type) { return Spend(startBoosters, type); }
    void AwardStartBoosterPresent(StartBoosterType type) {
        // Takes the amount from the same method that the level reads, so what is shown and what is
        // given can't differ.
        startBoosters[type] += GetStartBoosterPresentInfo(type).Count;
    }
    StartBoosterPresentInfo GetStartBoosterPresentInfo(StartBoosterType type) const override { return {type, 3}; }
    Icon GetStartBoosterIcon(StartBoosterType type, bool isEnabled) const override;
    // Returns a copy, so a caller may change the selection while going through the result.
    std::map<StartBoosterType, int> GetStartBoosterActivity() const override { return startBoosterActivity; }
    bool IsStartBoosterSelected(StartBoosterType type) const override { return startBoosterActivity.contains(type); }
    // A type counts as selected if it has an entry, whatever the count, so deselecting must erase
    // the entry rather than set it to 0.
    void SelectStartBooster(StartBoosterType type, bool isSelected) override {
        if (isSelected)
            startBoosterActivity[type] = 1;
        else
            startBoosterActivity.erase(type);
    }
    std::vector<StartBoosterType> GetWinStreakBoosters() const override { return winStreakBoosters; }
    int GetWinStreakLevel() const override { return winStreakLevel; }
    // Replaces level and boosters together; boosters from an earlier call are not kept.
    void SetWinStreak(int level, std::vector<StartBoosterType> boosters) {
        winStreakLevel = level;
        winStreakBoosters = std::move(boosters);
    }

    int GetInGameBoosterNumber(InGameBoosterType type) const override { return ValueOrZero(inGameBoosters, type); }
    InGameBoosterInfoLot GetInGameBoosterLotInfo(InGameBoosterType type) const override { return {type, true, 3, 50}; }
    bool BuyInGameBooster(InGameBoosterType type) override;
    bool SpendInGameBooster(InGameBoosterType type) override { return Spend(inGameBoosters, type); }
    void AwardInGameBoosterPresent(InGameBoosterType type) {
        inGameBoosters[type] += GetInGameBoosterPresentInfo(type).Count;
    }
    bool IsInGameBoosterAvailable(InGameBoosterType type) const override;
    // Without an entry this is the first level. If the index lies beyond the chain, default data
    // is returned.
    LevelMetaData GetInGameBoosterAccessibilityLevel(InGameBoosterType type) const override {
        return LevelAt(ValueOrZero(boosterAccessibility, type));
    }
    // Takes an index, not a number: 4 unlocks the booster on "Level 5".
    void SetBoosterAccessibility(InGameBoosterType type, int levelIndex) { boosterAccessibility[type] = levelIndex; }
    InGameBoosterPresentInfo GetInGameBoosterPresentInfo(InGameBoosterType type) const override { return {type, 3}; }
    Icon GetInGameBoosterIcon(InGameBoosterType type, bool isEnabled) const override;
    Icon GetInGameBoosterShadow(InGameBoosterType type) const override;
    Icon GetInGameBonusSprite(InGameBonusType type) const override;

    // --- events: off unless a setter has switched them on

    std::vector<std::shared_ptr<ICellObjectData>> GetEventObjects() const override { return eventObjects; }
    void SetEventObjects(std::vector<std::shared_ptr<ICellObjectData>> objects) { eventObjects = std::move(objects); }
    bool IsPvpEvent() const override;
    // Saved in the preferences and thus still on after a restart, unlike the other switches for
    // events, which are members.
    void SetPvpActiveEvent(bool isActive);
    // Fixed participants that don't depend on whether a duel is switched on.
    static std::vector<PvpPlayerInfo> GetPvpEventPlayers() { return {{"Player1", 10}, {"Player2", 20}}; }
    bool IsEnableVantorre() const override { return isVantorreEnabled; } // tournament: chips can carry tickets
    void SetIsEnableVantorre(bool isEnabled) { isVantorreEnabled = isEnabled; }

    // --- visible parts of the screen

    bool IsEnableSettingsButton() const override { return isSettingsButtonEnabled; }
    void SetIsEnableSettingsButton(bool isEnabled) { isSettingsButtonEnabled = isEnabled; }
    bool IsEnableBoostersPanel() const override { return isBoostersPanelEnabled; }
    void SetIsEnableBoostersPanel(bool isEnabled) { isBoostersPanelEnabled = isEnabled; }
    bool IsEnableGoalsPanel() const override { return isGoalsPanelEnabled; }
    void SetIsEnableGoalsPanel(bool isEnabled) { isGoalsPanelEnabled = isEnabled; }

private:
    template <class Map, class Type>
    static int ValueOrZero(const Map& map, Type type) {
        // The operator [] would add an entry for each type that is merely asked about, and can't
        // be used on a constant map.
        const auto found = map.find(type);
        return found == map.end() ? 0 : found->second;
    }
    template <class Stock, class Type>
    bool Spend(Stock& stock, Type type) {
        // With nothing in stock, the map stays unchanged and no signal is raised. Past this test
        // the entry exists, so the decrement can't create one.
        if (ValueOrZero(stock, type) < 1) return false;
        --stock[type];
        NeedRefresh.Raise();
        return true;
    }
    LevelMetaData LevelAt(int index) const;
    bool IsCurrentLevelBank() const;

    const BoosterSpriteData* FindSprites(InGameBoosterType type) const;

    const std::shared_ptr<const MetaGameSettings> settings;
    // In the order of the chain: the element at index i has the number i + 1.
    std::vector<LevelMetaData> levels;
    // Not owned, so the repository must outlive this object or be replaced by another call of
    // SetupLevelRepository(). While it is null, no level counts as a bank.
    const LevelRepository* levelRepository = nullptr;
    // One life is taken per lost level, and nothing here stops play when they run out.
    int money = 0, energy = 0, lives = 99'999;
    int wonMoney = 0; // from the last victory
    // The second map holds the boosters chosen for the coming level with the amount that
    // StartLevelEvent takes from the first.
    std::map<StartBoosterType, int> startBoosters, startBoosterActivity;
    /// `boosterAccessibility`: index of the level that unlocks the booster.
    std::map<InGameBoosterType, int> inGameBoosters, boosterAccessibility;
    std::vector<StartBoosterType> winStreakBoosters;
    int winStreakLevel = 0, additionalMoves = 0, reducedMoves = 0;
    std::vector<std::shared_ptr<ICellObjectData>> eventObjects;
    bool isVantorreEnabled = false;
    // These parts of the screen are reported as hidden until a setter turns them on.
    bool isSettingsButtonEnabled = false, isBoostersPanelEnabled = false, isGoalsPanelEnabled = false;
    // Goes back to 0 when a level is finished for any reason but a pause.
    std::size_t stepLot = 0;    // index of the offer for more moves that is on sale
    std::size_t background = 0; // index into settings->backgroundSprites
    // Takes precedence over both the bank picture and the list in the settings.
    Icon customBackground;
};

} // namespace Puzzle::Match3
