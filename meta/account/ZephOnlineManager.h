#pragma once

#include "app/time/RetryPause.h"
#include "base/DateTime.h"
#include "engine/time/OwnRoutine.h"
#include "engine/time/RoutineOf.h"
#include "meta/account/Account.h"
#include "meta/account/FriendsTournament.h"
#include "meta/account/PictureDownloads.h"
#include "meta/account/PlayerConfigs.h"
#include "meta/account/SavePatcher.h"
#include "meta/account/SaveUploads.h"
#include "online/services/Versioner.h"

#include <deque>

namespace Dodi {

class Analytics;
class Match3Progress;
class StorageManager;
class TechnicalUiManager;

enum class ZephOnlineStage { GetSaveMeta, GetSave, GetRemoteConfigs };

/// The player's account, and the copy of the save on the server. Decides to whom the progress belongs, and which copy
/// the player goes on with. Without a server, everything stays on the device.
class ZephOnlineManager final : ZephOnline::INetworkScreens {
public:
    struct Game {
        StorageManager& storage;
        ZephOnline::RemoteFeaturesContainer& configs;
        Currencies& currencies;
        const Match3Progress& progress;
        const Analytics& analytics;
        TechnicalUiManager& windows;
        std::function<bool()> isPlaying; // true in a level or a craft
    };
    explicit ZephOnlineManager(Game game);
    ~ZephOnlineManager();

    /// Raised when it is known whether the game must be updated, also without a network. If it must, the start doesn't
    /// go on.
    Base::Signal<> VersionReceived;
    /// Raised when the start begins to wait for something else.
    Base::Signal<ZephOnlineStage> StageChanged;
    /// Raised before the player signs in or out. What belongs to the player has to go into the current save now.
    Base::Signal<> AccountChanging;
    /// Raised when a save from the server has replaced the local one while the game was running.
    Base::Signal<> SaveReplaced;
    /// Raised when the account has been deleted, and the game is blocked until it is started again.
    Base::Signal<> AccountDeleted;
    /// Chooses between the local save and that of the server, and loads the configs. `onReady` gets true if the save
    /// was replaced. It may take as long as all requests together, because progress with the older save would be lost.
    /// If an update of the game is required, `onReady` is never called.
    void Init(std::function<void(bool isSaveReplaced)> onReady);
    bool HasServer() const { return hasServer; }
    /// True when Init() has chosen between the saves.
    bool StorageInited() const { return isStorageInited; }

    const ZephOnlineCurrentAuthorization& Authorization() const { return authorization; }
    /// Returns a name for the account that owns the progress; empty for the device's own account.
    std::string OwnerOfProgress() const;
    bool IsAuthorized() const { return authorization.Account().IsAuthorized(); }

    /// Both call `onDone` at the end; before that, the player may have been asked to restart the game. The account
    /// stays the same if the server doesn't say what the new account has, or doesn't get the latest progress of the old
    /// one.
    void Authorize(AuthorizedBy by, std::function<void()> onDone);
    void LogOut(std::function<void()> onDone);
    /// Deletes the saves of the account on the server and, if wanted, those of the device's own account. If that works,
    /// the game is blocked and has to be restarted. Without `asksForRestart` the caller has to tell the player so.
    void DeleteServerSaves(bool deleteUnauthorizedSave, std::function<void(bool isDeleted)> onDone,
                           bool asksForRestart = true);

    /// Freezes the game and its save until the next start.
    void Block();
    bool IsBlocked() const { return isBlocked; }
    /// Freezes the game and asks the player to restart it. `reason` is a text for the player.
    void BlockForApplicationRestart(const std::string& reason, bool loggedOutOfFacebook = false,
                                    bool loggedInFacebook = false);

    /// Updates the player's profile for the tournament before returning it.
    FriendsTournament& SocialTournaments() {
        tournaments.RefreshPlayer();
        return tournaments;
    }
    PlayerConfigs& RemoteConfigs() { return configs; }

    ZephOnlineSavePatcher Patcher;

private:
    struct Settings;
    using Operation = std::function<Engine::Routine()>;

