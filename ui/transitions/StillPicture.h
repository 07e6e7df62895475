#pragma once

#include "engine/drawing/Material.h"
#include "engine/scene/Ref.h"
#include "engine/ui/CanvasGroup.h"

namespace Dodi {

/// What the player sees when it is made stays before his eyes, whatever changes behind it, and then fades away.
class StillPicture final {
public:
    StillPicture() = default;
    StillPicture(const StillPicture&) = delete;
    ~StillPicture() { FadeOut(); }

    /// Nothing, where nothing is drawn.
    void Take();
    void FadeOut();

private:
    Engine::Ref<Engine::CanvasGroup> picture;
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
