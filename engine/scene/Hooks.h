#pragma once

#include <cstdint>
#include <vector>

namespace Engine {

class Component;

/// The components that one kind of per-frame hook is called on, by order number and then by age.
class HookList {
public:
    HookList(std::uint8_t bit, void (Component::*hook)(), const char* name) : bit(bit), hook(hook), name(name) {}

    void Add(Component& component);
    void Remove(Component& component);
    /// Components may come and go meanwhile; those that come wait for the next time.
    void Run();

private:
    struct Entry {
        int order;
        std::int32_t id;
        Component* component; // none: has gone
        friend bool operator<(const Entry& a, const Entry& b) {
            return a.order != b.order ? a.order < b.order : a.id < b.id;
        }
    };

    void TakeInNewOnes();

    const std::uint8_t bit;
    void (Component::* const hook)();
    const char* const name;
    std::vector<Entry> entries, added;
    bool hasGaps = false;
};

/// Calls what components do every frame.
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

    std::vector<Component*> toStart;
    HookList updates, lateUpdates, fixedUpdates;
};

} // namespace Engine
