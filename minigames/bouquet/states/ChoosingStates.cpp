#include "minigames/bouquet/states/ChoosingStates.h"

#include "engine/scene/SceneObject.h"

namespace QuonMinigames::Florist {

void DecorationGameplayState::OnEntered() {
    Offer(Controller().Environment().decorVariants);
    Panel().ShowApply(true); // it may stay as it is
    Panel().ShowBack(true);
}

float DecorationGameplayState::Bring(int next) {
    constexpr float seconds = 0.35f;
    Controller().Bouquet->ShowDecor(next);
    Controller().Bouquet->LetDecorGrow(seconds);
    Controller().Spin(Controller().Settings().actionRotorConfig);
    TheMinigame().Services().PlayNth("minigames/Leaves", next);
    return seconds;
}

float DecorationGameplayState::GiveUp() {
    Controller().Bouquet->ShowDecor(-1);
    return 0.25f;
}

void ChoosingVaseGameplayState::OnEntered() {
    Offer(Controller().Environment().vases);
    Panel().ShowBack(true);
    if (Chosen() < 0) TheMinigame().Analytics().SendEvent("florist_choosing_vase"); // he does not come back to it
}

void ChoosingVaseGameplayState::OnWorking() {
    if (Controller().Settings().isOptimization) Controller().Bouquet->OptimizeBouquet();
    if (Chosen() >= 0) return;
    comesByItself = true;
    ChooseFirst();
}

float ChoosingVaseGameplayState::TakeAway(int next) {
    TheMinigame().Services().PlayNth(Controller().Config().vaseSounds, next);
    if (!std::exchange(comesByItself, false)) {
        TheMinigame().Analytics().SendEvent("florist_vase_chosen");
        Controller().Spin(Controller().Settings().changeVaseRotorConfig);
    }
    return Controller().HideVase(true);
}

float ChoosingVaseGameplayState::Bring(int next) { return Controller().ShowVase(next); }

float ChoosingVaseGameplayState::GiveUp() {
    Controller().Bouquet->SetVase(nullptr);
    const float seconds = Controller().HideVase();
    Controller().Bouquet->DeoptimizeBouquet();
    Engine::CallAfter(seconds, Controller(), [&controller = Controller()] { controller.PutDown(); });
    return seconds + 0.1f;
}

} // namespace QuonMinigames::Florist
