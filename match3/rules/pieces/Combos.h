#pragma once

#include "match3/rules/pieces/Bomb.h"
#include "match3/rules/pieces/Rocket.h"

// Combinations that rockets and bombs make when the player swaps them. Each is killed right after its creation, which
// sets it off.
namespace Puzzle::Match3 {

/// Record of a combination, with the cells of the piece that was moved and of the other one. The combination is created
/// in the second cell.
template <class Self>
class ComboData : public CellObjectData<Self> {
public:
    CellPosition ActiveCellPos, PassiveCellPos;

    ComboData() = default;
    ComboData(CellPosition active, CellPosition passive) : ActiveCellPos(active), PassiveCellPos(passive) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(ActiveCellPos, PassiveCellPos); }

protected:
    bool EqualsByContent(const IEntityData&) const override { return true; }
};

template <class Self>
class RocketComboData : public ComboData<Self> {
public:
    bool ShouldLockBoardState = false; // the player's turn lasts until it is released

    RocketComboData() = default;
    RocketComboData(CellPosition active, CellPosition passive, bool shouldLockBoardState)
        : ComboData<Self>(active, passive), ShouldLockBoardState(shouldLockBoardState) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        ComboData<Self>::Serialize(s);
        s.AddAny(ShouldLockBoardState);
    }
};

// --- rocket and rocket

class DoubleColorlessRocketCellObjectData : public RocketComboData<DoubleColorlessRocketCellObjectData> {
public:
    static constexpr std::string_view Name = "DoubleColorlessRocket", Guid = "047EBF5F-1BBF-4B81-9B41-127A31C65F3D";
    using RocketComboData::RocketComboData;
};

class DoubleColorlessRocketCellObjectFeature;

/// Combination of two rockets: fires along its row and its column at once.
class IDoubleColorlessRocketCellObject : public SpecialPiece<DoubleColorlessRocketCellObjectData> {
public:
    mutable Base::Signal<> Started;

    IDoubleColorlessRocketCellObject(const Origin& origin, const DoubleColorlessRocketCellObjectFeature& feature)
        : SpecialPiece(origin), feature(feature) {}

protected:
    void OnDie() override;

private:
    const DoubleColorlessRocketCellObjectFeature& feature;
};

class DoubleColorlessRocketCellObjectFeature
    : public CellObjectFeature<DoubleColorlessRocketCellObjectFeature, IDoubleColorlessRocketCellObject>,
      public BulletFlight {
public:
    static constexpr std::string_view Guid = "45D0658A-6EBB-48E6-A8F3-CDA57EF7DA6F";
    ValueRef<DeltaTime> LaunchDelay = DeltaTime(350);

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
};

// --- bomb and rocket

class BombRocketCellObjectData : public RocketComboData<BombRocketCellObjectData> {
public:
    static constexpr std::string_view Name = "BombRocket", Guid = "3C3CFEE9-14A8-457B-9B60-0BB027E5E5F0";
    using RocketComboData::RocketComboData;
};

class BombRocketCellObjectFeature;

/// Combination of a bomb and a rocket: fires along three rows, and then along three columns.
class IBombRocketCellObject : public SpecialPiece<BombRocketCellObjectData> {
public:
    mutable Base::Signal<> HorizontalStarted, VerticalStarted;

    IBombRocketCellObject(const Origin& origin, const BombRocketCellObjectFeature& feature)
        : SpecialPiece(origin), feature(feature) {}

protected:
    void OnDie() override;
    void OnRelease() override;

private:
    void FireFrom(Direction line, std::initializer_list<CellOffset> offsets);

    const BombRocketCellObjectFeature& feature;
    std::optional<Damage> damage;
    DamageOnceAoeDamageContext* context = nullptr;
};

class BombRocketCellObjectFeature : public CellObjectFeature<BombRocketCellObjectFeature, IBombRocketCellObject>,
                                    public BulletFlight {
public:
    static constexpr std::string_view Guid = "48E795B0-E8CC-45FF-9ED8-833B52DA36DD";
    /// Time until it fires along the middle row, the rows beside it, the middle column, and the columns beside it.
    ValueRef<DeltaTime> LaunchDelay1 = DeltaTime(350), LaunchDelay2 = DeltaTime(400), LaunchDelay3 = DeltaTime(600),
                        LaunchDelay4 = DeltaTime(650);

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
};

// --- bomb and bomb

class DoubleColorlessBombCellObjectData : public ComboData<DoubleColorlessBombCellObjectData> {
public:
    static constexpr std::string_view Name = "DoubleColorlessBomb", Guid = "B1620EBC-C18B-41D9-99DE-9FC57092D3EE";
    using ComboData::ComboData;
};

class DoubleColorlessBombCellObjectFeature;

/// Combination of two bombs: explodes over nine by nine cells.
class IDoubleColorlessBombCellObject : public SpecialPiece<DoubleColorlessBombCellObjectData> {
public:
    mutable Base::Signal<> Explosed;
    mutable Base::Signal<CellPosition> Damaged;

    IDoubleColorlessBombCellObject(const Origin& origin, const DoubleColorlessBombCellObjectFeature& feature);

protected:
    void OnDie() override;

private:
    const DoubleColorlessBombCellObjectFeature& feature;
    IExplosionComponent& explosion;
};

class DoubleColorlessBombCellObjectFeature
    : public CellObjectFeature<DoubleColorlessBombCellObjectFeature, IDoubleColorlessBombCellObject>,
      public ExplosionTimes {
public:
    static constexpr std::string_view Guid = "E1FC2389-0B4E-43BC-A6C2-2AF84548D144";
    static constexpr int DamageRadius = 4;
    ValueRef<DeltaTime> LaunchDelay = DeltaTime(300);

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
};

/// Returns the record of the combination that two pieces make, or null if they make none.
std::shared_ptr<ICellObjectData> ComboOf(const ICellObject& moved, const ISpecialPiece& target);

} // namespace Puzzle::Match3
