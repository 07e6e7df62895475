#pragma once

#include "match3/rules/elements/Color.h"
#include "match3/rules/mechanisms/FilledBox.h"
#include "match3/rules/spawning/ColorProvider.h"

namespace Puzzle::Match3 {

class ColorBigBoxTargetCellObjectData : public CellObjectData<ColorBigBoxTargetCellObjectData> {
public:
    static constexpr std::string_view Name = "ColorBigBoxTarget", Guid = "95329DAA-94B7-48FE-BC51-EBD1EF95DEEA";
};
class ColorBigBoxTargetCellObjectFeature
    : public CellObjectFeature<ColorBigBoxTargetCellObjectFeature,
                               EntityOf<IGoalToken, ColorBigBoxTargetCellObjectData>> {
public:
    static constexpr std::string_view Guid = "D76755B1-305E-41D0-8581-9A07A9AFB4DC";
};

class ColorBarCellObjectData : public CellObjectData<ColorBarCellObjectData> {
public:
    static constexpr std::string_view Name = "ColorBigBox", Guid = "2A8F45D9-67D4-48E3-B838-F20986E4B896";
    Match3::Color Color;

    explicit ColorBarCellObjectData(Match3::Color color = {}) : Color(color) {}
    std::uint8_t Version() const override { return 1; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;

protected:
    bool EqualsByContent(const IEntityData&) const override { return true; }
};

class ColorBarCellObjectFeature;

/// Bar with glasses on three by three cells. Explosions break glasses, and so do matches of the bar's colour beside it.
/// All bars on the board have the same colour, which changes after each move.
class IColorBarCellObject : public EntityOf<IFilledBox, ColorBarCellObjectData>, public ISharedColorCellObject {
public:
    static constexpr int MaxHealth = 9;

    mutable Base::Signal<> ColorChange;

    IColorBarCellObject(const Origin& origin, const ColorBarCellObjectFeature& feature);

    Match3::Color Color() const override { return Data().Color; }
    void ChangeColor(Match3::Color color);

protected:
    void OnInit() override;
    std::shared_ptr<ICellObjectData> MakePiece() const override {
        return std::make_shared<ColorBigBoxTargetCellObjectData>();
    }
};

class ColorBarCellObjectFeature : public CellObjectFeature<ColorBarCellObjectFeature, IColorBarCellObject> {
public:
    static constexpr std::string_view Guid = "180BA5B2-8A5B-4EA4-AE55-ECD558EFD704";
    ValueRef<DeltaTime> ReleaseTime = DeltaTime(1000); // how long nothing falls into its cells after its death

protected:
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game& game) const override;
    void CheckGameState(const Game& game, ProblemList& reporter) const override;
};

} // namespace Puzzle::Match3
