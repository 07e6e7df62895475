#pragma once

#include "app/notifications/PushNotifications.h"
#include "base/Lifetime.h"
#include "engine/time/Ask.h"
#include "engine/time/OwnRoutine.h"
#include "features/EventFeature.h"
#include "features/cascade/CascadeEvent.h"
#include "features/cascade/CascadeProgress.h"
#include "ui/frames/FrameManager.h"

#include <optional>

namespace Dodi {

/// Starts and ends cascade events, and shows the player's progress in them.
class CascadeEventController final : public EventFeature<CascadeEventControllerConfig, CascadeEventStorage>,
                                     public ITargetMatch3CellObjectProvider,
                                     public ILoseProgressProvider,
                                     public IUpdatable,
                                     public IMatch3LevelCompleteHandler,
                                     public IMatch3FinalAwardHandler,
                                     public IMultiplierBonusIconProvider,
                                     public IDeepLinkTarget,
                                     public IEnterMetaHandler,
                                     public IEnterMetaShowChainHandler {
public:
    CascadeEventController(MainManager& game, const CascadeEventControllerConfig& config);

    // --- for developers
    void ForceStart() override;
    Progress GetProgress() const override { return {event && !IsOver() && !event->IsFull(), save.TotalProgress}; }
    void AddScore_ByCheats(int score) override { Cheat_AddEventObjects(score); }
    void CompleteEvent_ByCheats() override;
    std::vector<DeveloperCommand> DeveloperCommands() override;
    /// Starts the first event with this id, in place of the running one.
    void Cheat_StartEvent(const std::string& eventId);
    /// Sets the running event back to its first step.
    void Cheat_ResetEvent();
    void Cheat_ClaimCurrentTaskReward();
    void Cheat_AddEventObjects(int amount);

    // --- moments of the game
    std::optional<Match3CellObject> StatisticEventObject() const override;
    std::unique_ptr<Puzzle::Match3::LevelLoss> LoseItemInfo() const override;
    void Update() override;
    void CompleteMatch3(bool isWin, int pointsFactor) override;
    /// Counts the pieces that the celebration after the last move has brought.
    void AwardMatch3(bool isWin, int pointsFactor) override { CompleteMatch3(isWin, pointsFactor); }
    std::shared_ptr<Engine::Sprite> CollectionItemIcon() const override;
    void EnterMeta(GameState from) override;
    bool IsInQueue() const override { return true; }
    bool HasEndLevelAnimation() const override { return event && progress.HasPointsToShow(); }
    void PlayEndLevelAnimation(Engine::Completion<> done) override;
    int GetPriority() const override;
    bool IsNeedLockInputBeforeShowChain() const override { return !progress.HasPointsToShow() && HasNews(); }
    void Show(GameState from, Engine::Completion<Shown> done) override;
    bool TryInvokeDeepLink(std::string_view link) override;
    void RegisterPushNotifications() override;

protected:
    bool IsNeedToBeActive() const override;
    std::vector<RunningEvent> RunningEvents() override;
    void Resume() override;
    void End() override;
    std::vector<std::string> Windows() const override;
    void ButtonPressed() override { Open(); }

private:
    bool IsOver() const;
    bool HasNews() const;
    /// Returns true if rewards of full steps are still to be handed over, because the player has missed the animation
    /// after the level.
    bool HasUnpaidRewards() const {
        return event && !IsOver() && !progress.HasPointsToShow() && !event->StepsToPay().empty();
    }
    /// Returns true while pieces count. If the time runs out during a level, that level still counts.
    bool IsCollecting() const { return event && (!IsOver() || hasEndedInLevel) && !event->IsFull(); }
    const CascadeEventConfig* DueEvent() const;
    /// Returns a function for the text with the remaining time. It may be called after this object is gone, and then
    /// returns an empty text.
    std::function<std::string()> TimeLeft() const;

    bool StartDueEvent();
    void StartEvent(const CascadeEventConfig& chosen, Base::DateTime endTime);
    void StopEvent(const char* reason);
    void ForgetEvent(); // without a report to analytics
    void ForgetSteps();
    void ReportEnd(const char* reason) const;
    void PayOpenSteps();
    void SendAnalytics(const char* name, Base::TimeSpan timeLeft,
                       std::initializer_list<Engine::Json::Member> extraValues = {}) const;

    void RefreshWidget() override;
    Engine::Routine PlayProgress();
    void SetButtonTemplate(const std::string& prefab);
    Engine::Routine PresentNews(Engine::Completion<Shown> done);
    void Open();
    Engine::Routine ShowEvent();
    /// Ends the current event and starts the one that is due. Returns false if there is none.
    bool BeginNext();
    /// ShowStart() and ShowSteps() return true if the player wants to play a level.
    Engine::Ask<bool> ShowStart();
    Engine::Ask<bool> ShowSteps(bool endsNow = false);
    void OpenStartWindow(ShowingQueueType queueType, std::function<void()> onPlay, std::function<void()> onClosed);

    std::optional<CascadeEventLogic> event; // the running event
    FeatureMetaWidgetConfig buttonConfig;   // config of the button, with the template of the current event
    CascadeProgress progress{game, button, event, [this] { PayOpenSteps(); }};
    Engine::OwnRoutine playing;
    /// isNew: the show chain has not presented the event yet. wasRunning: at the last Update().
    bool isNew = false, wasRunning = false;
    /// The time ran out during a level or on the merge board, and the player has not seen the end yet.
    bool hasEndedInLevel = false;
    Base::Lifetime lifetime;
};

} // namespace Dodi
