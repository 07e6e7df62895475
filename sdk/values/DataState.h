#pragma once

#include "base/Signal.h"

#include <any>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Modules::General {

/// Observable values of any type under paths such as "analytics.shown_interstitials". A path keeps its type: reading or
/// writing another type throws.
class DataState {
public:
    /// Callback for changes of one path (see AddListener).
    class StateListener final : public Base::SignalHandlers {
    public:
        using Callback = std::function<void(const std::any& oldValue, const std::any& newValue)>;
        StateListener(std::string groupName, std::string path, Callback callback)
            : GroupName(std::move(groupName)), ListenValue(std::move(path)), UpdateCallback(std::move(callback)) {}

        const std::string GroupName, ListenValue;
        const Callback UpdateCallback;

        void Remove(std::uint64_t = 0) override { hasEnded = true; }
        bool Has(std::uint64_t = 0) const override { return !hasEnded; }

    private:
        bool hasEnded = false;
    };
    using Listeners = std::vector<std::shared_ptr<StateListener>>;

    template <class T>
    std::optional<T> TryGet(const std::string& path) const {
        const auto found = values.find(path);
        return found == values.end() ? std::nullopt : std::optional(std::any_cast<T>(found->second));
    }
    template <class T>
    T Get(const std::string& path) const {
        return TryGet<T>(path).value_or(T{});
    }
    template <class T>
    void Set(const std::string& path, const T& value) {
        const std::any oldValue = Get<T>(path), newValue = value;
        values[path] = newValue;
        for (auto& listener : GetListeners(path))
            if (listener->Has()) listener->UpdateCallback(oldValue, newValue);
    }
    /// Removes a value and all values below its path. Does nothing if the path itself has no value.
    void Remove(const std::string& path);

    /// Calls `callback` with the old and the new value at each Set() of exactly this path, even if the value stays the
    /// same.
    template <class T>
    Base::Connection AddListener(const std::string& path, std::function<void(const T&, const T&)> callback) {
        return Add(path, [callback = std::move(callback)](const std::any& oldValue, const std::any& newValue) {
            callback(std::any_cast<const T&>(oldValue), std::any_cast<const T&>(newValue));
        });
    }
    /// Removes the oldest listener of this path.
    void RemoveListener(const std::string& path);
    Listeners GetListeners(const std::string& path) const;
    /// Assigns all listeners that are added from now on to this group.
    void Listen(std::string groupName) { currentGroup = std::move(groupName); }
    /// Removes all listeners of a group.
    void Stop(const std::string& groupName);

private:
    Base::Connection Add(const std::string& path, StateListener::Callback callback);

    std::map<std::string, std::any> values;
    Listeners listeners;
    std::string currentGroup = "default";
};

} // namespace Modules::General
