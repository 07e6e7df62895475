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

/// Chooses the sound of a button or a tab. Without this component, it has the default sound if it is in a frame or in a
/// window of a level, and none elsewhere.
class ButtonPlaySound final : public Engine::Component {
public:
    /// Returns the sound for a click on the control; empty = none.
    static std::string SoundOf(const Engine::Control& control);

    ButtonSoundTypes SoundType = ButtonSoundTypes::Default;
    std::string CustomSoundName;

    void Describe(Base::Fields& f) override { f("soundType", SoundType)("customSoundName", CustomSoundName); }
};

/// Lets a button shrink under the finger, and spring back. A finger that only slides over it presses nothing.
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
    /// Returns false if the button can't be pressed, also during its pause after a click.
    bool CanBePressed() const;
    void ScaleTo(Base::Vector3 scale, float seconds, Engine::Ease ease);

    float animationSpeed = 0.07f, downScale = 0.95f;      // seconds for each step
    float interactableDelay = 0.3f;                       // seconds from each release until the next click
    float testingTime = 0.064f;                           // seconds in which a finger may still move on
    bool shouldUseHaptic = true;                          // with a vibration
    Engine::Ref<Engine::Control> selectable;              // null: that of the same object
    Engine::Ref<Engine::SceneObject> animatableTransform; // shrinks; null: the picture of the button
    Base::Vector3 initScale;
    State state = State::Normal;
    bool isReleased = false; // in this frame
    float untilPressed = 0;  // seconds of `testingTime` that remain
    Base::Vector2 downPosition;
    Engine::Tween animation;
};

/// Touch area on a button. The button is pressed as soon as a finger touches this area, and not when the finger is
/// lifted.
class PressArea final : public Engine::Component, public Engine::PointerDownHandler, public Engine::ClickHandler {
public:
    using Needs = Engine::Components<Engine::TouchArea>;

    void OnPointerDown(Engine::PointerEvent& event) override;
    void OnClick(Engine::PointerEvent&) override {} // the button was pressed by OnPointerDown()
};

/// Lock on something that isn't available yet. It breaks open when that becomes available.
class UnlockIcon final : public Engine::Component {
public:
    /// Shows the lock, or lets it break if `isLocked` is false. Does nothing while it is breaking.
    void Enable(bool isLocked, const std::function<void()>& onUnlockAnimationStarted = {});
    /// Called by the animation at its end.
    void OnAnimationFinished();

    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<Engine::Animator> animator;
    std::string breakSound = "[CC-Audio] chain_break";
    bool isBreaking = false;
};

} // namespace Dodi
