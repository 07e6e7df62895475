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

/// Shows which border a tool would take: a bar that lies on it.
class EditorBorderPreviewView final {
public:
    /// It lies over the board on this canvas of cells.
    explicit EditorBorderPreviewView(Engine::SceneObject& cells) : cells(&cells) {}

    /// Switched off, it hears of no border. It comes back with the next one after it was switched on.
    void Show(bool state);
    /// None where the board has no such border.
    void SetPreviewPosition(std::optional<BorderPosition> border);

private:
    const Engine::Ref<Engine::SceneObject> cells;
    Engine::Ref<Engine::SceneObject> bar;
    bool isShown = true;
};

/// What designers see over the board and players never do: numbers of rows and columns, holes, the ways of gravity, how
/// much elements endure, and marked cells.
class BoardMarks final {
public:
    struct Mark {
        CellPosition Cell;
        Base::Color Color;
        std::string Text = {};
    };
    using LineClicked = std::function<void(CoordGridDirection, int, Base::Vector2 /*where on the screen*/)>;

    /// They stand over the board of this game's view, as this camera sees it.
    BoardMarks(Engine::SceneObject& gameView, Engine::Camera& camera, LineClicked lineClicked);
    BoardMarks(const BoardMarks&) = delete;
    ~BoardMarks();

    void Show(const Board& board);
    void ShowMarks(const std::vector<Mark>& marks);
    /// The numbers of rows and columns, which can be clicked.
    void ShowRulers(bool areShown);
    EditorBorderPreviewView& BorderPreview() { return *borderPreview; }

    // As players will see a step of the guide.

    /// Darkens the board but for some cells; without a list it is bright again.
    void ShowFade(const Board& board, const std::optional<std::vector<CellPosition>>& holes);
    /// A text that can be dragged. It tells where it has come to, in cells; the middle of each has whole numbers.
    void ShowText(const std::string& text, Base::Vector2 point, std::function<void(Base::Vector2)> moved);
    void HideText();

private:
    Engine::SceneObject& AddBox(Engine::SceneObject& parent, CellPosition cell, Base::Color color) const;
    void AddRulers(const Board& board);
    void AddCells(const Board& board) const;
    void AddPortalLines(const Board& board) const;

    const LineClicked lineClicked;
    Engine::Camera& camera;
    Engine::Ref<Engine::SceneObject> canvas, ofLevel, rulers, marked, text;
    bool hasRulers = true;
    std::optional<EditorBorderPreviewView> borderPreview;
    Engine::Ref<FadePresenter> fade;
};

} // namespace Puzzle::Match3
