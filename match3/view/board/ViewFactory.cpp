/*
 * Finds the template for a type of game element, hands out pooled copies of it and asks the pool
 * to create copies ahead. GetEntityTemplate() loads templates on demand into `templates`, and the
 * other methods build on that list. GetEntityTypeId() searches it without loading, so it knows
 * just the types that were looked up since the last Clean().
 */
#include "match3/view/board/ViewFactory.h"

#include "engine/scene/Copy.h"
#include "match3/rules/elements/Parameters.h"
#include "match3/session/Assets.h"
#include "match3/view/binding/CellObjectViewBinding.h"
#include "match3/view/pool/ObjectPool.h"
#include "puzzle/game/GameRules.h"

#include <algorithm>
#include <string>

namespace Puzzle::Match3 {

Engine::SceneObject* ViewFactory::GetEntityTemplate(const EntityTypeId& typeId) {
    const auto known = std::ranges::find(templates, typeId, [](auto& entry) { return entry.first; });
    if (known != templates.end()) return known->second.get();
    std::string name = typeId.ToString();
    std::erase(name, ':');
    const AssetBundleId& views = Match3AssetRepositoryKeys::Match3FeaturesBundle;
    // A missing asset is stored as null too, so it is requested once and not for each new piece.
    templates.emplace_back(typeId, assetRepository.GetAsset<Engine::SceneObject>(views, {name}));
    return templates.back().second.get();
}

std::optional<EntityTypeId> ViewFactory::GetEntityTypeId(std::int32_t templateId) const {
    for (auto& [typeId, found] : templates)
        if (found && found->Id() == templateId) return typeId;
    return std::nullopt;
}

ViewBinding* ViewFactory::Construct(const EntityTypeId& typeId) {
    const Engine::SceneObject* found = GetEntityTemplate(typeId);
    // A template without a ViewBinding counts as missing. This is checked before the pool is
    // asked, so no copy is taken that nobody would give back.
    if (found && found->Get<ViewBinding>()) return objectPool.GetObject(*found).Get<ViewBinding>();
    ++objectPool.StatEmptyInstance;
    return nullptr;
}

namespace {

/// Calls `callback` for each type of which copies are created ahead for every level.
template <class Callback>
void ForAlwaysPrebuilt(const GameRules& rules, Callback&& callback) {
    for (const ICellObjectFeature* feature : rules.CellObjectFeatures)
        if (const auto* pooling = feature->TryGetParameter<PoolingFeatureParameter>())
            if (pooling->PrebuildType == PrebuildType::Always) callback(feature->EntityType(), *pooling);
}

} // namespace

void ViewFactory::SetupPrebuild(const GameRules& rules) {
    ForAlwaysPrebuilt(rules, [this](const EntityTypeId& typeId, const PoolingFeatureParameter& pooling) {
        AddPrebuildObject(typeId, pooling.PrebuildCount, pooling.PrebuildPriority);
    });
}

std::vector<std::int32_t> ViewFactory::AlwaysPrebuilt(const GameRules& rules) {
    std::vector<std::int32_t> templateIds;
    ForAlwaysPrebuilt(rules, [&](const EntityTypeId& typeId, auto&) {
        // The lookup also fills `templates`, so GetEntityTypeId() can resolve the returned ids
        // afterwards. Types without a template are left out.
        if (const Engine::SceneObject* found = GetEntityTemplate(typeId)) templateIds.push_back(found->Id());
    });
    return templateIds;
}

void ViewFactory::SetupPrebuild(const Base::OrderedMap<EntityTypeId, int>& counts) {
    constexpr int Priority = 3;
    // Unlike the overload for the rules, this one drops the known templates first, so each type is
    // looked up afresh.
    Clean();
    for (auto& [typeId, count] : counts) AddPrebuildObject(typeId, count, Priority);
}

void ViewFactory::AddPrebuildObject(const EntityTypeId& typeId, int count, int priority) {
    if (typeId.Type != EntityType::CellObject) return;
    if (const Engine::SceneObject* found = GetEntityTemplate(typeId)) objectPool.PrewarmObject(*found, count, priority);
}

} // namespace Puzzle::Match3
