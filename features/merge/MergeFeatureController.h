#pragma once

#include "app/time/Pace.h"
#include "base/Lifetime.h"
#include "engine/time/OwnRoutine.h"
#include "features/EventFeature.h"
#include "features/merge/MergeBattlePass.h"
#include "features/merge/MergeBoard.h"
#include "features/merge/MergeEntrance.h"
#include "features/merge/MergeEvent.h"
#include "features/merge/MergeEventScreenController.h"
#include "features/merge/MergeOffer.h"
#include "features/merge/MergePackages.h"
#include "features/merge/MergeProducts.h"
#include "features/merge/MergeReports.h"

namespace Dodi {

/// Runs the merge events. Each has a board with energy, a season pass, an album and an offer.
class MergeFeatureController final : public EventFeature<MergeFeatureConfig, MergeFeatureSave>,
                                     public IUpdatable,
                                     public IEnterMetaHandler,
                                     public IMatch3LevelCompleteHandler,
                                     public IMultiplierBonusIconProvider,
                                     public IEnterMetaShowChainHandler,
                                     public IMetaTutorialProvider {
public:
    MergeFeatureController(MainManager& game, const MergeFeatureConfig& config);

    /// Returns null between events.
    EventInstance* CurrentEvent() { return event ? &*event : nullptr; }
    /// Continues an event from the save, if there is one.
    void CheckStartedEvent();
    const MergeFeatureConfig& Config() const { return config; }

    // --- for developers
    Progress GetProgress() const override;
    /// Adds quest points.
    void AddScore_ByCheats(int score) override;
    /// Ends the event in ten seconds.
    void CompleteEvent_ByCheats() override;
    std::vector<DeveloperCommand> DeveloperCommands() override;
    /// Opens a board. Without `config` it replaces the event's board. With `config`, the address of a MainConfig that
    /// knows its items, the board is played once and not saved.
    void PlayBoard_ByCheats(MergeGame::BoardData chosen, const std::string& config = "");
    /// Interrupts the event until the player comes home again.
    void Reset_ByCheats();
    /// Deletes the records of all events.
    void Clear_ByCheats();

    /// Updates the button at home at once, without waiting for its turn. As long as no event runs, the first call shows
    /// it locked, and the second one unlocks it. Calls `done` in any case.
    void Unlock(const std::function<void()>& done);

    // --- moments of the game
    void Update() override;
    void EnterMeta(GameState from) override;
    void CompleteMatch3(bool isWin, int pointsFactor) override;
    std::shared_ptr<Engine::Sprite> CollectionItemIcon() const override;
    bool HasEndLevelAnimation() const override;
    void PlayEndLevelAnimation(Engine::Completion<> done) override;
    int GetPriority() const override { return config.ShowPriority; }
    bool IsNeedLockInputBeforeShowChain() const override {
        if (!event) return MayRun() && config.Data.GetConfigForDate(game.now()); // an event is about to begin
        return event->Save.IsCompleted || !event->Save.StartMetaTutorialShown;
    }
    void Show(GameState from, Engine::Completion<Shown> done) override;
    /// True until the player visits the board of this event for the first time.
    bool IsTutorialDue() const override {
        return event && !event->Save.IsCompleted && event->Save.LastPlayDate < event->Save.StartDate;
    }
    void RegisterPushNotifications() override;

    // --- windows

    /// Pays rewards, and marks the record of the event for saving.
    void Pay(const std::vector<RewardInfo>& rewards, const std::string& reason);
    /// Returns a function for the text of the remaining time. The function may outlive this object.
    std::function<std::string()> TimeUntil(Base::DateTime end, bool forceShowSeconds = false) const;

    MergePackages& Packages() { return packages; }
    MergeProducts& Products() { return products; }
    MergeBattlePass& Pass() { return pass; }
    MergeEventScreenController& Album() { return album; }
    MergeOfferFeatureSubController& Offer() { return offer; }
    const MergeReports& Reports() const { return reports; }

protected:
    bool IsNeedToBeActive() const override;
    std::vector<RunningEvent> RunningEvents() override;
    void Begin() override;
    void End() override;

private:
    bool IsAnnounced() const override;
    // Events.
    void CheckStartingEvent();
    void BeginEvent(const EventConfig& eventConfig, MergeGame::MergeSaveData startBoard);
    void Run(const EventConfig& eventConfig, MergeEventSave& record);
    void CheckFinishEvent();
    void PayFinishRewards(std::function<void()> done);
    /// Drops the event without saving its board, and closes the board and its windows. The record is kept.
    void LeaveEvent();
    /// Downloads what the board of the current or next event needs.
    void Preload();

    // The button at home.
    void RefreshWidget() override;
    void UnlockFeature();
    int UnclaimedRewards() const;
    void ButtonPressed() override;
    void OpenBoardOrPay();
    /// Adds the energy restored since the last call, and tells the player when it is full.
    void RestoreEnergy();
    /// Tells the player that the energy is full, if it was not at `previousEnergy`.
    void CheckRestoreEnergyPopup(int previousEnergy);
    Engine::Routine AnnounceFullEnergy();
    const EventConfig* PresentedEvent() const;
    void ShowStartWindow(std::function<void(bool isAccepted)> done);

    std::optional<EventInstance> event;
    MergeStateSwitcher& board;
    MergePackages packages{game, *this};
    MergeReports reports{game, *this, board};
    MergeBattlePass pass{game, *this, board};
    MergeEventScreenController album{game, *this, board};
    MergeOfferFeatureSubController offer{game, *this, board};
    MergeProducts products{game, *this, board};
    Pace updates{0.5};
    MergeEntrance entrance{game, button, config.StartEventTriggerData.Match3LevelIndex, [this] { ButtonPressed(); }};
    Engine::OwnRoutine energyHint;
    Base::Connections gameEvents;
    Base::Lifetime lifetime;
};

} // namespace Dodi
