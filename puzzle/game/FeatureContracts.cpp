/*
 * Checks the board of a game on behalf of one feature. Component features expect their component
 * in every place of their kind, while object features look through whatever objects are there.
 */
#include "puzzle/game/FeatureContracts.h"

#include "puzzle/board/Board.h"
#include "puzzle/diagnostics/ProblemList.h"
#include "puzzle/game/Game.h"

#include <string>
#include <type_traits>

namespace Puzzle {

template <class TComponent, class TRecord, class TPlace>
void IPlaceComponentFeature<TComponent, TRecord, TPlace>::CheckGameState(const Game& game,
                                                                         ProblemList& reporter) const {
    const auto check = [&](const TPlace& place, const std::string& where) {
        // One error for each place: a cell component that is absent from 3 cells gives 3 errors,
        // each with its position.
        if (!CheckPlace(place, reporter)) reporter.Error("Failed to find " + where + " for " + this->Id().ToString());
    };
    if constexpr (std::is_same_v<TPlace, Board>)
        check(game.Board(), "board component");
    else if constexpr (std::is_same_v<TPlace, Cell>)
        for (const Cell& cell : game.Board().AllCells())
            check(cell, "cell component on cell " + cell.Position().ToString());
    else
        for (const Border& border : game.Board().AllBorders())
            check(border, "border component on border " + border.Position().ToString());
}

template <class TObject, class TRecord>
void IObjectFeature<TObject, TRecord>::CheckGameState(const Game& game, ProblemList& reporter) const {
    const auto check = [&](const auto& places) {
        // Passes on objects of all features of this kind, so CheckObject() has to pick out its
        // own.
        for (auto& place : places)
            for (const TObject* object : place.Objects()) CheckObject(*object, reporter);
    };
    if constexpr (std::is_same_v<TObject, ICellObject>)
        check(game.Board().AllCells());
    else
        check(game.Board().AllBorders());
}

// The template members above are defined only here, so each combination that features derive from
// must be instantiated here. A new kind without its line would fail to link.
template class IPlaceComponentFeature<IBoardComponent, IBoardComponentData, Board>;
template class IPlaceComponentFeature<ICellComponent, ICellComponentData, Cell>;
template class IPlaceComponentFeature<IBorderComponent, IBorderComponentData, Border>;
template class IObjectFeature<ICellObject, ICellObjectData>;
template class IObjectFeature<IBorderObject, IBorderObjectData>;

} // namespace Puzzle
