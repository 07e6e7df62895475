#pragma once

#include "online/configs/UsingConfig.h"

namespace ZephOnline {

/// The last remote config, kept on the device for starts without a network. A check number tells damage.
class RemoteConfigsSaves {
public:
    /// An obsolete cache was written by another version of the application.
    explicit RemoteConfigsSaves(bool discardObsoleteCache);

    /// Empty when there is none.
    const std::string& ConfigJson() const { return configJson; }
    const ZephOnline::UsingConfig& UsingConfig() const { return usingConfig; }

    /// Writes only what is new.
    void TrySet(std::string config, ZephOnline::UsingConfig newUsingConfig);
    /// Of the files only.
    static void ClearCache();

private:
    /// Whether there is something, be it damaged.
    bool ReadStored();

    std::string configJson;
    ZephOnline::UsingConfig usingConfig;
};

} // namespace ZephOnline
