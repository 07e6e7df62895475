/*
 * Builds the rows of the window anew for each Show, with the current value and callback.
 */
#include "spare/match3/editor/InputNumberPanel.h"

#include "base/Text.h"

namespace Puzzle::Match3 {

InputNumberPanel::InputNumberPanel() : window("Number", {}, {700, 230}, ToolWindow::Around::Closed) {}

void InputNumberPanel::Show(int value, std::function<void(int)> callback) {
    // Shared by the text field and the button, which both outlive this call.
    const auto text = std::make_shared<std::string>(std::to_string(value));
    const auto apply = [this, text, callback = std::move(callback)] {
        const auto number = Base::ParseNumber<int>(*text);
        // The window stays open, so the designer can correct the text.
        if (!number) return;
        Hide();
        if (callback) callback(*number);
    };
    window.Clear();
    window.AddRow({{.text = *text, .onTyped = [text](const std::string& typed) { *text = typed; }}});
    window.AddRow({{"Применить", apply}, {"Отменить", [this] { Hide(); }}});
    window.Show(true);
}

} // namespace Puzzle::Match3
