#include "minigames/pottery/states/PaintingGameplayState.h"

namespace QuonMinigames::Potter {

using Type = MainPanelEvent::TypeOfEvent;

void PaintingGameplayState::OnEntered() {
    std::vector<std::shared_ptr<Engine::Sprite>> icons;
    if (Environment().Painting)
        for (const auto& glaze : Environment().Painting->PaintingMaterials) icons.push_back(glaze.icon);
    Panel().Group(1).SetContent(icons);
    Panel().Group(1).SetSelection(Info().paintingMaterialIndex);
    Panel().ApplyPreset(Info().paintingMaterialIndex < 0 ? MainPanel::Preset::CloseContent1
                                                         : MainPanel::Preset::CloseApplyContent1);
    Panel().ShowBack(true);
    TheMinigame().Analytics().SendEvent("potter_painting_started");
}

void PaintingGameplayState::SetCurrentMaterial(int index) {
    if (Info().paintingMaterialIndex == index) return;
    Info().paintingMaterialIndex = index;
    ThePot().SetMaterial(Environment().Glaze(index), false);
    TheMinigame().Services().Play("minigames/Glaze");
}

void PaintingGameplayState::OnUIEvent(const MainPanelEvent& event) {
    if (CurrentStage() != Stage::Working) return;
    switch (event.EventType) {
    case Type::ButtonGroup_Click:
        SetCurrentMaterial(event.ButtonIndex);
        Panel().ShowApply(true, true);
        break;
    case Type::ButtonRevert_Click:
        TheMinigame().Analytics().OnUserUndo();
        Controller().Reset();
        break;
    case Type::ButtonApply_Click:
        Panel().ApplyPreset(MainPanel::Preset::HideAll);
        Controller().EnterNextState();
        break;
    default: break;
    }
}

} // namespace QuonMinigames::Potter
