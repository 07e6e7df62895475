#pragma once

#include "spare/online/backend/ApplicationConfig.h"

namespace ZephOnline {

/// Checks whether a config can be stored. The error is a message for the developer who has sent it.
Base::Result<> Validate(const ApplicationConfig& config);

/// Accepts new configs from developers.
class RemoteConfigsAdminBackend {
public:
    struct Added {
        ApplicationConfig config; // the config to store
        bool isInUse;             // players have received it, or will receive it
    };
    /// Merges an uploaded config into the stored one, if there is one. Running tests stay as they are, except for their
    /// times, their participation and their testers. Tests that start now are frozen. If no config was stored, the
    /// tests are stored as they were uploaded.
    static Base::Result<Added> AddOrReplaceConfig(const std::optional<ApplicationConfig>& existing,
                                                  const ApplicationConfig& uploaded);
    /// Stores copies of everything that players of a test can get. AddOrReplaceConfig() does this itself; developers
    /// use it to repair a test.
    static Base::Result<> FreezeTest(const ApplicationConfig& config, ApplicationConfigTest& test);
};

} // namespace ZephOnline
