#pragma once

#include "engine/drawing/Material.h"
#include "engine/scene/Component.h"
#include "engine/scene/Ref.h"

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

/// Shows what the player saw when it came, out of focus. Its object has a TextureImage.
class BlurredPicture final : public Engine::Component {
public:
    void Describe(Base::Fields& f) override { FIELDS(f, material, steps, isComingBack); }

protected:
    void Created() override;
    void Destroyed() override;

private:
    std::shared_ptr<Engine::Material> material;
    std::int32_t steps = 5;    // each doubles how far out
    bool isComingBack = false; // it shows what the player has left behind the last one instead, if there was one
};

} // namespace Dodi
