/*
 * Schedules Started() and the per-frame hooks. A component that becomes live waits in `notStarted`
 * until RunStarted() has called Started(), then enters the three lists if it is still live; one
 * that has started before enters them at once. Lists may change while they run: additions wait in
 * `added`, removals leave a null entry, and MergeAdded() settles both at the start of the next
 * Run().
 */
#include "engine/scene/Hooks.h"

#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace Engine {

void HookList::Add(Component& component) {
    if (!(component.updates & bit)) return;
    added.push_back({component.UpdateOrder(), component.Id(), &component});
}

void HookList::Remove(Component& component) {
    std::erase_if(added, [&](const Entry& entry) { return entry.component == &component; });
    // Entries are compared by order and id alone, so the null pointer does not matter, but
    // UpdateOrder() must still return the number used in Add().
    const Entry key{component.UpdateOrder(), component.Id(), nullptr};
    const auto entry = std::lower_bound(entries.begin(), entries.end(), key);
    if (entry == entries.end() || entry->component != &component) return;
    entry->component = nullptr;
    hasGaps = true;
}

void HookList::MergeAdded() {
    if (hasGaps) std::erase_if(entries, [](const Entry& entry) { return !entry.component; });
    hasGaps = false;
    if (added.empty()) return;
    std::sort(added.begin(), added.end());
    const auto middle = entries.insert(entries.end(), added.begin(), added.end());
    // Two sorted parts become one: orders 0, 5 and added -1, 3 give -1, 0, 3, 5.
    std::inplace_merge(entries.begin(), middle, entries.end());
    added.clear();
}

void HookList::Run() {
    MergeAdded();
    for (std::size_t i = 0; i < entries.size(); ++i) {
        Component* component = entries[i].component;
        if (!component || component->IsDestroyed()) continue;
        component->Call(hook, name);
        if (!(component->updates & bit)) {
            entries[i].component = nullptr;
            hasGaps = true;
        }
    }
}

Hooks::Hooks()
    : updates(Component::InUpdate, &Component::Update, "Update"),
      lateUpdates(Component::InLateUpdate, &Component::LateUpdate, "LateUpdate"),
      fixedUpdates(Component::InFixedUpdate, &Component::FixedUpdate, "FixedUpdate") {}

void Hooks::BecameLive(Component& component) {
    if (component.wasStarted) return AddUpdates(component);
    component.startIndex = static_cast<std::uint32_t>(notStarted.size());
    notStarted.push_back(&component);
}

void Hooks::CeasedToBeLive(Component& component) {
    // The index can be left from an earlier round, so the entry must also hold this very
    // component.
    if (const auto index = component.startIndex; index < notStarted.size() && notStarted[index] == &component)
        notStarted[index] = nullptr;
    if (!component.isUpdated) return;
    component.isUpdated = false;
    updates.Remove(component);
    lateUpdates.Remove(component);
    fixedUpdates.Remove(component);
}

void Hooks::AddUpdates(Component& component) {
    if (component.isUpdated) return;
    component.isUpdated = true;
    updates.Add(component);
    lateUpdates.Add(component);
    fixedUpdates.Add(component);
}

void Hooks::RunStarted() {
    // The size is read anew each time, because Started() may make further components live; they
    // get their turn in this same loop.
    for (std::size_t i = 0; i < notStarted.size(); ++i) {
        Component* component = notStarted[i];
        if (!component || component->IsDestroyed() || component->wasStarted) continue;
        component->wasStarted = true;
        component->Call(&Component::Started, "Started");
        if (component->isLive) AddUpdates(*component);
    }
    notStarted.clear();
}

} // namespace Engine
