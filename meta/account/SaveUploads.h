#pragma once

#include "app/storage/StorageItem.h"
#include "base/Signal.h"
#include "engine/app/Application.h"
#include "engine/time/Clock.h"

#include <functional>

namespace Dodi {

class StorageManager;

/// How far the player has got: the number counts the changes of his save. A copy with a greater one has got further.
class MetaSystemStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "MetaSystem";
    static constexpr int StorageVersion = 1;

    std::int32_t SaveVersion = 0;
    std::vector<std::string> Patches; // of support, that it has had
    std::string Owner;                // the account whose it is, in a form that opens none

    void Describe(Base::Fields& f) override { f("SaveVersion", SaveVersion)("Patches", Patches)("Owner", Owner); }
};

/// Counts what the player does, and says when his save goes to the server: with each checkpoint, or soon after a change
/// that none follows. A server in trouble is left alone for longer each time.
class SaveUploads final {
public:
    struct Game {
        StorageManager& storage;
        double delay;                    // seconds from a change to its upload
        std::function<bool()> isPlaying; // a level or a craft, which uploads do not disturb
        std::function<bool()> canSend;   // the save is that of the account, and there is a server for it
        std::function<void()> send;      // answered by `Sent`
    };
    explicit SaveUploads(Game game);

    /// Once the save is there.
    void Begin();
    int Version() const;

    /// The server has a save that only a later version can read: what this one plays must not take its place.
    bool hasLaterSave = false;

    /// In each frame.
    void Update();
    void Sent(bool hasArrived);
    /// The server has nothing of the account that the player is in now.
    void SendToNewAccount();
    /// What is sent from now on is further than all that was written here before.
    void GetFurther();

private:
    std::int64_t DeliveredCount() const;
    void MarkedForSaving();
    bool CanSend() const;
    void Send();

    const Game game;
    std::int64_t deliveries = 0;   // of purchases, that have been counted
    bool isFirstWrite = true;      // brings nothing new
    double sendTime = -1;          // below 0: nothing is to be sent
    double pause = 0, nextTry = 0; // of a server that has not taken it
    double lastTouch = Engine::App().clock.UnscaledNow();
    Base::Connections events;
};

} // namespace Dodi
