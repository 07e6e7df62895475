#pragma once

#include "engine/content/Config.h"
#include "engine/drawing/Sprite.h"
#include "engine/scene/Component.h"
#include "engine/ui/Image.h"
#include "ui/states/GameState.h"

#include <any>

namespace Dodi {

/// Chooses the picture of a cover by the states of the game before and after it.
class ImageTransitionSettings : public Engine::Config {
public:
    /// `userData` may contain more about the change of state. ImageTransition leaves it empty.
    virtual std::shared_ptr<Engine::Sprite> GetImage(GameState fromState, GameState toState,
                                                     const std::any& userData) const = 0;
};

/// Chooses the picture of the TransitionCover on the same object by the states before and after it.
class ImageTransition final : public Engine::Component {
public:
    Engine::Ref<Engine::Image> image;
    std::shared_ptr<ImageTransitionSettings> settings;

    /// Without settings the picture doesn't change.
    void Choose(GameState fromState, GameState toState) const {
        if (settings && image) image->SetSprite(settings->GetImage(fromState, toState, {}));
    }
    void Describe(Base::Fields& f) override { FIELDS(f, image, settings); }
};

} // namespace Dodi
