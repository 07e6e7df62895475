#pragma once

#include "base/Signal.h"
#include "engine/scene/Component.h"

#include <memory>
#include <vector>

namespace Engine {
class Button;
class Image;
class Slider;
class Sprite;
class Toggle;
} // namespace Engine

namespace Dodi {

/// Switch with an animation: its look for "off" fades out when it is switched on.
class SwitchToggle final : public Engine::Component {
public:
    Base::Signal<bool> OnSwitch;

    /// Also raises OnSwitch.
    void SetState(bool isOn);
    /// Changes only the look, within `duration` seconds.
    void DoSwitch(bool isOn, float duration) const;

    void Describe(Base::Fields& f) override;

protected:
    void Enabled() override;
    void Disabled() override { changes.Disconnect(); }

private:
    void Switched(bool isOn) const;

    Engine::Ref<Engine::Toggle> toggle;
    Engine::Ref<Engine::Image> handle, offBg;
    float switchTime = 0.15f; // seconds
    Base::Connection changes;
};

/// Shows one of several objects. Its button can only be clicked while one is shown.
class VariantsSelector final : public Engine::Component {
public:
    Base::Signal<VariantsSelector&> OnClicked;

    /// Shows the variant with this number, from 0 on. Any other number shows none.
    void SelectVariant(int number);
    /// Calls SelectVariant() for all selectors below an object.
    static void SelectBelow(const Engine::SceneObject& object, int number);
    void SetActiveVariant(bool isActive);

    int VariantsAmount() const { return static_cast<int>(variants.size()); }
    /// Returns -1 if there is none.
    int ActiveVariantNumber() const { return activeNumber; }
    Engine::SceneObject* ActiveVariant() const;

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    void RefreshButton() const;

    std::vector<Engine::Ref<Engine::SceneObject>> variants;
    Engine::Ref<Engine::Button> clickHandler;
    int activeNumber = -1;
};

/// Row of tabs that join each other: the first and the last one are round outside.
class TabRow final : public Engine::Component {
public:
    void Describe(Base::Fields& f) override;

protected:
    void Update() override;

private:
    std::shared_ptr<Engine::Sprite> activeCorner, inactiveCorner, activeCenter, inactiveCenter;
};

/// A progress bar that shows a little as soon as there is anything, and is full only at the end.
class PaddingProgressBar final : public Engine::Component {
public:
    float Value() const { return value; }
    /// From 0 to 1.
    void SetValue(float newValue);
    /// Sets the fraction of the bar that something else covers at its right end.
    void SetRightPadding(float fraction);

    void Describe(Base::Fields& f) override;
    void FieldsChanged() override { SetValue(value); }

protected:
    void Created() override { SetValue(value); }

private:
    float value = 0, leftPaddingValue = 0, rightPaddingValue = 0;
};

/// Round progress bar, with a gap where it begins and ends.
class CirclePaddingProgressBar final : public Engine::Component {
public:
    float Value() const { return value; }
    /// From 0 to 1. Does nothing if the value is the same, so that 0 at first leaves the template's picture.
    void SetValue(float newValue);
    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<Engine::Image> filler;
    float culledBarPartPercent = 0.19f; // the gap, as a share of the circle
    float value = 0;
};

} // namespace Dodi
