#pragma once

#include "match3/rules/elements/Color.h"
#include "match3/rules/elements/Element.h"
#include "match3/rules/elements/HealthData.h"
#include "match3/rules/spawning/ColorProvider.h"

namespace Puzzle::Match3 {

class ColorBallCellObjectData : public CellObjectData<ColorBallCellObjectData> {
public:
    static constexpr std::string_view Name = "ColorBall", Guid = "1C5532D7-B78A-4770-90BC-7B7CF0B96389";
    Match3::Color Color;
    std::int32_t Health = 1;

    explicit ColorBallCellObjectData(Match3::Color color = {}) : Color(color) {}
    std::vector<std::shared_ptr<ICellObjectComponentData>> BuildComponents() const override;
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;

protected:
    bool EqualsByContent(const IEntityData&) const override { return true; } // a goal counts balls of all colours
};

/// Colour ball. It stays in its cell until an explosion destroys it, or a match of its colour beside it. All colour
/// balls on the board have the same colour, which changes after each move.
class IColoredCellObject : public Element<ColorBallCellObjectData>, public ISharedColorCellObject {
public:
    mutable Base::Signal<> ColorChange;

    explicit IColoredCellObject(const Origin& origin);

    Match3::Color Color() const override { return Data().Color; }
    void ChangeColor(Match3::Color color);

protected:
    void OnInit() override;
};

class ColorBallCellObjectFeature : public CellObjectFeature<ColorBallCellObjectFeature, IColoredCellObject> {
public:
    static constexpr std::string_view Guid = "DA6E6A14-17B6-457E-B094-A37D3D2BEAA4";

protected:
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game& game) const override;
    void CheckGameState(const Game& game, ProblemList& reporter) const override;
};

class DiscoBallCellObjectData : public HealthData<DiscoBallCellObjectData> {
public:
    static constexpr std::string_view Name = "DiscoBall", Guid = "2c97d9c8-a127-4ff4-8f6f-8224bf3088e9";
    explicit DiscoBallCellObjectData(std::int32_t health = 2) : HealthData(health) {}
};

class DiscoBallCellObjectFeature;

/// Disco ball. It stays in its cell until it has one point of health left. From then on, it falls like other pieces.
class IDiscoBallCellObject : public Element<DiscoBallCellObjectData> {
public:
    IDiscoBallCellObject(const Origin& origin, const DiscoBallCellObjectFeature& feature);
};

class DiscoBallCellObjectFeature : public CellObjectFeature<DiscoBallCellObjectFeature, IDiscoBallCellObject> {
public:
    static constexpr std::string_view Guid = "97305b43-722f-445f-a911-ddc9f869d347";
    std::int32_t Health = 2;                          // of balls that the editor places
    ValueRef<DeltaTime> ReleaseTime = DeltaTime(333); // how long its cell stays closed when it comes loose, or dies

protected:
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game& game) const override;
};

} // namespace Puzzle::Match3
