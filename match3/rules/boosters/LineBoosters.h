#pragma once

#include "base/Curve.h"
#include "match3/rules/boosters/InGameBoosters.h"
#include "match3/rules/pieces/Rocket.h"

namespace Puzzle::Match3 {

class BoosterBulletCellObjectData : public CellObjectData<BoosterBulletCellObjectData>, public BulletMotion {
public:
    static constexpr std::string_view Name = "BoosterBullet", Guid = "B052C76B-34F8-4B0C-BD90-BE412DF77097";
    Fixed StartPosition; // in cells, from the bullet's own cell in flight direction

    std::uint8_t Version() const override { return 1; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        SerializeMotion(s);
        if (s.Version() >= 1) s.AddAny(StartPosition);
    }
};

/// Bullet of a line booster: flies over one row or column and hits all of its cells.
class IBoosterBulletCellObject : public EntityOf<IBullet, BoosterBulletCellObjectData> {
public:
    mutable Base::Signal<CellPosition> ChangePosition; // raised for each cell over which the bullet flies

    explicit IBoosterBulletCellObject(const Origin& origin);

    void AddSpeedCurve(Base::Curve curve);
    Match3::Direction Direction() const { return Data().Direction; }
};

class BoosterBulletCellObjectFeature
    : public CellObjectFeature<BoosterBulletCellObjectFeature, IBoosterBulletCellObject> {
public:
    static constexpr std::string_view Guid = "0370E904-4BB0-4184-8AA4-2AE451293210";
};

struct LineBoosterFlight : BulletFlight {
    ValueRef<DeltaTime> ReleaseTimeout = DeltaTime(100); // nothing uses it
    ValueRef<Fixed> StartPositionOffset = Fixed(-5);
    ValueRef<Base::Curve> SpeedCurve;
};

/// Base of boosters that send a bullet along the row or column of the tapped cell. Without anything to damage there,
/// the booster is not used up.
class ILineBooster : public ITargetedBooster {
public:
    mutable Base::Signal<> Activated;

    ILineBooster(const Origin& origin, Direction direction, const LineBoosterFlight& flight)
        : ITargetedBooster(origin), direction(direction), flight(flight) {}

    void ActivateBooster(CellPosition cell) override { ActivateBooster(cell, true); }
    /// Returns the bullet, or null if there is nothing to damage. With `useStartPositionOffset` the bullet comes from
    /// outside of the board; else it begins at the edge, and its lifetime ends soon after the other edge.
    IBoosterBulletCellObject* ActivateBooster(CellPosition cell, bool useStartPositionOffset);

private:
    const Direction direction;
    const LineBoosterFlight& flight;
};

class VerticalBoosterBoardComponentData : public BoardComponentData<VerticalBoosterBoardComponentData> {
public:
    static constexpr std::string_view Name = "VerticalBooster", Guid = "18732E11-67B9-4F0A-B808-6E857AB17D08";

protected:
    bool EqualsByContent(const IEntityData&) const override { return false; }
};

/// Ends a vertical bullet. Sent by the screen when the bullet has reached the panel of boosters below the board.
class EndVerticalBoosterCommand : public Command<EndVerticalBoosterCommand> {
public:
    static constexpr std::string_view FeatureName = VerticalBoosterBoardComponentData::Name,
                                      Guid = "08C67D0A-F2C2-46C5-8715-E228B025D458";
    ObjectId Bullet;

    explicit EndVerticalBoosterCommand(ObjectId bullet = {}) : Bullet(bullet) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(Bullet); }
};

/// Booster that hits a column, from the top down.
class IVerticalBoosterBoardComponent : public EntityOf<ILineBooster, VerticalBoosterBoardComponentData> {
public:
    IVerticalBoosterBoardComponent(const Origin& origin, const LineBoosterFlight& flight)
        : EntityOf(origin, Direction::Bottom, flight) {}
    InGameBoosterType BoosterType() const override { return InGameBoosterType::Vertical; }
    void Process(const ICommand& command);
};

class VerticalBoosterBoardComponentFeature
    : public CommandedBoardComponentFeature<VerticalBoosterBoardComponentFeature, IVerticalBoosterBoardComponent>,
      public LineBoosterFlight {
public:
    static constexpr std::string_view Guid = "E15A70B7-5615-4C74-A2AC-B00D9C7D7394";
};

class HorizontalBoosterBoardComponentData : public BoardComponentData<HorizontalBoosterBoardComponentData> {
public:
    static constexpr std::string_view Name = "HorizontalBooster", Guid = "6467B826-FCC2-4A66-8314-ED6E28A7DD9C";

protected:
    bool EqualsByContent(const IEntityData&) const override { return false; }
};

/// Booster that hits a row, from left to right.
class IHorizontalBoosterBoardComponent : public EntityOf<ILineBooster, HorizontalBoosterBoardComponentData> {
public:
    IHorizontalBoosterBoardComponent(const Origin& origin, const LineBoosterFlight& flight)
        : EntityOf(origin, Direction::Right, flight) {}
    InGameBoosterType BoosterType() const override { return InGameBoosterType::Horizontal; }
};

class HorizontalBoosterBoardComponentFeature
    : public BoardComponentFeature<HorizontalBoosterBoardComponentFeature, IHorizontalBoosterBoardComponent>,
      public LineBoosterFlight {
public:
    static constexpr std::string_view Guid = "5AE3777A-CD19-404D-96BA-874C28025E96";
};

} // namespace Puzzle::Match3
