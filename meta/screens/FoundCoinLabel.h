#pragma once

#include "engine/scene/Component.h"
#include "widgets/TweenConfig.h"

namespace Engine {
class Text;
}

namespace Dodi {

/// Label with the number of coins that the player has found. It pops up, rises and fades out.
class FoundCoinLabel final : public Engine::Component {
public:
    /// Shows a label at a point of the screen. `withCoin` adds a coin to it, for screens without a counter to which the
    /// coin could fly. Returns the seconds until the label appears, which is when a flying coin should start.
    static float Show(Engine::SceneObject& screen, Base::Vector3 position, int count, bool withCoin);

    void Describe(Base::Fields& f) override;

private:
    void Play(int count, bool withCoin);

    void ShowCoin() const;

    Engine::Ref<Engine::Text> countText;
    Engine::Ref<Engine::SceneObject> coin;
    std::string sound = "HudCoinsEarn";
    float animationSpeed = 0.8f;      // factor for all times: larger is slower
    float animationStartDelay = 0.3f; // seconds before everything else
    float appearDuration = 0.7f, textMoveDelay = 0.3f, textMoveDuration = 2, fadeOutDelay = 1, fadeOutDuration = 0.7f;
    float endScale = 1.4f;
    Base::Vector3 spawnOffset, textMoveOffset;
    Base::Curve scaleAppearCurve = EaseCurve("OutBack"), fadeInAppearCurve = EaseCurve("OutQuad"),
                textMoveCurve = EaseCurve("OutSine"), fadeOutCurve = EaseCurve("OutQuad");
};

} // namespace Dodi
