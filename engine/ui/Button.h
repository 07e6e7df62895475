#pragma once

#include "base/Signal.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Control.h"

#include <string>
#include <vector>

namespace Engine {

class ToggleGroup;

/// Calls an action of a component, as a template wires it.
struct WiredAction {
    Ref<SceneObject> object;
    std::string action, text;
    double number = 0;

    void Call() const;
    void Describe(Base::Fields& f) { FIELDS(f, object, action, text, number); }
};

class Button : public Control, public ClickHandler {
public:
    /// For the handlers that code adds; Clicked.DisconnectAll() leaves what the template has wired.
    Base::Signal<> Clicked;

    /// So many seconds after a click there is no other one, so that two quick taps count as one.
    float rest = 0;
    bool IsResting() const;
    /// Also after a touch that has pressed nothing.
    void Rest();

    /// Does what a click does, when the button can be used.
    void Press();

    void OnClick(PointerEvent& event) override;

    void Describe(Base::Fields& f) override;

private:
    std::vector<WiredAction> actions;
    double restsUntil = 0;
};

/// A switch. Its mark, if it has one, is active while it is on.
class Toggle : public Control, public ClickHandler {
public:
    Base::Signal<bool> Changed;

    bool IsOn() const { return isOn; }
    void SetOn(bool value) { Set(value, true); }
    /// Without raising Changed, here or in the rest of its group.
    void SetOnSilently(bool value) { Set(value, false); }

    void SetMark(SceneObject* value);

    void OnClick(PointerEvent& event) override;

    void Describe(Base::Fields& f) override;
    void FieldsChanged() override;

protected:
    void Enabled() override;

private:
    friend class ToggleGroup;
    void Set(bool value, bool tells);

    bool isOn = false;
    Ref<SceneObject> mark;
};

/// Of the toggles below its object only one is on.
class ToggleGroup final : public Component {
public:
    /// Whether the player may switch the last one off.
    bool allowsNone = false;

    /// The one that is on, or none.
    Toggle* Chosen() const;

    void Describe(Base::Fields& f) override { FIELDS(f, allowsNone); }

private:
    friend class Toggle;
    void SwitchOffOthers(const Toggle& chosen, bool tells);
};

} // namespace Engine
