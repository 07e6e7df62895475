#pragma once

#include "puzzle/game/Entity.h"

#include <utility>

namespace Puzzle {

class Board;
class Border;
class Cell;
class IBorderObject;
class ICellObject;

/// Piece of behaviour that belongs to an owner: the board, a cell, a border or an object.
template <class TOwner>
class Component : public IEntity {
public:
    /// Null after Release().
    TOwner* Owner() { return owner; }
    const TOwner* Owner() const { return owner; }
    bool IsReleased() const { return isReleased; }

    /// Called by the owner. `index` is the position among the owner's components.
    void SetOwner(TOwner* newOwner, int index = 0);
    /// Called when the owner is released. Ends the component's subscriptions.
    void Release();

    /// Stop and resume the calls of `Tick`. Components that override `Tick` start awake. A component that is woken
    /// before its turn in the current tick is still ticked in it.
    void Rest() { SetAwake(false); }
    void Wake() { SetAwake(true); }

protected:
    using IEntity::IEntity;

    /// Called once, when the owner is set, before anything is initialized. Only objects have all their components by
    /// then; cells, borders and the board are still adding theirs.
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

    /// Called in each tick after all cells, in the order of the components in the rules.
    virtual void Tick(DeltaTime) {}
};

class ICellComponent : public Component<Cell> {
public:
    using Contract = ICellComponent;
    using Component::Component;

    /// Called in each tick after the objects of the cell.
    virtual void Tick(DeltaTime) {}
};

class ICellObjectComponent : public Component<ICellObject> {
public:
    using Contract = ICellObjectComponent;
    using Component::Component;

    /// Called in each tick before `OnTick` of the object.
    virtual void Tick(DeltaTime) {}

    /// Whether `cellObject` may enter the cell of the owner.
    virtual bool CanAttachSibling(const ICellObject& /*cellObject*/) const { return true; }

    /// Whether the owner may be placed in `cell`.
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

/// Adds Data(), which returns the entity's record as the class that it has.
template <class Entity, class TData>
class EntityOf : public Entity {
public:
    using DataType = TData;
    using Entity::Entity;

    TData& Data() { return const_cast<TData&>(std::as_const(*this).Data()); }
    const TData& Data() const { return static_cast<const TData&>(this->GetData()); }
};

/// Base classes of concrete components. TData is the class of the component's record:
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
