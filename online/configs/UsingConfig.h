#pragma once

#include "base/Fields.h"

#include <optional>

namespace ZephOnline {

/// Which config the player has, and why: a version for certain players, or a group of an A/B test.
struct UsingConfig {
    /// How a request has changed the player's participation in tests.
    enum class StateChange { Unknown, StillNoTest, StillInTest, EnterInTest, ExitFromTest, ReenterInOtherTest };

    std::string ConfigId, VersionName, VersionId, TestName, TestId, GroupName, GroupId;
    std::string ResultConfigHash; // SHA-256 of the config's JSON

    bool HasConfig() const { return !ConfigId.empty(); }
    bool IsInTest() const { return !TestId.empty(); }
    bool IsInGroup() const { return !GroupId.empty(); }

    /// Whether both have the same ids and names. Ignores the hash of the content.
    bool IsEquals(const UsingConfig& other) const;
    StateChange FindStateChange(const UsingConfig& old) const;
    /// Returns a description for the log.
    std::string AsString() const;

    void Describe(Base::Fields& f);
};

/// Answer of the server to a request for the player's config.
struct RemoteConfigResponse {
    std::optional<UsingConfig> usingConfig;
    UsingConfig::StateChange testStateChanging = UsingConfig::StateChange::Unknown;
    std::string json; // empty if the player has this config already, or if there is none

    void Describe(Base::Fields& f) { FIELDS(f, usingConfig, testStateChanging, json); }
};

} // namespace ZephOnline
