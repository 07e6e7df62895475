#pragma once

#include "engine/input/ReadingTime.h"
#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"

#include <vector>

namespace Modules::General {

/// Dims the screen except for some objects, until the player touches the screen. For screens whose template lists these
/// objects. Tutorials with texts use `ui/tutorials/Tips.h` instead.
class TutorialStepOverlay final : public Engine::Component {
public:
    struct ForegroundObject {
        Engine::Ref<Engine::SceneObject> target;
        std::int32_t order = 1; // sorting order above the dimming

        void Describe(Base::Fields& f) { FIELDS(f, target, order); }
    };
    std::vector<ForegroundObject> foregroundObjects;

    /// Shows the overlay until the player touches the screen, and calls the callback then. Without a callback it stays
    /// until Hide().
    void Show(std::function<void()> newOnCompleted);
    /// Also calls the callback of Show(), unless that was called already.
    void Hide();

    void Describe(Base::Fields& f) override { FIELDS(f, foregroundObjects); }

protected:
    void Update() override;

private:
    void Fade(const char* clip, float alpha);

    std::function<void()> onCompleted;
    Engine::ReadingTime reading;
    std::vector<Engine::Ref<Engine::Component>> added;
    Engine::Tween hiding;
};

} // namespace Modules::General
