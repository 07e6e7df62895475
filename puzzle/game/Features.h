#pragma once

#include "puzzle/board/Board.h"
#include "puzzle/diagnostics/ProblemList.h"
#include "puzzle/features/Command.h"
#include "puzzle/game/FeatureContracts.h"
#include "puzzle/game/Game.h"

#include <concepts>
#include <memory>
#include <utility>

// Base classes of concrete features. Self is the feature's own class, which is stored under its `Guid`. The feature
// has the name of the record class that it creates entities from:
//
//     class IceFeature : public CellObjectFeature<IceFeature, Ice> {
//     public:
//         static constexpr std::string_view Guid = "…";
//         ValueRef<int> Thickness = 2;
//
//         void Serialize(IOrderedSerializer& s) override {
//             CellObjectFeature::Serialize(s);
//             s.AddAny(Thickness);
//         }
//     };
//
// Entities are constructed from their Origin, or from their Origin and their feature, if they have such a constructor:
//
//     Ice::Ice(const Origin& origin, const IceFeature& feature)
namespace Puzzle {

// These templates are instantiated for some two hundred classes. To save compile time, code that is the same for all
// features of one kind is in FeatureContracts.cpp.

/// Feature that creates entities of the class TEntity. `Contract` is the interface of the features of this kind, such
/// as ICellObjectFeature.
template <class Self, class TEntity, class Contract>
class EntityFeature : public OrderedSerializer::DataClass<Self, Contract> {
public:
    using DataType = typename TEntity::DataType;

    EntityFeature() : OrderedSerializer::DataClass<Self, Contract>(DataType::Name) {}

protected:
    bool Accepts(const typename Contract::Record& record) const final {
        return dynamic_cast<const DataType*>(&record) != nullptr;
    }

    TEntity* Construct(const Origin& origin) const override {
        if constexpr (std::constructible_from<TEntity, const Origin&, const Self&>)
            return origin.Game.Make<TEntity>(origin, static_cast<const Self&>(*this));
        else
            return origin.Game.Make<TEntity>(origin);
    }
};

/// Feature of a component that the board, each cell or each border has once. It is created from the record in the
/// level, or else from DefaultData().
template <class Self, class TComponent, class Contract>
class PlaceComponentFeature : public EntityFeature<Self, TComponent, Contract> {
public:
    std::shared_ptr<typename Contract::Record> DefaultData() const override {
        return std::static_pointer_cast<typename Contract::Record>(
            OrderedSerializer::classInfo<typename TComponent::DataType>.make());
    }

protected:
    /// Reports problems of one component.
    virtual void CheckComponentState(const TComponent& /*component*/, ProblemList& /*reporter*/) const {}

    bool CheckPlace(const typename Contract::Place& place, ProblemList& reporter) const final {
        const auto* component = place.template GetComponent<TComponent>();
        if (component) CheckComponentState(*component, reporter);
        return component != nullptr;
    }
};

template <class Self, class TComponent>
class BoardComponentFeature : public PlaceComponentFeature<Self, TComponent, IBoardComponentFeature> {};

/// Feature of a board component that executes commands: those with the feature's name are passed to the component's
/// `void Process(const ICommand&)`.
template <class Self, class TComponent>
class CommandedBoardComponentFeature : public BoardComponentFeature<Self, TComponent>, private ICommandProcessor {
public:
    const ICommandProcessor* GetCommandProcessor() const override { return this; }

private:
    void Process(Game& game, const ICommand& command) const override {
        game.Board().template GetComponent<TComponent>()->Process(command);
    }
};

template <class Self, class TComponent>
class CellComponentFeature : public PlaceComponentFeature<Self, TComponent, ICellComponentFeature> {};

template <class Self, class TComponent>
class BorderComponentFeature : public PlaceComponentFeature<Self, TComponent, IBorderComponentFeature> {};

/// Feature of a component that objects create in their constructors, from a record that they pass. Problems of levels
/// are reported by the feature of the object instead.
template <class Self, class TComponent>
class CellObjectComponentFeature : public EntityFeature<Self, TComponent, ICellObjectComponentFeature> {
protected:
    void CheckGameState(const Game&, ProblemList&) const override {}
};

template <class Self, class TComponent>
class BorderObjectComponentFeature : public EntityFeature<Self, TComponent, IBorderObjectComponentFeature> {
protected:
    void CheckGameState(const Game&, ProblemList&) const override {}
};

/// Returns an editor control for each of the `actions`. Its ControlId is the index there.
template <class Actions>
std::vector<FeatureControl> ControlsOf(const FeatureId& feature, const std::vector<std::shared_ptr<Actions>>& actions) {
    std::vector<FeatureControl> controls;
    for (auto& action : actions)
        controls.emplace_back(FeatureControlId{feature, static_cast<int>(controls.size())}, action);
    return controls;
}

template <class Self, class TObject, class Contract, class Actions>
class ObjectFeature : public EntityFeature<Self, TObject, Contract> {
public:
    /// Returns an editor control for each action of GetEditorActions().
    std::vector<FeatureControl> GetEditorControls(Game& game) const override {
        return ControlsOf(this->Id(), GetEditorActions(game));
    }

protected:
    /// Returns the actions of the level editor for objects of this kind.
    virtual std::vector<std::shared_ptr<Actions>> GetEditorActions(Game& /*game*/) const { return {}; }

    /// Reports problems of one object.
    virtual void CheckObjectState(const TObject& /*object*/, ProblemList& /*reporter*/) const {}

    void CheckObject(const typename Contract::Entity& object, ProblemList& reporter) const final {
        if (const auto* typedObject = dynamic_cast<const TObject*>(&object)) CheckObjectState(*typedObject, reporter);
    }
};

template <class Self, class TObject>
class CellObjectFeature : public ObjectFeature<Self, TObject, ICellObjectFeature, ICellObjectActions> {};

template <class Self, class TObject>
class BorderObjectFeature : public ObjectFeature<Self, TObject, IBorderObjectFeature, IBorderObjectActions> {};

/// Feature that executes the commands of one class, for commands with settings in the rules. Commands without settings
/// use CommandFeature instead.
template <class Self, class TCommand>
class TunedCommandFeature : public OrderedSerializer::DataClass<Self, ICommandFeature> {
public:
    TunedCommandFeature() : OrderedSerializer::DataClass<Self, ICommandFeature>(TCommand::FeatureName) {}

    void Process(Game& game, const ICommand& command) const final {
        Execute(game, dynamic_cast<const TCommand&>(command));
    }

protected:
    void CheckGameState(const Game&, ProblemList&) const override {}
    virtual void Execute(Game& game, const TCommand& command) const = 0;
};

/// Feature of a command that executes itself by `void Execute(Game& game) const`. It is stored under the command's
/// `FeatureGuid`.
template <class TCommand>
class CommandFeature final : public TunedCommandFeature<CommandFeature<TCommand>, TCommand> {
public:
    static constexpr std::string_view Guid = TCommand::FeatureGuid;

protected:
    void Execute(Game& game, const TCommand& command) const override { command.Execute(game); }
};

/// Registers features and the classes of their records, so that they can be read from files.
template <class... TFeature>
void AddFeatures(auto& classes) {
    classes.template Add<typename TFeature::DataType..., TFeature...>();
}

/// Registers commands and their features, so that they can be read from files.
template <class... TCommand>
void AddCommands(auto& classes) {
    classes.template Add<TCommand..., CommandFeature<TCommand>...>();
}

} // namespace Puzzle
