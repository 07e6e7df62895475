/*
 * Stores, changes and serializes the colour of a piece. SetColor() writes the data, then tells the
 * board state, then raises the signal, so listeners see the new colour; Recolor() adds the cache
 * update.
 */
#include "match3/rules/elements/ColorComponent.h"

#include "match3/rules/board/BoardState.h"
#include "match3/rules/elements/GameCache.h"
#include "puzzle/game/StateDigest.h"

namespace Puzzle::Match3 {

void ColorCellObjectComponentData::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    if (s.Version() >= 1) return s.AddAny(Color);
    // Version 0 stored the plain index, so 0 is red there and colourless could not be stored.
    // Newer data holds the index plus one.
    std::int32_t index = 0;
    s.Add(index);
    Color = Match3::Color(index);
}

void IColorCellObjectComponent::SetColor(Match3::Color color) {
    if (color == Color()) return;
    Data().Color = color;
    if (Owner() && Owner()->Owner()) BoardState::Of(game.Board()).OnColorChanged(*Owner());
    ColorChanged.Raise(color);
}

void IColorCellObjectComponent::AddState(StateDigest& digest) const {
    digest.Add(GetData());
    digest.Add(IsLocked());
}

void Recolor(IColorCellObjectComponent& piece, Color color) {
    piece.SetColor(color);
    Cell* const cell = piece.Owner()->Owner();
    // A piece outside any cell, or a board without this component, has no cache to update.
    auto* const caches = cell ? cell->Owner().GetComponent<IGameCacheBoardComponent>() : nullptr;
    if (caches) caches->UpdateCellObjectInCache(*piece.Owner());
}

void ColorCellObjectComponentFeature::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    CellObjectComponentFeature::Serialize(s);
    // Old data has a number here that must be read past to keep the following fields aligned.
    std::int32_t dropped = 0;
    if (s.Version() < 1) s.Add(dropped);
}

} // namespace Puzzle::Match3
