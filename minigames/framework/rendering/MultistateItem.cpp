#include "minigames/framework/rendering/MultistateItem.h"

#include "engine/motion/Moves.h"

namespace QuonMinigames {

void MultistateItemTransform::SwitchToFinalScene() {
    constexpr float until = 0.7f, seconds = 0.2f;
    way.Kill();
    way = Engine::MoveLocalTo(Object(), finalScenePosition, seconds);
    way.SetDelay(until).SetEase(Engine::Ease::Linear);
}

} // namespace QuonMinigames
