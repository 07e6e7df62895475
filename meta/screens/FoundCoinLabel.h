#pragma once

#include "engine/scene/Component.h"
#include "widgets/TweenConfig.h"

namespace Engine {
class Text;
}

namespace Dodi {

/// Says how much the player has found: it pops up there, rises and fades.
class FoundCoinLabel final : public Engine::Component {
public:
    /// `withCoin`: there is no counter for it to fly to, so it sparkles there. Answers how many seconds later it comes:
    /// the coin that flies leaves then.
    static float Show(Engine::SceneObject& screen, Base::Vector3 where, int count, bool withCoin);

    void Describe(Base::Fields& f) override;

private:
    void Play(int count, bool withCoin);

    void ShowCoin() const;

    Engine::Ref<Engine::Text> countText;
    Engine::Ref<Engine::SceneObject> coin;
    std::string sound = "HudCoinsEarn";
    float animationSpeed = 0.8f;      // all times are multiplied by it
    float animationStartDelay = 0.3f; // seconds; the others count from then on
    float appearDuration = 0.7f, textMoveDelay = 0.3f, textMoveDuration = 2, fadeOutDelay = 1, fadeOutDuration = 0.7f;
    float endScale = 1.4f;
    Base::Vector3 spawnOffset, textMoveOffset;
    Base::Curve scaleAppearCurve = EaseCurve("OutBack"), fadeInAppearCurve = EaseCurve("OutQuad"),
                textMoveCurve = EaseCurve("OutSine"), fadeOutCurve = EaseCurve("OutQuad");
};

} // namespace Dodi
