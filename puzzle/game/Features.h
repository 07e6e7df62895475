#pragma once

#include "puzzle/board/Board.h"
#include "puzzle/diagnostics/ProblemList.h"
#include "puzzle/features/Command.h"
#include "puzzle/game/FeatureContracts.h"
#include "puzzle/game/Game.h"

#include <concepts>
#include <memory>
#include <utility>

/// The bases of concrete features. Self is the feature's own class, which is stored under its `Guid`; its name is that
/// of the record that it makes entities from.
///
///     class IceFeature : public CellObjectFeature<IceFeature, Ice> {
///     public:
///         static constexpr std::string_view Guid = "…";
///         ValueRef<int> Thickness = 2;
///
///         void Serialize(IOrderedSerializer& s) override {
///             CellObjectFeature::Serialize(s);
///             s.AddAny(Thickness);
///         }
///     };
///
/// Entities are constructed from their Origin, and from their feature as well if they ask for it:
///
///     Ice::Ice(const Origin& origin, const IceFeature& feature)
namespace Puzzle {

// There are some two hundred such classes, and the compiler takes up each of these functions for each of them: what is
// the same for all of one kind stands in FeatureContracts.cpp.

template <class Self, class TEntity, class Contract>
class MakingFeature : public OrderedSerializer::DataClass<Self, Contract> {
public:
    using DataType = typename TEntity::DataType;

    MakingFeature() : OrderedSerializer::DataClass<Self, Contract>(DataType::Name) {}

protected:
    bool IsOwn(const typename Contract::Record& record) const final {
        return dynamic_cast<const DataType*>(&record) != nullptr;
    }

    TEntity* Construct(const Origin& origin) const override {
        if constexpr (std::constructible_from<TEntity, const Origin&, const Self&>)
            return origin.Game.Make<TEntity>(origin, static_cast<const Self&>(*this));
        else
            return origin.Game.Make<TEntity>(origin);
    }
};

/// The board, every cell or every border has one such component, made from the level's record or from the default one.
template <class Self, class TComponent, class Contract>
class PlaceComponentFeature : public MakingFeature<Self, TComponent, Contract> {
public:
    std::shared_ptr<typename Contract::Record> DefaultData() const override {
        return std::static_pointer_cast<typename Contract::Record>(
            OrderedSerializer::classInfo<typename TComponent::DataType>.make());
    }

protected:
    /// Reports what is wrong with one component.
    virtual void CheckComponentState(const TComponent& /*component*/, ProblemList& /*reporter*/) const {}

    bool CheckPlace(const typename Contract::Place& place, ProblemList& reporter) const final {
        const auto* component = place.template GetComponent<TComponent>();
        if (component) CheckComponentState(*component, reporter);
        return component != nullptr;
    }
};

template <class Self, class TComponent>
class BoardComponentFeature : public PlaceComponentFeature<Self, TComponent, IBoardComponentFeature> {};

/// For components that carry out the commands of their own name, by `void Process(const ICommand&)`.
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

/// Components of objects come from the records that the objects give them.
template <class Self, class TComponent>
class CellObjectComponentFeature : public MakingFeature<Self, TComponent, ICellObjectComponentFeature> {
protected:
    void CheckGameState(const Game&, ProblemList&) const override {}
};

template <class Self, class TComponent>
class BorderObjectComponentFeature : public MakingFeature<Self, TComponent, IBorderObjectComponentFeature> {
protected:
    void CheckGameState(const Game&, ProblemList&) const override {}
};

/// The tools of a kind of object, with their numbers.
template <class Actions>
std::vector<FeatureControl> ControlsOf(const FeatureId& feature, const std::vector<std::shared_ptr<Actions>>& tools) {
    std::vector<FeatureControl> controls;
    for (auto& actions : tools)
        controls.emplace_back(FeatureControlId{feature, static_cast<int>(controls.size())}, actions);
    return controls;
}

template <class Self, class TObject, class Contract, class Actions>
class ObjectFeature : public MakingFeature<Self, TObject, Contract> {
public:
    /// A button for each of the editor's actions.
    std::vector<FeatureControl> GetEditorControls(Game& game) const override {
        return ControlsOf(this->Id(), GetEditorActions(game));
    }

protected:
    /// What the level editor can do with objects of this kind.
    virtual std::vector<std::shared_ptr<Actions>> GetEditorActions(Game& /*game*/) const { return {}; }

    /// Reports what is wrong with one object.
    virtual void CheckObjectState(const TObject& /*object*/, ProblemList& /*reporter*/) const {}

    void CheckObject(const typename Contract::Entity& object, ProblemList& reporter) const final {
        if (const auto* own = dynamic_cast<const TObject*>(&object)) CheckObjectState(*own, reporter);
    }
};

template <class Self, class TObject>
class CellObjectFeature : public ObjectFeature<Self, TObject, ICellObjectFeature, ICellObjectActions> {};

template <class Self, class TObject>
class BorderObjectFeature : public ObjectFeature<Self, TObject, IBorderObjectFeature, IBorderObjectActions> {};

/// Carries out the commands of one class. For those that the rules tune; others do it themselves.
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

/// Lets the rules have a command, which says itself what it does: `void Execute(Game& game) const`. They store it under
/// the command's `FeatureGuid`.
template <class TCommand>
class CommandFeature final : public TunedCommandFeature<CommandFeature<TCommand>, TCommand> {
public:
    static constexpr std::string_view Guid = TCommand::FeatureGuid;

protected:
    void Execute(Game& game, const TCommand& command) const override { command.Execute(game); }
};

/// Makes features known to the reader of files, each with the record that it makes entities from.
template <class... TFeature>
void AddFeatures(auto& classes) {
    classes.template Add<typename TFeature::DataType..., TFeature...>();
}

/// Makes commands known to the reader of files, and that rules have them.
template <class... TCommand>
void AddCommands(auto& classes) {
    classes.template Add<TCommand..., CommandFeature<TCommand>...>();
}

} // namespace Puzzle
