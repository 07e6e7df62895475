#pragma once

#include "base/Function.h"
#include "base/Math.h"
#include "engine/scene/Ref.h"
#include "match3/editor/EditorCommands.h"

#include <optional>
#include <string>
#include <vector>

namespace Engine {
class Camera;
class SceneObject;
class Text;
} // namespace Engine

namespace Puzzle {
class Board;
} // namespace Puzzle

namespace Puzzle::Match3 {

class FadePresenter;

/// Bar over the border that the selected tool would change.
class EditorBorderPreviewView final {
public:
    /// `cells`: canvas over the board, which gets the bar.
    explicit EditorBorderPreviewView(Engine::SceneObject& cells) : cells(&cells) {}

    /// False: hides the bar and ignores SetPreviewPosition(). True: the bar appears at the next call of it.
    void Show(bool state);
    /// None: hides the bar.
    void SetPreviewPosition(std::optional<BorderPosition> border);

private:
    const Engine::Ref<Engine::SceneObject> cells;
    Engine::Ref<Engine::SceneObject> bar;
    bool isShown = true;
};

/// What the level editor draws over the board, and players never see: numbers of rows and columns, holes, directions of
/// gravity, the health of elements, and marked cells.
class BoardMarks final {
public:
    struct Mark {
        CellPosition Cell;
        Base::Color Color;
        std::string Text = {};
    };
    using LineClicked = std::function<void(CoordGridDirection, int, Base::Vector2 /*where on the screen*/)>;

    /// `gameView` shows the board, seen by `camera`. `lineClicked` is called when the number of a row or column is
    /// right-clicked, or tapped with a finger.
    BoardMarks(Engine::SceneObject& gameView, Engine::Camera& camera, LineClicked lineClicked);
    BoardMarks(const BoardMarks&) = delete;
    ~BoardMarks();

    void Show(const Board& board);
    void ShowMarks(const std::vector<Mark>& marks);
    /// Shows or hides the numbers of rows and columns.
    void ShowRulers(bool areShown);
    EditorBorderPreviewView& BorderPreview() { return *borderPreview; }

    // --- preview of a tutorial step

    /// Dims the board except for some cells. None: removes the dimming.
    void ShowFade(const Board& board, const std::optional<std::vector<CellPosition>>& holes);
    /// Shows a text that can be dragged. `moved` is called with its new position in cells; the middle of a cell has
    /// whole numbers.
    void ShowText(const std::string& text, Base::Vector2 point, std::function<void(Base::Vector2)> moved);
    void HideText();

private:
    Engine::SceneObject& AddBox(Engine::SceneObject& parent, CellPosition cell, Base::Color color) const;
    void AddRulers(const Board& board);
    void AddCells(const Board& board) const;
    void AddPortalLines(const Board& board) const;

    const LineClicked lineClicked;
    Engine::Camera& camera;
    Engine::Ref<Engine::SceneObject> canvas, levelMarks, rulers, cellMarks, text;
    bool hasRulers = true;
    std::optional<EditorBorderPreviewView> borderPreview;
    Engine::Ref<FadePresenter> fade;
};

} // namespace Puzzle::Match3
