#pragma once

#include "features/duel/PvpEvent.h"

namespace Dodi {

class InternetManager;

/// Pretended number of other players who are online: a large number that changes a little from time to time.
class OthersOnline {
public:
    OthersOnline(const InternetManager& internet, const PvpConfig::FakeOnlineSettings& config)
        : internet(internet), config(config) {
        ChangeCount();
    }

    /// Called each frame.
    void Update();
    void ChangeCount();
    /// Empty without a network.
    std::optional<int> Count() const;
    int LastCount() const { return count; }

private:
    const InternetManager& internet;
    const PvpConfig::FakeOnlineSettings& config;
    int count = 0;
    float untilChange = 0; // seconds
};

} // namespace Dodi
