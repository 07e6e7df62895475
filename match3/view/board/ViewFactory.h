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

/// Makes the views of a level from the templates that are named after what they show: "CellObjectChip" is the view of a
/// chip, "BoardComponentGravity" that of gravity. What has no template is not shown.
class ViewFactory final : public IViewFactory {
public:
    ViewFactory(IObjectAssetRepository& assetRepository, ObjectPool& objectPool)
        : assetRepository(assetRepository), objectPool(objectPool) {}

    ViewBinding* Construct(const EntityTypeId& typeId) override;
    /// Templates are looked up again from now on.
    void Clean() override { templates.clear(); }

    /// Lets the pool be filled with what the rules always need, or with what a level holds of each kind.
    void SetupPrebuild(const GameRules& rules);
    /// The templates that every level needs.
    std::vector<std::int32_t> AlwaysPrebuilt(const GameRules& rules);
    void SetupPrebuild(const Base::OrderedMap<EntityTypeId, int>& counts);
    /// For things in cells only.
    void AddPrebuildObject(const EntityTypeId& typeId, int count, int priority);

    /// Null when there is none.
    Engine::SceneObject* GetEntityTemplate(const EntityTypeId& typeId);
    /// What copies of this template show.
    std::optional<EntityTypeId> GetEntityTypeId(std::int32_t templateId) const;

private:
    IObjectAssetRepository& assetRepository;
    ObjectPool& objectPool;
    std::vector<std::pair<EntityTypeId, std::shared_ptr<Engine::SceneObject>>> templates; // also those that are missing
};

} // namespace Puzzle::Match3
