#include "minigames/pottery/states/FinalGameplayState.h"

#include "engine/scene/SceneObject.h"
#include "minigames/pottery/MinigameRestorableData.h"

namespace QuonMinigames::Potter {

using Type = MainPanelEvent::TypeOfEvent;

void FinalGameplayState::OnEntered() {
    Panel().ApplyPreset(MainPanel::Preset::HideAll);
    Controller().PlayAmbient("");
    TheMinigame().Services().Play("minigames/Final");
    Controller().sparkles->Play();
    Controller().ShowWholePiece(0.7f);
}

void FinalGameplayState::OnWorking() {
    if (TheMinigame().Params().DisableWellDone)
        Engine::CallAfter(2, *this, [this] { CompleteGame(); });
    else
        Panel().ShowAnnouncer([self = Engine::Ref(this)] {
            if (self) self->CompleteGame();
        });
}

void FinalGameplayState::OnUIEvent(const MainPanelEvent& event) {
    if (event.EventType == Type::TouchDown) TheMinigame().Services().Play("minigames/Select");
}

void FinalGameplayState::CompleteGame() {
    if (std::exchange(isComplete, true)) return;
    auto data = std::make_shared<MinigameRestorableData>(ThePot().Shape());
    data->MaterialID = Info().paintingMaterialIndex;
    if (Info().paint) data->Painting = Info().paint->Picture();
    data->uvStart = Info().uvStart;
    data->Worn = Info().Worn;
    // As it was seen last, or with its handle to the side.
    data->MainRotation = data->Worn.Handles.empty() ? ThePot().Object().Euler().y : data->Worn.Handles[0].Angle;
    TheMinigame().Complete(std::move(data));
}

} // namespace QuonMinigames::Potter
