#pragma once

#include "match3/rules/elements/Color.h"
#include "puzzle/game/Features.h"

namespace Puzzle::Match3 {

class ColorCellObjectComponentData : public CellObjectComponentData<ColorCellObjectComponentData> {
public:
    static constexpr std::string_view Name = "Color", Guid = "957CCB2D-4CCD-432B-AFDA-4FFAFD323459";
    Match3::Color Color;

    ColorCellObjectComponentData() = default;
    explicit ColorCellObjectComponentData(Match3::Color color) : Color(color) {}

    std::uint8_t Version() const override { return 1; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;

protected:
    bool EqualsByContent(const IEntityData& other) const override {
        return Color == static_cast<const ColorCellObjectComponentData&>(other).Color;
    }
};

/// Gives its owner a colour. Pieces of one colour match.
class IColorCellObjectComponent : public CellObjectComponent<ColorCellObjectComponentData> {
public:
    mutable Base::Signal<Match3::Color> ColorChanged;

    using CellObjectComponent::CellObjectComponent;

    Match3::Color Color() const { return Data().Color; }

    /// Sets the colour even if it is locked: callers have to check IsLocked() before. Does nothing if the piece has
    /// this colour already.
    void SetColor(Match3::Color color);

    /// A piece with a locked colour takes part in no match.
    bool IsLocked() const { return LockStack.IsLocked(); }
    Puzzle::LockStack LockStack;

    void AddState(StateDigest& digest) const override;
};

class ColorCellObjectComponentFeature
    : public CellObjectComponentFeature<ColorCellObjectComponentFeature, IColorCellObjectComponent> {
public:
    static constexpr std::string_view Guid = "322D6D5F-6335-4744-A060-252EE8E06A2C";

    std::uint8_t Version() const override { return 1; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
};

/// Changes the colour of a piece during the game. Use this instead of SetColor(), which does not update the
/// CellObjectCaches.
void Recolor(IColorCellObjectComponent& piece, Color color);

} // namespace Puzzle::Match3
