#pragma once

#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"
#include "widgets/TweenConfig.h"

namespace Engine {
class CanvasGroup;
class Image;
class Sprite;
class Text;
} // namespace Engine

namespace Dodi {

/// An ease as keys at equal distances, which a designer can move. The last one stands a step before the end: from there
/// on the curve keeps its value.
struct AnimationCurveFiller {
    static Base::Curve Get(Engine::Ease::Kind ease, int steps);
};

/// What a level has brought pops up over all else, large and with its number. Then it flies to its place, one by one.
class WonPoints final : public Engine::Component {
public:
    /// Into the line of somebody on this place. `landed` hears of each.
    Engine::Sequence Play(std::shared_ptr<Engine::Sprite> what, int amount, int place, Engine::SceneObject& target,
                          std::function<void(int)> landed) const;

    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<Engine::CanvasGroup> backdrop;
    Engine::Ref<Engine::Image> picture, shadow;
    Engine::Ref<Engine::Text> number;
    static TweenConfig Evenly(float duration);
    TweenConfig appearCupAndText = Evenly(0.4f), fadeOutAmount = Evenly(0.3f);
    float appearCupScale = 1.1f, downscaleCupToNormalTime = 0.1f;
    float shadowMaxValue = 0.4f;
    int normalCupsAmount = 5; // with more of them it goes faster
    // Above the line; on the first two places there is no room, and all of it comes from below.
    Base::Vector3 normalBigCupPos{0, 330, 0}, topBigCupPos{0, -180, 0};
};

} // namespace Dodi
