/*
 * Keeps a chosen index, shows its text in a label, and opens a list with one copy of the entry per
 * option. `entries` holds the copies and also tells whether the list is open. Each way of closing
 * passes through Close(), which ends in Show().
 */
#include "engine/ui/DropDown.h"

#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/input/Input.h"
#include "engine/scene/Copy.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/TextHolder.h"

#include <algorithm>

namespace Engine {

namespace {
constexpr int OrderOfOpenList = 30000;
}

void DropDown::SetParts(TextHolder* newLabel, Button* newEntry) {
    label = newLabel;
    entry = newEntry;
    Show();
}

void DropDown::SetOptions(std::vector<std::string> newOptions) {
    // Closes while the old options still fit `value`, because Close() calls Show(), which uses it
    // as an index.
    Close();
    options = std::move(newOptions);
    // With 3 options left, a value of 4 becomes 2 and -1 becomes 0. Without options both limits
    // are -1. Changed is not raised.
    value = std::clamp(value, options.empty() ? -1 : 0, static_cast<int>(options.size()) - 1);
    Show();
}

void DropDown::Set(int newValue, bool tells) {
    newValue = std::clamp(newValue, options.empty() ? -1 : 0, static_cast<int>(options.size()) - 1);
    if (newValue == value) return;
    value = newValue;
    Show();
    if (tells) Changed.RaiseGuarded([this] { Log::Exception("a choice of '" + Object().Name() + "'"); }, value);
}

void DropDown::Show() {
    if (label) label->SetText(value < 0 ? std::string() : options[static_cast<std::size_t>(value)]);
    // While the list is open only the label is updated, as the list must stay active.
    if (IsOpen() || !List()) return;
    entry->Object().SetActive(false);
    List()->SetActive(false);
}

void DropDown::Open() {
    if (IsOpen() || !List() || options.empty() || !CanBeUsed()) return;
    SceneObject& list = *List();
    list.SetActive(true);
    // The order of its own has the list drawn separately, and such a canvas needs its own
    // HitTester to take touches.
    list.GetOrAdd<Canvas>().SetOwnOrder(OrderOfOpenList);
    list.GetOrAdd<HitTester>();
    for (std::size_t i = 0; i < options.size(); ++i) {
        Button& added = Copy(*entry, &list);
        entries.emplace_back(&added);
        if (auto* text = added.Object().GetBelow<TextHolder>(Inactive::Too)) text->SetText(options[i]);
        added.Clicked
            .Subscribe([this, i] {
                // The list is already closed when listeners of Changed run.
                Close();
                SetValue(static_cast<int>(i));
            })
            .Release();
        added.Object().SetActive(true);
    }
}

void DropDown::Close() {
    // Empties `entries` before anything is destroyed, so that IsOpen() is false and Show() goes on
    // to hide the list.
    for (auto& added : std::exchange(entries, {}))
        if (added) added->Object().Destroy();
    Show();
}

void DropDown::OnClick(PointerEvent& event) {
    Button::OnClick(event);
    if (event.button != 0) return;
    IsOpen() ? Close() : Open();
}

void DropDown::Update() {
    if (!IsOpen() || !App().input.WentDown()) return;
    const auto point = App().input.PointerPosition();
    // A press on the drop-down itself is left to OnClick(). If it closed the list here, the click
    // that follows would open it again.
    if (!Object().Rectangle()->IsAt(point) && !List()->Rectangle()->IsAt(point)) Close();
}

void DropDown::Enabled() {
    Button::Enabled();
    Show();
}

void DropDown::Disabled() {
    Close();
    Button::Disabled();
}

void DropDown::FieldsChanged() {
    Button::FieldsChanged();
    Show();
}

void DropDown::Describe(Base::Fields& f) {
    Button::Describe(f);
    f("options", options)("value", value)("label", label)("entry", entry, {.child = "List/Entry"});
}

} // namespace Engine
