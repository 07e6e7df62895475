#pragma once

#include "base/Fields.h"

#include <optional>

namespace ZephOnline {

/// Which config a player has, and how he came to it: through a version for some, or a group of a test.
struct UsingConfig {
    /// What a request has changed.
    enum class StateChange { Unknown, StillNoTest, StillInTest, EnterInTest, ExitFromTest, ReenterInOtherTest };

    std::string ConfigId, VersionName, VersionId, TestName, TestId, GroupName, GroupId;
    std::string ResultConfigHash; // SHA-256 of its JSON

    bool HasConfig() const { return !ConfigId.empty(); }
    bool IsInTest() const { return !TestId.empty(); }
    bool IsInGroup() const { return !GroupId.empty(); }

    /// Whether it is the same one, whatever it holds by now.
    bool IsEquals(const UsingConfig& other) const;
    StateChange FindStateChange(const UsingConfig& old) const;
    /// For the log.
    std::string AsString() const;

    void Describe(Base::Fields& f);
};

/// What the server answers to a player who asks for his config.
struct RemoteConfigResponse {
    std::optional<UsingConfig> usingConfig;
    UsingConfig::StateChange testStateChanging = UsingConfig::StateChange::Unknown;
    std::string json; // empty when he has it already, or when there is none for him

    void Describe(Base::Fields& f) { FIELDS(f, usingConfig, testStateChanging, json); }
};

} // namespace ZephOnline
