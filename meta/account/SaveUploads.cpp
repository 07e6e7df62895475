#include "meta/account/SaveUploads.h"

#include "app/shop/Orders.h"
#include "app/storage/StorageManager.h"
#include "engine/input/Input.h"
#include "engine/net/Web.h"
#include "meta/match3/Match3Progress.h"

#include <algorithm>
#include <limits>

namespace Dodi {

using Engine::App;

/// Seconds after a touch in which changes count as the player's. Later ones happen by themselves, such as the progress
/// of opponents. They must not make this copy newer than that of the device on which the player really plays.
static constexpr double MaxTimeSinceTouch = 60;

/// What a won level adds to the version. A lost level makes about six changes. Without this weight, another device on
/// which the player has only lost levels would replace the save with the victory. Older versions of the game count
/// about as much for a won level, so that neither of two devices with different versions always prevails.
static constexpr int WonLevelWeight = 30;

SaveUploads::SaveUploads(Game newGame) : game(std::move(newGame)) {
    events += game.storage.StorageMarkedForSaving.Subscribe([this] { MarkedForSaving(); });
    events += game.storage.StorageSaved.Subscribe([this](auto&) {
        if (!std::exchange(isFirstWrite, false) && CanSend()) Send();
    });
    events += game.storage.Formatting.Subscribe([this] { isFrameCounted = false; }); // the text may be uploaded
    events += game.storage.StorageLoaded.Subscribe([this](auto&) { Begin(); });
    events += App().web.ReachabilityChanged.Subscribe([this](auto) { pause = {}; });
}

void SaveUploads::Begin() {
    deliveries = DeliveredCount();
    wonLevels = WonLevelCount();
    isWaitingForTouch = false;
}

int SaveUploads::Version() const { return game.storage.GetOrCreateItem<MetaSystemStorage>().SaveVersion; }

std::int64_t SaveUploads::DeliveredCount() const {
    const auto* shop = game.storage.GetItem<ShopStorage>();
    return shop ? shop->DeliveredCount : 0;
}

int SaveUploads::WonLevelCount() const {
    const auto* levels = game.storage.GetItem<Match3Storage>();
    return levels ? levels->Match3LevelsPlayed : 0;
}

void SaveUploads::MarkedForSaving() {
    if (isFirstWrite || hasLaterSave) return;
    const double now = App().clock.UnscaledNow();
    const std::int64_t delivered = DeliveredCount();
    // stores may deliver long after the last touch
    if (std::exchange(deliveries, delivered) != delivered) lastTouch = now;
    const int won = WonLevelCount();
    const bool hasWon = won > std::exchange(wonLevels, won);
    if (hasWon) lastTouch = now;
    isWaitingForTouch = now - lastTouch > MaxTimeSinceTouch;
    // Also uploads a save with an old version: the server may lack what was played without a network
    if (!isWaitingForTouch || sendTime < 0) sendTime = now + game.delay;
    if (isWaitingForTouch) return;
    const bool wasFrameCounted = std::exchange(isFrameCounted, true);
    if (hasWon)
        RaiseVersion(WonLevelWeight);
    else if (!wasFrameCounted)
        RaiseVersion();
}

void SaveUploads::RaiseVersion(int changes) {
    auto& version = game.storage.GetOrCreateItem<MetaSystemStorage>().SaveVersion;
    constexpr std::int64_t Largest = std::numeric_limits<std::int32_t>::max(); // the server may have sent it
    version = static_cast<std::int32_t>(std::min(std::int64_t{version} + changes, Largest));
    game.storage.MarkForSaving<MetaSystemStorage>();
}

void SaveUploads::Update() {
    isFrameCounted = false;
    if (App().input.AnythingWentDown()) {
        lastTouch = App().clock.UnscaledNow();
        // Counts all changes since the last counted one as one
        if (std::exchange(isWaitingForTouch, false)) game.storage.MarkForSaving<MetaSystemStorage>();
    }
    if (CanSend() && App().clock.UnscaledNow() >= sendTime && !game.isPlaying()) Send();
}

/// While this is false, the upload waits.
bool SaveUploads::CanSend() const {
    if (sendTime < 0 || hasLaterSave || !pause.IsOver()) return false;
    return App().web.IsOnline() && game.canSend();
}

void SaveUploads::Send() {
    sendTime = -1;
    game.send();
}

void SaveUploads::Sent(bool hasArrived) {
    if (hasArrived) {
        pause = {};
    } else {
        pause.Start();
        sendTime = App().clock.UnscaledNow(); // as soon as the pause is over
    }
}

void SaveUploads::SendToNewAccount() {
    isFirstWrite = hasLaterSave = false;
    lastTouch = App().clock.UnscaledNow(); // signing in counts as a touch, however long it took
    game.storage.MarkForSaving<MetaSystemStorage>();
    Send();
}

} // namespace Dodi
