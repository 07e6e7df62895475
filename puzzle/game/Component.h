#pragma once

#include "puzzle/game/Entity.h"

#include <utility>

namespace Puzzle {

class Board;
class Border;
class Cell;
class IBorderObject;
class ICellObject;

/// A piece of behaviour of the board, of a cell or border, or of an object: its owner.
template <class TOwner>
class Component : public IEntity {
public:
    /// Null once it is released.
    TOwner* Owner() { return owner; }
    const TOwner* Owner() const { return owner; }
    bool IsReleased() const { return isReleased; }

    /// For owners. `index` is its place among their components.
    void SetOwner(TOwner* newOwner, int index = 0);
    void Release();

    /// Components that override `Tick` are ticked from the start. One that has nothing to do for a while rests, and
    /// costs nothing until it wakes. If it wakes ahead of its turn in a tick, it still gets that turn.
    void Rest() { SetAwake(false); }
    void Wake() { SetAwake(true); }

protected:
    using IEntity::IEntity;

    /// The owner is complete by then, with all its components, but nothing is initialised.
    virtual void OnOwnerChange() {}
    virtual void OnRelease() {}

private:
    void SetAwake(bool awake);

    TOwner* owner = nullptr;
    int index = 0;
    bool isReleased = false;
};

class IBoardComponent : public Component<Board> {
public:
    using Contract = IBoardComponent;
    using Component::Component;

    /// Runs after all cells, in the order of the rules.
    virtual void Tick(DeltaTime) {}
};

class ICellComponent : public Component<Cell> {
public:
    using Contract = ICellComponent;
    using Component::Component;

    /// Runs after the objects of the cell.
    virtual void Tick(DeltaTime) {}
};

class ICellObjectComponent : public Component<ICellObject> {
public:
    using Contract = ICellObjectComponent;
    using Component::Component;

    /// Runs before the object's own tick.
    virtual void Tick(DeltaTime) {}

    /// Whether `cellObject` may join the cell in which the owner stands.
    virtual bool CanAttachSibling(const ICellObject& /*cellObject*/) const { return true; }

    /// Whether the owner may stand there.
    virtual bool CanBeAttachedTo(const Cell& /*cell*/) const { return true; }
};

class IBorderComponent : public Component<Border> {
public:
    using Contract = IBorderComponent;
    using Component::Component;
};

class IBorderObjectComponent : public Component<IBorderObject> {
public:
    using Contract = IBorderObjectComponent;
    using Component::Component;
};

/// An entity that knows the class of its record.
template <class Entity, class TData>
class EntityOf : public Entity {
public:
    using DataType = TData;
    using Entity::Entity;

    TData& Data() { return const_cast<TData&>(std::as_const(*this).Data()); }
    const TData& Data() const { return static_cast<const TData&>(this->GetData()); }
};

/// The bases of concrete components, over the class of their record:
///
///     class GravityBoardComponent : public BoardComponent<GravityData> {
///     public:
///         using BoardComponent::BoardComponent;
///         void Tick(DeltaTime dt) override;
///     };
template <class TData>
class BoardComponent : public EntityOf<IBoardComponent, TData> {
public:
    using EntityOf<IBoardComponent, TData>::EntityOf;
};

template <class TData>
class CellComponent : public EntityOf<ICellComponent, TData> {
public:
    using EntityOf<ICellComponent, TData>::EntityOf;
};

template <class TData>
class CellObjectComponent : public EntityOf<ICellObjectComponent, TData> {
public:
    using EntityOf<ICellObjectComponent, TData>::EntityOf;
};

template <class TData>
class BorderComponent : public EntityOf<IBorderComponent, TData> {
public:
    using EntityOf<IBorderComponent, TData>::EntityOf;
};

template <class TData>
class BorderObjectComponent : public EntityOf<IBorderObjectComponent, TData> {
public:
    using EntityOf<IBorderObjectComponent, TData>::EntityOf;
};

} // namespace Puzzle
