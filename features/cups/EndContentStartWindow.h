#pragma once

#include "engine/time/Routine.h"
#include "ui/frames/BaseFrame.h"

namespace Engine {
class Animator;
class Button;
class CanvasGroup;
class Skeleton;
} // namespace Engine

namespace Dodi {

/// The golden pig of the endless rounds, and the gate in front of it. Either may be missing.
class EndContentStartWindowGate final : public Engine::Component {
public:
    /// Plays the arrival of points.
    void PlayEndContentAnimation() const { PlayTrigger("Collect"); }
    void Glow() const { PlayTrigger("Glow"); }
    // A gate without these animations stays as it is.
    void Close() const { SetAnimation("idle"); }
    void Open() const { SetAnimation("open"); }
    void Describe(Base::Fields& f) override;

protected:
    void Disabled() override;

private:
    void PlayTrigger(const char* trigger) const;
    void SetAnimation(const std::string& name) const;

    Engine::Ref<Engine::Skeleton> endContentGateAnimation;
    Engine::Ref<Engine::Animator> endContentPigAnimator;
};

/// Window with the gate to the endless rounds. The gate opens when the player presses the button.
class EndContentStartWindow final : public BaseFrame {
public:
    /// Raised when the player wants to enter. The gate opens when `open` is called.
    Base::Signal<std::function<void()> /*open*/> PlayPressed;
    /// Raised when the player has passed the gate.
    Base::Signal<> GateOpened;

    /// The back button does not close the window.
    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void OnShow() override;
    void OnHide() override;

private:
    Engine::Routine Open();
    void ChangeHomeScreens(const std::function<void(Engine::SceneObject&)>& change) const;

    Engine::Ref<Engine::Button> playButton;
    Engine::Ref<EndContentStartWindowGate> view;
    Engine::Ref<Engine::SceneObject> gate, pig;
    Engine::Ref<Engine::CanvasGroup> content; // sinks when the gate opens; its parent grows with the whole window
    /// Seconds; glowStartTimeEffect is the fraction of animationTime after which the pig shines.
    float animationTime = 0.7f, delayToScale = 0.1f, glowStartTimeEffect = 0.5f;
    bool isOpening = false;
    Base::Connections clicks;
};

} // namespace Dodi
