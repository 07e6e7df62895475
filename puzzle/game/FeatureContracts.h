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

/// What the engine asks of the features that make one kind of entity.
template <class TEntity, class TRecord>
class IFeatureMaking : public IEntityFeature {
public:
    using Entity = TEntity;
    using Record = TRecord;

    /// Null when the record is none of the feature's. The id is that of an object.
    TEntity* Build(std::shared_ptr<TRecord> record, Game& game, ObjectId id = {}) const {
        return record && IsOwn(*record) ? Construct({*this, std::move(record), game, id}) : nullptr;
    }

protected:
    explicit IFeatureMaking(std::string_view name) : IEntityFeature(TRecord::EntityKind, name) {}

    virtual bool IsOwn(const TRecord& record) const = 0;

    /// From a record that is its own. For cell objects it is a copy.
    virtual TEntity* Construct(const Origin& origin) const = 0;
};

template <class TComponent, class TRecord, class TPlace>
class IPlaceComponentFeature : public IFeatureMaking<TComponent, TRecord> {
public:
    using Place = TPlace;

    /// A new record for a place of which the level says nothing.
    virtual std::shared_ptr<TRecord> DefaultData() const = 0;

protected:
    using IFeatureMaking<TComponent, TRecord>::IFeatureMaking;

    void CheckGameState(const Game& game, ProblemList& reporter) const override;

    /// Reports what is wrong with its component there. False when there is none.
    virtual bool CheckPlace(const TPlace& place, ProblemList& reporter) const = 0;
};

template <class TObject, class TRecord>
class IObjectFeature : public IFeatureMaking<TObject, TRecord> {
protected:
    using IFeatureMaking<TObject, TRecord>::IFeatureMaking;

    void CheckGameState(const Game& game, ProblemList& reporter) const override;

    /// Reports what is wrong with any object, if it is one of the feature's.
    virtual void CheckObject(const TObject& object, ProblemList& reporter) const = 0;
};

/// Carries out commands.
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
    virtual bool WorkInEditor() const { return false; }

    /// What carries out the commands that bear the name of the component, or null.
    virtual const ICommandProcessor* GetCommandProcessor() const { return nullptr; }

protected:
    using IPlaceComponentFeature::IPlaceComponentFeature;
};

using ICellComponentFeature = IPlaceComponentFeature<ICellComponent, ICellComponentData, Cell>;
using IBorderComponentFeature = IPlaceComponentFeature<IBorderComponent, IBorderComponentData, Border>;
using ICellObjectFeature = IObjectFeature<ICellObject, ICellObjectData>;
using ICellObjectComponentFeature = IFeatureMaking<ICellObjectComponent, ICellObjectComponentData>;
using IBorderObjectFeature = IObjectFeature<IBorderObject, IBorderObjectData>;
using IBorderObjectComponentFeature = IFeatureMaking<IBorderObjectComponent, IBorderObjectComponentData>;

} // namespace Puzzle
