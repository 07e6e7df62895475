#pragma once

#include "match3/rules/blockers/Boxes.h"
#include "match3/rules/elements/Appear.h"
#include "match3/rules/elements/CellParameters.h"
#include "match3/rules/elements/ColorComponent.h"
#include "match3/rules/elements/Explosion.h"
#include "match3/rules/elements/Fusion.h"
#include "match3/rules/elements/GameCache.h"
#include "match3/rules/elements/Parameters.h"
#include "match3/rules/elements/Projectile.h"
#include "match3/rules/elements/Slave.h"
#include "tests/match3/rules/movement/Stones.h"

// Board and objects for tests of the components of elements.
namespace Things {

using namespace Puzzle;
using namespace Puzzle::Match3;

using Components = std::vector<std::shared_ptr<ICellObjectComponentData>>;

/// Record of a Thing, which has the components listed here.
class ThingData : public CellObjectData<ThingData> {
public:
    static constexpr std::string_view Name = "Thing", Guid = "7C0F4B1A-6A35-4E0B-8B0E-3B1B5F2F7A01";
    std::int32_t Priority;
    Things::Components Components;

    explicit ThingData(std::int32_t priority = 0, Things::Components components = {})
        : Priority(priority), Components(std::move(components)) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(Priority, Components); }
};

class Thing : public CellObject<ThingData> {
public:
    explicit Thing(const Origin& origin) : CellObject(origin, static_cast<const ThingData&>(*origin.Data).Priority) {
        for (auto& record : Data().Components) Add<ICellObjectComponent>(record);
    }
    bool CanAttachSibling(const ICellObject&) const override { return true; }
};

class ThingFeature : public CellObjectFeature<ThingFeature, Thing> {};

class CrateFeature;

class CrateData : public CellObjectData<CrateData> {
public:
    static constexpr std::string_view Name = "Crate", Guid = "7C0F4B1A-6A35-4E0B-8B0E-3B1B5F2F7A02";
};

/// Element of two by two cells with a health of 3. Stays on the board for DeathDuration after its death.
class Crate : public Element<CrateData> {
public:
    Crate(const Origin& origin, const CrateFeature& feature);
};

class CrateFeature : public CellObjectFeature<CrateFeature, Crate> {
public:
    ValueRef<DeltaTime> DeathDuration = DeltaTime(150);
};

inline Crate::Crate(const Origin& origin, const CrateFeature& feature) : Element(origin) {
    Add<IHealthCellObjectComponent>(3, SingleSourceAndBlockingDamageApplicator(DamageType::Explosion));
    AddSeekerTargetByHits();
    Cover({{0, 1}, {1, 1}, {1, 0}});
    PinCell();
    RefuseUpperLayers();
    StayAfterDeath(feature.DeathDuration);
}

/// Rules of a TestBoard. Tests may add parameters to the features before they create the board.
struct Rules {
    std::shared_ptr<GameRules> All = Stones::MakeRules();
    BoxCellObjectFeature& Box = All->Add<BoxCellObjectFeature>();
    ThingFeature& Thing = All->Add<ThingFeature>();
    CrateFeature& Crate = All->Add<CrateFeature>();

    Rules();

    /// Adds the features that the rules don't have yet.
    template <class... Features>
    void Add() {
        ((All->FindFeature<Features>() ? void() : void(All->Add<Features>())), ...);
    }
};

class TestBoard : public Stones::TestBoard {
public:
    explicit TestBoard(const Rules& rules = {})
        : Stones::TestBoard(Stones::MakeLevel({".....", ".....", ".....", ".....", "....."}), rules.All) {}

    template <class T = ICellObject>
    T& Put(int x, int y, const ICellObjectData& data) {
        ICellObject* object = game.Factory().Build(data);
        At(x, y).Attach(*object);
        return dynamic_cast<T&>(*object);
    }
    /// Adds a Thing. In each cell, objects with a higher priority lie above the others.
    Thing& Put(int x, int y, int priority, Components components) {
        return Put<Thing>(x, y, ThingData(priority, std::move(components)));
    }

    bool Hit(int x, int y, DamageType type, int value = 1) { return Match3::Hit(&At(x, y), Damage(game, type, value)); }
};

/// Returns the record of a component of class T, for TestBoard::Put().
template <class T, class... Args>
std::shared_ptr<ICellObjectComponentData> With(Args&&... args) {
    return std::make_shared<typename T::DataType>(std::forward<Args>(args)...);
}

} // namespace Things
