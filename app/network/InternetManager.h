#pragma once

#include "base/Signal.h"
#include "engine/content/Config.h"
#include "engine/net/Web.h"
#include "engine/time/OwnRoutine.h"

namespace Dodi {

/// How the game finds out whether it is online.
class InternetConfig final : public Engine::Config {
public:
    std::string address;      // of a server that answers any request; empty: only the device is asked
    float requestTimeout = 2; // seconds, as all here
    float interval = 30, intervalWhenNoInternet = 5;

    void Describe(Base::Fields& f) override {
        FIELDS(f, address, requestTimeout);
        f("interval", interval, {.atLeast = 1})("intervalWhenNoInternet", intervalWhenNoInternet, {.atLeast = 1});
    }
};

/// Finds out whether the game can reach the internet, not only a network. Checks now and then, and when the device
/// reports a change.
class InternetManager {
public:
    InternetManager();
    InternetManager(const InternetManager&) = delete;
    ~InternetManager();

    Base::Signal<bool> InternetStatusChanged;

    bool IsInternetAvailable() const { return isAvailable; }
    /// Checks now. Callers during a check all get its result.
    void ForceUpdate(std::function<void(bool)> onChecked = {});

private:
    void SetAvailable(bool isOnline);
    Engine::Routine Poll();

    const std::shared_ptr<const InternetConfig> config;
    bool isAvailable, isProbing = false;
    std::vector<std::function<void(bool)>> waiting;
    Engine::WebHandle probe;
    Engine::OwnRoutine polling;
    Base::Connection reachability;
};

} // namespace Dodi
