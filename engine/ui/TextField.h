#pragma once

#include "base/Signal.h"
#include "engine/input/Keys.h"
#include "engine/ui/Control.h"

#include <string>

namespace Engine {

struct TextHolder;

/// A text that the player types. One field at a time is edited: a press elsewhere, Return or Escape ends it.
class TextField final : public Control, public ClickHandler {
public:
    /// How many letters it takes at most; 0 is no limit.
    int longest = 0;

    Base::Signal<const std::string&> Changed;
    /// The player is done with the text.
    Base::Signal<const std::string&> EditingEnded;

    const std::string& Text() const { return text; }
    void SetText(std::string value) { Set(std::move(value), true); }
    /// Without raising Changed.
    void SetTextSilently(std::string value) { Set(std::move(value), false); }

    /// What shows the text, and what is there while it is empty.
    void SetParts(TextHolder* newLabel, SceneObject* newHint);

    Base::Signal<bool> FocusChanged;
    bool IsFocused() const { return isFocused; }
    void Focus();
    void Unfocus();
    /// What the player types next replaces the text that he is editing.
    void SelectAll();

    void OnClick(PointerEvent& event) override;

    void Describe(Base::Fields& f) override;
    void FieldsChanged() override;

protected:
    void Enabled() override;
    void Disabled() override;
    void Update() override;

private:
    void Set(std::string value, bool tells);
    void Type(const std::string& typed);
    void Take(Key key);
    void EndEditing();
    void Show();

    std::string text;
    std::size_t caret = 0; // in bytes, never inside a letter
    bool isFocused = false, isAllSelected = false;
    Ref<TextHolder> label;
    Ref<SceneObject> hint;
    Base::Connections typing;
};

} // namespace Engine
