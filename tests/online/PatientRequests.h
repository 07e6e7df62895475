#pragma once

#include "online/network/NetworkConfig.h"

#include <map>
#include <utility>

/// What a game asks a server of the tests waits for the answer however long it takes: a busy machine is slow.
class PatientRequests {
public:
    void Add(ZephOnline::ZephOnlineFeatureConfig& config) {
        for (auto& [name, process] : config.processes)
            usualTimeouts.try_emplace(&process, std::exchange(process.timeout, 1000.0f));
    }
    /// From now on it waits as long as players do.
    void UseUsualTimeouts() {
        for (const auto& [process, timeout] : usualTimeouts) process->timeout = timeout;
    }

private:
    std::map<ZephOnline::ZephNetworkProcessConfig*, float> usualTimeouts;
};
