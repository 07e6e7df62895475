#pragma once

#include "match3/editor/BoardMarks.h"
#include "match3/rules/guide/GuideData.h"
#include "match3/tools/ToolWindow.h"

namespace Puzzle::Match3 {

class EditedLevel;

/// The window for the guide through a level, step by step. Cells and the place of the text are chosen on the board.
class GuideEditor final {
public:
    explicit GuideEditor(EditedLevel& level);

    void Show();
    bool IsShown() const { return window.IsShown() || IsChoosing(); }

    /// As long as this is so, clicks on the board belong to the guide.
    bool IsChoosing() const { return bar.IsShown(); }
    /// In cells; the middle of each has whole numbers.
    void Click(Base::Vector2 point);
    std::vector<BoardMarks::Mark> Marks() const;

private:
    enum class Mode { Highlight, Swipe, Tap, Text };

    void Draw();
    void DrawStep(std::size_t index);
    void Save();
    void ChooseOnBoard(std::size_t index, Mode newMode);
    /// The cells that are chosen now, or null for the text.
    std::vector<FixedVector2>* Cells(Mode ofMode) const;

    EditedLevel& level;
    ToolWindow window, bar;
    std::vector<std::shared_ptr<GuideStepData>> steps;
    GuideStepData* chosen = nullptr; // whose cells are chosen
    Mode mode = Mode::Highlight;
};

} // namespace Puzzle::Match3
