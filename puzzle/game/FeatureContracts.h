#pragma once

#include "puzzle/features/Command.h"
#include "puzzle/game/Entity.h"
#include "puzzle/game/EntityFeature.h"

#include <memory>

namespace Puzzle {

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
    virtual TEntity* Build(std::shared_ptr<TRecord> record, Game& game, ObjectId id = {}) const = 0;

protected:
    explicit IFeatureMaking(std::string_view name) : IEntityFeature(TRecord::EntityKind, name) {}
};

template <class TComponent, class TRecord>
class IPlaceComponentFeature : public IFeatureMaking<TComponent, TRecord> {
public:
    /// A new record for a place of which the level says nothing.
    virtual std::shared_ptr<TRecord> DefaultData() const = 0;

protected:
    using IFeatureMaking<TComponent, TRecord>::IFeatureMaking;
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

class IBoardComponentFeature : public IPlaceComponentFeature<IBoardComponent, IBoardComponentData> {
public:
    virtual bool WorkInEditor() const { return false; }

    /// What carries out the commands that bear the name of the component, or null.
    virtual const ICommandProcessor* GetCommandProcessor() const { return nullptr; }

protected:
    using IPlaceComponentFeature::IPlaceComponentFeature;
};

using ICellComponentFeature = IPlaceComponentFeature<ICellComponent, ICellComponentData>;
using IBorderComponentFeature = IPlaceComponentFeature<IBorderComponent, IBorderComponentData>;
using ICellObjectFeature = IFeatureMaking<ICellObject, ICellObjectData>;
using ICellObjectComponentFeature = IFeatureMaking<ICellObjectComponent, ICellObjectComponentData>;
using IBorderObjectFeature = IFeatureMaking<IBorderObject, IBorderObjectData>;
using IBorderObjectComponentFeature = IFeatureMaking<IBorderObjectComponent, IBorderObjectComponentData>;

} // namespace Puzzle
