#pragma once

#include "app/storage/StorageItem.h"
#include "app/time/RetryPause.h"
#include "base/Signal.h"
#include "engine/app/Application.h"
#include "engine/time/Clock.h"

#include <functional>
#include <limits>

namespace Dodi {

class StorageManager;

/// Record with the version of the save, which counts the player's changes, and won levels many times. Of two copies,
/// the one with the greater version has more progress.
class MetaSystemStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "MetaSystem";
    static constexpr int StorageVersion = 1;

    std::int32_t SaveVersion = 0;
    std::vector<std::string> Patches; // ids of the patches that were applied
    std::string Owner;                // hash of the id of the account that owns the save

    void Describe(Base::Fields& f) override { f("SaveVersion", SaveVersion)("Patches", Patches)("Owner", Owner); }
};

/// Counts the changes of the save and decides when it is uploaded: when it is written to disk, or else a while after
/// the last change. If the server has trouble, the pauses between attempts become longer.
class SaveUploads final {
public:
    struct Game {
        StorageManager& storage;
        double delay;                    // seconds from a change to its upload
        std::function<bool()> isPlaying; // true in a level or a craft, which uploads must not disturb
        std::function<bool()> canSend;   // true if there is a server, and the save belongs to the account
        std::function<void()> send;      // must be followed by a call of `Sent`
    };
    explicit SaveUploads(Game game);

    /// Must be called when the save has been loaded.
    void Begin();
    int Version() const;

    /// True if there is a save, here or on the server, that only a later version of the game can read. Nothing is
    /// uploaded then, because it would replace that save.
    bool hasLaterSave = false;

    /// Must be called in each frame.
    void Update();
    void Sent(bool hasArrived);
    /// Uploads the save to a new account, for which the server has none.
    void SendToNewAccount();
    /// Raises the version of the save, so that it replaces all copies that were written before. `changes`: how many
    /// changes it counts.
    void RaiseVersion(int changes = 1);

private:
    std::int64_t DeliveredCount() const;
    int WonLevelCount() const;
    void MarkedForSaving();
    bool CanSend() const;
    void Send();

    const Game game;
    std::int64_t deliveries = 0; // purchases that were delivered and counted
    int wonLevels = 0;           // levels that were won and counted
    bool isFirstWrite = true;    // the first write after the start has no new progress
    double sendTime = -1;        // below 0 = nothing to upload
    RetryPause pause;            // after errors of the server
    /// Whether the version counts this frame already. Further changes don't raise it, because opponents who catch up
    /// after an absence make hundreds. After an upload, the next change does.
    bool isFrameCounted = false;
    /// Time of the last touch, or of something else that counts as one. The start of the game is none: until the player
    /// touches the screen, all changes happen by themselves.
    double lastTouch = -std::numeric_limits<double>::infinity();
    bool isWaitingForTouch = false; // there are changes that the version doesn't count before the next touch
    Base::Connections events;
};

} // namespace Dodi
