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

/// Gives each colourless piece a colour of the default spawner preset. At the start of the level, it tries to choose
/// the colours so that the board has no match, but a possible move.
class IColoringBoardComponent : public BoardComponent<ColoringBoardComponentData> {
public:
    mutable Base::Signal<> InitFinished;

    using BoardComponent::BoardComponent;

    /// Returns a random colour of the level. Must not be called before `InitFinished`.
    Color GetNextColor();

    /// Returns a random colour by the chances of the default spawner preset; if possible, one that completes no match
    /// in `cell`.
    Color GetNextColorWithMatchCheck(const Cell& cell);

protected:
    void OnInit() override;

private:
    using Pieces = std::vector<std::pair<const Cell*, IColorCellObjectComponent*>>;

    void ColorBoard();
    void ColorAsChessboard(const Pieces& pieces);
    bool IsReadyToPlay();

    MatchBoardComponent* match = nullptr;
    EmitChancePreset::EmitChances chances; // of coloured pieces in the default preset
};

class ColoringBoardComponentFeature
    : public BoardComponentFeature<ColoringBoardComponentFeature, IColoringBoardComponent> {
public:
    static constexpr std::string_view Guid = "7E4A63D9-281A-4B50-A147-3C885AB7C6E5";
};

} // namespace Puzzle::Match3
