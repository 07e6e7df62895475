#include "minigames/framework/CraftController.h"

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"

namespace QuonMinigames {

void CraftController::Begin(std::string_view newMusic) {
    flow = std::make_unique<GameFlow>(GetMinigame());
    music = GetMinigame().Services().Play(newMusic, true);
}

void CraftController::LoadState(std::function<GameplayStateBase&()> make, GameplayStateSettings settings) {
    const std::string from = CurrentState() ? CurrentState()->StateName() : "";
    flow->LoadState(std::move(make), std::move(settings), [this, from] {
        if (!from.empty()) GetMinigame().Analytics().OnSceneChanged(from, CurrentState()->StateName());
        OnStepEntered(from);
    });
}

void CraftController::PlayAmbient(std::string_view sound) {
    if (ambientName == sound) return;
    ambientName = sound;
    GetMinigame().Services().Stop(ambient);
    ambient = GetMinigame().Services().Play(sound, true);
}

void CraftController::OnBeforeClose() {
    PlayAmbient("");
    GetMinigame().Services().Stop(music);
    if (GameplayStateBase* state = CurrentState()) state->CloseImmediately();
}

void CraftController::OnMainPanelEvent(const MainPanelEvent& event) {
    // Not a matter of the steps: whatever becomes of them, the player can leave.
    if (event.EventType == MainPanelEvent::TypeOfEvent::ButtonClose_Click) return GetMinigame().Close();
    GameplayStateBase* state = CurrentState();
    if (state && state->CurrentStage() == GameplayStateBase::Stage::Working) state->OnUIEvent(event);
}

void Finale::Begin(CraftController& craft, float seconds, std::function<void()> onSeen) {
    minigame = &craft.GetMinigame();
    craft.PlayAmbient("");
    craft.sparkles->Play();
    minigame->PlayFinalSounds();
    minigame->Panel().ApplyPreset(MainPanel::Preset::HideAll);
    minigame->Panel().ShowAnnouncer([self = Engine::Ref(this)] {
        if (self) self->isPraised = true;
    });
    constexpr float chimesDelay = 2;
    Engine::CallAfter(chimesDelay, *this,
                      [this] { chimes = minigame->Services().Play("minigames/painting/Chimes", true); });
    StartRoutine([this, seconds, onSeen = std::move(onSeen)]() -> Engine::Routine {
        const auto& clock = Engine::App().clock;
        const double end = clock.Now() + seconds;
        co_await Engine::Until([this, end, &clock] { return isPraised && clock.Now() >= end; });
        onSeen();
    });
}

void Finale::Destroyed() {
    if (minigame) minigame->Services().Stop(chimes);
}

} // namespace QuonMinigames
