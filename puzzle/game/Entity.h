#pragma once

#include "base/Signal.h"
#include "base/TypeKey.h"
#include "puzzle/data/EntityData.h"
#include "puzzle/game/EntityFeature.h"
#include "puzzle/game/Hooks.h"
#include "puzzle/values/Time.h"

#include <cstdint>
#include <memory>
#include <string>

namespace Puzzle {

class Game;
class StateDigest;

/// The number of an object within its game. The first is 1, and none is given twice.
struct ObjectId {
    std::int32_t Id = 0;

    static const ObjectId Invalid;

    std::string ToString() const { return std::to_string(Id); }

    friend constexpr bool operator==(ObjectId, ObjectId) = default;

    void Serialize(OrderedSerializer::IOrderedSerializer& s) { s.AddAny(Id); }
};

inline constexpr ObjectId ObjectId::Invalid{-1};

/// Where an entity comes from. Constructors pass it on to their base.
struct Origin {
    const IEntityFeature& Feature;
    std::shared_ptr<IEntityData> Data;
    Puzzle::Game& Game;
    ObjectId Id; // of an object
};

/// Anything that features make on a board. Whoever sees it as const may look and subscribe, not change: that is how
/// views see all of the model. It stays readable after its release, until the game ends.
class IEntity {
public:
    explicit IEntity(const Origin& origin) : game(origin.Game), feature(origin.Feature), data(origin.Data) {}
    IEntity(const IEntity&) = delete;
    virtual ~IEntity() = default;

    const EntityTypeId& TypeId() const { return feature.EntityType(); }
    const IEntityFeature& GetFeature() const { return feature; }

    /// The record that would be stored for it now.
    const IEntityData& GetData() const { return *data; }

    /// The same for those who keep it. It changes with the entity.
    std::shared_ptr<const IEntityData> ShareData() const { return data; }
    void UpdateData(std::shared_ptr<IEntityData> newData) { data = std::move(newData); }

    /// Its exact class, and what that class overrides.
    Base::TypeKey Class() const { return exactClass; }
    const Hooks& Overrides() const { return hooks; }

    /// Two steps, once each: when a game starts, all entities take the first before any takes the second.
    void PreInit();
    void Init();
    bool IsPreInited() const { return isPreInited; }
    bool IsInited() const { return isInited; }

    /// For classes whose record does not hold all that they go on from: adds the rest.
    virtual void AddState(StateDigest& /*digest*/) const {}

protected:
    virtual void OnPreInit() {}
    virtual void OnInit() {}

    Puzzle::Game& game;

    /// Ends with the release. Later than that nothing may call a handler of this entity.
    Base::Connections connections;

private:
    friend Game;

    void Made(Base::TypeKey type, const Hooks& overrides) {
        exactClass = type;
        hooks = overrides;
        OnMade();
    }

    /// All its constructors have run.
    virtual void OnMade() {}

    const IEntityFeature& feature;
    std::shared_ptr<IEntityData> data;
    Base::TypeKey exactClass;
    Hooks hooks;
    bool isPreInited = false, isInited = false;
};

/// An entity with a life and an id of its own: what stands in a cell or on a border.
class IObject : public IEntity {
public:
    mutable Base::Signal<> Released, Died;

    ObjectId Id() const { return id; }

    /// The higher, the nearer the top.
    int Priority() const { return priority; }
    void SetPriority(int newPriority) { priority = newPriority; }

    /// Removes it from the board for good, without a death.
    void Release();
    bool IsReleased() const { return isReleased; }

    /// Kills it. It may stay on the board until it has finished dying, but no longer keeps others out.
    virtual void Die();
    bool IsDead() const { return isDead; }

protected:
    IObject(const Origin& origin, int priority) : IEntity(origin), id(origin.Id), priority(priority) {}

    /// A class that takes its time to die calls the base when it is done: that releases the object.
    virtual void OnDie() { Release(); }
    virtual void OnRelease() = 0;

private:
    const ObjectId id;
    int priority;
    bool isReleased = false, isDead = false;
};

} // namespace Puzzle

template <>
struct std::hash<Puzzle::ObjectId> {
    std::size_t operator()(Puzzle::ObjectId id) const { return static_cast<std::uint32_t>(id.Id); }
};
