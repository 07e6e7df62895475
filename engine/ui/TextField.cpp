/*
 * Edits a single line of UTF-8 text, with a caret that is a byte index and must stay at the
 * beginning of a letter. Focus() subscribes to typed text and keys; Type() and HandleKey() build a
 * changed copy, move the caret and pass the copy to Set(), which limits it, redraws and raises
 * Changed. Unfocus() only asks the input to end typing, and EndEditing(), which Focus() has handed
 * to the input, resets the state. Show() draws the caret as a bar in the label, never in the text
 * itself.
 */
#include "engine/ui/TextField.h"

#include "engine/app/Application.h"
#include "engine/app/Device.h"
#include "engine/app/Log.h"
#include "engine/input/Input.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "engine/ui/TextHolder.h"

#include <algorithm>

namespace Engine {

namespace {

// In UTF-8 the bytes after the first one of a letter have the form 10xxxxxx. In "é", which is C3
// A9, only C3 begins a letter, so LetterAfter() goes from 0 to 2.
bool BeginsLetter(char byte) { return (byte & 0xC0) != 0x80; }

std::size_t LetterAfter(const std::string& text, std::size_t index) {
    if (index < text.size()) ++index;
    while (index < text.size() && !BeginsLetter(text[index])) ++index;
    return index;
}

std::size_t LetterBefore(const std::string& text, std::size_t index) {
    if (index > 0) --index;
    while (index > 0 && !BeginsLetter(text[index])) --index;
    return index;
}

int CountLetters(const std::string& text) { return static_cast<int>(std::ranges::count_if(text, BeginsLetter)); }

std::string FirstLetters(const std::string& text, int count) {
    std::size_t end = 0;
    // A count of 0 or less gives an empty text, and one beyond the end gives the whole text, since
    // LetterAfter() stays at the end.
    for (int i = 0; i < count; ++i) end = LetterAfter(text, end);
    return text.substr(0, end);
}

} // namespace

void TextField::SetParts(TextHolder* newLabel, SceneObject* newHint) {
    label = newLabel;
    hint = newHint;
    Show();
}

void TextField::Set(std::string value, bool raisesChanged) {
    if (longest > 0) value = FirstLetters(value, longest);
    if (value == text) return;
    text = std::move(value);
    // During editing the caret stays where it is as far as the new text allows, then steps back if
    // it would split a letter. Without the focus it waits at the end.
    caret = isFocused ? std::min(caret, text.size()) : text.size();
    while (caret > 0 && caret < text.size() && !BeginsLetter(text[caret])) --caret;
    Show();
    if (raisesChanged) Changed.RaiseGuarded([this] { Log::Exception("a change of '" + Object().Name() + "'"); }, text);
}

void TextField::Show() {
    if (label) {
        const bool hasCaret = isFocused && !isAllSelected;
        label->SetText(hasCaret ? text.substr(0, caret) + "|" + text.substr(caret) : text);
        label->SetSelected(isAllSelected);
    }
    if (hint) hint->SetActive(text.empty());
}

// --- editing

void TextField::Focus() {
    if (!CanBeUsed()) return;
    Input& input = App().input;
    if (isFocused) return input.TypingWanted.Raise(true); // the player has closed the on-screen keyboard
    input.BeginTyping([this] { EndEditing(); });
    isFocused = true;
    focusedAt = App().clock.SteadyNow();
    caret = text.size();
    typing += input.TextTyped.Subscribe([this](const std::string& typed) { Type(typed); });
    typing += input.KeyPressed.Subscribe([this](Key key) { HandleKey(key); });
    Show();
    FocusChanged.RaiseGuarded([this] { Log::Exception("the focus of '" + Object().Name() + "'"); }, true);
}

void TextField::Unfocus() {
    if (isFocused) App().input.EndTyping();
}

void TextField::SelectAll() {
    isAllSelected = isFocused && !text.empty();
    caret = text.size();
    Show();
}

void TextField::EndEditing() {
    // The state is reset and the subscriptions are dropped before the signals, so handlers of
    // EditingEnded find a field without the focus.
    isFocused = isAllSelected = false;
    typing.Clear();
    Show();
    EditingEnded.RaiseGuarded([this] { Log::Exception("the end of editing '" + Object().Name() + "'"); }, text);
    FocusChanged.RaiseGuarded([this] { Log::Exception("the focus of '" + Object().Name() + "'"); }, false);
}

void TextField::Type(const std::string& typed) {
    // A selection is replaced: the old text goes without raising Changed, so listeners hear only
    // of the final text.
    if (std::exchange(isAllSelected, false)) {
        text.clear();
        caret = 0;
    }
    // With a limit of 5 and the text "abcd", typing "xyz" adds only "x".
    const std::string fitting = longest > 0 ? FirstLetters(typed, longest - CountLetters(text)) : typed;
    std::string value = text;
    value.insert(caret, fitting);
    // Moved before Set(), which draws the caret and would otherwise show it in front of the new
    // letters.
    caret += fitting.size();
    Set(std::move(value), true);
}

void TextField::HandleKey(Key key) {
    if ((key == Key::Backspace || key == Key::Delete) && std::exchange(isAllSelected, false)) return Set("", true);
    const Input& input = App().input;
    const bool isControlHeld = input.IsHeld(Key::LeftControl) || input.IsHeld(Key::RightControl);
    if (isControlHeld && key == Key('v')) return Paste();
    if (isControlHeld && key == Key('a')) return SelectAll();
    std::string value = text;
    switch (key) {
    case Key::Return:
    case Key::KeypadEnter:
    case Key::Escape: return Unfocus();
    case Key::Left: caret = LetterBefore(text, caret); break;
    case Key::Right: caret = LetterAfter(text, caret); break;
    case Key::Home: caret = 0; break;
    case Key::End: caret = text.size(); break;
    case Key::Backspace: {
        // In "aéb" with the caret at 3, the letter begins at 1, so two bytes are removed. At the
        // beginning nothing is removed, and Set() ignores the equal text.
        const std::size_t from = LetterBefore(text, caret);
        value.erase(from, caret - from);
        caret = from;
        return Set(std::move(value), true);
    }
    case Key::Delete: value.erase(caret, LetterAfter(text, caret) - caret); return Set(std::move(value), true);
    default: return; // the key's letter arrives by TextTyped
    }
    // Reached only by the keys that move the caret. Other keys leave the selection, so that the
    // letter that follows can replace it.
    isAllSelected = false;
    Show();
}

void TextField::Paste() {
    std::string pasted = App().device.pasteText ? App().device.pasteText() : "";
    // The byte has to be unsigned: where char is signed, bytes from 0x80 on would be negative, and
    // letters beyond ASCII would be dropped. "a", a line break and "b" become "ab".
    std::erase_if(pasted, [](unsigned char byte) { return byte < ' ' || byte == 127; }); // a field has a single line
    if (!pasted.empty()) Type(pasted);
}

void TextField::Update() {
    const Input& input = App().input;
    // Only a new press outside the rectangle ends the editing, and one that follows too quickly on
    // the focus is ignored.
    if (!isFocused || !input.WentDown() || input.IsTooQuickFor(focusedAt)) return;
    if (!Object().Rectangle()->IsAt(input.PointerPosition())) Unfocus();
}

void TextField::OnClick(PointerEvent& event) {
    if (event.button == 0) Focus();
}

void TextField::Enabled() {
    Control::Enabled();
    Show();
}

void TextField::Disabled() {
    // Typing must end first, because the input's callback and the subscriptions hold a pointer to
    // this field.
    Unfocus();
    Control::Disabled();
}

void TextField::FieldsChanged() {
    Control::FieldsChanged();
    Show();
}

void TextField::Describe(Base::Fields& f) {
    Control::Describe(f);
    FIELDS(f, text, longest, label, hint);
}

} // namespace Engine
