#pragma once

#include "base/Lifetime.h"
#include "engine/time/Ask.h"
#include "engine/time/OwnRoutine.h"
#include "features/EventFeature.h"
#include "features/pinata/Pinata.h"

namespace Dodi {

class MainManager;
class PinataMainWindow;

/// Fills one pinata after the other with what won levels bring, and leads the player through breaking them.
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
    /// Without what he could still break.
    void CompletePinata();

    // --- moments of the game
    void Update() override;
    void CompleteMatch3(bool isWin, int pointsFactor) override;
    std::shared_ptr<Engine::Sprite> CollectionItemIcon() const override;
    void EnterMeta(GameState from) override;
    bool HasEndLevelAnimation() const override { return gained != 0 && button; }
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
    /// It has ended before all was full.
    bool IsFailed() const { return save.StateType == PinataState::Completed && save.CandiesProgress < Chain().Total(); }
    PinataChain Chain() const { return {config.PinataInfos, save}; }
    /// From the one on the button.
    PinataChain ShownChain() const { return {config.PinataInfos, save, save.PinataVisualProgress}; }
    bool IsAnnounced() const;
    std::optional<EventWindow> DueWindow() const;
    bool IsFilling() const;
    /// Empty when nobody can answer any more: what is on the screen may outlive us.
    std::function<std::string()> TimeLeft() const;

    void StartDueEvent();
    /// Its time is over, or there is nothing left to break.
    void CompleteIfOver();
    void FinishEvent();
    void TellOfEvent(const char* name, std::initializer_list<Engine::Json::Member> values) const;

    void RefreshWidget() override;
    Engine::Routine PlayCandies();
    void Open(Engine::Completion<Shown> done = {});
    Engine::Routine PlayOn(Engine::Completion<Shown> done);
    /// Answers when he does what its button says.
    Engine::Ask<bool> ShowMainWindow();
    void Fill(PinataMainWindow& window);
    Engine::Ask<> BreakPinata();
    void PayPinata(int index);

    bool isNew = false, isEndShown = false;

    int gained = 0; // since the widget was last shown
    Engine::OwnRoutine playing;
    Base::Lifetime lifetime;
};

} // namespace Dodi
