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

/// Converts an ease to a curve with evenly spaced keys, which designers can edit. The last key is one step before the
/// end; after it, the value stays the same.
struct AnimationCurveFiller {
    static Base::Curve Get(Engine::Ease::Kind ease, int steps);
};

/// Shows points that a level has brought: large, with their number. Then they fly to the player's row, one by one.
class WonPoints final : public Engine::Component {
public:
    /// `place`: that of the player's row. `onLanded` is called for each arrival, with its points.
    Engine::Sequence Play(std::shared_ptr<Engine::Sprite> sprite, int amount, int place, Engine::SceneObject& target,
                          std::function<void(int)> onLanded) const;

    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<Engine::CanvasGroup> backdrop;
    Engine::Ref<Engine::Image> picture, shadow;
    Engine::Ref<Engine::Text> number;
    static TweenConfig LinearTween(float duration);
    TweenConfig appearCupAndText = LinearTween(0.4f), fadeOutAmount = LinearTween(0.3f);
    float appearCupScale = 1.1f, downscaleCupToNormalTime = 0.1f;
    float shadowMaxValue = 0.4f;
    int normalCupsAmount = 5; // with more of them, the flight is faster
    // Above the row. The first two places have no room above them: there, the points appear below.
    Base::Vector3 normalBigCupPos{0, 330, 0}, topBigCupPos{0, -180, 0};
};

} // namespace Dodi
