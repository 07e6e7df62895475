#pragma once

#include "base/Signal.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Button.h"

namespace Engine {

struct TextHolder;

/// Shows the chosen one of several texts, and all of them to choose from when it is pressed.
class DropDown final : public Button {
public:
    /// The number of the option that was chosen.
    Base::Signal<int> Changed;

    const std::vector<std::string>& Options() const { return options; }
    void SetOptions(std::vector<std::string> value);

    /// -1 while there is no option.
    int Value() const { return value; }
    void SetValue(int newValue) { Set(newValue, true); }
    /// Without raising Changed.
    void SetValueSilently(int newValue) { Set(newValue, false); }

    /// What shows the chosen text, and the entry that is copied for each option. The entry's parent is the list,
    /// which is active while the player chooses.
    void SetParts(TextHolder* newLabel, Button* newEntry);

    bool IsOpen() const { return !entries.empty(); }
    void Open();
    void Close();

    void OnClick(PointerEvent& event) override;

    void Describe(Base::Fields& f) override;
    void FieldsChanged() override;

protected:
    void Enabled() override;
    void Disabled() override;
    void Update() override;

private:
    void Set(int newValue, bool tells);
    void Show();
    /// The entry's parent.
    SceneObject* List() const { return entry ? entry->Object().Parent() : nullptr; }

    std::vector<std::string> options;
    int value = -1;
    Ref<TextHolder> label;
    Ref<Button> entry;
    std::vector<Ref<Button>> entries;
};

} // namespace Engine
