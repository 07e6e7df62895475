/*
 * Takes the finished bouquet apart and lets its flowers fly back one by one, then shows the result
 * in the final light. A routine decides when each flower starts, while UpdateSelf() moves those in
 * the air every frame; the routine then waits for the last landing, restores decor and vase and
 * goes to the next state itself. The state of the finale makes sure that there is a vase, and
 * takes its effects back when the player returns to an earlier step.
 */
#include "minigames/bouquet/states/FinalStates.h"

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"

#include <algorithm>

namespace QuonMinigames::Florist {

void TimelapseGameplayState::OnEntered() {
    Panel().ApplyPreset(MainPanel::Preset::HideAll);
    Controller().SetFinalLight(true);
    const MinigameGameplaySettings& gameplay = Controller().Settings();
    const FlowerFlyManager::Motion motion{.duration = gameplay.timelapseFlyFlowerDuration,
                                          .movingCurve = gameplay.timelapseFlyFlowerMovingCurve,
                                          .rotationCurve = gameplay.timelapseFlyFlowerRotationCurve};
    // Must exist before the routine starts, because both the routine and UpdateSelf() use it
    // unchecked.
    flights =
        std::make_unique<FlowerFlyManager>(*Controller().Bouquet, gameplay, motion, *Controller().startFlowerPosition);
    StartRoutine([this] { return PlayTimelapse(); });
}

void TimelapseGameplayState::UpdateSelf() { flights->Update(Engine::App().clock.Delta()); }

Engine::Routine TimelapseGameplayState::PlayTimelapse() {
    MinigameController& controller = Controller();
    BouquetAsset& bouquet = *controller.Bouquet;
    // Both are read before the next lines remove vase and decor. Without a vase the index is
    // negative and becomes 0, so the bouquet ends up in the first one.
    const int vase = std::max(controller.VaseIndex(), 0), decor = bouquet.CurrentIndexDecor();
    controller.RemoveVase();
    bouquet.ShowDecor(-1);
    bouquet.DeoptimizeBouquet();
    flowers = bouquet.UnsetAllFlowers();
    if (controller.Settings().fillBySpiral)
        std::ranges::stable_sort(flowers, {}, [&](auto& entry) {
            // Orbit first, then slot: slots 4 and 2 on orbit 1 and slot 7 on orbit 0 fly in the
            // order 7, 2, 4.
            return std::pair(bouquet.Slots()[std::size_t(entry.first)].orbit, entry.first);
        });
    // All are hidden before the first flight, so that each one appears only when its turn comes.
    for (auto& [slot, flower] : flowers) flower->Object().SetActive(false);
    int started = 0;
    for (auto& [slot, flower] : flowers) {
        flower->Object().SetActive(true);
        flights->StartFly(*flower, {}, slot);
        if (slot == flowers.front().first) flights->CompleteAllFlyFlowerProcess(); // the bouquet is never empty
        // The curve is read by the number of flowers started before, not by time: the pause after
        // the first flower is At(0), after the second At(1).
        co_await Engine::Seconds(controller.Settings().timelapseAddFlowersTimingCurve.At(float(started++)));
    }
    // The loop ends while flowers may still be in the air. Decor and optimization have to wait for
    // them.
    co_await Engine::Until([this] { return flights->CurrentAmountFlyFlowers() == 0; });
    bouquet.ShowDecor(decor);
    bouquet.AnimateDecorGrowth();
    bouquet.OptimizeBouquet();
    co_await Engine::Seconds(controller.ShowVase(vase));
    controller.NextState();
}

void FinalizationGameplayState::OnEntered() {
    FinalState::OnEntered();
    Controller().SetFinalLight(true);
    Controller().Bouquet->ClearPetals();
    if (Controller().VaseIndex() < 0) Controller().ShowVase(0);
}

void FinalizationGameplayState::OnClose() {
    FinalState::OnClose();
    // If the whole minigame closes, the final look stays; it is only undone for a step that
    // follows.
    if (TheMinigame().IsGoingToClose()) return;
    Controller().SetFinalLight(false);
    Controller().McapTransitionManager->StartRevertChangingMcap();
    Controller().Bouquet->StopFinalizationAnimation();
    Controller().Bouquet->ClearPetals();
}

} // namespace QuonMinigames::Florist
