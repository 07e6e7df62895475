/*
 * Runs the choice of a glaze and, with `needDecors` and flowers to offer, a second phase within
 * the same state. `isPaintingFinished` tells the phases apart. Until it is set, a click on a
 * button goes through SetCurrentMaterial(); once StartDecorState() has run, it goes straight to
 * SetFlowers(). The flag stays set until the end, so that OnClose() knows whether the camera was
 * moved.
 */
#include "minigames/pottery/states/PaintingGameplayState.h"

#include "engine/drawing/Material.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace QuonMinigames::Potter {

using Type = MainPanelEvent::TypeOfEvent;

void PaintingGameplayState::OnEntered() {
    Panel().Group(1).SetContent(Environment().Painting->PaintingMaterials);
    Panel().Group(1).SetSelection(ThePiece().Glaze(), true);
    TheMinigame().Analytics().SendEvent("potter_painting_started");
}

void PaintingGameplayState::OnWorking() {
    Panel().ApplyPreset(MainPanel::Preset::CloseContent1);
    if (Environment().isTournament && ThePiece().ChosenOrnaments().decorID) // the player was already choosing flowers
        StartDecorState(*ThePiece().ChosenOrnaments().decorID);
}

void PaintingGameplayState::SetCurrentMaterial(int index) {
    // If SetGlaze() returns false, neither Applied() nor a sound follows.
    if (!ThePiece().SetGlaze(index)) return;
    Controller().Applied(ThePiece().Surface().id);
    const auto& services = TheMinigame().Services();
    const auto& glazeSounds = Environment().Painting->paintingSounds;
    if (glazeSounds.empty())
        services.PlayNth("minigames/Glaze", index);
    else
        services.PlayNth(glazeSounds, index);
}

void PaintingGameplayState::StartDecorState(std::optional<int> chosen) {
    isPaintingFinished = true;
    Panel().Group(2).SetContent(Environment().Ornaments.FinalDecors);
    Panel().ApplyPreset(MainPanel::Preset::CloseApplyContent2);
    const int lastIndex = static_cast<int>(Environment().Ornaments.FinalDecors.size()) - 1;
    // Without a given choice, index 1 is asked for, capped for short rows: five entries give
    // min(1, 4) = 1, a single one gives min(1, 0) = 0.
    const int index = chosen.value_or(Panel().Group(2).FirstOffered(std::min(1, lastIndex)));
    Panel().Group(2).SetSelection(index, true);
    Panel().ShowHint("pottery_flowers");
    ThePiece().SetFlowers(index);
    ThePieceCamera().ShowRoomAbove(FullHeight(ThePot(), Environment().Ornaments));
}

void PaintingGameplayState::OnClose() {
    ThePot().CompleteMaterialChange();
    // Undoes ShowRoomAbove(). Later steps hide the flowers, and the finale moves the camera itself.
    if (isPaintingFinished && !TheMinigame().IsGoingToClose()) ThePieceCamera().Return();
}

void PaintingGameplayState::OnUIEvent(const MainPanelEvent& event) {
    switch (event.EventType) {
    case Type::ButtonGroup_Click:
        if (isPaintingFinished) {
            if (ThePiece().SetFlowers(event.ButtonIndex))
                Controller().Applied(Panel().Group(2).IdOf(event.ButtonIndex));
            break;
        }
        Panel().ShowApply(true, true);
        SetCurrentMaterial(event.ButtonIndex);
        break;
    case Type::ButtonRevert_Click: Controller().Reset(); break;
    case Type::ButtonApply_Click:
        // With flowers to offer, the first click on apply only opens their row. The flag is set by
        // then, so the second one goes on to the next state.
        if (!isPaintingFinished && Environment().needDecors && !Environment().Ornaments.FinalDecors.empty())
            return StartDecorState();
        MoveToNextState();
        break;
    default: break;
    }
}

} // namespace QuonMinigames::Potter
