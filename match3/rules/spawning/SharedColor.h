#pragma once

#include "base/Find.h"
#include "match3/rules/composition/EditorColorName.h"
#include "match3/rules/spawning/GlobalEmitConfigure.h"
#include "puzzle/board/Board.h"
#include "puzzle/diagnostics/ProblemList.h"

#include <algorithm>
#include <array>
#include <string>
#include <utility>
#include <vector>

// Editor tools and checks for elements that all have the same colour on a board.
namespace Puzzle::Match3 {

/// The editor has a tool for each of these colours, even if the chips of the game don't have it. The first one is for
/// elements without a colour.
inline const std::array<Color, 6> SharedColors{Color(),          ColorEnum::Red,  ColorEnum::Yellow,
                                               ColorEnum::Green, ColorEnum::Blue, ColorEnum::Violet};

/// Editor tool that places an element, and gives its colour to all elements of this type on the board.
template <class T, class Tool>
class SharedColorTool : public Tool {
public:
    template <class... Args>
    explicit SharedColorTool(Color color, Args&&... args) : Tool(std::forward<Args>(args)...), color(color) {}

    bool Increment(Cell& cell) override {
        for (Cell& boardCell : cell.Owner().AllCells())
            if (auto* element = boardCell.GetFirstObject<T>()) element->ChangeColor(color);
        return Tool::Increment(cell);
    }

private:
    const Color color;
};

/// Reports an error if no chip of the level has the colour of the elements of class T.
template <class T>
void CheckSharedColor(const Board& board, const std::string& name, ProblemList& reporter) {
    const auto* emission = board.GetComponent<IGlobalEmitConfigureBoardComponent>();
    if (!emission) return;
    for (const Cell& cell : board.AllCells()) {
        const auto* element = cell.GetFirstObject<T>();
        if (!element) continue;
        const std::vector<Color> colors = emission->GetPresetsColors();
        if (!element->Color().IsColorless() && !Base::Contains(colors, element->Color()))
            reporter.Error(name + " has color not present in default preset. ColorId:" +
                           std::to_string(element->Color().ColorId()));
        return; // all of them have the same colour
    }
}

} // namespace Puzzle::Match3
