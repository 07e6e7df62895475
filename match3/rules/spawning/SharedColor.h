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

/// What the editor does for elements that all have the same colour on one board.
namespace Puzzle::Match3 {

/// There is a tool for each of these, whatever the colours of the chips. The first is for elements without a colour.
inline const std::array<Color, 6> SharedColors{Color(),          ColorEnum::Red,  ColorEnum::Yellow,
                                               ColorEnum::Green, ColorEnum::Blue, ColorEnum::Violet};

/// Gives its colour to all that are there already.
template <class T, class Tool>
class SharedColorTool : public Tool {
public:
    template <class... Args>
    explicit SharedColorTool(Color color, Args&&... args) : Tool(std::forward<Args>(args)...), color(color) {}

    bool Increment(Cell& cell) override {
        for (Cell& other : cell.Owner().AllCells())
            if (auto* element = other.GetFirstObject<T>()) element->ChangeColor(color);
        return Tool::Increment(cell);
    }

private:
    const Color color;
};

/// Reports a colour that no chip of the level has.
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
        return; // they are all alike
    }
}

} // namespace Puzzle::Match3
