#pragma once

#include "engine/drawing/Material.h"
#include "engine/scene/Component.h"
#include "engine/scene/Ref.h"
#include "ui/states/GameState.h"

#include <functional>

namespace Engine {
class Canvas;
}

namespace Dodi {

/// Picture of the screen that stays visible while everything behind it changes.
class StillPicture final {
public:
    StillPicture() = default;
    StillPicture(const StillPicture&) = delete;
    ~StillPicture() { Remove(); }

    /// Makes a change, and lets what the player saw before fade into it.
    static void FadeInto(float seconds, const std::function<void()>& change);

    /// Does nothing if the game isn't drawn.
    void Take();
    /// Shows more and more of what is behind the picture, then removes it.
    void FadeOut(float seconds);
    void Remove();

private:
    Engine::Ref<Engine::Canvas> pictureCanvas;
};

/// Part of a TransitionCover that shows a blurred picture of the home screen that the player leaves. Its object has a
/// TextureImage.
class BlurredPicture final : public Engine::Component {
public:
    /// Takes a new picture if the player leaves home, or if there is none yet. Otherwise shows the last one.
    void Show(GameState from) const;
    void Describe(Base::Fields& f) override { FIELDS(f, material, steps, isComingBack); }

protected:
    void Destroyed() override;

private:
    std::shared_ptr<Engine::Material> material;
    std::int32_t steps = 5;    // each doubles the blur
    bool isComingBack = false; // for covers that lead home: shows the last picture again
};

} // namespace Dodi
