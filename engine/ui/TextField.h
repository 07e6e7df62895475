#pragma once

#include "base/Signal.h"
#include "engine/input/Keys.h"
#include "engine/ui/Control.h"

#include <string>

namespace Engine {

struct TextHolder;

/// Text that the player can edit. Only one field at a time is edited; a press elsewhere, Return or Escape ends it.
class TextField final : public Control, public ClickHandler {
public:
    /// Maximum number of letters; 0 = no limit.
    int longest = 0;

    Base::Signal<const std::string&> Changed;
    /// Raised with the text when the player has finished editing.
    Base::Signal<const std::string&> EditingEnded;

    const std::string& Text() const { return text; }
    void SetText(std::string value) { Set(std::move(value), true); }
    /// Sets the text without raising Changed.
    void SetTextSilently(std::string value) { Set(std::move(value), false); }

    /// `newLabel` shows the text, `newHint` is active while the text is empty. Both may be null.
    void SetParts(TextHolder* newLabel, SceneObject* newHint);

    Base::Signal<bool> FocusChanged;
    bool IsFocused() const { return isFocused; }
    void Focus();
    void Unfocus();
    /// Lets the next input replace the whole text. Only has an effect while the field is edited.
    void SelectAll();

    void OnClick(PointerEvent& event) override;

    void Describe(Base::Fields& f) override;
    void FieldsChanged() override;

protected:
    void Enabled() override;
    void Disabled() override;
    void Update() override;

private:
    void Set(std::string value, bool raisesChanged);
    void Type(const std::string& typed);
    void HandleKey(Key key);
    void Paste();
    void EndEditing();
    void Show();

    std::string text;
    std::size_t caret = 0; // in bytes, never inside a letter
    bool isFocused = false, isAllSelected = false;
    double focusedAt = 0; // by Clock::SteadyNow()
    Ref<TextHolder> label;
    Ref<SceneObject> hint;
    Base::Connections typing;
};

} // namespace Engine
