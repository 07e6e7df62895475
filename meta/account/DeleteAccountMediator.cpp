/*
 * Deletes the player's account by two routes that both go through `online.DeleteServerSaves`. The
 * dialog route opens two windows in turn, sends one request and tells the player if it fails. The
 * privacy route starts from an event, halts the game and repeats the request until it succeeds.
 * Local data is wiped only on the dialog route, for a player who is not signed in, and only after
 * the server has confirmed, so a failed request leaves the device untouched.
 */
#include "meta/account/DeleteAccountMediator.h"

#include "app/analytics/Analytics.h"
#include "app/log/LogTransmitter.h"
#include "app/network/InternetManager.h"
#include "app/storage/CommonStorage.h"
#include "app/storage/StorageManager.h"
#include "engine/app/Application.h"
#include "engine/files/Files.h"
#include "engine/files/Preferences.h"
#include "engine/sound/Sounds.h"
#include "engine/text/Languages.h"
#include "engine/time/Ask.h"
#include "engine/time/Clock.h"
#include "meta/account/TechnicalUiManager.h"
#include "meta/account/ZephOnlineManager.h"
#include "sdk/privacy/PrivacyPopups.h"
#include "sdk/services/EventDispatcher.h"

namespace Dodi {

DeleteAccountMediator::DeleteAccountMediator(ZephOnlineManager& online, StorageManager& storage,
                                             TechnicalUiManager& windows, const InternetManager& internet,
                                             const Analytics& analytics)
    : online(online), storage(storage), windows(windows), internet(internet), analytics(analytics) {
    using namespace Modules::General;
    // The handler only starts the routine and returns; the tries then go on over later frames,
    // held by the member `deleting`.
    dataDeleted = EventDispatcher::Subscribe<PrivacyPersonalDataDeletingDetected>(
        [this](auto&) { deleting.Start([this] { return DeletePersonalData(); }); });
}

/// Deletes everything on the server and stops the game. The player has been told to reinstall it, and that message
/// covers all buttons, so the game itself retries until the server can be reached.
Engine::Routine DeleteAccountMediator::DeletePersonalData() {
    constexpr double SecondsBetweenTries = 5;
    windows.Open(TechnicalWindow::Transaction);
    // With the game clock at scale 0, the pause between tries must be counted in real seconds; a
    // wait in game time would not end.
    Engine::App().clock.SetScale(0);
    Engine::App().sounds.SetVolume(0);
    const auto deleteSaves = [this](auto done) { online.DeleteServerSaves(true, done, false); };
    // A missing answer counts as a failure. If the answers are false, none and true, the loop
    // sends three requests and waits twice.
    while (!(co_await Engine::Ask<bool>(deleteSaves)).value_or(false))
        co_await Engine::RealSeconds(SecondsBetweenTries);
}

void DeleteAccountMediator::ShowDeleteAccountDialog() {
    if (!internet.IsInternetAvailable()) return windows.Open(TechnicalWindow::InternetNeeded);
    windows.Open(
        TechnicalWindow::DeleteAccountDescription,
        [this] { windows.Open(TechnicalWindow::DeleteAccountDialog, [this] { DeleteCurrentAccount(); }); },
        {.message = online.IsAuthorized() ? Engine::Translate("technical.DeleteAccountDescription.signedIn") : ""});
}

void DeleteAccountMediator::DeleteCurrentAccount() {
    const auto& account = online.Authorization();
    // Sent before the request, while the ids and the name of the account can still be read. It
    // therefore records attempts, including those that fail.
    analytics.SendEvent("delete_account_event",
                        Engine::Json::Object({{"user_id", storage.GetOrCreateItem<CommonStorage>().UserId},
                                              {"zeph_online_user_id", account.PublicID()},
                                              {"zeph_online_user_name", account.UserName()}}));
    windows.Open(TechnicalWindow::Transaction);
    // Read before the request and handed to the callback, so the decision to wipe rests on the
    // account as it was when the deletion began.
    const bool isAuthorized = online.IsAuthorized();
    online.DeleteServerSaves(isAuthorized, [this, isAuthorized](bool isDeleted) {
        windows.Close(TechnicalWindow::Transaction);
        if (!isDeleted) return windows.Open(TechnicalWindow::InternetNeeded);
        if (!isAuthorized) WipeDevice(); // otherwise the player keeps the progress, without an account
    });
}

/// Deletes the save, all other files and the preferences.
void DeleteAccountMediator::WipeDevice() const {
    storage.Delete();
    Engine::App().The<LogTransmitter>().Flush(); // else it would write about the player when the game quits
    const std::string& folder = Engine::App().settings.dataFolder;
    // The list is taken after the flush, so a file written by it is deleted too. The names are
    // relative to the folder and need it in front.
    for (const std::string& name : Engine::Files::List(folder)) Engine::Files::Delete(folder + "/" + name);
    Engine::App().preferences.DeleteAll();
}

} // namespace Dodi
