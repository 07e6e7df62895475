#pragma once

#include "base/Signal.h"
#include "online/configs/UsingConfig.h"

namespace ZephOnline {

/// The last remote config, kept on the device for starts without a network. A check number tells damage. One with which
/// the game has ended twice in a row by itself, before the player could do anything, is put aside for good.
class RemoteConfigsSaves {
public:
    /// An obsolete cache was written by another version of the application.
    explicit RemoteConfigsSaves(bool discardObsoleteCache);

    /// Empty when there is none.
    const std::string& ConfigJson() const { return configJson; }
    const ZephOnline::UsingConfig& UsingConfig() const { return usingConfig; }

    /// Before it is applied. The answer is that of the server, or empty where what was kept goes on.
    void Try(const std::string& answer);
    /// The game plays with it.
    void HasDoneNoHarm();
    RemoteConfigsSaves(const RemoteConfigsSaves&) = delete;
    bool IsHarmful(const std::string& answer) const;

    /// Writes only what is new.
    void TrySet(std::string config, ZephOnline::UsingConfig newUsingConfig);
    /// Of the files only.
    static void ClearCache();

private:
    /// Whether there is something, be it damaged.
    bool ReadStored();
    void PutAside();

    std::string configJson;
    ZephOnline::UsingConfig usingConfig;
    Base::Connections leaving; // of a player who doesn't wait for the end of the start
};

} // namespace ZephOnline
