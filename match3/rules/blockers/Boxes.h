#pragma once

#include "match3/rules/elements/Element.h"
#include "match3/rules/elements/HealthData.h"

namespace Puzzle::Match3 {

class BoxCellObjectData : public RenewedHealthData<BoxCellObjectData, 0, true> {
public:
    static constexpr std::string_view Name = "Box", Guid = "A82A1DB1-E5FE-45F2-8136-7C0B089ACC3F";
    using RenewedHealthData::RenewedHealthData;
};

class BoxCellObjectFeature;

/// Box: covers the piece in its cell and holds it in place. Explosions and matches in neighbouring cells damage the
/// box.
class IBoxCellObject : public Element<BoxCellObjectData> {
public:
    IBoxCellObject(const Origin& origin, const BoxCellObjectFeature& feature);
};

class BoxCellObjectFeature : public CellObjectFeature<BoxCellObjectFeature, IBoxCellObject> {
public:
    static constexpr std::string_view Guid = "3819CA1B-EC56-4541-A1FC-347B2E117EF3";
    static constexpr int MaxHealth = 5;               // for the level editor
    ValueRef<DeltaTime> ReleaseTime = DeltaTime(333); // nothing falls into its cell for this time after it broke

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;

protected:
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game& game) const override;
};

class ColorBoxCellObjectData : public HealthData<ColorBoxCellObjectData> {
public:
    static constexpr std::string_view Name = "ColorBox", Guid = "125D7CB2-5EDE-4931-9E27-83A9A29199E3";
    Match3::Color Color;

    explicit ColorBoxCellObjectData(std::int32_t health = 1, Match3::Color color = {})
        : HealthData(health), Color(color) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
};

class ColorBoxCellObjectFeature;

/// Like the ordinary box, but matches of other colours than its own don't damage it.
class IColorBoxCellObject : public Element<ColorBoxCellObjectData> {
public:
    IColorBoxCellObject(const Origin& origin, const ColorBoxCellObjectFeature& feature);

    Match3::Color Color() const { return Data().Color; }
};

class ColorBoxCellObjectFeature : public CellObjectFeature<ColorBoxCellObjectFeature, IColorBoxCellObject> {
public:
    static constexpr std::string_view Guid = "FD04BE25-3A41-4CD3-A7F7-7E5087C728AB";
    std::int32_t MaxHealth = 3; // for the level editor; stored with the rules, unlike that of the ordinary box
    ValueRef<DeltaTime> ReleaseTime = DeltaTime(333);

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;

protected:
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game& game) const override;
};

} // namespace Puzzle::Match3
