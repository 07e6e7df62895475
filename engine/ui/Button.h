#pragma once

#include "base/Signal.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Control.h"

#include <string>
#include <vector>

namespace Engine {

class ToggleGroup;

/// Action of a component that a button calls, as set in its template.
struct WiredAction {
    Ref<SceneObject> object;
    std::string action, text;
    double number = 0;

    void Call() const;
    void Describe(Base::Fields& f) { FIELDS(f, object, action, text, number); }
};

class Button : public Control, public ClickHandler {
public:
    /// For handlers that code adds. The actions from the template are independent of it, so DisconnectAll() keeps them.
    Base::Signal<> Clicked;

    /// Seconds after a click during which the button ignores further clicks, so that two quick taps count as one.
    float rest = 0;
    bool IsResting() const;
    /// Ignores clicks for `rest` seconds from now on, whether or not there was a click.
    void Rest();

    /// Does what a click does, unless the button is disabled or ignores clicks at the moment.
    void Press();

    void OnClick(PointerEvent& event) override;

    void Describe(Base::Fields& f) override;

private:
    std::vector<WiredAction> actions;
    double restsUntil = 0;
};

/// Switch that is on or off. Its mark, an optional object, is active while the toggle is on.
class Toggle : public Control, public ClickHandler {
public:
    Base::Signal<bool> Changed;

    bool IsOn() const { return isOn; }
    void SetOn(bool value) { Set(value, true); }
    /// Does not raise Changed, neither here nor for the toggles of the same group that are turned off.
    void SetOnSilently(bool value) { Set(value, false); }

    void SetMark(SceneObject* value);

    void OnClick(PointerEvent& event) override;

    void Describe(Base::Fields& f) override;
    void FieldsChanged() override;

protected:
    void Enabled() override;

private:
    friend class ToggleGroup;
    void Set(bool value, bool raisesChanged);
    void ShowMark() const;

    bool isOn = false;
    Ref<SceneObject> mark;
};

/// Lets only one of the toggles below its object be on.
class ToggleGroup final : public Component {
public:
    /// Whether the player may turn off the toggle that is on.
    bool allowsNone = false;

    /// Returns the toggle that is on, or null.
    Toggle* Chosen() const;

    void Describe(Base::Fields& f) override { FIELDS(f, allowsNone); }

private:
    friend class Toggle;
    void SwitchOffOthers(const Toggle& chosen, bool raisesChanged);
};

} // namespace Engine
