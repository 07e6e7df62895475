#pragma once

#include "match3/view/feedback/LevelFeedback.h"
#include "merge/window/MainWindow.h"
#include "ui/states/GameState.h"

#include <optional>

namespace Dodi {

class EventInstance;
class MainManager;
class MergeFeatureController;

/// Connects the merge board with the rest of the game: currencies and energy, progress in the pass and the album,
/// remaining time, conditions.
class MergeHost final : public MergeGame::IMergeHost {
public:
    MergeHost(MainManager& game, MergeFeatureController& feature, EventInstance& event);

    Base::DateTime RealTime() const override;
    int Amount(MergeGame::CurrencyType currency) const override;
    void Add(MergeGame::CurrencyType currency, int value, const std::string& reason, bool paid) override;
    void Spend(MergeGame::CurrencyType currency, int value, const std::string& reason, bool sendEvent) override;
    int MaximalEnergy() const override;
    int SecondsToRestoreEnergy() const override;
    int CurrentProgressLevel() const override;
    MergeGame::SpScoreData CurrentScoreData() const override;
    bool IsRewardWindowAvailable() const override;
    std::optional<PremiumBonus> PremiumOffer() const override;
    bool IsSellingPremium() const override;
    int UnclaimedRewardAmount() const override;
    int UnclaimedCardStages() const override;
    Base::TimeSpan TimeLeft() const override;
    bool IsMultiplierActive() const override;
    bool CheckCondition(const std::string& condition) const override;
    bool IsHintEnabled() const override;

private:
    MainManager& game;
    MergeFeatureController& feature;
    EventInstance& event;
};

/// Game state of the merge board. Opens the board of the running event, and saves it when the player leaves.
class MergeStateSwitcher final : public GameStateSwitcher {
public:
    MergeStateSwitcher(MainManager& game, MergeFeatureController& feature) : game(game), feature(feature) {}
    ~MergeStateSwitcher() override { Discard(); } // the board uses members of this object

    Engine::Routine OnEnter(GameState previous, Payload payload, LoadingTask& loading) override;
    Engine::Routine OnAfterEnter(GameState previous) override;
    void OnFadeOutComplete(GameState previous) override;
    Engine::Routine OnLeave(GameState next) override;

    /// Returns null if no board is open.
    MergeGame::MergeController* Board() const { return merge && merge->GameStarted() ? merge.Get() : nullptr; }
    /// Pauses the board while a window covers it, and resumes it.
    void SetShown(bool isShown);
    /// Copies the board into the event's record. Called before each save, so that the board and what was paid for it
    /// always match.
    void StoreBoard();
    /// Drops the board without saving it, because its event is over or another save was loaded.
    void Abandon();
    /// Shows how something that the player has received flies in. If the board is closed, energy and coins are shown at
    /// the next visit.
    void Receive(const MergeGame::Purchase& purchase);
    /// Lets the number of a new level fly from `from` (in the world) to the button of the pass. Without an open board,
    /// `onLanded` is called at once.
    void ShowNewLevel(Base::Vector3 from, std::function<void()> onLanded);
    /// True when the player has completed the main tutorial of the board.
    bool HasCompletedTutorial() const;
    /// Board of a developer, with the config that knows its items. It is played once, and never saved to the event.
    struct Trial {
        MergeGame::BoardData Board;
        std::string Config;
    };
    std::optional<Trial> trial;
    /// Called twice a second.
    void Refresh();

private:
    void Discard();
    void Listen(MergeGame::MainWindow& newWindow);
    void ShowLevelDifficulty();
    /// Enables the buttons that lead away from the board, after everything that the player has won has arrived.
    Engine::Routine OpenExits(bool comesFromLevel);

    MainManager& game;
    MergeFeatureController& feature;
    MergeGame::BoardMemory memory; // of the running event; kept between visits
    std::optional<MergeHost> host;
    std::optional<Puzzle::Match3::LevelFeedback> sounds;
    Engine::Ref<MergeGame::MergeController> merge;
    Engine::Ref<MergeGame::MainWindow> window;
    MergeGame::Purchase received; // to be shown at the next visit
    bool isBankOpen = false;
    double storedAt = 0; // time of the last StoreBoard()
    Base::Connections events;
};

} // namespace Dodi
