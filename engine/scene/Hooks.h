#pragma once

#include <cstdint>
#include <vector>

namespace Engine {

class Component;

/// List of the live components that get one kind of per-frame hook, sorted by UpdateOrder() and then by age.
class HookList {
public:
    /// `bit` is the one of Component::updates that belongs to the hook, `name` the hook's name in the log.
    HookList(std::uint8_t bit, void (Component::*hook)(), const char* name) : bit(bit), hook(hook), name(name) {}

    void Add(Component& component);
    void Remove(Component& component);
    /// Calls the hook of all components. A hook may add and remove components; new ones are called from the next Run()
    /// on.
    void Run();

private:
    struct Entry {
        int order;
        std::int32_t id;
        Component* component; // null: removed
        friend bool operator<(const Entry& a, const Entry& b) {
            return a.order != b.order ? a.order < b.order : a.id < b.id;
        }
    };

    void MergeAdded();

    const std::uint8_t bit;
    void (Component::* const hook)();
    const char* const name;
    std::vector<Entry> entries, added;
    bool hasGaps = false;
};

/// Calls the per-frame hooks of all live components.
class Hooks {
public:
    Hooks();

    void BecameLive(Component& component);
    void CeasedToBeLive(Component& component);

    void RunStarted();
    void RunUpdates() { updates.Run(); }
    void RunLateUpdates() { lateUpdates.Run(); }
    void RunFixedUpdates() { fixedUpdates.Run(); }

private:
    void AddUpdates(Component& component);

    std::vector<Component*> notStarted;
    HookList updates, lateUpdates, fixedUpdates;
};

} // namespace Engine
