#include "minigames/pottery/states/PaintingGameplayState.h"

#include "engine/drawing/Material.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace QuonMinigames::Potter {

using Type = MainPanelEvent::TypeOfEvent;

void PaintingGameplayState::OnEntered() {
    if (Environment().Painting) Panel().Group(1).SetContent(Environment().Painting->PaintingMaterials);
    Panel().Group(1).SetSelection(Info().paintingMaterialIndex);
    Panel().ApplyPreset(Info().paintingMaterialIndex < 0 ? MainPanel::Preset::CloseContent1
                                                         : MainPanel::Preset::CloseApplyContent1);
    Panel().ShowBack(true);
    TheMinigame().Analytics().SendEvent("potter_painting_started");
    if (Environment().isTournament && Info().Worn.decorID) StartDecorState(); // that is where he left it
}

void PaintingGameplayState::SetCurrentMaterial(int index) {
    if (Info().paintingMaterialIndex == index) return;
    Info().paintingMaterialIndex = index;
    Controller().ShowSurface(false);
    for (auto& handle : Info().handles)
        if (handle) CoverHandle(*handle, Controller().Surface().HandleSurface());
    Controller().MountLamp();
    Controller().Applied(Controller().Surface().id);
    const auto& services = TheMinigame().Services();
    const auto& own = Environment().Painting->paintingSounds;
    own.empty() ? services.PlayNth("minigames/Glaze", index) : services.PlayNth(own, index);
}

void PaintingGameplayState::StartDecorState() {
    isPaintingFinished = true;
    Panel().SetBackLook(BeginsAnew());
    Panel().Group(2).SetContent(Environment().Ornaments.FinalDecors);
    Panel().ApplyPreset(MainPanel::Preset::CloseBackApplyContent2);
    const int last = static_cast<int>(Environment().Ornaments.FinalDecors.size()) - 1;
    const int index = Info().Worn.decorID.value_or(Panel().Group(2).Offered(std::min(1, last)));
    Panel().Group(2).SetSelection(index);
    Panel().ShowHint("pottery_flowers");
    CreateDecor(index);
    Controller().ShowRoomAbove(FullHeight(ThePot(), Environment().Ornaments.FinalDecors));
}

void PaintingGameplayState::ReturnToPainting() {
    isPaintingFinished = false;
    Panel().SetBackLook(BeginsAnew());
    TakeAway(Info().decor);
    Info().Worn.decorID.reset();
    Controller().ShowWholePiece();
    Panel().ApplyPreset(MainPanel::Preset::CloseBackApplyContent1);
    Panel().ShowHint(Settings().hint);
}

void PaintingGameplayState::CreateDecor(int index) {
    const auto& decors = Environment().Ornaments.FinalDecors;
    if (Info().Worn.decorID == index || std::size_t(index) >= decors.size()) return;
    Info().Worn.decorID = index;
    TakeAway(Info().decor);
    Info().decor = &AddDecor(ThePot(), decors[std::size_t(index)], Environment().Ornaments.bigDecorPotHeightLimit);
    LetDecorJump(*Info().decor, decors[std::size_t(index)]);
    TheMinigame().Services().PlayNth("minigames/Target", index);
}

void PaintingGameplayState::OnUIEvent(const MainPanelEvent& event) {
    switch (event.EventType) {
    case Type::ButtonGroup_Click:
        if (!isPaintingFinished) {
            SetCurrentMaterial(event.ButtonIndex);
        } else {
            const auto before = Info().Worn.decorID; // the first ones came by themselves
            CreateDecor(event.ButtonIndex);
            if (Info().Worn.decorID != before) Controller().Applied(Panel().Group(2).IdOf(*Info().Worn.decorID));
        }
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
