#pragma once

#include "match3/rules/elements/Fusion.h"
#include "match3/rules/pieces/SpecialPiece.h"

namespace Puzzle::Match3 {

class ColorlessBombCellObjectData : public CellObjectData<ColorlessBombCellObjectData> {
public:
    static constexpr std::string_view Name = "ColorlessBomb", Guid = "9D35CBB4-7A2D-4FFF-B6BA-886F73066D95";

    std::uint8_t Version() const override { return 1; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
};

class ColorlessBombCellObjectFeature;

/// Bomb. It explodes over a square of cells around it.
class IColorlessBombCellObject : public SpecialPiece<ColorlessBombCellObjectData> {
public:
    mutable Base::Signal<CellPosition> Damaged;

    IColorlessBombCellObject(const Origin& origin, const ColorlessBombCellObjectFeature& feature);

    /// Called if a colour lightning has created the bomb.
    void SetLightingSpawn();
    bool IsLightingSpawn() const { return isLightingSpawn; }

    /// Bombs that explode together get the same id and context, so that they hit each cell only once.
    void ShareDamage(std::int32_t id, DamageOnceAoeDamageContext& context);

protected:
    void OnDie() override;

private:
    const ColorlessBombCellObjectFeature& feature;
    IExplosionComponent& explosion;
    bool isLightingSpawn = false;
    std::int32_t damageId = 0;
    DamageOnceAoeDamageContext* damageContext = nullptr;
};

class ColorlessBombCellObjectFeature
    : public CellObjectFeature<ColorlessBombCellObjectFeature, IColorlessBombCellObject>,
      public ExplosionTimes {
public:
    static constexpr std::string_view Guid = "1CD3739A-AC26-47D2-9A64-218D2803EC7F";
    static constexpr int DamageRadius = 2;
    std::shared_ptr<Match3::FusionTimings> FusionTimings;
    std::vector<Puzzle::EntityTypeId> BonusEntityTypeIdArray; // special pieces that the editor's tool can remove

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;

protected:
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game& game) const override;
};

} // namespace Puzzle::Match3
