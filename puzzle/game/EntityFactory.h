#pragma once

#include "base/Cast.h"
#include "puzzle/game/FeatureContracts.h"

#include <memory>

namespace Puzzle {

class GameRules;
template <class TFeature>
class FeatureSet;

/// Makes objects and their components during a game, through the features of its rules. A record whose feature the
/// rules lack gives null.
class EntityFactory {
public:
    EntityFactory(Game& game, const GameRules& rules) : game(game), rules(rules) {}

    /// The object gets a record of its own, and stands in no cell yet.
    ICellObject* Build(const ICellObjectData& data);
    IBorderObject* Build(const IBorderObjectData& data);

    /// The object that asks for a component initialises it.
    ICellObjectComponent* Build(std::shared_ptr<ICellObjectComponentData> data);
    IBorderObjectComponent* Build(std::shared_ptr<IBorderObjectComponentData> data);

    /// What is made is released again when it is no T.
    template <class T, class Data>
    T* Construct(Data&& data) {
        auto* entity = Build(std::forward<Data>(data));
        T* result = Base::As<T>(entity);
        if (entity && !result) entity->Release();
        return result;
    }

    /// Until then the game initialises all that it is built of, in one go.
    void InitializeFromNowOn() { initializes = true; }

private:
    template <class TFeature>
    typename TFeature::Entity* BuildObject(const FeatureSet<TFeature>& features, const typename TFeature::Record& data);

    Game& game;
    const GameRules& rules;
    bool initializes = false;
};

} // namespace Puzzle
