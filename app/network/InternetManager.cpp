/*
 * Keeps one flag that says whether the internet can be reached. It comes from a request to the
 * configured address or, without an address, from what the device reports. The polling routine,
 * changes of the network and outside callers all go through ForceUpdate(). Its result ends in
 * SetAvailable(), which raises the signal if the flag changed and then answers the callbacks that
 * have gathered.
 */
#include "app/network/InternetManager.h"

#include "app/configs/Shipped.h"
#include "engine/app/Application.h"
#include "engine/time/Clock.h"
#include "sdk/log/CustomDebug.h"

namespace Dodi {

using Engine::App;

// With an address the flag starts as false even on a connected device, until a probe has
// succeeded.
InternetManager::InternetManager()
    : config(LoadOrDefault<InternetConfig>("online/InternetConfig")),
      isAvailable(config->address.empty() && App().web.IsOnline()) {
    reachability = App().web.ReachabilityChanged.Subscribe([this](auto) {
        probe.Abort(); // it was sent over another network
        // The aborted probe must not count as running, or ForceUpdate() would wait for its answer
        // and send no new one.
        isProbing = false;
        ForceUpdate();
    });
    if (!config->address.empty()) polling.Start([this] { return Poll(); });
}

InternetManager::~InternetManager() { probe.Abort(); }

void InternetManager::ForceUpdate(std::function<void(bool)> onChecked) {
    if (onChecked) waiting.push_back(std::move(onChecked));
    if (!App().web.IsOnline() || config->address.empty()) return SetAvailable(App().web.IsOnline());
    // The callback is already in `waiting`, so it gets the answer of the probe that is under way.
    if (std::exchange(isProbing, true)) return;
    probe = App().web.Send({.address = config->address, .timeLimit = config->requestTimeout},
                           [this](const Engine::WebAnswer& answer) {
                               isProbing = false;
                               SetAvailable(answer.result == Engine::WebResult::Success);
                           });
}

void InternetManager::SetAvailable(bool isOnline) {
    // The list is emptied before anything is called, so that a subscriber or callback that calls
    // ForceUpdate() adds to a new list and not to the one in the loop below.
    const auto callbacks = std::exchange(waiting, {});
    if (std::exchange(isAvailable, isOnline) != isOnline) {
        CustomDebug::Log("InternetManager: state: " +
                         std::string(isOnline ? "AvailableInternet" : "NotAvailableInternet"));
        InternetStatusChanged.Raise(isOnline);
    }
    for (auto& callback : callbacks) callback(isOnline);
}

Engine::Routine InternetManager::Poll() {
    for (;;) {
        ForceUpdate();
        // Read after ForceUpdate(), which may have changed the flag already. If a later answer
        // changes it, the wait ends early and the next probe follows without the pause of 30 or 5
        // seconds.
        const bool wasAvailable = isAvailable;
        const double nextCheck =
            App().clock.UnscaledNow() + (wasAvailable ? config->interval : config->intervalWhenNoInternet);
        // A change is checked at once: a single request may have got lost.
        co_await Engine::Until([this, wasAvailable, nextCheck] {
            return isAvailable != wasAvailable || App().clock.UnscaledNow() >= nextCheck;
        });
    }
}

} // namespace Dodi
