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

/// Values of any type under paths such as "analytics.shown_interstitials", and who listens to them. A path keeps its
/// type: to read or write another one is an error.
class DataState {
public:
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
    /// With a value goes all that stands below its path; without one, nothing.
    void Remove(const std::string& path);

    /// Told of the old and the new value each time somebody writes to exactly this path, also the same value again.
    template <class T>
    Base::Connection AddListener(const std::string& path, std::function<void(const T&, const T&)> callback) {
        return Add(path, [callback = std::move(callback)](const std::any& oldValue, const std::any& newValue) {
            callback(std::any_cast<const T&>(oldValue), std::any_cast<const T&>(newValue));
        });
    }
    /// The one who came first.
    void RemoveListener(const std::string& path);
    Listeners GetListeners(const std::string& path) const;
    /// Who comes from now on is one of this group.
    void Listen(std::string groupName) { currentGroup = std::move(groupName); }
    /// Ends all of a group.
    void Stop(const std::string& groupName);

private:
    Base::Connection Add(const std::string& path, StateListener::Callback callback);

    std::map<std::string, std::any> values;
    Listeners listeners;
    std::string currentGroup = "default";
};

} // namespace Modules::General
