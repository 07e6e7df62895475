#include "spare/minigames/repair/CodeAnimation.h"

namespace Minigames {

void CodeAnimation::AnimatedItem::Apply(float step) const {
    if (!animatedTransform || transformation == Transformation::None) return;
    Engine::SceneObject& object = *animatedTransform;
    // Transformation lists x, y and z of the position, then those of the rotation and of the scale.
    constexpr float Base::Vector3::*axes[] = {&Base::Vector3::x, &Base::Vector3::y, &Base::Vector3::z};
    const int index = static_cast<int>(transformation) - 1;
    const auto changed = [&](Base::Vector3 value) {
        value.*axes[index % 3] = curve.At(step);
        return value;
    };
    switch (index / 3) {
    case 0: object.SetLocalPosition(changed(object.LocalPosition())); break;
    case 1: object.SetLocalEuler(changed(object.LocalEuler())); break;
    default: object.SetLocalScale(changed(object.LocalScale()));
    }
}

bool CodeAnimation::Apply(float time) const {
    const float step = TimeToStep(time);
    for (const AnimatedItem& item : items) item.Apply(step);
    return step >= 1;
}

} // namespace Minigames
