#pragma once

#include "engine/content/Config.h"
#include "engine/drawing/Sprite.h"
#include "engine/scene/Component.h"
#include "engine/ui/Image.h"
#include "ui/states/GameState.h"

#include <any>

namespace Dodi {

/// Which picture covers the way from one state of the game to another.
class ImageTransitionSettings : public Engine::Config {
public:
    /// Who asks may say more of the way; covers don't.
    virtual std::shared_ptr<Engine::Sprite> GetImage(GameState fromState, GameState toState,
                                                     const std::any& userData) const = 0;
};

/// Beside a TransitionCover, lets its picture go by where the player comes from and goes to.
class ImageTransition final : public Engine::Component {
public:
    Engine::Ref<Engine::Image> image;
    std::shared_ptr<ImageTransitionSettings> settings;

    /// Without settings the picture stays.
    void Choose(GameState fromState, GameState toState) const {
        if (settings && image) image->SetSprite(settings->GetImage(fromState, toState, {}));
    }
    void Describe(Base::Fields& f) override { FIELDS(f, image, settings); }
};

} // namespace Dodi
