#include "minigames/sculpting/states/ChoosingStates.h"

#include "engine/motion/Moves.h"
#include "engine/scene/SceneObject.h"

namespace QuonMinigames::DigIt {

using Base::Vector3;
using Engine::Ease;

namespace {
constexpr float Small = 0.01f; // as good as gone
}

void MaterialChoosingGameplayState::OnEntered() {
    Offer(Controller().Environment().sculptureMaterials);
    if (TheMinigame().Params().TutorialEnabled) Panel().ShowApply(false); // he learns that there is a choice
}

float MaterialChoosingGameplayState::TakeAway(int next) {
    constexpr float seconds = 0.22f;
    Controller().IsRotorActive = false;
    Engine::ScaleTo(*Controller().gameplayObject, Vector3::One * Small, seconds).SetEase(Ease::InBack);
    TheMinigame().Services().PlayNth("minigames/Glaze", next);
    return seconds;
}

float MaterialChoosingGameplayState::Bring(int next) {
    constexpr float seconds = 0.45f;
    Controller().SetMaterial(next);
    Controller().Record("material", next);
    Controller().IsRotorActive = true;
    Engine::ScaleTo(*Controller().gameplayObject, Vector3::One, seconds).SetEase(Ease::OutBack);
    return seconds;
}

void PaintingGameplayState::OnEntered() {
    const MinigameEnvironment& environment = Controller().Environment();
    Offer(environment.paintingMaterials);
    if (environment.startMaterial && Chosen() < 0)
        Controller().sculpture->SetMaterial(*environment.startMaterial, false);
}

float PaintingGameplayState::Bring(int next) {
    Controller().Choices.Paint = next;
    Controller().Record("material", next);
    Controller().sculpture->SetMaterial(Controller().Environment().paintingMaterials[std::size_t(next)], false);
    TheMinigame().Services().PlayNth("minigames/Glaze", next);
    return 0.5f; // the rest of the way it does not mind being followed
}

void DecorChoosingGameplayState::OnEntered() {
    Offer(Controller().Environment().decorationAssets);
    if (const auto& place = Controller().Environment().decorCameraPosition) Controller().MoveCamera(*place, 11);
    if (Chosen() < 0) ChooseFirst();
}

float DecorChoosingGameplayState::TakeAway(int) {
    constexpr float seconds = 0.18f;
    if (!Controller().sculpture->Decor()) return 0;
    Engine::ScaleTo(*Controller().sculpture->Decor(), Vector3::One * Small, seconds).SetEase(Ease::InBack);
    return seconds;
}

float DecorChoosingGameplayState::Bring(int next) {
    constexpr float seconds = 0.4f;
    Controller().Choices.Decor = next;
    Controller().Record("decor", next);
    Controller().sculpture->SetDecor(Controller().Environment().decorationAssets, next);
    if (Engine::SceneObject* decor = Controller().sculpture->Decor()) {
        decor->SetLocalScale(Vector3::One * 1.25f);
        Engine::ScaleTo(*decor, Vector3::One, seconds).SetEase(Ease::OutBounce);
    }
    TheMinigame().Services().PlayNth("minigames/Target", next);
    return seconds;
}

} // namespace QuonMinigames::DigIt
