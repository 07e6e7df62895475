/*
 * Starts the delayed move of a part to its place in the finale, ending any earlier move first.
 */
#include "minigames/framework/rendering/MultistateItem.h"

#include "engine/motion/Moves.h"

namespace QuonMinigames {

void MultistateItemTransform::SwitchToFinalScene() {
    constexpr float delay = 0.7f, seconds = 0.2f;
    movement.Kill();
    movement = Engine::MoveLocalTo(Object(), finalScenePosition, seconds);
    movement.SetDelay(delay).SetEase(Engine::Ease::Linear);
}

} // namespace QuonMinigames
