#pragma once

#include "match3/view/feedback/LevelFeedback.h"
#include "merge/window/MainWindow.h"
#include "ui/states/GameState.h"

#include <optional>

namespace Dodi {

class EventInstance;
class MainManager;
class MergeFeatureController;

/// The player and his event as the merge board knows them: his coins and his energy, which it adds to and spends, how
/// far he is in the pass and the album, how much time is left, and which conditions he meets.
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

private:
    MainManager& game;
    MergeFeatureController& feature;
    EventInstance& event;
};

/// The player is at the merge board of the running event.
class MergeStateSwitcher final : public GameStateSwitcher {
public:
    MergeStateSwitcher(MainManager& game, MergeFeatureController& feature) : game(game), feature(feature) {}
    ~MergeStateSwitcher() override { Discard(); } // the board plays with what belongs to this

    Engine::Routine OnEnter(GameState previous, Payload payload, LoadingTask& loading) override;
    Engine::Routine OnAfterEnter(GameState previous) override;
    void OnFadeOutComplete(GameState previous) override;
    Engine::Routine OnLeave(GameState next) override;

    /// Null while no game runs.
    MergeGame::MergeController* Board() const { return merge && merge->GameStarted() ? merge.Get() : nullptr; }
    /// Below a window that covers it, the board rests.
    void SetShown(bool isShown);
    /// Brings the event's record up to date: whatever is saved has the board with what was paid for it.
    void TakeState();
    /// Its event is over, or belongs to a save that is gone.
    void Abandon();
    /// What the player has just got for it. He sees it come, now or when he is back.
    void Receive(const MergeGame::Purchase& purchase);
    /// The number of the level flies to where the player finds the pass.
    void ShowNewLevel(Base::Vector3 from, std::function<void()> landed);
    /// He knows by now how to play there.
    bool HasLearned() const;
    /// A developer's board, with a config that knows what lies there. It is played once, and the event keeps nothing of
    /// it: no other config knows its pieces.
    struct Trial {
        MergeGame::BoardData Board;
        std::string Config;
    };
    std::optional<Trial> trial;
    /// Twice a second.
    void Refresh();

private:
    void Discard();
    void Listen(MergeGame::MainWindow& shown);
    void ShowLevelDifficulty();
    /// Nobody leaves before he has seen all that he has won.
    Engine::Routine OpenExits(bool comesFromLevel);

    MainManager& game;
    MergeFeatureController& feature;
    MergeGame::BoardMemory memory; // of the running event
    std::optional<MergeHost> host;
    std::optional<Puzzle::Match3::LevelFeedback> sounds;
    Engine::Ref<MergeGame::MergeController> merge;
    Engine::Ref<MergeGame::MainWindow> window;
    MergeGame::Purchase received; // and not seen yet
    bool isBankOpen = false;
    double takenAt = 0;
    Base::Connections events;
};

} // namespace Dodi
