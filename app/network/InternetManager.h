#pragma once

#include "base/Signal.h"
#include "engine/content/Config.h"
#include "engine/net/Web.h"
#include "engine/time/OwnRoutine.h"

namespace Dodi {

/// How the game finds out whether it is online.
class InternetConfig final : public Engine::Config {
public:
    std::string address;      // that answers whoever can reach it; none: the device is believed
    float requestTimeout = 2; // seconds, as all here
    float interval = 30, intervalWhenNoInternet = 5;

    void Describe(Base::Fields& f) override {
        FIELDS(f, address, requestTimeout);
        f("interval", interval, {.atLeast = 1})("intervalWhenNoInternet", intervalWhenNoInternet, {.atLeast = 1});
    }
};

/// Whether there is an internet, not only a network. It looks again now and then, and when the device reports a change.
class InternetManager {
public:
    InternetManager();
    InternetManager(const InternetManager&) = delete;
    ~InternetManager();

    Base::Signal<bool> InternetStatusChanged;

    bool IsInternetAvailable() const { return isAvailable; }
    /// Looks now. All who ask at the same time get the one answer.
    void ForceUpdate(std::function<void(bool)> onChecked = {});

private:
    void Finish(bool isThere);
    Engine::Routine Poll();

    const std::shared_ptr<const InternetConfig> config;
    bool isAvailable, isProbing = false;
    std::vector<std::function<void(bool)>> waiting;
    Engine::WebHandle probe;
    Engine::OwnRoutine polling;
    Base::Connection reachability;
};

} // namespace Dodi
