#pragma once

#include "base/OrderedMap.h"
#include "match3/view/binding/ViewFactoryContract.h"

#include <map>
#include <memory>
#include <optional>
#include <utility>
#include <vector>

namespace Engine {
class SceneObject;
}

namespace Puzzle {
class GameRules;
}

namespace Puzzle::Match3 {

class IObjectAssetRepository;
class ObjectPool;

/// Creates the views of a level from templates, which are found by the type of what they show: "CellObjectChip" is the
/// view of a chip, "BoardComponentGravity" that of gravity. Types without a template are not shown.
class ViewFactory final : public IViewFactory {
public:
    ViewFactory(IObjectAssetRepository& assetRepository, ObjectPool& objectPool)
        : assetRepository(assetRepository), objectPool(objectPool) {}

    ViewBinding* Construct(const EntityTypeId& typeId) override;
    /// Forgets the templates, so that they are looked up again.
    void Clean() override { templates.clear(); }

    /// Requests that the pool creates copies ahead, of all types that every level needs.
    void SetupPrebuild(const GameRules& rules);
    /// Requests that the pool creates so many copies of each type ahead.
    void SetupPrebuild(const Base::OrderedMap<EntityTypeId, int>& counts);
    /// Returns the ids of the templates that every level needs.
    std::vector<std::int32_t> AlwaysPrebuilt(const GameRules& rules);
    /// Like SetupPrebuild(), for one type. Ignores types that are no objects in cells.
    void AddPrebuildObject(const EntityTypeId& typeId, int count, int priority);

    /// Returns null if the type has no template.
    Engine::SceneObject* GetEntityTemplate(const EntityTypeId& typeId);
    /// Returns the type whose views are copies of this template.
    std::optional<EntityTypeId> GetEntityTypeId(std::int32_t templateId) const;

private:
    IObjectAssetRepository& assetRepository;
    ObjectPool& objectPool;
    std::vector<std::pair<EntityTypeId, std::shared_ptr<Engine::SceneObject>>> templates; // null if missing
};

} // namespace Puzzle::Match3
