/*
 * Turns records into entities: the record's type selects a feature of the rules, and that feature
 * constructs the entity. Objects also get an id and a slot in the game, while components are
 * handed back to their object uninitialized.
 */
#include "puzzle/game/EntityFactory.h"

#include "puzzle/board/BorderObject.h"
#include "puzzle/board/CellObject.h"
#include "puzzle/diagnostics/Debug.h"
#include "puzzle/game/Game.h"
#include "puzzle/game/GameRules.h"

namespace Puzzle {

ICellObject* EntityFactory::Build(const ICellObjectData& data) { return BuildObject(rules.CellObjectFeatures, data); }

IBorderObject* EntityFactory::Build(const IBorderObjectData& data) {
    return BuildObject(rules.BorderObjectFeatures, data);
}

ICellObjectComponent* EntityFactory::Build(std::shared_ptr<ICellObjectComponentData> data) {
    const auto* feature = data ? rules.CellObjectComponentFeatures.Find(data->TypeId()) : nullptr;
    return feature ? feature->Build(std::move(data), game) : nullptr;
}

IBorderObjectComponent* EntityFactory::Build(std::shared_ptr<IBorderObjectComponentData> data) {
    const auto* feature = data ? rules.BorderObjectComponentFeatures.Find(data->TypeId()) : nullptr;
    return feature ? feature->Build(std::move(data), game) : nullptr;
}

template <class TFeature>
typename TFeature::Entity* EntityFactory::BuildObject(const FeatureSet<TFeature>& features,
                                                      const typename TFeature::Record& data) {
    const auto* feature = features.Find(data.TypeId());
    if (!feature) {
        Debug::Warning([&] { return "The rules have no feature for " + data.EntityTypeId().ToString(); });
        return nullptr;
    }
    // Reserved before construction, because the object takes its id from its Origin. If the
    // feature refuses the record or a constructor throws, the slot stays null and the number is
    // spent.
    const ObjectId id = game.ReserveObjectId();
    typename TFeature::Entity* object = nullptr;
    try {
        object = feature->Build(OrderedSerializer::CopyClass(data), game, id);
    } catch (const std::exception& error) {
        Debug::Exception(error);
    }
    // Comes before initialization, so that the object can be found by its id while PreInit() and
    // Init() run.
    game.SetObject(id, object);
    if (object && initializes) {
        object->PreInit();
        object->Init();
    }
    return object;
}

} // namespace Puzzle
