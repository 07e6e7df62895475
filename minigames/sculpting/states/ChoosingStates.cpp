/*
 * Lets the player pick a stone, a paint and a decoration, then shows the finished figure. The
 * three choosing steps offer a list from the environment on entry. For a pick, AnimateOut sends
 * the old choice away and AnimateIn applies the new index; both return a time in seconds, which
 * may be shorter than what is still playing. The picks live in the controller's Choices, where
 * ChosenIndex reads them, so they outlast the step that made them.
 */
#include "minigames/sculpting/states/ChoosingStates.h"

#include "engine/motion/Moves.h"
#include "engine/scene/SceneObject.h"

namespace QuonMinigames::DigIt {

using Base::Vector3;
using Engine::Ease;

namespace {
constexpr float Small = 0.01f; // nearly invisible
}

void DigItMaterialState::OnClose() {
    // Shared by the stone and paint steps: once either of them has closed, PulsatesApply is false
    // for both.
    Controller().wasSelectedMaterial = true;
    Panel().ShowGroup(1, false);
    Panel().ShowApply(false);
}

void MaterialChoosingGameplayState::OnEntered() {
    Controller().UnskipHints();
    Offer(Controller().Environment().sculptureMaterials);
}

float MaterialChoosingGameplayState::AnimateOut(int next) {
    constexpr float seconds = 0.22f;
    Controller().SetRotorActivity(false);
    TheMinigame().Services().PlayNth(Controller().Config().stoneSelectSounds, next);
    if (const auto& clip = Controller().Config().changeOutAnimationClip) {
        PlayClip(*Controller().gameplayObject, "out", clip);
        // Reports only a third of the clip, so a 0.9 s clip gives 0.3 and the rest can overlap
        // with AnimateIn.
        return clip->length / 3;
    }
    Engine::ScaleTo(*Controller().gameplayObject, Vector3::One * Small, seconds).SetEase(Ease::InBack);
    return seconds;
}

float MaterialChoosingGameplayState::AnimateIn(int next) {
    const auto& clip = Controller().Config().changeInAnimationClip;
    const float seconds = clip ? clip->length : 0.45f;
    Engine::SceneObject& stone = *Controller().gameplayObject;
    Controller().SetMaterial(next);
    Controller().Record("material", next);
    if (Controller().Config().changeOutAnimationClip) RewindClip(stone); // the clip may still be running
    // An earlier AnimateOut without a clip leaves the stone at Small, so a clip needs the full
    // size restored first; the tween instead starts from Small.
    stone.SetLocalScale(Vector3::One * (clip ? 1 : Small));
    if (clip)
        PlayClip(stone, "in", clip);
    else
        Engine::ScaleTo(stone, Vector3::One, seconds).SetEase(Ease::OutBack);
    // Turns the rotor, which AnimateOut stopped, back on once the stone has arrived. The lambda
    // holds the controller and not this state, so it does not depend on the state still existing.
    Engine::CallAfter(seconds, Controller(), [&controller = Controller()] { controller.SetRotorActivity(true); });
    return seconds;
}

void PaintingGameplayState::OnEntered() {
    Controller().UnskipHints();
    const MinigameEnvironment& environment = Controller().Environment();
    Controller().Choices.Paint = -1; // each visit starts without paint
    Controller().SetMaterial(Controller().Choices.Material);
    // Comes after the chosen stone's material, so that the primer, if there is one, is what the
    // figure wears when painting begins.
    if (const auto& primer = environment.startMaterial) Controller().sculpture->SetMaterial(*primer);
    Offer(environment.paintingMaterials);
}

float PaintingGameplayState::AnimateIn(int next) {
    Controller().Choices.Paint = next;
    Controller().Record("material", next);
    const MinigameEnvironment& environment = Controller().Environment();
    return Controller().sculpture->Paint(environment.paintingMaterials[std::size_t(next)], environment);
}

void DecorChoosingGameplayState::OnEntered() {
    if (ChosenIndex() < 0) AnimateIn(0); // the player can replace it even while it appears
    Offer(Controller().Environment().decorationAssets);
}

float DecorChoosingGameplayState::AnimateOut(int) {
    Engine::SceneObject* decor = Controller().sculpture->Decor();
    // Choices.Decor still holds the old index here, because AnimateIn changes it later. Without a
    // decoration the index is not looked up, as at() would throw for -1.
    const auto clip = decor ? AssetOf(ChosenIndex()).hideDecorAnimationClip : nullptr;
    if (!clip) return 0;
    PlayClip(*decor, "hide", clip);
    return clip->length;
}

float DecorChoosingGameplayState::AnimateIn(int next) {
    Controller().Choices.Decor = next;
    Controller().Record("decor", next);
    Controller().sculpture->SetDecor(Controller().Environment().decorationAssets, next);
    TheMinigame().Services().PlayNth(Controller().Config().faucetSelectSounds, next);
    // Fetched after SetDecor, so that the clip plays on the new decoration and not on the previous
    // one.
    Engine::SceneObject* decor = Controller().sculpture->Decor();
    const auto clip = decor ? AssetOf(next).showDecorAnimationClip : nullptr;
    if (!clip) return 0;
    PlayClip(*decor, "show", clip);
    return clip->length;
}

void FinalizationGameplayState::OnEntered() {
    Controller().AllowUserRotation = false;
    Controller().SetRotorActivity(false);
    Controller().ShowWowEffect(true);
    FinalState::OnEntered();
}

void FinalizationGameplayState::OnClose() {
    FinalState::OnClose();
    // When the whole minigame is closing, the effect stays on; it ends here only if another step
    // follows.
    if (!TheMinigame().IsGoingToClose()) Controller().ShowWowEffect(false);
}

} // namespace QuonMinigames::DigIt
