#pragma once

#include "match3/rules/pieces/SpecialPiece.h"
#include "puzzle/movement/Path.h"

// A firework falls like a chip and breaks after two hits. Its rockets then look for targets all over the board.
namespace Puzzle::Match3 {

class CellObjectCache;
class IFireworkCellObject;

class FireworkPathSettings : public OrderedSerializer::DataClass<FireworkPathSettings> {
public:
    static constexpr std::string_view Guid = "38eb249e-b823-4ace-b8d0-2d3493521aba";
    ValueRef<int> StartVectorDy = 4;  // for targets straight above or below: cells up per cell to the side
    ValueRef<int> StartVectorK = 295; // height of the start, in hundredths of a cell
    ValueRef<Fixed> KDirection = Fixed(0), KNormal = Fixed(4); // size of the curve, along the direct line and beside it
    /// The curve is wider for targets that are nearer than MaxKDistance: by KDistance for each cell of the difference.
    ValueRef<Fixed> MaxKDistance = Fixed(8), KDistance = Fixed(0.5f);
    /// The last part is flown BoostFactor times as fast. It begins where the path deviates from the direct line to the
    /// target by less than BoostPointAngle degrees, but at most BoostPointMaxDistance cells before the target.
    ValueRef<Fixed> BoostPointAngle = Fixed(45), BoostPointMaxDistance = Fixed(8), BoostFactor = Fixed(1.5f);

    void Serialize(OrderedSerializer::IOrderedSerializer&) override {} // the rules always set them
};

/// Path of a firework's rocket: up, and then in a curve to the target. The last, nearly straight part is flown faster.
struct FireworkPath {
    std::shared_ptr<const IPath> Path;
    Fixed Boost;                      // where the faster part begins
    std::vector<FixedVector2> Points; // control points, to tune the settings

    static FireworkPath GetPath(FixedVector2 from, FixedVector2 to, const FireworkPathSettings& settings);
};

// --- the rockets of a firework

class FireworkProjectileCellObjectData : public CellObjectData<FireworkProjectileCellObjectData> {
public:
    static constexpr std::string_view Name = "FireworkProjectile", Guid = "1CF9E661-2D22-45D6-B87C-51E8BBB19DEF";
    std::int32_t Index;
    Fixed SpawnDelay; // in seconds
    Fixed Speed;      // in cells a second
    std::int32_t Damage;

    explicit FireworkProjectileCellObjectData(std::int32_t index = 0, Fixed spawnDelay = {}, Fixed speed = 10,
                                              std::int32_t damage = 1)
        : Index(index), SpawnDelay(spawnDelay), Speed(speed), Damage(damage) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(SpawnDelay, Speed, Damage, Index); }
};

class FireworkProjectileCellObjectFeature;

/// Rocket of a firework. It is attached to its target cell from the start.
class IFireworkProjectileCellObject : public SpecialPiece<FireworkProjectileCellObjectData> {
public:
    mutable Base::Signal<> OnAction; // the rocket takes off
    mutable Base::Signal<> OnDeath;  // the rocket has hit its target

    IFireworkProjectileCellObject(const Origin& origin, const FireworkProjectileCellObjectFeature& feature);

    void Launch(const IFireworkCellObject& firework);

    const IFireworkCellObject* SourceFirework() const { return source; }
    CellPosition SourcePosition() const { return sourcePosition; }
    int Index() const { return Data().Index; }
    /// Path relative to the cell of the firework. Null until the rocket takes off.
    const std::shared_ptr<const IPath>& Path() const { return path; }
    DeltaTime Duration() const { return duration; }

private:
    void Leave();
    void Strike();

    const FireworkProjectileCellObjectFeature& feature;
    const IFireworkCellObject* source = nullptr;
    CellPosition sourcePosition;
    std::shared_ptr<const IPath> path;
    DeltaTime duration;
};

class FireworkProjectileCellObjectFeature
    : public CellObjectFeature<FireworkProjectileCellObjectFeature, IFireworkProjectileCellObject> {
public:
    static constexpr std::string_view Guid = "3C31C32B-403B-4EDF-AAB5-10812E240617";
    ValueRef<DeltaTime> SpawnTime = DeltaTime(200); // until the rocket takes off, in addition to its SpawnDelay
    ValueRef<DeltaTime> DeathTime = DeltaTime(333); // from the hit until the rocket is removed
    ValueRef<DeltaTime> MinFlyTime = DeltaTime(1000), MaxFlyTime = DeltaTime(3000); // stored, but not used
    std::shared_ptr<FireworkPathSettings> PathSettings = std::make_shared<FireworkPathSettings>();

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        CellObjectFeature::Serialize(s);
        s.AddAny(SpawnTime, MinFlyTime, MaxFlyTime, DeathTime);
        s.AddRequired(PathSettings);
    }
};

// --- the firework

class FireworkCellObjectData : public CellObjectData<FireworkCellObjectData> {
public:
    static constexpr std::string_view Name = "Firework", Guid = "7B107684-400A-4554-BA44-D792CF7529A0";
    std::uint8_t Version() const override { return 1; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
};

class FireworkCellObjectFeature;

class IFireworkCellObject : public SpecialPiece<FireworkCellObjectData> {
public:
    IFireworkCellObject(const Origin& origin, const FireworkCellObjectFeature& feature);

protected:
    void OnDie() override;

private:
    const FireworkCellObjectFeature& feature;
};

class FireworkCellObjectFeature : public CellObjectFeature<FireworkCellObjectFeature, IFireworkCellObject> {
public:
    static constexpr std::string_view Guid = "CB8C1950-B552-4962-996B-90ABDA583BB7";
    ValueRef<DeltaTime> DeathDuration = DeltaTime(1200); // how long its cell stays locked
    std::vector<std::shared_ptr<ICellObjectData>> Projectiles;

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        CellObjectFeature::Serialize(s);
        s.AddAny(DeathDuration, Projectiles);
        std::erase(Projectiles, nullptr); // types that this version doesn't know
    }

protected:
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game& game) const override;
};

class FireworkCollectorBoardComponentData : public BoardComponentData<FireworkCollectorBoardComponentData> {
public:
    static constexpr std::string_view Name = "FireworkCollector", Guid = "a52b5518-94bc-4187-9f9e-2ccf774affe1";

protected:
    bool EqualsByContent(const IEntityData&) const override { return false; }
};

/// Knows the positions of all fireworks, so that their rockets don't aim at other fireworks.
class IFireworkCollectorBoardComponent : public BoardComponent<FireworkCollectorBoardComponentData> {
public:
    using BoardComponent::BoardComponent;
    std::vector<CellPosition> GetFireworksPositions() const;

protected:
    void OnInit() override;

private:
    const CellObjectCache* fireworks = nullptr;
};

class FireworkCollectorBoardComponentFeature
    : public BoardComponentFeature<FireworkCollectorBoardComponentFeature, IFireworkCollectorBoardComponent> {
public:
    static constexpr std::string_view Guid = "90e588c9-b7cd-4208-beba-ba79856b2939";
};

} // namespace Puzzle::Match3
