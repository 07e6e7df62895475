#pragma once

#include "base/Lifetime.h"
#include "engine/time/Ask.h"
#include "engine/time/OwnRoutine.h"
#include "features/EventFeature.h"
#include "features/pinata/Pinata.h"

namespace Dodi {

class PinataMainWindow;

/// Runs the pinata event: fills the pinatas after won levels, and lets the player break them.
class PinataController final : public EventFeature<PinataConfig, PinataStorage>,
                               public IUpdatable,
                               public IMatch3LevelCompleteHandler,
                               public IMultiplierBonusIconProvider,
                               public IEnterMetaHandler,
                               public IEnterMetaShowChainHandler {
public:
    PinataController(MainManager& game, const PinataConfig& config);

    // --- for developers
    Progress GetProgress() const override { return {IsFilling(), save.CandiesProgress}; }
    void CompleteEvent_ByCheats() override;
    std::vector<DeveloperCommand> DeveloperCommands() override;
    /// Ends the event at once. Full pinatas that are not broken yet are lost.
    void CompletePinata();

    // --- moments of the game
    void Update() override;
    void CompleteMatch3(bool isWin, int pointsFactor) override;
    std::shared_ptr<Engine::Sprite> CollectionItemIcon() const override;
    void EnterMeta(GameState from) override;
    bool HasEndLevelAnimation() const override { return newCandies != 0 && button; }
    void PlayEndLevelAnimation(Engine::Completion<> done) override;
    int GetPriority() const override;
    bool IsNeedLockInputBeforeShowChain() const override {
        return isNew || (save.StateType == PinataState::Completed && !isEndShown);
    }
    void Show(GameState from, Engine::Completion<Shown> done) override;
    void RegisterPushNotifications() override;

protected:
    bool IsNeedToBeActive() const override;
    std::vector<RunningEvent> RunningEvents() override;
    void Resume() override;
    void End() override;
    std::vector<std::string> Windows() const override { return {"PinataMainWindow", "PinataRewardWindow"}; }
    void ButtonPressed() override;

private:
    /// Returns true if the event has ended before all pinatas were full.
    bool IsFailed() const { return save.StateType == PinataState::Completed && save.CandiesProgress < Chain().Total(); }
    PinataChain Chain() const { return {config.PinataInfos, save}; }
    /// Returns the progress from the pinata on the button on.
    PinataChain ShownChain() const { return {config.PinataInfos, save, save.PinataVisualProgress}; }
    bool IsAnnounced() const override;
    std::optional<EventWindow> DueWindow() const;
    bool IsFilling() const;
    /// Returns a function for the text with the remaining time. It may be called after this object is gone, and then
    /// returns an empty text.
    std::function<std::string()> TimeLeft() const;

    void StartDueEvent();
    /// Completes the event if its time is over or all pinatas are broken.
    void CompleteIfOver();
    void FinishEvent();
    void SendAnalytics(const char* name, std::initializer_list<Engine::Json::Member> values) const;

    void RefreshWidget() override;
    Engine::Routine PlayCandies();
    void Open(Engine::Completion<Shown> done = {});
    Engine::Routine ShowEventWindows(Engine::Completion<Shown> done);
    /// Returns true when the player presses the main button of the window.
    Engine::Ask<> ShowMainWindow();
    void Fill(PinataMainWindow& window);
    Engine::Ask<> BreakPinata();
    void PayPinata(int index);

    bool isNew = false;      // the event has begun, and its window was not shown yet
    bool isEndShown = false; // the window was shown after the end of the event
    int newCandies = 0;      // candies of the last level that the button has not shown yet
    Engine::OwnRoutine playing;
    Base::Lifetime lifetime;
};

} // namespace Dodi
