/*
 * Runs one minigame from its loaded scene to its result. Init() connects panel, targets, analytics
 * and controller, and sets isActive some frames later; until then Update() and Close() do nothing.
 * Complete() and Abort() both lead to Close(), which goes through Launch::onWantsToClose to
 * Finish(). A frame later the controller gets OnBeforeClose(), and then onClosed receives the
 * `result` that was filled on the way.
 */
#include "minigames/framework/Minigame.h"

#include "app/configs/Environment.h"
#include "base/Numbers.h"
#include "base/Random.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/input/Input.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Languages.h"
#include "engine/ui/CanvasGroup.h"
#include "minigames/framework/GameplayState.h"
#include "minigames/framework/MinigameTexts.h"
#include "minigames/framework/Storables.h"

#include <algorithm>

namespace QuonMinigames {

void Minigame::Init(Launch newLaunch, std::function<void()> onEntered) {
    launch = std::move(newLaunch);
    controller->minigame = this; // first: if Init() fails, OnBeforeClose() is called and needs it
    analytics = std::make_unique<MinigameAnalyticsHelper>(launch.config->minigameID, *launch.services);
    // Stays Aborted unless Complete() changes it, so leaving early needs no code of its own.
    result.ResultType = TypeOfMinigameResult::Aborted;
    result.MinigameID = launch.config->minigameID;
    result.EnvironmentID = launch.environmentId;
    targets = std::make_unique<IngameTargetController>(launch.environment->Targets(), launch.config->targetsEnabled);

    MainPanel& panel = Panel();
    panel.Init(*launch.services);
    RefreshUIVisibility();
    // A null target means that none is active now, and clears the text.
    connections += targets->OnActivated.Subscribe([&panel](const IngameTarget* target) {
        const std::string text = target ? Engine::Translate(target->TextKey()) : "";
        panel.ShowTarget(target ? ChectPastingValues(text, {Base::Round(target->comparing)}) : "");
    });
    if (launch.params.DisableSkipButton) {
        panel.Forbid(*panel.buttonSkip);
        panel.SetProgressBarToCenter();
    }
    if (launch.params.DisableSettingsButton) panel.ForbidSettings();
    if (launch.params.DisableProgressBar) panel.Forbid(*panel.progressBar);
    if (launch.params.DisableCloseButton) panel.Forbid(*panel.buttonClose);
    panel.Praises = !launch.params.DisableWellDone;
    panel.WaitsForTap = !launch.params.DisableTapToContinue;
    connections +=
        panel.OnEvent.Subscribe([this](const MainPanelEvent& event) { controller->OnMainPanelEvent(event); });

    controller->OnEntered();
    controller->OnMinigameReady();
    StartRoutine([this, onEntered = std::move(onEntered)]() -> Engine::Routine {
        constexpr int framesToSettle = 15;
        for (int i = 0; i < framesToSettle; ++i) co_await Engine::NextFrame();
        // Must be set before MinigameStart(), or a Close() or Complete() from there would not end
        // the run.
        isActive = true;
        controller->MinigameStart();
        if (onEntered) onEntered();
    });
}

static constexpr const char* UIVisibleKey = "Minigame_UIVisible";

// The stored value only counts while the cheat panel is enabled; otherwise the UI shows even if it
// was hidden before.
bool Minigame::UIVisible() {
    return !Dodi::Environment::Settings().isCheatPanelEnabled || StorableBool(UIVisibleKey, true).Value();
}

// Works without a running minigame too: the next one reads the stored value in Init().
void Minigame::SetUIVisible(bool value) {
    StorableBool(UIVisibleKey, true).SetValue(value);
    if (const auto* running = Engine::App().scenes.Find<Minigame>()) running->RefreshUIVisibility();
}

void Minigame::RefreshUIVisibility() const {
    if (!controller->IsCraft()) return;
    // A panel that was never hidden gets no CanvasGroup; one that has it already must be set back
    // to 1.
    if (!UIVisible() || Panel().Object().Get<Engine::CanvasGroup>())
        Panel().Object().GetOrAdd<Engine::CanvasGroup>().SetAlpha(UIVisible() ? 1 : 0);
}

GameplayStateSettings Minigame::ForExperiment(const std::string& state, GameplayStateSettings settings) const {
    if (!launch.abConfig) return settings;
    const auto& configs = launch.abConfig->UiEnvironment.StateConfigs;
    const auto config = std::ranges::find(configs, state, &AbMinigameConfig::StateConfig::StateId);
    // A matching entry replaces the preset even if its own is None. The other settings stay.
    if (config != configs.end()) settings.OnEnterStateUiPreset = config->OnEnterUiPreset;
    return settings;
}

void Minigame::Update() {
    // Also protects the lines below, as analytics and targets are null before Init().
    if (!isActive) return;
    if (Engine::App().input.WentDown()) analytics->OnUserClick();
    if (targets->Shown()) Panel().MarkTarget(targets->IsShownReached());
}

void Minigame::PlayFinalSounds() const {
    Services().Play(Config().finalSound);
    Services().Play(Engine::App().random.Pick(Config().voiceFinalRandomSoundsList));
}

void Minigame::Complete(std::shared_ptr<IMinigameRestorableData> data) {
    // The result must be filled before Close(), which reports its type to analytics.
    result.ResultType = TypeOfMinigameResult::Completed;
    result.RestorableData = std::move(data);
    Close();
}

void Minigame::Abort() {
    StartRoutine([this]() -> Engine::Routine {
        // Close() ignores calls before the run is active, so an error during OnEntered() has to
        // wait here for the start.
        co_await Engine::Until([this] { return isActive; });
        Close();
    });
}

void Minigame::Close() {
    // The order matters: a call that comes too early doesn't set isGoingToClose, so a later one
    // still works.
    if (!isActive || std::exchange(isGoingToClose, true)) return;
    controller->OnClosing();
    Panel().HideForGood();
    // Without targets TargetResult stays empty, which IsAllTasksCompleted() counts as completed.
    // Must come before the report to analytics.
    if (!targets->Result().Map.empty()) result.TargetResult = targets->Result();
    if (controller->IsCraft())
        analytics->OnMinigameFinished(result.IsAllTasksCompleted(),
                                      result.ResultType == TypeOfMinigameResult::Completed);
    // May be called long after Close() has returned, so it checks its Ref instead of relying on
    // `this`.
    auto goOn = [self = Engine::Ref(this)] {
        if (self) self->Finish();
    };
    if (launch.onWantsToClose)
        launch.onWantsToClose(std::move(goOn));
    else
        goOn();
}

void Minigame::Finish() {
    // Calling `goOn` twice still ends the run once.
    if (std::exchange(isFinished, true)) return;
    // Waits a frame, as the panel is still handling the touch that has ended the run.
    StartRoutine([this]() -> Engine::Routine {
        co_await Engine::NextFrame();
        isActive = false;
        // Comes before onClosed, so what the controller changes in Result() here is still passed
        // on.
        Engine::Guarded("the end of a craft", [this] { controller->OnBeforeClose(); });
        if (launch.onClosed) launch.onClosed(result);
    });
}

} // namespace QuonMinigames
