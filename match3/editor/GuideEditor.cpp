/*
 * Edits copies of a level's tutorial steps and hands them back as one command. Show fills `steps`,
 * the rows of the window change them in place, and Save passes them to the level. To pick cells or
 * a text position, ChooseOnBoard swaps the window for a small bar and points editedStep at the
 * step; Select then toggles cells until FinishChoice brings the window back.
 */
#include "match3/editor/GuideEditor.h"

#include "base/Text.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Languages.h"
#include "match3/editor/EditedLevel.h"
#include "match3/rules/composition/RulesSettings.h"
#include "match3/rules/guide/GuideSteps.h"

#include <algorithm>

namespace Puzzle::Match3 {

namespace {

/// Returns the id of a tutorial that the game defines, or null for a step with plain cells.
std::string* IdOf(GuideStepData& step) {
    if (auto* custom = dynamic_cast<CustomGuideStepData*>(&step)) return &custom->Id;
    auto* boardStep = dynamic_cast<CustomM3GuideStepData*>(&step);
    return boardStep ? &boardStep->Id : nullptr;
}

} // namespace

GuideEditor::GuideEditor(EditedLevel& level, BoardMarks& marks)
    : level(level), marks(marks), window("Guide", {0, -40}, {1100, 2300}, ToolWindow::Around::ClosedBelow),
      bar("Guide on the board", {0, -1050}, {1100, 220}),
      cellSelection(level.CellSelected.Subscribe([this](CellPosition cell) { Select(cell); })) {}

// Starts again from the level's present steps, so edits that were not saved before are dropped.
void GuideEditor::Show() {
    steps.clear();
    for (auto& step : level.Board().GetComponent<IGuideBoardComponent>()->Data().StepDatas)
        steps.push_back(OrderedSerializer::CopyClass(*step));
    level.Mode = ChangeEditorMode::Edit;
    Draw();
    window.Show(true);
}

void GuideEditor::Hide() {
    window.Show(false);
    // Must be asked before the bar is hidden, since IsChoosing reads the bar. Outside a choice the
    // marks, which belong to the caller, are left alone.
    if (!IsChoosing()) return;
    bar.Show(false);
    marks.ShowMarks({});
    marks.ShowFade(level.Board(), {});
    marks.HideText();
}

void GuideEditor::Save() {
    Hide();
    level.Action(ChangeGuideCommand{steps});
}

// Buttons capture step indices and text fields capture references into the steps, so a change to
// the order or length of the list has to be followed by a redraw.
void GuideEditor::Draw() {
    window.Clear();
    window.AddRow({{"Сохранить", [this] { Save(); }}});
    for (std::size_t i = 0; i < steps.size(); ++i) DrawStep(i);
    // `make` runs when the button is pressed, not when it is drawn, so two presses add two
    // separate steps.
    const auto add = [this](const char* name, auto make) {
        return ToolWindow::Button{name, [this, make] {
                                      steps.push_back(make());
                                      Draw();
                                  }};
    };
    window.AddRow({add("+ Ход", [] { return std::make_shared<Match3GuideStepData>(); }),
                   add("+ Особый", [] { return std::make_shared<CustomGuideStepData>(); }),
                   add("+ Особый на поле", [] { return std::make_shared<CustomM3GuideStepData>(); })});
}

void GuideEditor::DrawStep(std::size_t index) {
    GuideStepData& step = *steps[index];
    // An index out of range only redraws. For the first step, index - 1 wraps round to the largest
    // size_t and fails the comparison; for the last of 3 steps, 3 < 3 fails too.
    const auto swap = [this, index](std::size_t other) {
        return [this, index, other] {
            if (other < steps.size()) std::swap(steps[index], steps[other]);
            Draw();
        };
    };
    // Typing goes straight into the step, without a redraw. The reference survives reordering
    // because `steps` holds pointers and the step objects stay where they are.
    const auto field = [](std::string& text) {
        return ToolWindow::Button{.text = text, .onTyped = [&text](const std::string& typed) { text = typed; }};
    };
    // isMarked is the value at drawing time, so the press has to redraw to show the new state.
    const auto toggle = [this](const char* name, bool& flag) {
        const auto act = [this, &flag] {
            flag = !flag;
            Draw();
        };
        return ToolWindow::Button{.text = name, .onPressed = act, .isMarked = flag};
    };
    const auto choose = [this, index](const char* name, Mode newMode) {
        return ToolWindow::Button{name, [this, index, newMode] { ChooseOnBoard(index, newMode); }};
    };

    window.AddRow({{Base::Format("Шаг {0}", index + 1), {}},
                   {"Выше", swap(index - 1)},
                   {"Ниже", swap(index + 1)},
                   {"Удалить",
                    [this, index] {
                        steps.erase(steps.begin() + static_cast<std::ptrdiff_t>(index));
                        Draw();
                    }}},
                  70);
    window.AddRow({{"Текст", {}}, field(step.TextId), choose("Место текста", Mode::Text)}, 80);
    if (std::string* id = IdOf(step)) window.AddRow({{"Обучение", {}}, field(*id)}, 80);
    if (auto* boardStep = dynamic_cast<CustomM3GuideStepData*>(&step))
        window.AddRow({choose("Клетки", lastCellMode), toggle("Дополнительный", boardStep->IsAdditional)}, 80);
    auto* move = dynamic_cast<Match3GuideStepData*>(&step);
    if (!move) return;
    window.AddRow({choose("Клетки", lastCellMode), toggle("Только это", move->IsHardTutorial),
                   toggle("Палец", move->IsFingerEnabled), toggle("Особая цель", move->IsUseSpecialTarget),
                   toggle("Поднять", move->RaiseCellObjectsEnabled)},
                  80);
}

// --- choices on the board

std::vector<FixedVector2>* GuideEditor::Cells(Mode cellMode) const {
    if (auto* boardStep = dynamic_cast<CustomM3GuideStepData*>(editedStep))
        return cellMode == Mode::Highlight ? &boardStep->SelectionPositions : nullptr;
    // Steps of neither kind have no cells, and in Text mode a position is edited instead. The
    // result points into the step itself, so Select changes the step directly.
    auto* move = dynamic_cast<Match3GuideStepData*>(editedStep);
    if (!move || cellMode == Mode::Text) return nullptr;
    return cellMode == Mode::Highlight ? &move->SelectionPositions
           : cellMode == Mode::Swipe   ? &move->SwapPositions
                                       : &move->TapPositions;
}

void GuideEditor::ChooseOnBoard(std::size_t index, Mode newMode) {
    editedStep = steps[index].get();
    // lastCellMode may stem from another kind of step. With Swipe left over, a
    // CustomM3GuideStepData has no such cells and falls back to Highlight. Cells reads editedStep,
    // which is why that is set first.
    mode = newMode == Mode::Text || Cells(newMode) ? newMode : Mode::Highlight;
    // Text is not remembered, so the button for cells returns to the last cell mode.
    if (mode != Mode::Text) lastCellMode = mode;
    window.Show(false);
    bar.Clear();
    std::vector<ToolWindow::Button> modes;
    // A Match3GuideStepData gets three mode buttons, a CustomM3GuideStepData one. In Text mode
    // just the button that ends the choice remains.
    for (const auto& [name, cellMode] :
         {std::pair("Подсветка", Mode::Highlight), {"Свайп", Mode::Swipe}, {"Тап", Mode::Tap}})
        if (mode != Mode::Text && Cells(cellMode))
            modes.push_back({.text = name,
                             .onPressed = [this, index, cellMode] { ChooseOnBoard(index, cellMode); },
                             .isMarked = mode == cellMode});
    modes.push_back({"Готово", [this] { FinishChoice(); }});
    bar.AddRow(modes, 120);
    bar.Show(true);
    ShowOnBoard();
}

void GuideEditor::FinishChoice() {
    Hide();
    // The buttons hold the lastCellMode they were drawn with, so they are rebuilt in case the mode
    // was switched on the bar.
    Draw();
    window.Show(true);
}

void GuideEditor::Select(CellPosition cell) {
    // The subscription lasts as long as the editor, so clicks also arrive when nothing is being
    // chosen. Cells must not be called then, as editedStep may be null or point to a removed step.
    auto* cells = IsChoosing() ? Cells(mode) : nullptr;
    if (!cells || !level.Board().GetCell(cell)) return;
    const FixedVector2 point(cell.X, cell.Y);
    // A second click on a chosen cell removes it. New cells go to the end, so the lists keep the
    // order of the clicks.
    if (std::erase(*cells, point) == 0) cells->push_back(point);
    ShowOnBoard();
}

/// The board is dimmed as players will see it.
void GuideEditor::ShowOnBoard() {
    std::vector<BoardMarks::Mark> cellMarks;
    const auto add = [&](Mode cellMode, Base::Color color, const char* text) {
        for (const FixedVector2 cell : Cells(cellMode) ? *Cells(cellMode) : std::vector<FixedVector2>()) {
            // One mark per cell: the first purpose sets the color, later ones add a line of text.
            // A cell chosen for Highlight and Swipe keeps the Highlight color and shows both
            // words.
            const auto existing = std::ranges::find(cellMarks, ToCell(cell), &BoardMarks::Mark::Cell);
            if (existing == cellMarks.end())
                cellMarks.push_back({ToCell(cell), color, text});
            else
                existing->Text += std::string("\n") + text; // chosen for several purposes
        }
    };
    add(Mode::Highlight, {1, 0.9f, 0.4f, 0.2f}, "свет");
    add(Mode::Swipe, {0.3f, 1, 0.4f, 0.3f}, "свайп");
    add(Mode::Tap, {0.3f, 0.6f, 1, 0.3f}, "тап");
    marks.ShowMarks(cellMarks);

    // Highlight cells stay bright whichever mode is active. If there are none, this is the same
    // call that Hide makes.
    std::vector<CellPosition> brightCells;
    if (const auto* cells = Cells(Mode::Highlight))
        std::ranges::transform(*cells, std::back_inserter(brightCells), ToCell);
    marks.ShowFade(level.Board(), brightCells);
    if (mode != Mode::Text) return;
    const FixedVector2 position = editedStep->TextPosition;
    // An empty TextId still shows an ellipsis, so there is something to place. The callback has
    // its own copy of the pointer and keeps writing to this step; HideText has to come before the
    // step is destroyed.
    marks.ShowText(editedStep->TextId.empty() ? "…" : Engine::Translate(editedStep->TextId),
                   {position.X.ToFloat(), position.Y.ToFloat()}, [step = editedStep](Base::Vector2 point) {
                       step->TextPosition = {ToFixed(point.x), ToFixed(point.y)};
                   });
}

} // namespace Puzzle::Match3
