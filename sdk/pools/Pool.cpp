/*
 * Keeps the copies of each template in a group with an idle and a work list, and moves them
 * between the two: Make() creates, SetToWork() hands out, Restore() takes back. The lists hold
 * references that become empty when a scene takes its objects along, so counts skip empty entries
 * and TakeSceneObject() removes them. Plain objects follow the same path in groups of their own,
 * but there the pool owns them.
 */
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

SceneObject& PoolAnchors::Anchor(const Engine::Ref<SceneObject>& workOrIdle) {
    if (!workOrIdle) {
        // If just one of the three objects was lost, the rest is removed first, so that no second
        // set of anchors remains.
        if (root) root->Destroy();
        auto& scenes = Engine::App().scenes;
        root = &scenes.Add(name);
        if (survivesScenes) scenes.MakeSurvive(*root);
        work = &root->AddChild("Work");
        idle = &root->AddChild("Idle");
        idle->SetActive(false);
    }
    return *workOrIdle; // a reference to the member that was set above
}

// The default applies to a new group only. A group that exists keeps its own setting.
Pool::Group& Pool::GetOrAddGroup(std::int32_t templateId) {
    return groups.try_emplace(templateId, Group{{}, {}, restoreComponentsByDefault}).first->second;
}

const Pool::Group* Pool::FindGroup(const SceneObject& prefab) const {
    const auto group = groups.find(prefab.Id());
    return group == groups.end() ? nullptr : &group->second;
}

SceneObject& Pool::Make(const SceneObject& prefab) {
    // Below the inactive anchor the copy stays inactive until SetToWork() moves it.
    SceneObject& copy = Engine::Copy(prefab, &anchors.IdleAnchor());
    auto& mark = copy.GetOrAdd<PooledCopy>(); // a copy of a pooled object has this component already
    mark.pool = this;
    mark.templateId = prefab.Id();
    mark.isAtWork = false;
    return copy;
}

void Pool::Preload(const SceneObject& prefab, int count) {
    // Copies in use count too: for a count of 5 with 2 in use and 1 idle, 2 are made. If there are
    // enough already, nothing happens.
    for (int missing = count - static_cast<int>(CreatedCount(prefab)); missing > 0; --missing)
        GetOrAddGroup(prefab.Id()).idle.push_back(&Make(prefab));
}

SceneObject& Pool::TakeSceneObject(const SceneObject& prefab, const std::function<void(SceneObject&)>& prepare) {
    Group& group = GetOrAddGroup(prefab.Id());
    const auto isDestroyed = [](auto& copy) { return !copy; }; // destroyed with its scene
    std::erase_if(group.idle, isDestroyed);
    std::erase_if(group.work, isDestroyed);
    if (group.idle.empty()) return TakeNewSceneObject(prefab, prepare);
    // This refers to the object and not to the list entry, so it stays valid when the entry is
    // erased.
    SceneObject& copy = *group.idle.front();
    group.idle.erase(group.idle.begin());
    return SetToWork(copy, prepare);
}

SceneObject& Pool::TakeNewSceneObject(const SceneObject& prefab, const std::function<void(SceneObject&)>& prepare) {
    return SetToWork(Make(prefab), prepare);
}

SceneObject& Pool::SetToWork(SceneObject& copy, const std::function<void(SceneObject&)>& prepare) {
    GetOrAddGroup(copy.Get<PooledCopy>()->templateId).work.push_back(&copy);
    copy.Get<PooledCopy>()->isAtWork = true;
    // Runs while the copy is still below the idle anchor, so it can be moved before it becomes
    // active. Keep::World then preserves the place chosen here.
    if (prepare) prepare(copy);
    copy.SetParent(&anchors.WorkAnchor(), Engine::Keep::World);
    return copy;
}

