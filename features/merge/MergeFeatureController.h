#pragma once

#include "app/time/Pace.h"
#include "base/Lifetime.h"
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

/// Runs the merge events: each has a board, energy for it, a season pass, an album and an offer.
class MergeFeatureController final : public EventFeature<MergeFeatureConfig, MergeFeatureSave>,
                                     public IUpdatable,
                                     public IEnterMetaHandler,
                                     public IMatch3LevelCompleteHandler,
                                     public IMultiplierBonusIconProvider,
                                     public IEnterMetaShowChainHandler,
                                     public IMetaTutorialProvider {
public:
    MergeFeatureController(MainManager& game, const MergeFeatureConfig& config);

    /// Null between events.
    EventInstance* CurrentEvent() { return event ? &*event : nullptr; }
    /// One that the save has goes on.
    void CheckStartedEvent();
    const MergeFeatureConfig& Config() const { return config; }

    // --- for developers
    Progress GetProgress() const override;
    /// Quest points.
    void AddScore_ByCheats(int score) override;
    /// In ten seconds.
    void CompleteEvent_ByCheats() override;
    std::vector<DeveloperCommand> DeveloperCommands() override;
    /// In place of that of the event; with a MainConfig that knows what lies there.
    void PlayBoard_ByCheats(MergeGame::BoardData chosen, const std::string& config = "");
    /// Until he comes home the next time.
    void Reset_ByCheats();
    /// As if there had never been one.
    void Clear_ByCheats();

    /// Each call takes the button a step further, without its turn: it is locked, then open.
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
        if (!event) return MayRun() && config.Data.GetConfigForDate(game.now()); // one is about to begin
        return event->Save.IsCompleted || !event->Save.StartMetaTutorialShown;
    }
    void Show(GameState from, Engine::Completion<Shown> done) override;
    /// He has not been on the board since the event began.
    bool IsTutorialDue() const override {
        return event && !event->Save.IsCompleted && event->Save.LastPlayDate < event->Save.StartDate;
    }
    void RegisterPushNotifications() override;

    // --- windows

    /// They are in the save when it is done.
    void Pay(const std::vector<RewardInfo>& rewards, const std::string& reason);
    /// As text; windows may outlive this.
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
    bool IsAnnounced() const;
    // Events.
    void CheckStartingEvent();
    void BeginEvent(const EventConfig& due, MergeGame::MergeSaveData start);
    void Run(const EventConfig& eventConfig, MergeEventSave& begun);
    void CheckFinishEvent();
    void PayFinishRewards(std::function<void()> done);
    /// With all that shows it.
    void LeaveEvent();
    /// What its board needs.
    void Preload();

    // The button at home.
    void RefreshWidget() override;
    void UnlockFeature();
    int UnclaimedRewards() const;
    void ButtonPressed() override;
    void GoOn();
    /// What has come back since somebody last asked. He is told when it is full.
    void RestoreEnergy();
    /// He has seen so much of it last; it may be full by now.
    void CheckRestoreEnergyPopup(int previousEnergy);
    void ShowStartWindow(std::function<void(bool isAccepted)> answer);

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
    Base::Connections saveEvents;
    Base::Lifetime lifetime;
};

} // namespace Dodi
