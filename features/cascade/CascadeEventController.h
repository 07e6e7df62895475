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

class MainManager;

/// Runs the event that is due, and shows what levels bring to it.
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
    /// The first one of this id, from now on.
    void Cheat_StartEvent(const std::string& eventId);
    /// From its first step, and it goes on.
    void Cheat_ResetEvent();
    void Cheat_ClaimCurrentTaskReward();
    void Cheat_AddEventObjects(int amount);

    // --- moments of the game
    std::optional<Match3CellObject> StatisticEventObject() const override;
    std::unique_ptr<Puzzle::Match3::LevelLoss> LoseItemInfo() const override;
    void Update() override;
    void CompleteMatch3(bool isWin, int pointsFactor) override;
    void AwardMatch3(bool isWin, int pointsFactor) override { CompleteMatch3(isWin, pointsFactor); }
    std::shared_ptr<Engine::Sprite> CollectionItemIcon() const override;
    void EnterMeta(GameState from) override;
    bool IsInQueue() const override { return true; }
    bool HasEndLevelAnimation() const override { return event && progress.HasPoints(); }
    void PlayEndLevelAnimation(Engine::Completion<> done) override;
    int GetPriority() const override;
    bool IsNeedLockInputBeforeShowChain() const override { return HasNews(); }
    void Show(GameState from, Engine::Completion<Shown> done) override;
    bool TryInvokeDeepLink(std::string_view link) override;
    void RegisterPushNotifications() override;

protected:
    bool IsNeedToBeActive() const override;
    std::vector<RunningEvent> RunningEvents() override;
    void Resume() override;
    std::vector<std::string> Windows() const override;
    void ButtonPressed() override { Open(); }

private:
    bool IsAnnounced() const;
    bool IsOver() const;
    bool HasNews() const;
    /// He could not be given them after the level.
    bool OwesPrizes() const { return event && !IsOver() && !progress.HasPoints() && !event->StepsToPay().empty(); }
    /// There is still something to fill. Who plays when the time runs out has until he comes home.
    bool IsCollecting() const { return event && (!IsOver() || hasEndedInLevel) && !event->IsFull(); }
    const CascadeEventConfig* DueEvent() const;
    /// Empty when nobody can answer any more: what is on the screen may outlive us.
    std::function<std::string()> TimeLeft() const;

    bool StartDueEvent();
    void StartEvent(const CascadeEventConfig& chosen, Base::DateTime end);
    void StopEvent(const char* reason);
    void ForgetEvent(); // nobody is told
    void ForgetSteps();
    void TellOfEnd(const char* reason) const;
    void PayOpenSteps();
    void Tell(const char* name, Base::TimeSpan timeLeft, std::initializer_list<Engine::Json::Member> more = {}) const;

    void RefreshWidget() override;
    Engine::Routine PlayProgress();
    void ChooseLook(const std::string& look);
    void Open(Engine::Completion<Shown> done = {});
    Engine::Routine PlayOn(Engine::Completion<Shown> done);
    /// Ends this one. Answers whether another one has begun.
    bool BeginNext();
    /// They answer whether he wants to play.
    Engine::Ask<bool> ShowStart();
    Engine::Ask<bool> ShowSteps(bool endsNow = false);
    void OpenStartWindow(ShowingQueueType way, std::function<void()> onPlay, std::function<void()> onClosed);

    std::optional<CascadeEventLogic> event; // that runs
    FeatureMetaWidgetConfig place;          // of the button, with the look of this event
    CascadeProgress progress{game, button, event, [this] { PayOpenSteps(); }};
    Engine::OwnRoutine playing;
    bool isNew = false, wasRunning = false;
    bool hasEndedInLevel = false; // or while he merged; he has not seen it yet
    Base::Lifetime lifetime;
};

} // namespace Dodi
