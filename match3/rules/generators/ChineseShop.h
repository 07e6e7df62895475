#pragma once

#include "match3/rules/elements/Element.h"
#include "match3/rules/elements/HealthData.h"

#include <memory>
#include <vector>

namespace Puzzle::Match3 {

class ChineseShopCellObjectData : public CellObjectData<ChineseShopCellObjectData> {
public:
    static constexpr std::string_view Name = "ChineseShop", Guid = "EE6B16B2-2BFB-44B8-B9C5-4224CD9233E6";
    std::int32_t MaxHealth;
    std::shared_ptr<ICellObjectData> CellObjectPattern; // object that flies out; null = that of the rules
    std::int32_t CountSpawn;

    explicit ChineseShopCellObjectData(std::int32_t maxHealth = 5, std::shared_ptr<ICellObjectData> pattern = nullptr,
                                       std::int32_t countSpawn = 3)
        : MaxHealth(maxHealth), CellObjectPattern(std::move(pattern)), CountSpawn(countSpawn) {}

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        s.AddAny(MaxHealth, CellObjectPattern, CountSpawn);
    }
    std::vector<std::shared_ptr<ICellObjectComponentData>> BuildComponents() const override {
        return {HealthRecord(MaxHealth)};
    }

protected:
    bool EqualsByContent(const IEntityData&) const override { return true; }
};

class ChineseShopCellObjectFeature;

/// Shop: when it breaks, some objects fly out of it to the top of the board, where they replace chips.
class IChineseShopCellObject : public Element<ChineseShopCellObjectData> {
public:
    static constexpr DeltaTime FlightTime{700};

    /// Raised for each object that flies out, with its index from 0. It arrives after FlightTime.
    mutable Base::Signal<const ICellObject&, int> Spawn;

    IChineseShopCellObject(const Origin& origin, const ChineseShopCellObjectFeature& feature);

    const std::shared_ptr<ICellObjectData>& SpawnCellObjectData() const;

protected:
    void OnDie() override;

private:
    std::vector<Cell*> MakeRoom(std::size_t count);

    const ChineseShopCellObjectFeature& feature;
};

class ChineseShopCellObjectFeature : public CellObjectFeature<ChineseShopCellObjectFeature, IChineseShopCellObject> {
public:
    static constexpr std::string_view Guid = "232AECEF-EB15-46F4-894C-B83516835C7F";
    ValueRef<DeltaTime> ReleaseTime = DeltaTime(333); // nothing falls into its cells for this time after it broke

    // For new shops in the level editor.
    std::int32_t MaxHealth = 5, CountSpawn = 3;

    /// Object that flies out of new shops, and of all shops whose record names none.
    std::shared_ptr<ICellObjectData> CellObjectPattern;

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        CellObjectFeature::Serialize(s);
        s.AddAny(ReleaseTime);
    }

protected:
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game& game) const override;
    void CheckObjectState(const IChineseShopCellObject& shop, ProblemList& reporter) const override;
};

} // namespace Puzzle::Match3
