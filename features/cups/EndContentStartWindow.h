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

/// The golden pig of the endless rounds, and the gate in front of it where there is one. How they move is said by their
/// animations.
class EndContentStartWindowGate final : public Engine::Component {
public:
    /// The player has brought something.
    void PlayEndContentAnimation() const { Stir("Collect"); }
    void Glow() const { Stir("Glow"); }
    // A gate that can't do it stays as it is.
    void Close() const { SetAnimation("idle"); }
    void Open() const { SetAnimation("open"); }
    void Describe(Base::Fields& f) override;

protected:
    void Disabled() override;

private:
    void Stir(const char* trigger) const;
    void SetAnimation(const std::string& name) const;

    Engine::Ref<Engine::Skeleton> endContentGateAnimation;
    Engine::Ref<Engine::Animator> endContentPigAnimator;
};

/// The gate to the place of the endless rounds. It opens for those who want to play them, and they go through.
class EndContentStartWindow final : public BaseFrame {
public:
    /// The player wants to go in; he does when that is called.
    Base::Signal<std::function<void()> /*open*/> PlayPressed;
    /// He is there.
    Base::Signal<> GateOpened;

    /// Who stands before the gate goes through it.
    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void OnShow() override;
    void OnHide() override;

private:
    Engine::Routine Open();
    void ForHome(const std::function<void(Engine::SceneObject&)>& change) const;

    Engine::Ref<Engine::Button> playButton;
    Engine::Ref<EndContentStartWindowGate> view;
    Engine::Ref<Engine::SceneObject> gate, pig;
    Engine::Ref<Engine::CanvasGroup> content; // sinks, and is passed with all of the window, which its parent covers
    float animationTime = 0.7f, delayToScale = 0.1f, glowStartTimeEffect = 0.5f; // seconds, and a share of the first
    bool isOpening = false;
    Base::Connections clicks;
};

} // namespace Dodi
