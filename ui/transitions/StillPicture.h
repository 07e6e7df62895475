#pragma once

#include "engine/drawing/Material.h"
#include "engine/scene/Component.h"
#include "engine/scene/Ref.h"
#include "ui/states/GameState.h"

namespace Engine {
class Canvas;
}

namespace Dodi {

/// What the player sees when it is taken stays before his eyes, whatever changes behind it.
class StillPicture final {
public:
    StillPicture() = default;
    StillPicture(const StillPicture&) = delete;
    ~StillPicture() { Remove(); }

    /// Nothing, where nothing is drawn.
    void Take();
    void Remove();

private:
    Engine::Ref<Engine::Canvas> picture;
};

/// Below a TransitionCover, shows the home that the player leaves, out of focus. Its object has a TextureImage.
class BlurredPicture final : public Engine::Component {
public:
    /// On the way from elsewhere it shows what it has shown last, if there was anything.
    void Show(GameState from) const;
    void Describe(Base::Fields& f) override { FIELDS(f, material, steps, isComingBack); }

protected:
    void Destroyed() override;

private:
    std::shared_ptr<Engine::Material> material;
    std::int32_t steps = 5;    // each doubles how far out
    bool isComingBack = false; // it shows what it has shown last in any case
};

} // namespace Dodi
