#pragma once

#include "features/duel/PvpEvent.h"

namespace Dodi {

class InternetManager;

/// How many others seem to be playing: a large number that goes a little up and down.
class OthersOnline {
public:
    OthersOnline(const InternetManager& internet, const PvpConfig::FakeOnlineSettings& config)
        : internet(internet), config(config) {
        Change();
    }

    /// Each frame.
    void Update();
    void Change();
    /// None without a network: nobody knows it then.
    std::optional<int> Count() const;
    int LastCount() const { return count; }

private:
    const InternetManager& internet;
    const PvpConfig::FakeOnlineSettings& config;
    int count = 0;
    float untilChange = 0; // seconds
};

} // namespace Dodi
