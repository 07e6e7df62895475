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

/// Number of an object within its game, from 1. No number is used twice.
struct ObjectId {
    std::int32_t Id = 0;

    static const ObjectId Invalid;

    std::string ToString() const { return std::to_string(Id); }

    friend constexpr bool operator==(ObjectId, ObjectId) = default;

    void Serialize(OrderedSerializer::IOrderedSerializer& s) { s.AddAny(Id); }
};

inline constexpr ObjectId ObjectId::Invalid{-1};

/// What an entity is created from. Constructors pass it on to their base class.
struct Origin {
    const IEntityFeature& Feature;
    std::shared_ptr<IEntityData> Data;
    Puzzle::Game& Game;
    ObjectId Id; // only for objects
};

/// Base class of all that features create on a board: components and objects. Views get entities as const: they can
/// read and subscribe, but not change the game. An entity stays readable after its release, until the game ends.
class IEntity {
public:
    explicit IEntity(const Origin& origin) : game(origin.Game), feature(origin.Feature), data(origin.Data) {}
    IEntity(const IEntity&) = delete;
    virtual ~IEntity() = default;

    const EntityTypeId& TypeId() const { return feature.EntityType(); }
    const IEntityFeature& GetFeature() const { return feature; }

    /// Returns the record that would be stored for the entity now.
    const IEntityData& GetData() const { return *data; }

    /// Like GetData(), for callers that keep the record. It changes with the entity.
    std::shared_ptr<const IEntityData> ShareData() const { return data; }
    /// Replaces the record. Callers of ShareData() keep the old one.
    void UpdateData(std::shared_ptr<IEntityData> newData) { data = std::move(newData); }

    /// Exact class of the entity, and which frequently called functions this class overrides.
    Base::TypeKey Class() const { return exactClass; }
    const Hooks& Overrides() const { return hooks; }

    /// Initialize the entity in two steps, each only once. When a game starts, PreInit() is called for all entities
    /// before Init() is called for any.
    void PreInit();
    void Init();
    bool IsPreInited() const { return isPreInited; }
    bool IsInited() const { return isInited; }

    /// Adds state that influences the game, but is not part of the record. Used to compare two runs of a game.
    virtual void AddState(StateDigest& /*digest*/) const {}

protected:
    virtual void OnPreInit() {}
    virtual void OnInit() {}

    Puzzle::Game& game;

    /// Subscriptions of the entity. They end when it is released.
    Base::Connections connections;

private:
    friend Game;

    void Made(Base::TypeKey type, const Hooks& overrides) {
        exactClass = type;
        hooks = overrides;
        OnMade();
    }

    /// Called when all constructors have run.
    virtual void OnMade() {}

    const IEntityFeature& feature;
    std::shared_ptr<IEntityData> data;
    Base::TypeKey exactClass;
    Hooks hooks;
    bool isPreInited = false, isInited = false;
};

/// Entity with an id that stands in a cell or on a border, and can die.
class IObject : public IEntity {
public:
    mutable Base::Signal<> Released, Died;

    ObjectId Id() const { return id; }

    /// Objects with a higher priority are nearer to the top of their cell or border.
    int Priority() const { return priority; }
    void SetPriority(int newPriority) { priority = newPriority; }

    /// Removes the object from the board for good, without raising Died.
    void Release();
    bool IsReleased() const { return isReleased; }

    /// Kills the object. It may stay on the board until it has finished dying, but no longer blocks other objects.
    virtual void Die();
    bool IsDead() const { return isDead; }

protected:
    IObject(const Origin& origin, int priority) : IEntity(origin), id(origin.Id), priority(priority) {}

    /// Releases the object. A class that takes time to die overrides this and calls the base function at the end.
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
