#pragma once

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

/// The player's account, and the copy of his save on the server: whose progress it is, and with which of the two he
/// goes on. Where the game has no server, none of it happens and everything stays on the device.
class ZephOnlineManager final : ZephOnline::INetworkScreens {
public:
    struct Game {
        StorageManager& storage;
        ZephOnline::RemoteFeaturesContainer& configs;
        Currencies& currencies;
        const Match3Progress& progress;
        const Analytics& analytics;
        TechnicalUiManager& windows;
        std::function<bool()> isPlaying; // a level or a craft
    };
    explicit ZephOnlineManager(Game game);
    ~ZephOnlineManager();

    /// The server has said whether the game has to be updated; the player may not get any further.
    Base::Signal<> VersionReceived;
    /// What is being waited for at the start.
    Base::Signal<ZephOnlineStage> StageChanged;
    /// The player is about to sign in or out: what is his goes into his save now.
    Base::Signal<> AccountChanging;
    /// While he plays, that of another device has taken the place of his save.
    Base::Signal<> SaveReplaced;
    /// Decides between the local save and that of the server, and gets the configs. `onReady` is told whether the save
    /// is another one now. Each request is waited for as long as its settings say: whoever began with the older save
    /// would lose what he does with it. Whoever has to update the game first is never let on.
    void Init(std::function<void(bool isSaveReplaced)> onReady);
    bool HasServer() const { return hasServer; }
    /// The choice between the saves has been made.
    bool StorageInited() const { return isStorageInited; }

    const ZephOnlineCurrentAuthorization& Authorization() const { return authorization; }
    /// A name for the account whose progress this is; empty for the device's own player.
    std::string OwnerOfProgress() const;
    bool IsAuthorized() const { return authorization.Account().IsAuthorized(); }

    /// When nothing is left to do, `onDone` is called; before that, the player may have been asked to restart the game.
    /// If the server can't say what the new account has, or lacks the last steps of the old one, the player stays who
    /// he was.
    void Authorize(AuthorizedBy by, std::function<void()> onDone);
    void LogOut(std::function<void()> onDone);
    /// Those of the account, and if wanted those that the device had before. Then the game has to be started again.
    /// After a failure it goes on. Whoever does not ask the player for it has told him what to do.
    void DeleteServerSaves(bool deleteUnauthorizedSave, std::function<void(bool isDeleted)> onDone,
                           bool asksForRestart = true);

    /// Freezes the game and its save.
    void Block();
    /// And asks the player to start it again.
    void BlockForApplicationRestart(bool loggedOutOfFacebook = false, bool loggedInFacebook = false);

    /// With the player's profile as it is now.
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
    /// It ends when the player may go on with this one.
    Engine::Routine CheckVersion();
    /// One after the other: each finds the account and the save as the one before has left them.
    Engine::Routine RunOperations();
    Engine::Routine Update();

    /// The progress on this device is that of the account. Another one's save is none of its own.
    bool IsOfAccount() const;
    bool CanUpload() const;
    void Upload();
    Engine::Routine Send();
    bool HasProgress() const;

    Engine::RoutineOf<ZephOnline::StoredMetaData> GetMeta();
    struct ServerSave {
        int version;
        std::string json;
    };
    /// Servers read from copies that may be behind: what is older than was announced is no answer.
    Engine::RoutineOf<ServerSave> GetSave(int saveVersion);
    /// Answers whether the save has taken the place of the player's own.
    Engine::RoutineOf<bool> Load(int saveVersion);
    void ChangeAccount(std::function<void(std::function<void()>)> change, std::function<void()> onDone);
    Engine::Routine AccountChanged(AccountRecord previous);
    /// Where the server has refused the save because another device has got further, that one takes its place. What
    /// was paid for here goes along. Answers whether there is something to send again.
    Engine::RoutineOf<bool> TakeNewer();
    /// Answers whether all that would be lost with the local save has arrived there.
    Engine::RoutineOf<bool> IsOnServer();
    /// Somebody has deleted the account, on another device: what this one has must not bring it back.
    bool IsDeleted(const ZephOnline::StoredMetaData& meta) const;
    Engine::Routine LeaveDeletedAccount();
    void SettleAccount(bool isWithoutSave);
    void MoveInto(const AccountRecord& account);
    /// The owner is noted in the save, too, since the game may end between two files.
    void NoteOwner(const AccountRecord& account);
    void LearnOwner();
    Engine::Routine LogOff();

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
    /// What he sees is not what his save has: the game has to be started again.
    bool isOutdated = false;
    int newerSave = 0;    // of another device, of which the server has told; 0: none
    bool wasAway = false; // and may have been elsewhere meanwhile
    Engine::OwnRoutine checkingVersion, starting, working, updating;
    Base::Connections events;
};

} // namespace Dodi
