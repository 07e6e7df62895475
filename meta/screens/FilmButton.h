#pragma once

#include "engine/scene/Component.h"

namespace Engine {
class Button;
}

namespace Dodi {

class AdvertisementManager;
class RewardView;

/// Gives something for a film.
class FilmButton final : public Engine::Component {
public:
    /// Comes to stand there if the placement has a film now, in place of an older one. Answers whether it has.
    /// `watched` is called when the player has seen it; the button has gone.
    static bool Add(AdvertisementManager& ads, const char* placement, Engine::SceneObject& place,
                    std::function<void()> watched);

    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<Engine::Button> button;
    Engine::Ref<RewardView> reward;
    Engine::Ref<Engine::SceneObject> gift; // one of several things, by chance
};

} // namespace Dodi
