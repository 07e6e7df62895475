#pragma once

#include "base/EnumNames.h"
#include "match3/rules/elements/Fusion.h"
#include "match3/rules/movement/Direction.h"
#include "match3/rules/pieces/Bullet.h"

namespace Puzzle::Match3 {

enum class ColorlessRocketCellObjectDirection : std::uint8_t { Horizontal = 0, Vertical = 1 };
ENUM_NAMES(ColorlessRocketCellObjectDirection, Horizontal, Vertical);

/// Returns both directions in which such a rocket fires.
inline Direction LineOf(ColorlessRocketCellObjectDirection direction) {
    return direction == ColorlessRocketCellObjectDirection::Vertical ? Direction::Vertical : Direction::Horizontal;
}

class ColorlessRocketCellObjectData : public CellObjectData<ColorlessRocketCellObjectData> {
public:
    static constexpr std::string_view Name = "ColorlessRocket", Guid = "4AE97A8C-8F61-4578-BB71-89EC52EA2C2B";
    ColorlessRocketCellObjectDirection Direction;

    explicit ColorlessRocketCellObjectData(int direction = 0)
        : Direction(static_cast<ColorlessRocketCellObjectDirection>(direction)) {}
    explicit ColorlessRocketCellObjectData(ColorlessRocketCellObjectDirection direction) : Direction(direction) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(Direction); }
};

// --- what rockets fire

class ColorlessRocketBulletCellObjectData : public CellObjectData<ColorlessRocketBulletCellObjectData>,
                                            public BulletMotion {
public:
    static constexpr std::string_view Name = "ColorlessRocketBullet", Guid = "03D19B12-6846-41D1-A885-5699B4122214";
    bool IsStopAvailable = false;      // an IStopColorlessRocket stops it
    bool ShouldLockBoardState = false; // the player's turn lasts while it flies

    std::uint8_t Version() const override { return 2; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;

protected:
    bool EqualsByContent(const IEntityData& other) const override;
};

/// Base of elements that stop the bullets of rockets.
class IStopColorlessRocket {
public:
    virtual ~IStopColorlessRocket() = default;
};

class IColorlessRocketBulletCellObject : public EntityOf<IBullet, ColorlessRocketBulletCellObjectData> {
public:
    explicit IColorlessRocketBulletCellObject(const Origin& origin);
    void OnChangeOwner(Cell* oldOwner, Cell* newOwner) override;

private:
    void StopIfBlocked(CellPosition position);
};

class ColorlessRocketBulletCellObjectFeature
    : public CellObjectFeature<ColorlessRocketBulletCellObjectFeature, IColorlessRocketBulletCellObject> {
public:
    static constexpr std::string_view Guid = "BD8A296A-2590-48FF-807C-6263F7DE39E3";
    static constexpr std::string_view ShakeCauseHorizontal = "ColorlessRocketBulletShakeHorizontal",
                                      ShakeCauseVertical = "ColorlessRocketBulletShakeVertical";
};

/// Flight settings of bullets, with the same meaning as in BulletMotion. Features of pieces that fire bullets derive
/// from it.
struct BulletFlight {
    ValueRef<DeltaTime> LifetimeTimeout = DeltaTime(2000);
    ValueRef<DeltaTime> DamageDelay = DeltaTime(200), OffsetDelay = DeltaTime(200), ShakeDelay = DeltaTime(200);
    ValueRef<Fixed> DamageSpeed = Fixed(15), OffsetSpeed = Fixed(15), ShakeSpeed = Fixed(15);

    void CopyFlightTo(BulletMotion& bullet) const;
    void SerializeFlight(OrderedSerializer::IOrderedSerializer& s);
};

/// Fires two bullets from a cell: up and down, or left and right. Bullets with the same `context` don't hit a cell
/// twice.
void FireBullets(ISpecialPiece& piece, Cell& from, Direction line, const Damage& damage,
                 DamageOnceAoeDamageContext& context, const BulletFlight& flight, bool canBeStopped = true);

// --- the rocket

class ColorlessRocketCellObjectFeature;

/// Rocket. It fires along its row or column. Swapped with another rocket or a bomb, it makes a combination.
class IColorlessRocketCellObject : public SpecialPiece<ColorlessRocketCellObjectData> {
public:
    IColorlessRocketCellObject(const Origin& origin, const ColorlessRocketCellObjectFeature& feature);

    ColorlessRocketCellObjectDirection OriginalDirection() const { return Data().Direction; }
    /// Direction in which the rocket will fire. A hit along its original direction may have turned the rocket.
    ColorlessRocketCellObjectDirection CurrentDirection() const;

    void AddState(StateDigest& digest) const override;

protected:
    void OnDie() override;

private:
    void Spawn();

    const ColorlessRocketCellObjectFeature& feature;
    bool isRotated = false;
};

class ColorlessRocketCellObjectFeature
    : public CellObjectFeature<ColorlessRocketCellObjectFeature, IColorlessRocketCellObject>,
      public BulletFlight {
public:
    static constexpr std::string_view Guid = "33D0A8AA-B89C-47F8-8201-1DD0511ED80D";
    ValueRef<DeltaTime> ReleaseTimeout = DeltaTime(100);
    ValueRef<bool> CanBeRotated = false;
    std::shared_ptr<Match3::FusionTimings> FusionTimings;
    std::vector<Puzzle::EntityTypeId> BonusEntityTypeIdArray; // special pieces that the editor's tool can remove

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;

protected:
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game& game) const override;
};

} // namespace Puzzle::Match3
