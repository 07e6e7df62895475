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

/// A switch that says in a movement whether it is on: what it looks like when it is off fades away.
class SwitchToggle final : public Engine::Component {
public:
    Base::Signal<bool> OnSwitch;

    void SetState(bool isOn);
    /// Only the look.
    void DoSwitch(bool isOn, float duration) const;

    void Describe(Base::Fields& f) override;

protected:
    void Enabled() override;
    void Disabled() override { changes.Disconnect(); }

private:
    void Switched(bool isOn) const;

    Engine::Ref<Engine::Toggle> toggle;
    Engine::Ref<Engine::Image> handle, offBg;
    float switchTime = 0.15f;
    Base::Connection changes;
};

/// Shows one of several objects. It can be clicked while there is one.
class VariantsSelector final : public Engine::Component {
public:
    Base::Signal<VariantsSelector&> OnClicked;

    /// Any other number shows none.
    void SelectVariant(int number);
    /// The same for all that lie below an object.
    static void SelectBelow(const Engine::SceneObject& object, int number);
    void SetActiveVariant(bool isActive);

    int VariantsAmount() const { return static_cast<int>(variants.size()); }
    /// -1 for none.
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

/// Tabs that join each other: those at the ends of what is seen of the row are round outside.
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
    /// A share of the bar that something else covers.
    void SetRightPadding(float share);

    void Describe(Base::Fields& f) override;
    void FieldsChanged() override { SetValue(value); }

protected:
    void Created() override { SetValue(value); }

private:
    float value = 0, leftPaddingValue = 0, rightPaddingValue = 0;
};

/// A round one, with a gap in the circle where it begins and ends.
class CirclePaddingProgressBar final : public Engine::Component {
public:
    float Value() const { return value; }
    /// From 0 to 1. One that has not changed leaves the template's picture.
    void SetValue(float newValue);
    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<Engine::Image> filler;
    float culledBarPartPercent = 0.19f; // the gap, as a share of the circle
    float value = 0;
};

} // namespace Dodi
