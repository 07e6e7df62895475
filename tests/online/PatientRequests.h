#pragma once

#include "online/network/NetworkConfig.h"

#include <map>
#include <utility>

/// Raises the timeouts of requests to 1000 seconds, because a test's server can be slow on a busy machine.
class PatientRequests {
public:
    void Add(ZephOnline::ZephOnlineFeatureConfig& config) {
        for (auto& [name, process] : config.processes)
            usualTimeouts.try_emplace(&process, std::exchange(process.timeout, 1000.0f));
    }
    /// Restores the timeouts of the shipped settings.
    void UseUsualTimeouts() {
        for (const auto& [process, timeout] : usualTimeouts) process->timeout = timeout;
    }

private:
    std::map<ZephOnline::ZephNetworkProcessConfig*, float> usualTimeouts;
};
