#include "minigames/bouquet/states/ChoosingStates.h"

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"

namespace QuonMinigames::Florist {

namespace {

/// Twigs of the last bouquet. The next one starts with them, unless the player has removed them.
struct ChosenDecoration {
    int currentIndex = -1;
};

} // namespace

void DecorationGameplayState::OnEntered() {
    if (ChosenIndex() < 0) Controller().Bouquet->ShowDecor(Engine::App().The<ChosenDecoration>().currentIndex);
    Offer(Controller().Environment().decorVariants);
}

float DecorationGameplayState::AnimateIn(int next) {
    Controller().Bouquet->ShowDecor(next);
    Controller().Bouquet->AnimateDecorGrowth();
    Engine::App().The<ChosenDecoration>().currentIndex = next;
    return 0; // the player can replace the twigs while they grow
}

float DecorationGameplayState::AnimateBack() {
    Controller().Bouquet->ShowDecor(-1);
    Engine::App().The<ChosenDecoration>().currentIndex = -1;
    return SecondsToLeave();
}

void ChoosingVaseGameplayState::OnEntered() {
    Offer(Controller().Environment().vases);
    if (ChosenIndex() < 0) { // not when the player comes back
        TheMinigame().Analytics().SendEvent("florist_choosing_vase");
        Choose(0);
        if (Controller().Settings().isOptimization) Controller().Bouquet->OptimizeBouquet();
    }
    FloristChoosingState::OnWorking(); // shows the row now, before the step can be played
}

float ChoosingVaseGameplayState::AnimateOut(int next) {
    TheMinigame().Services().PlayNth(Controller().Config().vaseSounds, next);
    if (ChosenIndex() < 0) return 0; // the first vase isn't chosen by the player
    TheMinigame().Analytics().SendEvent("florist_vase_chosen");
    Controller().Spin(Controller().Settings().changeVaseRotorConfig);
    return Controller().HideVase(next);
}

float ChoosingVaseGameplayState::AnimateIn(int next) { return Controller().ShowVase(next); }

float ChoosingVaseGameplayState::AnimateBack() {
    const float seconds = Controller().HideVase();
    Controller().Bouquet->DeoptimizeBouquet();
    Engine::CallAfter(seconds, Controller(), [&controller = Controller()] { controller.PutDown(); });
    constexpr float sinkingTime = 0.1f; // the bouquet is seen to sink before the previous step begins
    return seconds + sinkingTime;
}

} // namespace QuonMinigames::Florist
