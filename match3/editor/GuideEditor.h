#pragma once

#include "base/Signal.h"
#include "match3/editor/BoardMarks.h"
#include "match3/rules/guide/GuideData.h"
#include "match3/tools/ToolWindow.h"

namespace Puzzle::Match3 {

class EditedLevel;

/// The window for the guide through a level, step by step. Cells and the place of the text are chosen on the board.
class GuideEditor final {
public:
    GuideEditor(EditedLevel& level, BoardMarks& marks);

    void Show();
    void Hide();
    bool IsShown() const { return window.IsShown() || IsChoosing(); }

    /// Cells, or the place of the text.
    bool IsChoosing() const { return bar.IsShown(); }
    void ShowOnBoard();

private:
    enum class Mode { Highlight, Swipe, Tap, Text };

    void Select(CellPosition cell);
    void Draw();
    void DrawStep(std::size_t index);
    void Save();
    void ChooseOnBoard(std::size_t index, Mode newMode);
    void FinishChoice();
    /// The cells that are chosen now, or null for the text.
    std::vector<FixedVector2>* Cells(Mode ofMode) const;

    EditedLevel& level;
    BoardMarks& marks;
    ToolWindow window, bar;
    Base::Connection choosing;
    std::vector<std::shared_ptr<GuideStepData>> steps;
    GuideStepData* chosen = nullptr; // whose cells are chosen
    Mode mode = Mode::Highlight, lastOfCells = Mode::Highlight;
};

} // namespace Puzzle::Match3
