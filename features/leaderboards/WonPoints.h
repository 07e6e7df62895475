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

/// What a level has brought pops up over all else, large and with its number. Then it flies to its place, one by one.
class WonPoints final : public Engine::Component {
public:
    /// Beside the line of somebody on this place.
    void PlaceFor(int place) const;
    /// `landed` hears of each.
    Engine::Sequence Play(std::shared_ptr<Engine::Sprite> what, int amount, Engine::SceneObject& target,
                          std::function<void(int)> landed) const;

    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<Engine::CanvasGroup> backdrop;
    Engine::Ref<Engine::Image> picture, shadow;
    Engine::Ref<Engine::Text> number;
    TweenConfig appearCupAndText{0.4f, "Linear"}, fadeOutAmount{0.3f, "Linear"};
    float appearCupScale = 1.1f, downscaleCupToNormalTime = 0.1f;
    float shadowMaxValue = 0.4f;
    Base::Vector3 normalBigCupPos{0, 330, 0}, topBigCupPos{0, -180, 0}; // the second one for the first two places
    int normalCupsAmount = 5;                                           // with more of them it goes faster
    std::string normalLook = "flights/WonPoints", manyLook = "flights/ManyWonPoints";
};

} // namespace Dodi
