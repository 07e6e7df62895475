#include "minigames/bouquet/states/ChoosingStates.h"

#include "engine/motion/Moves.h"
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
    for (const BouquetSlot& slot : Controller().Bouquet->Slots()) {
        if (!slot.isDecor || !slot.item) continue;
        slot.item->Object().SetLocalScale({0.3f, 0.3f, 0.3f});
        Engine::ScaleTo(slot.item->Object(), Base::Vector3::One, seconds).SetEase(Engine::Ease::OutBack);
    }
    Controller().Spin();
    TheMinigame().Services().Play("minigames/Leaves");
    return seconds;
}

float DecorationGameplayState::GiveUp() {
    Controller().Bouquet->ShowDecor(-1);
    return 0.25f;
}

void ChoosingVaseGameplayState::OnEntered() {
    Offer(Controller().Environment().vases);
    Panel().ShowBack(true);
    TheMinigame().Analytics().SendEvent("florist_choosing_vase");
}

void ChoosingVaseGameplayState::OnWorking() {
    if (Controller().Settings().isOptimization) Controller().Bouquet->OptimizeBouquet();
    if (Chosen() < 0) ChooseFirst();
}

float ChoosingVaseGameplayState::TakeAway(int) { return Controller().HideVase(); }

float ChoosingVaseGameplayState::Bring(int next) {
    TheMinigame().Analytics().SendEvent("florist_vase_chosen");
    Controller().Spin();
    return Controller().ShowVase(next);
}

float ChoosingVaseGameplayState::GiveUp() {
    const float seconds = Controller().HideVase();
    Controller().Bouquet->DeoptimizeBouquet();
    Engine::CallAfter(seconds, Controller(), [&controller = Controller()] { controller.PutDown(); });
    return seconds + 0.1f;
}

} // namespace QuonMinigames::Florist
