#pragma once

#include "base/Find.h"
#include "base/TypeKey.h"

#include <functional>
#include <unordered_map>
#include <vector>

namespace Dodi {

/// Lets objects that are no features subscribe to the interfaces of Hooks.h. Objects that are destroyed before the game
/// must unsubscribe.
class FeatureHandlersProxy {
public:
    /// Subscribe() and Unsubscribe() return false if nothing has changed.
    template <class THandler>
    bool Subscribe(THandler& handler) {
        auto& handlers = subscriptions[Base::TypeKey::Of<THandler>()];
        if (Base::Contains(handlers, static_cast<void*>(&handler))) return false;
        handlers.push_back(&handler);
        return true;
    }
    template <class THandler>
    bool Unsubscribe(THandler& handler) {
        return std::erase(subscriptions[Base::TypeKey::Of<THandler>()], &handler) > 0;
    }

    template <class THandler>
    void Foreach(const std::function<void(THandler&)>& callback) const {
        const auto found = subscriptions.find(Base::TypeKey::Of<THandler>());
        if (found == subscriptions.end()) return;
        for (void* handler : std::vector(found->second)) // callbacks may unsubscribe others
            if (Base::Contains(found->second, handler)) callback(*static_cast<THandler*>(handler));
    }

private:
    std::unordered_map<Base::TypeKey, std::vector<void*>> subscriptions; // by interface
};

} // namespace Dodi