    void ShowErrorScreen(const std::string& text, Engine::Completion<> onShown) override;
    void ShowLoginScreen(ZephOnline::AccountProvider provider) override;
    void ShowRegistrationScreen(ZephOnline::AccountProvider provider) override;

    Engine::Routine Start(std::function<void(bool)> onReady);
    Engine::Routine LoadSave(bool& isLoaded);
    /// Ends when the player may go on with this version of the game.
    Engine::Routine CheckVersion();
    /// Runs the queued operations one after the other, because each one may change the account and the save.
    Engine::Routine RunOperations();
    Engine::Routine Update();

    /// True if the progress on this device belongs to the current account.
    bool IsOfAccount() const;
    bool CanUpload() const;
    void QueueCatchingUp();
    /// After a pause, or a start without an answer, asks the server what has happened meanwhile. If it doesn't answer,
    /// it is asked again later. Returns false if the account was deleted.
    Engine::RoutineOf<bool> CatchUp();
    /// Asks the server again after a delay, by CatchUp().
    void CatchUpLater();
    void Upload();
    Engine::Routine Send();
    bool HasProgress() const;

    Engine::RoutineOf<ZephOnline::StoredMetaData> GetMeta();
    struct ServerSave {
        int version;
        std::string json;
    };
    /// Gets a save from the server. The server's copies may lag behind: an answer that is older than `saveVersion` is
    /// requested again.
    Engine::RoutineOf<ServerSave> GetSave(int saveVersion);
    /// Replaces the local save with that of the server. Returns true if it was replaced.
    Engine::RoutineOf<bool> Load(int saveVersion);
    void ChangeAccount(std::function<void(std::function<void()>)> change, std::function<void()> onDone);
    Engine::Routine HandleAccountChange(AccountRecord previous);
    /// Freezes the game before a restart, and waits for the pictures of a new save, because the next start doesn't.
    Engine::Routine FinishDownloads();
    /// Waits until the pictures of a new save have been downloaded, for MaxPictureWait at most.
    Engine::Routine WaitForPictures();
    /// If the server has refused the save because another device has got further, takes over the save of that device.
    /// Purchases made here are kept. Returns true if the save should be sent again.
    Engine::RoutineOf<bool> LoadNewer();
    /// Uploads the save if necessary. Returns true if everything that would be lost with the local save is on the
    /// server.
    Engine::RoutineOf<bool> EnsureOnServer();
    /// Returns true if the account was deleted on another device. It must not be created again with the save of this
    /// one.
    bool IsDeleted(const ZephOnline::StoredMetaData& meta) const;
    Engine::Routine LeaveDeletedAccount();
    void SettleAccount(bool isWithoutSave);
    void MoveProgressInto(const AccountRecord& account);
    /// Writes the owner into the save, too, because the game may end between the writing of two files.
    void StoreOwner(const AccountRecord& account);
    /// Called at the start, because the game may have ended when only the save or only `savesOwner` had the new owner:
    /// if one of them names the current account, the other one is corrected.
    void ReconcileOwners();
    /// Ends the session of the previous account on the server, and drops its patches.
    Engine::Routine EndServerSession();

    const Game game;
    const std::unique_ptr<const Settings> settings;
    const bool hasServer;
    ZephOnlineCurrentAuthorization authorization;
    ZephSavesOwner savesOwner;
    ZephOnline::Network network;
    ZephOnline::Storage storage;
    PictureDownloads downloads;
    ZephOnline::Versioner versioner;
    PlayerConfigs configs;
    FriendsTournament tournaments;
    SaveUploads uploads;

    std::deque<Operation> operations;
    bool isStorageInited = false, isBlocked = false;
    bool isAccountChanging = false;
    /// Set when the game has to be restarted, because the save or its account was replaced while the game was running:
    /// key of the text that says why.
    const char* restartText = nullptr;
    int newerVersion = 0;   // version of another device's save; 0 = none
    bool hasToCatchUp = false; // another device may have been used since the last request
    RetryPause catchUpPause;
    Engine::OwnRoutine checkingVersion, starting, runningOperations, updating, waitingToCatchUp;
    Base::Connections events;
};

} // namespace Dodi
