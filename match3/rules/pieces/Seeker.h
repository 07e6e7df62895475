#pragma once

#include "match3/rules/pieces/SpecialPiece.h"

namespace Puzzle::Match3 {

class ColorlessSeekerCellObjectData : public CellObjectData<ColorlessSeekerCellObjectData> {
public:
    static constexpr std::string_view Name = "ColorlessSeeker", Guid = "744BAC45-E6AA-4A86-960D-77EF6C369C6C";

    std::uint8_t Version() const override { return 1; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
};

class ColorlessSeekerCellObjectFeature;

/// Seeker. It hits the cells beside it, and sends a helicopter to the cell where a hit is worth most. Two seekers that
/// are swapped send three helicopters. If a seeker is swapped with a bomb or rocket, its helicopter carries that.
class IColorlessSeekerCellObject : public SpecialPiece<ColorlessSeekerCellObjectData> {
public:
    mutable Base::Signal<CellPosition> Damaged;

    IColorlessSeekerCellObject(const Origin& origin, const ColorlessSeekerCellObjectFeature& feature);

    /// Called if a colour lightning has created the seeker, and for all seekers after a victory. The seeker then hits
    /// nothing beside it, but still sends its helicopter.
    void SetLightingDieMode();
    bool IsLightingDieMode() const { return mode == DieMode::Lighting; }

    /// Bomb or rocket that its helicopter carries, or null.
    const std::shared_ptr<ICellObjectData>& Cargo() const { return cargo; }
    DeltaTime SpawnTime() const;

    void OnTick(DeltaTime dt) override;
    void AddState(StateDigest& digest) const override;

protected:
    void OnDie() override;

private:
    enum class DieMode { Default, None, Cargo, Doubled, Lighting };

    void OnMerged(ICellObject& other, bool isFirstRole);
    /// Returns the setting for a plain seeker, for two seekers that were swapped, or for one with a cargo.
    DeltaTime Choose(const ValueRef<DeltaTime>& plain, const ValueRef<DeltaTime>& doubled,
                     const ValueRef<DeltaTime>& withCargo) const;
    void Explode();
    void Spawn();

    const ColorlessSeekerCellObjectFeature& feature;
    IExplosionComponent& explosion;
    std::shared_ptr<ICellObjectData> cargo;
    bool isCargoOnTop = false, hasSpawned = false;
    Cell* spawnCell = nullptr; // where helicopters start; null: its own
    DieMode mode = DieMode::Default;
};

class ColorlessSeekerCellObjectFeature
    : public CellObjectFeature<ColorlessSeekerCellObjectFeature, IColorlessSeekerCellObject> {
public:
    static constexpr std::string_view Guid = "8C845415-41F4-4BC2-BE06-35CEA49C164D";
    /// Time until the helicopter starts, and until the cells beside the seeker are hit; and how long nothing falls into
    /// the seeker's cell. ShakeTimeout is stored, but not used.
    ValueRef<DeltaTime> SpawnTimeout = DeltaTime(150), ExplodeTimeout = DeltaTime(20), ShakeTimeout = DeltaTime(0),
                        ReleaseTimeout = DeltaTime(600);
    /// Like SpawnTimeout and so on, for two seekers that are swapped (Double), and for a seeker whose helicopter has a
    /// cargo (Cargo).
    ValueRef<DeltaTime> DoubleSpawnTimeout = DeltaTime(350), DoubleExplodeTimeout = DeltaTime(150),
                        DoubleShakeTimeout = DeltaTime(0), DoubleReleaseTimeout = DeltaTime(600);
    ValueRef<DeltaTime> CargoSpawnTimeout = DeltaTime(150), CargoExplodeTimeout = DeltaTime(150),
                        CargoShakeTimeout = DeltaTime(0), CargoReleaseTimeout = DeltaTime(600);
    std::vector<Puzzle::EntityTypeId> BonusEntityTypeIdArray; // special pieces that the editor's tool can remove

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;

protected:
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game& game) const override;
};

} // namespace Puzzle::Match3
