#include "minigames/pottery/states/PaintingGameplayState.h"

#include "engine/motion/Moves.h"
#include "engine/scene/SceneObject.h"

namespace QuonMinigames::Potter {

using Type = MainPanelEvent::TypeOfEvent;

void PaintingGameplayState::OnEntered() {
    if (Environment().Painting) Panel().Group(1).SetContent(Environment().Painting->PaintingMaterials);
    Panel().Group(1).SetSelection(Info().paintingMaterialIndex);
    Panel().ApplyPreset(Info().paintingMaterialIndex < 0 ? MainPanel::Preset::CloseContent1
                                                         : MainPanel::Preset::CloseApplyContent1);
    Panel().ShowBack(true);
    TheMinigame().Analytics().SendEvent("potter_painting_started");
}

void PaintingGameplayState::SetCurrentMaterial(int index) {
    if (Info().paintingMaterialIndex == index) return;
    Info().paintingMaterialIndex = index;
    ThePot().SetMaterial(Controller().Surface(), false);
    TheMinigame().Services().Play("minigames/Glaze");
}

void PaintingGameplayState::StartDecorState() {
    isPaintingFinished = true;
    Panel().Group(2).SetContent(Environment().Ornaments.FinalDecors);
    Panel().ApplyPreset(MainPanel::Preset::CloseBackApplyContent2);
    const int index = Info().Worn.decorID.value_or(0);
    Panel().Group(2).SetSelection(index);
    Panel().ShowHint("pottery_flowers");
    CreateDecor(index);
}

void PaintingGameplayState::ReturnToPainting() {
    isPaintingFinished = false;
    if (Info().ornament) Info().ornament->Destroy();
    Info().ornament = nullptr;
    Info().Worn.decorID.reset();
    Controller().ShowWholePiece();
    Panel().ApplyPreset(MainPanel::Preset::CloseBackApplyContent1);
    Panel().ShowHint(Settings().hint);
}

void PaintingGameplayState::CreateDecor(int index) {
    const auto& decors = Environment().Ornaments.FinalDecors;
    if (Info().Worn.decorID == index || std::size_t(index) >= decors.size()) return;
    Info().Worn.decorID = index;
    if (Info().ornament) Info().ornament->Destroy();
    Info().ornament = &AddDecor(ThePot(), decors[std::size_t(index)]);
    Controller().ShowWholePiece();
    Info().ornament->SetLocalScale({1, 0.3f, 1});
    Engine::ScaleTo(*Info().ornament, Base::Vector3::One, 0.7f).SetEase(Engine::Ease::OutElastic);
    TheMinigame().Services().Play("minigames/Target");
}

void PaintingGameplayState::OnUIEvent(const MainPanelEvent& event) {
    switch (event.EventType) {
    case Type::ButtonGroup_Click:
        if (isPaintingFinished)
            CreateDecor(event.ButtonIndex);
        else
            SetCurrentMaterial(event.ButtonIndex);
        Panel().ShowApply(true, true);
        break;
    case Type::ButtonRevert_Click:
        if (isPaintingFinished)
            ReturnToPainting();
        else
            Controller().Reset();
        break;
    case Type::ButtonApply_Click:
        if (!isPaintingFinished && Environment().needDecors && !Environment().Ornaments.FinalDecors.empty())
            return StartDecorState();
        Panel().ApplyPreset(MainPanel::Preset::HideAll);
        Controller().EnterNextState();
        break;
    default: break;
    }
}

} // namespace QuonMinigames::Potter