bool Pool::Restore(SceneObject& object, bool beginsNewLife) {
    auto* const mark = object.Get<PooledCopy>();
    if (!mark || mark->pool != this) return false;
    if (!mark->isAtWork) return true; // was returned before
    // Cleared before the components run: if one of them returns the same object again, that call
    // ends at the check above.
    mark->isAtWork = false;
    const std::int32_t id = mark->templateId;
    std::exception_ptr error; // exception of a component: the object is returned all the same
    try {
        if (GetOrAddGroup(id).restoreComponents)
            for (IPoolRestorable* component : object.GetAll<IPoolRestorable>()) component->Restore();
    } catch (...) {
        error = std::current_exception();
    }
    object.SetParent(&anchors.IdleAnchor(), Engine::Keep::World);
    // The group is looked up again at each step, because a component called above may have cleared
    // the pool and thereby erased the group.
    std::erase(GetOrAddGroup(id).work, &object);
    // Has to come before the object joins the idle list: a new life empties old references, and an
    // empty entry would be dropped as destroyed at the next take.
    if (beginsNewLife) object.BeginNewLifeOfTree();
    GetOrAddGroup(id).idle.push_back(&object);
    if (error) std::rethrow_exception(error);
    return true;
}

void* Pool::TakePlain(const PlainKey& key, std::shared_ptr<void> (*make)()) {
    auto& [idle, work] = plainGroups[key];
    // A new object passes through the idle list as well, so that new and reused ones are handed
    // out in the same way.
    if (idle.empty()) idle.push_back(make());
    work.push_back(std::move(idle.front()));
    idle.erase(idle.begin());
    return work.back().get();
}

// Searches all groups by address, since the caller gives no template. An object that is idle
// already also gives true, as with scene objects.
bool Pool::RestorePlain(const void* object) {
    for (auto& [key, group] : plainGroups) {
        const auto isObject = [object](auto& other) { return other.get() == object; };
        if (const auto taken = std::ranges::find_if(group.work, isObject); taken != group.work.end()) {
            group.idle.push_back(std::move(*taken));
            group.work.erase(taken);
            return true;
        }
        if (std::ranges::any_of(group.idle, isObject)) return true;
    }
    return false;
}

bool Pool::PlainGroup::Clear(bool clearWorkList) {
    idle.clear();
    if (clearWorkList) work.clear();
    // A group with objects in use has to stay, or RestorePlain() would not find them when they are
    // returned.
    return work.empty();
}

void Pool::SetRestoreComponentsByDefault(bool value, bool applyForAlreadyCreatedGroups) {
    restoreComponentsByDefault = value;
    if (applyForAlreadyCreatedGroups)
        for (auto& [id, group] : groups) group.restoreComponents = value;
}

// Creates the group if needed, so the setting can be made before the first copy. It is lost when
// the group is erased by clearing.
void Pool::SetRestoreComponentsForObject(const SceneObject& prefab, bool value) {
    GetOrAddGroup(prefab.Id()).restoreComponents = value;
}

bool Pool::Group::Clear(bool clearWorkList) {
    const auto clear = [](Copies& copies) {
        // The list is emptied before the first copy is destroyed, so code that runs during
        // Destroy() and uses this pool does not disturb the loop.
        for (auto& copy : std::exchange(copies, {})) {
            if (!copy) continue;
            copy->Get<PooledCopy>()->pool = nullptr;
            copy->Destroy();
        }
    };
    clear(idle);
    if (clearWorkList) clear(work);
    return work.empty();
}

void Pool::ClearGroup(const SceneObject& prefab, bool clearWorkList) {
    if (const auto group = groups.find(prefab.Id()); group != groups.end() && group->second.Clear(clearWorkList))
        groups.erase(group);
}

void Pool::Clear(bool clearWorkList) {
    const auto clear = [clearWorkList](auto& allGroups) {
        // Groups that still have work entries are kept and stepped over, while erase() itself
        // gives the next position.
        for (auto group = allGroups.begin(); group != allGroups.end();)
            group = group->second.Clear(clearWorkList) ? allGroups.erase(group) : std::next(group);
    };
    clear(groups);
    clear(plainGroups);
}

std::size_t Pool::CreatedCount() const {
    std::size_t count = 0;
    for (auto& [id, group] : groups) count += CountLive(group.idle) + CountLive(group.work);
    for (auto& [key, group] : plainGroups) count += group.idle.size() + group.work.size();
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
