#pragma once

#include "base/Signal.h"
#include "online/configs/UsingConfig.h"

namespace ZephOnline {

/// Keeps the last configs from the server on the device, for starts without a network. Detects damaged files by a
/// checksum. If the game has crashed twice in a row during its start with the same config, this version of the game
/// rejects that config from then on.
class RemoteConfigsSaves {
public:
    /// `discardObsoleteCache`: ignores configs that were stored by another version of the game.
    explicit RemoteConfigsSaves(bool discardObsoleteCache);
    RemoteConfigsSaves(const RemoteConfigsSaves&) = delete;

    /// Returns an empty text if nothing is stored.
    const std::string& ConfigJson() const { return configJson; }
    const ZephOnline::UsingConfig& UsingConfig() const { return usingConfig; }

    /// Must be called before a config is applied, to count failed starts. `answer` is the server's answer, or empty if
    /// the stored config is used.
    void CountStart(const std::string& answer);
    /// Must be called when the game has started successfully.
    void ConfirmStart();
    /// Whether the game has crashed too often with this answer of the server.
    bool IsRejected(const std::string& answer) const;

    /// Stores a config, if it differs from the stored one.
    void TrySet(std::string config, ZephOnline::UsingConfig newUsingConfig);
    /// Deletes the files, but not the values in memory.
    static void ClearCache();

private:
    /// Returns false if there are no files, and true even if they are damaged.
    bool ReadStored();
    void RejectConfig();

    std::string configJson;
    ZephOnline::UsingConfig usingConfig;
    Base::Connections leaving; // resets the counter if the player leaves during the start
};

} // namespace ZephOnline
