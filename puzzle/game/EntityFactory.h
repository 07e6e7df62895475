#pragma once

#include "base/Cast.h"
#include "puzzle/game/FeatureContracts.h"

#include <memory>

namespace Puzzle {

class GameRules;
template <class TFeature>
class FeatureSet;

/// Creates objects and their components during a game, through the features of its rules. Returns null if the rules
/// have no feature for a record.
class EntityFactory {
public:
    EntityFactory(Game& game, const GameRules& rules) : game(game), rules(rules) {}

    /// Creates an object with a copy of `data`. It is not in any cell or on any border yet.
    ICellObject* Build(const ICellObjectData& data);
    IBorderObject* Build(const IBorderObjectData& data);

    /// Creates a component of an object. That object must initialize it.
    ICellObjectComponent* Build(std::shared_ptr<ICellObjectComponentData> data);
    IBorderObjectComponent* Build(std::shared_ptr<IBorderObjectComponentData> data);

    /// Like Build(), but releases the entity and returns null if it is no T.
    template <class T, class Data>
    T* Construct(Data&& data) {
        auto* entity = Build(std::forward<Data>(data));
        T* result = Base::As<T>(entity);
        if (entity && !result) entity->Release();
        return result;
    }

    /// Lets Build() initialize new objects at once. Before that, the game initializes all objects of the level
    /// together.
    void InitializeFromNowOn() { initializes = true; }

private:
    template <class TFeature>
    typename TFeature::Entity* BuildObject(const FeatureSet<TFeature>& features, const typename TFeature::Record& data);

    Game& game;
    const GameRules& rules;
    bool initializes = false;
};

} // namespace Puzzle
