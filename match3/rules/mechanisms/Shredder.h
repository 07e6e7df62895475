#pragma once

#include "match3/rules/elements/ShrinkingLine.h"

namespace Puzzle::Match3 {

class ShredderCellObjectData : public ShrinkingLineData<ShredderCellObjectData> {
public:
    static constexpr std::string_view Name = "Shredder", Guid = "94F731C4-051F-4AEC-B3AC-7A6F5964AAB0";
    using ShrinkingLineData::ShrinkingLineData;
};

/// Saw that covers a line of cells. Explosions, and matches beside it, shorten the line cell by cell.
class ShredderCellObjectFeature : public ShrinkingLineFeature<ShredderCellObjectFeature, ShredderCellObjectData> {
public:
    static constexpr std::string_view Guid = "C7FB4AF7-A1D6-454C-B8AC-0505FE385ED8", EditorHint = "Лесопилка";
    static constexpr DamageType Vulnerability = DamageType::Explosion | DamageType::MatchSibling;
};

} // namespace Puzzle::Match3
