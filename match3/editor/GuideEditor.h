#pragma once

#include "base/Signal.h"
#include "match3/editor/BoardMarks.h"
#include "match3/rules/guide/GuideData.h"
#include "match3/tools/ToolWindow.h"

namespace Puzzle::Match3 {

class EditedLevel;

/// Window in which designers edit the tutorial of a level, step by step. Cells and the position of the text are chosen
/// on the board.
class GuideEditor final {
public:
    GuideEditor(EditedLevel& level, BoardMarks& marks);

    void Show();
    void Save();
    void Hide();
    bool IsShown() const { return window.IsShown() || IsChoosing(); }

    /// True while the designer chooses cells, or the position of the text, on the board.
    bool IsChoosing() const { return bar.IsShown(); }
    void ShowOnBoard();

private:
    enum class Mode { Highlight, Swipe, Tap, Text };

    void Select(CellPosition cell);
    void Draw();
    void DrawStep(std::size_t index);
    void ChooseOnBoard(std::size_t index, Mode newMode);
    void FinishChoice();
    /// Returns the cells that are chosen in this mode, or null if the step has none.
    std::vector<FixedVector2>* Cells(Mode cellMode) const;

    EditedLevel& level;
    BoardMarks& marks;
    ToolWindow window, bar;
    Base::Connection cellSelection;
    std::vector<std::shared_ptr<GuideStepData>> steps;
    GuideStepData* editedStep = nullptr; // step that is edited on the board
    Mode mode = Mode::Highlight, lastCellMode = Mode::Highlight;
};

} // namespace Puzzle::Match3
