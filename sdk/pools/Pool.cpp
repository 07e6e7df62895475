#include "sdk/pools/Pool.h"

#include "engine/app/Application.h"
#include "engine/scene/Copy.h"
#include "engine/scene/Scenes.h"

#include <algorithm>

namespace Modules::General {

using Engine::SceneObject;

namespace {

std::size_t CountLive(const std::vector<Engine::Ref<SceneObject>>& copies) {
    return static_cast<std::size_t>(std::count_if(copies.begin(), copies.end(), [](auto& copy) { return bool(copy); }));
}

} // namespace

PoolAnchors::~PoolAnchors() {
    if (root) root->Destroy();
}

SceneObject& PoolAnchors::Anchor(const Engine::Ref<SceneObject>& anchor) {
    if (!anchor) {
        if (root) root->Destroy();
        auto& scenes = Engine::App().scenes;
        root = &scenes.Add(name);
        if (survivesScenes) scenes.MakeSurvive(*root);
        work = &root->AddChild("Work");
        idle = &root->AddChild("Idle");
        idle->SetActive(false);
    }
    return *anchor;
}

Pool::Group& Pool::GroupOf(const SceneObject& prefab) {
    return groups.try_emplace(prefab.Id(), Group{{}, {}, restoreComponentsByDefault}).first->second;
}

const Pool::Group* Pool::FindGroup(const SceneObject& prefab) const {
    const auto group = groups.find(prefab.Id());
    return group == groups.end() ? nullptr : &group->second;
}

SceneObject& Pool::TakeSceneObject(const SceneObject& prefab) {
    Group& group = GroupOf(prefab);
    // Some may have gone with their scene.
    const auto next = std::find_if(group.idle.begin(), group.idle.end(), [](auto& copy) { return bool(copy); });
    SceneObject* copy = nullptr;
    if (next != group.idle.end()) {
        copy = next->Get();
        group.idle.erase(group.idle.begin(), next + 1);
    } else {
        group.idle.clear();
        copy = &Engine::Copy(prefab, &anchors.IdleAnchor());
        copy->Add<PooledCopy>();
    }
    auto& mark = *copy->Get<PooledCopy>();
    mark.pool = this;
    mark.templateId = prefab.Id();
    mark.isAtWork = true;
    std::erase_if(group.work, [](auto& other) { return !other; });
    group.work.push_back(copy);
    copy->SetParent(&anchors.WorkAnchor(), Engine::Keep::World);
    return *copy;
}

bool Pool::Restore(SceneObject& object) {
    auto* const mark = object.Get<PooledCopy>();
    if (!mark || mark->pool != this) return false;
    if (!std::exchange(mark->isAtWork, false)) return true;
    const std::int32_t id = mark->templateId;
    if (groups.at(id).restoreComponents)
        for (IPoolRestorable* component : object.GetAll<IPoolRestorable>()) component->Restore();
    object.SetParent(&anchors.IdleAnchor(), Engine::Keep::World);
    std::erase(groups.at(id).work, &object);
    object.BeginNewLifeOfTree();
    groups.at(id).idle.push_back(&object);
    return true;
}

void Pool::SetRestoreComponentsByDefault(bool value, bool applyForAlreadyCreatedGroups) {
    restoreComponentsByDefault = value;
    if (applyForAlreadyCreatedGroups)
        for (auto& [id, group] : groups) group.restoreComponents = value;
}

void Pool::SetRestoreComponentsForObject(const SceneObject& prefab, bool value) {
    GroupOf(prefab).restoreComponents = value;
}

void Pool::Clear(Group& group, bool clearWorkList) {
    const auto clear = [](Copies& copies) {
        for (auto& copy : std::exchange(copies, {}))
            if (copy) copy->Destroy();
    };
    clear(group.idle);
    if (clearWorkList) clear(group.work);
}

void Pool::ClearGroup(const SceneObject& prefab, bool clearWorkList) {
    if (const auto group = groups.find(prefab.Id()); group != groups.end()) Clear(group->second, clearWorkList);
}

void Pool::Clear(bool clearWorkList) {
    for (auto& [id, group] : groups) Clear(group, clearWorkList);
}

std::size_t Pool::CreatedCount() const {
    std::size_t count = 0;
    for (auto& [id, group] : groups) count += CountLive(group.idle) + CountLive(group.work);
    return count;
}

std::size_t Pool::CreatedCount(const SceneObject& prefab) const {
    const Group* const group = FindGroup(prefab);
    return group ? CountLive(group->idle) + CountLive(group->work) : 0;
}

std::size_t Pool::IdleCount(const SceneObject& prefab) const {
    const Group* const group = FindGroup(prefab);
    return group ? CountLive(group->idle) : 0;
}

} // namespace Modules::General
