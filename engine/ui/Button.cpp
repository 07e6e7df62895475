/*
 * Turns clicks into the work of buttons and toggles. A click that is accepted is first reported
 * through the Pressed signal of App().ui; then a button calls its wired actions and raises
 * Clicked, while a toggle changes its state. Changes by click and by code meet in Toggle::Set(),
 * which works with the ToggleGroup above to turn the other toggles off.
 */
#include "engine/ui/Button.h"

#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/scene/Actions.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "engine/ui/Ui.h"

namespace Engine {

/// Raises Pressed, which plays the sound. If that fails, the control does its work all the same.
static void ReportPress(const Control& control) {
    App().ui.Pressed.RaiseGuarded([&] { Log::Exception("a press of '" + control.Object().Name() + "'"); }, control);
}

void WiredAction::Call() const {
    if (object && !CallAction(*object, action, {text, number}))
        Log::Warning("'" + object->Name() + "' has no action '" + action + "'");
}

// --- Button

bool Button::IsResting() const { return App().clock.SteadyNow() < restsUntil; }

// With a rest of 0.5, a call at 10.0 blocks presses until just before 10.5. With 0, the next press
// is accepted at once.
void Button::Rest() { restsUntil = App().clock.SteadyNow() + rest; }

void Button::Press() {
    if (!CanBeUsed() || IsResting()) return;
    // Begins before any handler runs, so that a press from inside one is ignored too if `rest` is
    // above 0.
    Rest();
    ReportPress(*this);
    // A handler may destroy the button or change its actions.
    const auto wired = actions;
    for (const WiredAction& action : wired) action.Call();
    Clicked.RaiseGuarded([this] { Log::Exception("a click on '" + Object().Name() + "'"); });
}

void Button::OnClick(PointerEvent& event) {
    if (event.button == 0) Press();
}

void Button::Describe(Base::Fields& f) {
    Control::Describe(f);
    FIELDS(f, rest);
    f("actions", actions, {.count = 0});
    f.Action<&Button::Press>("Press", this);
}

// --- Toggle

void Toggle::Set(bool value, bool raisesChanged) {
    // This also ends the recursion through the group: toggles that are already off return here.
    if (value == isOn) return;
    isOn = value;
    ShowMark();
    // The others are turned off before Changed is raised, so its handlers find the group settled.
    // With raisesChanged, the others report false before this one reports true.
    if (auto* group = Object().GetAbove<ToggleGroup>(); group && isOn) group->SwitchOffOthers(*this, raisesChanged);
    if (raisesChanged) Changed.RaiseGuarded([this] { Log::Exception("a change of '" + Object().Name() + "'"); }, isOn);
}

void Toggle::ShowMark() const {
    if (mark) mark->SetActive(isOn);
}

void Toggle::SetMark(SceneObject* value) {
    mark = value;
    FieldsChanged();
}

void Toggle::OnClick(PointerEvent& event) {
    if (event.button != 0 || !CanBeUsed()) return;
    const auto* group = Object().GetAbove<ToggleGroup>();
    // Returns before the press is reported, so a click that can't turn the toggle off makes no
    // sound. SetOn(false) from code is not held back by this.
    if (isOn && group && !group->allowsNone) return;
    ReportPress(*this);
    SetOn(!isOn);
}

void Toggle::Enabled() {
    Control::Enabled();
    ShowMark();
}

void Toggle::FieldsChanged() {
    Control::FieldsChanged();
    ShowMark();
}

void Toggle::Describe(Base::Fields& f) {
    Control::Describe(f);
    FIELDS(f, isOn, mark);
}

Toggle* ToggleGroup::Chosen() const {
    for (Toggle* toggle : Object().GetAllBelow<Toggle>())
        if (toggle->IsOn()) return toggle;
    return nullptr;
}

void ToggleGroup::SwitchOffOthers(const Toggle& chosen, bool raisesChanged) {
    // Includes inactive toggles, since one that stayed on would stand beside the chosen one when
    // its object is activated again.
    for (Toggle* toggle : Object().GetAllBelow<Toggle>(Inactive::Too))
        if (toggle != &chosen) toggle->Set(false, raisesChanged);
}

} // namespace Engine
