#pragma once

#include "engine/scene/Component.h"

namespace Engine {
class Text;
}

namespace Dodi {

/// Says how much the player has found: it pops up there, rises and fades.
class FoundCoinLabel final : public Engine::Component {
public:
    /// `withCoin`: there is no counter for it to fly to, so it sparkles there.
    static void Show(Engine::SceneObject& screen, Base::Vector3 where, int count, bool withCoin);
    static constexpr float StartDelay = 0.24f; // seconds, also of the coin that flies

    void Describe(Base::Fields& f) override;

private:
    void Play(int count, bool withCoin);

    Engine::Ref<Engine::Text> countText;
    Engine::Ref<Engine::SceneObject> coin;
    std::string sound = "HudCoinsEarn";
    // Seconds, from its start on.
    float appearDuration = 0.56f, textMoveDelay = 0.24f, textMoveDuration = 1.6f, fadeOutDelay = 0.8f;
    float fadeOutDuration = 0.56f, endScale = 1.4f;
    Base::Vector3 textMoveOffset{0, 180, 0};
};

} // namespace Dodi
