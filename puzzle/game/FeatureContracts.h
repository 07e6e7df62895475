#pragma once

#include "puzzle/features/Command.h"
#include "puzzle/game/Entity.h"
#include "puzzle/game/EntityFeature.h"

#include <memory>
#include <utility>

namespace Puzzle {

class Board;
class Border;
class Cell;
class IBoardComponent;
class IBorderComponent;
class IBorderObject;
class IBorderObjectComponent;
class ICellComponent;
class ICellObject;
class ICellObjectComponent;

/// Interface of the features that create one kind of entity.
template <class TEntity, class TRecord>
class IEntityFeatureOf : public IEntityFeature {
public:
    using Entity = TEntity;
    using Record = TRecord;

    /// Creates an entity. Returns null if the record is of another class than the feature's. `id` is only for objects.
    TEntity* Build(std::shared_ptr<TRecord> record, Game& game, ObjectId id = {}) const {
        return record && Accepts(*record) ? Construct({*this, std::move(record), game, id}) : nullptr;
    }

protected:
    explicit IEntityFeatureOf(std::string_view name) : IEntityFeature(TRecord::EntityKind, name) {}

    /// Returns true if the record is of the feature's own class.
    virtual bool Accepts(const TRecord& record) const = 0;

    /// Creates the entity from a record of the feature's own class.
    virtual TEntity* Construct(const Origin& origin) const = 0;
};

template <class TComponent, class TRecord, class TPlace>
class IPlaceComponentFeature : public IEntityFeatureOf<TComponent, TRecord> {
public:
    using Place = TPlace;

    /// Returns a new record, for a board, cell or border without one in the level.
    virtual std::shared_ptr<TRecord> DefaultData() const = 0;

protected:
    using IEntityFeatureOf<TComponent, TRecord>::IEntityFeatureOf;

    void CheckGameState(const Game& game, ProblemList& reporter) const override;

    /// Reports problems of this feature's component of `place`. Returns false if there is no such component.
    virtual bool CheckPlace(const TPlace& place, ProblemList& reporter) const = 0;
};

template <class TObject, class TRecord>
class IObjectFeature : public IEntityFeatureOf<TObject, TRecord> {
protected:
    using IEntityFeatureOf<TObject, TRecord>::IEntityFeatureOf;

    void CheckGameState(const Game& game, ProblemList& reporter) const override;

    /// Reports problems of `object`. Ignores objects of other features.
    virtual void CheckObject(const TObject& object, ProblemList& reporter) const = 0;
};

/// Executes commands.
class ICommandProcessor {
public:
    virtual void Process(Game& game, const ICommand& command) const = 0;

protected:
    ~ICommandProcessor() = default;
};

class ICommandFeature : public Feature, public ICommandProcessor {
protected:
    explicit ICommandFeature(std::string_view name) : Feature(FeatureType::Command, name) {}
};

class IBoardComponentFeature : public IPlaceComponentFeature<IBoardComponent, IBoardComponentData, Board> {
public:
    /// True if the component also exists while a level is edited.
    virtual bool WorkInEditor() const { return false; }

    /// Returns what executes the commands that have this feature's name, or null.
    virtual const ICommandProcessor* GetCommandProcessor() const { return nullptr; }

protected:
    using IPlaceComponentFeature::IPlaceComponentFeature;
};

using ICellComponentFeature = IPlaceComponentFeature<ICellComponent, ICellComponentData, Cell>;
using IBorderComponentFeature = IPlaceComponentFeature<IBorderComponent, IBorderComponentData, Border>;
using ICellObjectFeature = IObjectFeature<ICellObject, ICellObjectData>;
using ICellObjectComponentFeature = IEntityFeatureOf<ICellObjectComponent, ICellObjectComponentData>;
using IBorderObjectFeature = IObjectFeature<IBorderObject, IBorderObjectData>;
using IBorderObjectComponentFeature = IEntityFeatureOf<IBorderObjectComponent, IBorderObjectComponentData>;

} // namespace Puzzle
