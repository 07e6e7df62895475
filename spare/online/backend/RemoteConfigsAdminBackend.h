#pragma once

#include "spare/online/backend/ApplicationConfig.h"

namespace ZephOnline {

/// Whether a config can be stored; else the error is for who has sent it.
Base::Result<> Validate(const ApplicationConfig& config);

/// Takes new configs from those who make them.
class RemoteConfigsAdminBackend {
public:
    struct Added {
        ApplicationConfig config; // to be stored
        bool isInUse;             // players have had it, or will get it
    };
    /// Puts a new state of a config into the one that is stored, if any. Tests that run stay as they are, but for their
    /// times, how many take part, and their testers; those that start now are frozen. In a config that nobody had here
    /// tests keep what they bring along.
    static Base::Result<Added> AddOrReplaceConfig(const std::optional<ApplicationConfig>& existing,
                                                  const ApplicationConfig& uploaded);
    /// Fixes what the players of a test get. Adding a config does it by itself; this is for developers who mend one.
    static Base::Result<> FreezeTest(const ApplicationConfig& config, ApplicationConfigTest& test);
};

} // namespace ZephOnline
