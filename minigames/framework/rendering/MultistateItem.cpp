#include "minigames/framework/rendering/MultistateItem.h"

#include "engine/motion/Tween.h"

namespace QuonMinigames {

void MultistateItemTransform::SwitchToSecondary(bool immediately) {
    const auto show = [this, fromPlace = Object().LocalPosition(), fromTurn = Object().LocalRotation(),
                       fromScale = Object().LocalScale()](float share) {
        Object().SetLocalPosition(Base::Mix(fromPlace, position, share));
        Object().SetLocalRotation(Base::Slerp(fromTurn, Base::Quaternion::Euler(rotation), share));
        Object().SetLocalScale(Base::Mix(fromScale, scale, share));
    };
    if (immediately) return show(1);
    Engine::Animate([] { return 0.0f; }, show, 1.0f, duration).SetDelay(delay).TieTo(Object());
}

} // namespace QuonMinigames
