#pragma once

#include "match3/rules/spawning/EmitPreset.h"
#include "puzzle/game/Features.h"

#include <utility>
#include <vector>

namespace Puzzle::Match3 {

class IColorCellObjectComponent;
class MatchBoardComponent;

class ColoringBoardComponentData : public BoardComponentData<ColoringBoardComponentData> {
public:
    static constexpr std::string_view Name = "Coloring", Guid = "B8BD60D6-0CA5-470C-B060-65DA46A4DDA9";
};

/// Gives every piece without a colour one of those that spawners make. The board begins without a match and with a
/// possible move.
class IColoringBoardComponent : public BoardComponent<ColoringBoardComponentData> {
public:
    mutable Base::Signal<> InitFinished;

    using BoardComponent::BoardComponent;

    /// A random colour of the level, once `InitFinished` has been raised.
    Color GetNextColor();

    /// The same by the chances of spawners, and where possible one that completes no match in that cell.
    Color GetNextColorWithMatchCheck(const Cell& cell);

protected:
    void OnInit() override;

private:
    using Pieces = std::vector<std::pair<const Cell*, IColorCellObjectComponent*>>;

    void ColorBoard();
    void ColorAsChessboard(const Pieces& pieces);
    bool HasStartingPosition();

    MatchBoardComponent* match = nullptr;
    EmitChancePreset::EmitChances chances; // of coloured pieces
};

class ColoringBoardComponentFeature
    : public BoardComponentFeature<ColoringBoardComponentFeature, IColoringBoardComponent> {
public:
    static constexpr std::string_view Guid = "7E4A63D9-281A-4B50-A147-3C885AB7C6E5";
};

} // namespace Puzzle::Match3
