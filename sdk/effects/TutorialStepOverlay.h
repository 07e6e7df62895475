#pragma once

#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"

#include <vector>

namespace Modules::General {

/// Darkens the screen but for some things that the player is to look at, until he touches anything. It is for screens
/// whose designers choose those things in the template; where there is something to say, `ui/tutorials/Tips.h` does it.
class TutorialStepOverlay final : public Engine::Component {
public:
    struct ForegroundObject {
        Engine::Ref<Engine::SceneObject> target;
        std::int32_t order = 1; // among those that lie above

        void Describe(Base::Fields& f) { FIELDS(f, target, order); }
    };
    std::vector<ForegroundObject> foregroundObjects;

    /// Without a callback it stays until Hide().
    void Show(std::function<void()> newOnCompleted);
    void Hide();

    void Describe(Base::Fields& f) override { FIELDS(f, foregroundObjects); }

protected:
    void Update() override;

private:
    void Fade(const char* clip, float alpha);

    std::function<void()> onCompleted;
    std::vector<Engine::Ref<Engine::Component>> added;
    Engine::Tween hiding;
};

} // namespace Modules::General
