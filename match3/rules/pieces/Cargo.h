/*
 * Declares the carried bomb and rocket, each as a data record, a piece and a feature with its
 * timings. The records wrap the data of an ordinary bomb or rocket, and the pieces start their
 * work in OnChangeOwner(), so placing one in a cell is what triggers it. A large element can
 * implement an interface here to shift the cell from which a carried rocket fires.
 */
#pragma once

#include "match3/rules/pieces/Bomb.h"
#include "match3/rules/pieces/Rocket.h"

// Bombs and rockets that the helicopter of a seeker carries. They go off in the cell where the helicopter drops them.
namespace Puzzle::Match3 {

class ColorlessSeekerCargoBombCellObjectData : public CellObjectData<ColorlessSeekerCargoBombCellObjectData> {
public:
    static constexpr std::string_view Name = "ColorlessSeekerCargoBomb", Guid = "4B8D6EBD-FFAE-4875-A23E-F49DE2310775";
    // Null by default. The blast doesn't depend on it: its radius comes from the ordinary bomb's
    // feature.
    std::shared_ptr<ColorlessBombCellObjectData> Bomb;

    explicit ColorlessSeekerCargoBombCellObjectData(std::shared_ptr<ColorlessBombCellObjectData> bomb = nullptr)
        : Bomb(std::move(bomb)) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(Bomb); }

protected:
    // Two records never match by content, even if they carry equal bombs.
    bool EqualsByContent(const IEntityData&) const override { return false; }
};

class ColorlessSeekerCargoBombFeature;

class IColorlessSeekerCargoBombCellObject : public SpecialPiece<ColorlessSeekerCargoBombCellObjectData> {
public:
    IColorlessSeekerCargoBombCellObject(const Origin& origin, const ColorlessSeekerCargoBombFeature& feature);

    void OnChangeOwner(Cell* oldOwner, Cell* newOwner) override;
    void OnTick(DeltaTime dt) override;

private:
    const ColorlessSeekerCargoBombFeature& feature;
    // Refers to the component that the constructor adds to this same piece. OnChangeOwner()
    // launches it, and OnTick() waits for it.
    IExplosionComponent& explosion;
};

class ColorlessSeekerCargoBombFeature
    : public CellObjectFeature<ColorlessSeekerCargoBombFeature, IColorlessSeekerCargoBombCellObject>,
      public ExplosionTimes {
public:
    static constexpr std::string_view Guid = "4A9A4827-EB26-4468-B017-A518DB38717C";

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
};

class ColorlessSeekerCargoRocketCellObjectData : public CellObjectData<ColorlessSeekerCargoRocketCellObjectData> {
public:
    static constexpr std::string_view Name = "ColorlessSeekerCargoRocket",
                                      Guid = "9BFF8BDD-7FD2-4654-BAC9-009A96532F91";
    std::shared_ptr<ColorlessRocketCellObjectData> Rocket;

    explicit ColorlessSeekerCargoRocketCellObjectData(std::shared_ptr<ColorlessRocketCellObjectData> rocket = nullptr)
        : Rocket(std::move(rocket)) {}
    // A record without a rocket counts as horizontal, so there is a lane to fire along in either
    // case.
    Match3::Direction Line() const {
        return LineOf(Rocket ? Rocket->Direction : ColorlessRocketCellObjectDirection::Horizontal);
    }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(Rocket); }

protected:
    bool EqualsByContent(const IEntityData&) const override { return false; }
};

/// Large element that changes the row or column of a carried rocket that is dropped on it.
class ISeekerCargoRocketOffset {
public:
    // Used if the carried rocket's Line() is vertical. The result is added to the cell of the
    // drop: with an offset of (1, 0), a rocket dropped at (3, 4) fires from (4, 4).
    virtual CellOffset VerticalRocketCellOffset() const = 0;
    virtual CellOffset HorizontalRocketCellOffset() const = 0;

protected:
    // Protected and not virtual, so an element can't be deleted through this interface. It serves
    // only as the target of a dynamic_cast.
    ~ISeekerCargoRocketOffset() = default;
};

class ColorlessSeekerCargoRocketFeature;

class IColorlessSeekerCargoRocketCellObject : public SpecialPiece<ColorlessSeekerCargoRocketCellObjectData> {
public:
    IColorlessSeekerCargoRocketCellObject(const Origin& origin, const ColorlessSeekerCargoRocketFeature& feature)
        : SpecialPiece(origin), feature(feature) {}

    /// Offset from the cell in which the rocket was dropped to the cell from which it fires.
    CellOffset Offset() const { return offset; }

    void OnChangeOwner(Cell* oldOwner, Cell* newOwner) override;

private:
    void Fire();

    const ColorlessSeekerCargoRocketFeature& feature;
    // Set in OnChangeOwner(), a tick before Fire() uses it. It keeps its default value if no large
    // element with this interface lies on top of the cell.
    CellOffset offset;
};

class ColorlessSeekerCargoRocketFeature
    : public CellObjectFeature<ColorlessSeekerCargoRocketFeature, IColorlessSeekerCargoRocketCellObject>,
      public BulletFlight {
public:
    static constexpr std::string_view Guid = "683BD285-E2D7-4227-B9B7-2905F53AEE64";
    ValueRef<DeltaTime> ReleaseTimeout = DeltaTime(100); // stored, but not used

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
};

} // namespace Puzzle::Match3
