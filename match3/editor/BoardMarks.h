#pragma once

#include "base/Function.h"
#include "base/Math.h"
#include "engine/scene/Ref.h"
#include "match3/editor/EditorCommands.h"

#include <optional>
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

/// What designers see over the board and players never do: numbers of rows and columns, holes, the ways of gravity, how
/// much elements endure, and marked cells.
class BoardMarks final {
public:
    struct Mark {
        CellPosition Cell;
        Base::Color Color;
        std::string Text = {};
        std::optional<BorderPosition> Border = {}; // in place of the cell
    };
    using LineClicked = std::function<void(CoordGridDirection, int)>;

    /// They stand over the board of this game's view, as this camera sees it.
    BoardMarks(Engine::SceneObject& gameView, Engine::Camera& camera, LineClicked lineClicked);
    BoardMarks(const BoardMarks&) = delete;
    ~BoardMarks();

    void Show(const Board& board);
    void ShowMarks(const std::vector<Mark>& marks);

private:
    Engine::SceneObject& AddBox(Engine::SceneObject& parent, CellPosition cell, Base::Color color) const;
    void AddRulers(const Board& board) const;
    void AddCells(const Board& board) const;

    const LineClicked lineClicked;
    Engine::Ref<Engine::SceneObject> canvas, ofLevel, marked;
};

} // namespace Puzzle::Match3
