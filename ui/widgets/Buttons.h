#pragma once

#include "engine/input/PointerEvent.h"
#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"
#include "engine/ui/Graphic.h"
#include "ui/frames/UiManager.h"

namespace Engine {
class Animator;
class Button;
class Control;
} // namespace Engine

namespace Dodi {

/// Gives a click another sound than that which all buttons of frames and of windows in levels have.
class ButtonPlaySound final : public Engine::Component {
public:
    /// What the player hears when he presses the control; empty when that is nothing.
    static std::string SoundOf(const Engine::Control& control);

    ButtonSoundTypes SoundType = ButtonSoundTypes::Default;
    std::string CustomSoundName;

    void Describe(Base::Fields& f) override { f("soundType", SoundType)("customSoundName", CustomSoundName); }
};

/// A button shrinks under the finger and springs back. A finger that only comes by on its way presses nothing.
class PressButtonAnimation final : public Engine::Component,
                                   public Engine::PointerDownHandler,
                                   public Engine::PointerUpHandler {
public:
    void OnPointerDown(Engine::PointerEvent& event) override;
    void OnPointerUp(Engine::PointerEvent& event) override;

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Update() override;
    void Disabled() override;

private:
    enum class State : std::uint8_t { Normal, Testing, Pressed };
    Engine::Button* Button() const;
    /// Not while it rests after a click, either: the player feels nothing then.
    bool Answers() const;
    void ScaleTo(Base::Vector3 scale, float seconds, Engine::Ease ease);

    float animationSpeed = 0.07f, downScale = 0.95f;      // seconds for each step
    float interactableDelay = 0.3f;                       // seconds from each release until the next click
    float testingTime = 0.064f;                           // seconds in which a finger may still move on
    bool shouldUseHaptic = true;                          // the player feels it
    Engine::Ref<Engine::Control> selectable;              // the button; none: that of the same object
    Engine::Ref<Engine::SceneObject> animatableTransform; // what shrinks; none: the picture of the button
    Base::Vector3 initScale;
    State state = State::Normal;
    bool isReleased = false; // in this frame
    float untilPressed = 0;
    Base::Vector2 downPosition;
    Engine::Tween animation;
};

/// On an object that covers the button above it: that is pressed as soon as a finger comes down, not when it is lifted.
class PressArea final : public Engine::Component, public Engine::PointerDownHandler, public Engine::ClickHandler {
public:
    using Needs = Engine::Components<Engine::TouchArea>;

    void OnPointerDown(Engine::PointerEvent& event) override;
    void OnClick(Engine::PointerEvent&) override {} // the button has heard of it
};

/// The lock on something that is still to come. It breaks open when that has come.
class UnlockIcon final : public Engine::Component {
public:
    void Enable(bool isLocked, const std::function<void()>& onUnlockAnimationStarted = {});
    /// The animation calls it at its end.
    void OnAnimationFinished();

    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<Engine::Animator> animator;
    std::string breakSound = "[CC-Audio] chain_break";
    bool isBreaking = false;
};

} // namespace Dodi
