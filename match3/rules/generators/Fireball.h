#pragma once

#include "base/Curve.h"
#include "match3/rules/elements/Color.h"
#include "match3/rules/generators/FireballContract.h"
#include "match3/rules/pieces/Rocket.h"
#include "puzzle/locks/LockStack.h"

// Fireballs: in levels with a bank, each destroyed chip becomes a fireball that flies up to the bank.
namespace Puzzle::Match3 {

/// Part of the bank that a fireball has hit.
enum class FireballCollisionType : std::int32_t { LockBank, OpenBank, DefenseBank, GateBank, FenceBank };
ENUM_NAMES(FireballCollisionType, LockBank, OpenBank, DefenseBank, GateBank, FenceBank);

class ColorlessFireballCellObjectData : public CellObjectData<ColorlessFireballCellObjectData> {
public:
    static constexpr std::string_view Name = "ColorlessFireball", Guid = "B0F195F0-FCE0-4CCB-8327-CBA4E3BEC6BE";
    Match3::Color Color; // of the destroyed chip
    Match3::Direction Direction = Match3::Direction::Up;

    explicit ColorlessFireballCellObjectData(Match3::Color color = {}, Match3::Direction direction = Direction::Up)
        : Color(color), Direction(direction) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(Color, Direction); }
};

class ColorlessFireballCellObjectFeature;

/// Hits each cell over which it flies, until it collides with a part of the bank.
class IColorlessFireballCellObject : public SpecialPiece<ColorlessFireballCellObjectData> {
public:
    mutable Base::Signal<FireballCollisionType> Collision;

    IColorlessFireballCellObject(const Origin& origin, const ColorlessFireballCellObjectFeature& feature);

    Match3::Color Color() const { return Data().Color; }

    void OnChangeOwner(Cell* oldOwner, Cell* newOwner) override;

protected:
    void OnDie() override { Release(); }

private:
    void OnCellReached(CellPosition position);
    void HitCell(Cell& cell);
    void Collide(const ICellObject& object);

    const ColorlessFireballCellObjectFeature& feature;
    bool isAtObstacle = false; // on the last bit of the way to a part that is drawn higher than its cell
};

class ColorlessFireballCellObjectFeature
    : public CellObjectFeature<ColorlessFireballCellObjectFeature, IColorlessFireballCellObject>,
      public BulletFlight {
public:
    static constexpr std::string_view Guid = "DCFEE644-F6B0-403B-9E40-5441AE52748C";
    ValueRef<DeltaTime> ReleaseTimeout = DeltaTime(100); // nothing uses it
    ValueRef<Base::Curve> SpeedCurve;
};

class FireballSpawnerBoardComponentData : public BoardComponentData<FireballSpawnerBoardComponentData> {
public:
    static constexpr std::string_view Name = "FireballSpawner", Guid = "92A9F853-EBA4-47C0-90DF-DD4A55E87BE9";
};

class FireballSpawner : public BoardComponent<FireballSpawnerBoardComponentData>,
                        public IFireballSpawnerBoardComponent {
public:
    using BoardComponent::BoardComponent;

    void DisableFireball() override { isActive = false; }
    void AddLock(std::shared_ptr<const ILock> lock) override { locks.AddLock(std::move(lock)); }
    bool TryAddLock(std::shared_ptr<const ILock> lock) override { return locks.TryAddLock(std::move(lock)); }
    void RemoveLock(const ILock& lock) override { locks.RemoveLock(lock); }

protected:
    void OnInit() override;

private:
    LockStack locks;
    bool isActive = false;
};

class FireballSpawnerBoardComponentFeature
    : public BoardComponentFeature<FireballSpawnerBoardComponentFeature, FireballSpawner> {
public:
    static constexpr std::string_view Guid = "227DB974-E243-4F03-AF77-ADB3421A899B";
};

} // namespace Puzzle::Match3
