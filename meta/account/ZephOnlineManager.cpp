#include "meta/account/ZephOnlineManager.h"

#include "app/configs/Environment.h"
#include "app/configs/Shipped.h"
#include "app/economy/UserStorage.h"
#include "app/storage/CommonStorage.h"
#include "app/storage/StorageManager.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/net/Web.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Languages.h"
#include "engine/time/Ask.h"
#include "engine/time/Clock.h"
#include "engine/time/WaitUntil.h"
#include "meta/account/TechnicalUiManager.h"
#include "meta/crafts/SavedCrafts.h"
#include "meta/match3/Match3Progress.h"
#include "sdk/utilities/HashUtilities.h"

#include <algorithm>

namespace Dodi {

using Engine::App;
using Engine::Ask;
using Engine::Routine;
using Engine::RoutineOf;
using Engine::Translate;
using Engine::Until;
using ZephOnline::HostingType;
using ZephOnline::StoredMetaData;

namespace {

constexpr const char* EMAIL_POSTFIX = "@ab";
/// Seconds in which the server's copies must catch up, and between two requests.
constexpr double MaxLag = 10, RetryDelay = 1;
/// Seconds for which the player waits for the pictures of a new save.
constexpr double MaxPictureWait = 10;

std::string HashOf(const AccountRecord& account) { return Modules::General::HashUtilities::Sha256Hash(account.ID); }

/// Records that each save of a player has.
constexpr std::string_view RequiredRecords[] = {CommonStorage::StorageTypeName, UserStorage::StorageTypeName,
                                                Match3Storage::StorageTypeName};

HostingType Hosting() { return Environment::IsProd() ? HostingType::Prod : HostingType::Dev; }

/// Returns the name by which players know the provider of an account.
std::string ProviderOf(const AccountRecord& account) {
    return Translate(account.AuthorizedBy == AuthorizedBy::Facebook ? "technical.provider.facebook"
                                                                    : "technical.provider.googleplay");
}

/// Tells the player with which progress they go on after the restart, and how to get back to what they had.
std::string TextOfAccountChange(const AccountRecord& previous, const AccountRecord& next, bool hasSave) {
    if (!previous.IsAuthorized()) return Translate("technical.RebootRequest.signedIn");
    const char* term = !hasSave              ? "technical.RebootRequest.newGame"
                       : next.IsAuthorized() ? "technical.RebootRequest.otherAccount"
                                             : "technical.RebootRequest.signedOut";
    return Base::Format(Translate(term), ProviderOf(previous));
}

/// Returns the texts of FbLogoutSuccess. The player may have left Facebook for another account, and is then greeted
/// there.
TechnicalTexts TextsAfterFacebook(const AccountRecord& next) {
    if (!next.IsAuthorized()) return {};
    return {.title = Translate("technical.FbAuthSuccess"),
            .message = Base::Format(Translate("technical.FbLogoutSuccess.otherAccount"), ProviderOf(next))};
}

template <class Config>
std::shared_ptr<const Config> LoadSettings() {
    return LoadOrDefault<Config>("online/" + std::string(Base::TypeName<Config>()));
}

} // namespace

struct ZephOnlineManager::Settings {
    std::shared_ptr<const ZephOnline::NetworkConfig> network = LoadSettings<ZephOnline::NetworkConfig>();
    std::shared_ptr<const ZephOnline::StorageConfig> storage = LoadSettings<ZephOnline::StorageConfig>();
    std::shared_ptr<const ZephOnline::VersionerConfig> versioner = LoadSettings<ZephOnline::VersionerConfig>();
    std::shared_ptr<const ZephOnline::RemoteConfigsConfig> configs = LoadSettings<ZephOnline::RemoteConfigsConfig>();
    std::shared_ptr<const ZephOnline::SocialTournamentsConfig> tournaments =
        LoadSettings<ZephOnline::SocialTournamentsConfig>();

    bool HasServer() const {
        return storage->HasServer(network->hosting == HostingType::ForcedByClient ? Hosting() : network->hosting);
    }
};

ZephOnlineManager::ZephOnlineManager(Game newGame)
    : Patcher(newGame.currencies), game(std::move(newGame)), settings(std::make_unique<Settings>()),
      hasServer(settings->HasServer()), savesOwner(authorization.DeviceID()),
      network(*settings->network, Hosting(), *this),
      storage(network, *settings->storage, CraftPictures::Read, [this](int version) { newerVersion = version; }),
      downloads(network, *settings->storage, authorization), versioner(network, *settings->versioner),
      configs(network, *settings->configs, game.configs, authorization, game.progress, game.analytics),
      tournaments(network, *settings->tournaments, authorization),
      uploads({game.storage, settings->storage->DeferredSendingDelay, game.isPlaying, [this] { return CanUpload(); },
               [this] { Upload(); }}) {
    events += App().Resumed.Subscribe([this] {
        hasToCatchUp = true;
        QueueCatchingUp();
    });
    events += App().web.ReachabilityChanged.Subscribe([this](auto) { QueueCatchingUp(); });
}

ZephOnlineManager::~ZephOnlineManager() = default;

// --- login on the server. It is derived from the player's id, so the player is never asked.

std::string ZephOnlineManager::OwnerOfProgress() const {
    const AccountRecord& owner = savesOwner.Owner();
    return owner.IsAuthorized() ? HashOf(owner) : "";
}

void ZephOnlineManager::ShowErrorScreen(const std::string&, Engine::Completion<> onShown) { onShown(); }

void ZephOnlineManager::ShowLoginScreen(ZephOnline::AccountProvider provider) {
    const std::string& id = authorization.UserID();
    provider(ZephOnline::AccountChoice::UseAccount, {authorization.UserName(), id + EMAIL_POSTFIX, id});
}

void ZephOnlineManager::ShowRegistrationScreen(ZephOnline::AccountProvider provider) {
    ShowLoginScreen(std::move(provider));
}

// --- the start

void ZephOnlineManager::Init(std::function<void(bool)> onReady) {
    uploads.Begin();
    uploads.hasLaterSave = game.storage.IsOfLaterVersion();
    if (uploads.hasLaterSave) game.windows.Open(TechnicalWindow::LaterSave);
    starting.Start([this, onReady = std::move(onReady)] { return Start(onReady); });
    updating.Start([this] { return Update(); });
}

Routine ZephOnlineManager::Start(std::function<void(bool)> onReady) {
    checkingVersion.Start([this] { return CheckVersion(); }); // without a network it uses what it knows already
    bool isLoaded = false;
    if (hasServer)
        co_await LoadSave(isLoaded);
    else
        co_await checkingVersion;
    isStorageInited = true;
    runningOperations.Start([this] { return RunOperations(); });

    StageChanged.Raise(ZephOnlineStage::GetRemoteConfigs);
    co_await Ask<>([this](auto done) { configs.Load(done); });
    onReady(isLoaded);
}

/// Sets `isLoaded` to true if the save on the server has replaced the one on the device.
Routine ZephOnlineManager::LoadSave(bool& isLoaded) {
    ReconcileOwners();
    const bool hasNetwork = App().web.IsOnline();
    StageChanged.Raise(ZephOnlineStage::GetSaveMeta);
    std::optional<StoredMetaData> meta;
    if (hasNetwork && !uploads.hasLaterSave) {
        meta = co_await GetMeta();
        if (meta && IsDeleted(*meta)) {
            co_await LeaveDeletedAccount();
            meta = co_await GetMeta();
        }
    }
    co_await checkingVersion; // the save on the server may be that of a later version
    if (meta && meta->hasSave) {
        const int version = meta->saveVersion.value_or(0);
        const bool isSameOwner = IsOfAccount();
        StageChanged.Raise(ZephOnlineStage::GetSave);
        authorization.LogVerbose(Base::Format("the server has version {0} of the save, and the device {1} of {2}",
                                              version, uploads.Version(),
                                              isSameOwner ? "the same player" : "another one"));
        const bool keepsLocalSave = isSameOwner && version <= uploads.Version();
        const auto missingBefore = CraftPictures::MissingNames(); // those that were missing before are not waited for
        if (keepsLocalSave)
            // the local save stays; the server's may lack changes even with the same number
            Patcher.ApplyStoredPatches();
        else
            isLoaded = (co_await Load(version)).value_or(false);
        if (IsOfAccount()) downloads.Begin(); // pictures of another account have the same names
        if (isLoaded && CraftPictures::MissingNames() != missingBefore) co_await WaitForPictures();
    }
    if (!IsOfAccount()) SettleAccount(meta && !meta->hasSave);
    if (!meta) CatchUpLater(); // another device may have got further, or deleted the account
}

Routine ZephOnlineManager::WaitForPictures() {
    co_await Engine::WaitUntil([this] { return !downloads.IsRunning(); }, 0, MaxPictureWait * 1000);
}

Routine ZephOnlineManager::CheckVersion() {
    const auto status = co_await Ask<ZephOnline::VersionStatus>([this](auto done) { versioner.GetVersion(done); });
    VersionReceived.Raise();
    if (status == ZephOnline::VersionStatus::UpdateRequired) {
        game.windows.Open(TechnicalWindow::ForceUpdate);
        co_await Until([] { return false; });
    }
    if (status == ZephOnline::VersionStatus::UpdateSoftlyRecommended)
        co_await Ask<>([this](auto done) { game.windows.Open(TechnicalWindow::SoftUpdate, done); });
}

// --- while the game runs

Routine ZephOnlineManager::Update() {
    for (; !isBlocked; co_await Engine::NextFrame()) {
        versioner.RecheckRequireds([this] { game.windows.Open(TechnicalWindow::ForceUpdate); });
        uploads.Update();
    }
}

Routine ZephOnlineManager::RunOperations() {
    while (!isBlocked) {
        co_await Until([this] { return !operations.empty() && !storage.IsAnyProcess(); });
        const Operation operation = std::move(operations.front());
        operations.pop_front();
        co_await operation();
        isAccountChanging = false;
        if (restartText && !isBlocked) {
            co_await FinishDownloads();
            BlockForApplicationRestart(Translate(restartText));
        }
    }
}

bool ZephOnlineManager::HasProgress() const { return game.storage.GetOrCreateItem<CommonStorage>().HasProgress; }

bool ZephOnlineManager::IsOfAccount() const { return savesOwner.Owner() == authorization.Account(); }

bool ZephOnlineManager::CanUpload() const {
    return hasServer && isStorageInited && !isBlocked && !isAccountChanging && IsOfAccount();
}

void ZephOnlineManager::Upload() {
    if (storage.LastSendSaveVersion() >= uploads.Version()) return;
    operations.push_back([this]() -> Routine {
        co_await Send();
        co_await LoadNewer();
    });
}

/// After a pause, or a start without an answer, asks the server whether another device has got further. What the player
/// does here would then be lost, so they are told before they play on.
void ZephOnlineManager::QueueCatchingUp() {
    if (!hasToCatchUp || !App().web.IsOnline() || !CanUpload() || uploads.hasLaterSave) return;
    operations.push_back([this]() -> Routine {
        if (co_await CatchUp() == true) co_await LoadNewer();
    });
}

void ZephOnlineManager::CatchUpLater() {
    hasToCatchUp = true;
    catchUpPause.Start();
    waitingToCatchUp.Start([this]() -> Routine {
        co_await Until([this] { return catchUpPause.IsOver(); });
        QueueCatchingUp();
    });
}

RoutineOf<bool> ZephOnlineManager::CatchUp() {
    if (!std::exchange(hasToCatchUp, false) || !savesOwner.HasToBeOnServer()) co_return true;
    const auto meta = co_await GetMeta();
    if (meta)
        catchUpPause = {};
    else
        CatchUpLater();
    if (meta && IsDeleted(*meta)) {
        co_await LeaveDeletedAccount();
        restartText = "technical.RebootRequest.accountDeleted";
        co_return false;
    }
    const int version = meta && meta->hasSave ? meta->saveVersion.value_or(0) : 0;
    if (version > uploads.Version()) newerVersion = version;
    const auto& patches = game.storage.GetOrCreateItem<MetaSystemStorage>().Patches;
    const std::size_t oldCount = patches.size();
    Patcher.ApplyStoredPatches();
    // The server may not repeat patches after it has got a save with them. If the disk is full, the copy on the server
    // must be the newer one, so that the next start uses it.
    if (patches.size() > oldCount && !game.storage.Save()) uploads.RaiseVersion();
    co_return true;
}

/// Always sends the latest save. The server would refuse an older one, as if another device had got further.
Routine ZephOnlineManager::Send() {
    if (storage.LastSendSaveVersion() >= uploads.Version()) co_return;
    if (co_await CatchUp() != true) co_return;
    const std::string json = game.storage.FormatJson();
    const int version = uploads.Version();
    authorization.LogVerbose(Base::Format("version {0} of the save goes to the server", version));
    std::vector<ZephOnline::BinaryInfo> pictures;
    for (auto& name : CraftPictures::StoredNames()) pictures.push_back({.id = name, .hash = {}});
    storage.SendData(json, std::move(pictures), version);
    co_await Until([this] { return !storage.IsAnyProcess(); });
    const bool hasArrived = storage.LastSendSaveVersion() >= version;
    if (hasArrived) savesOwner.MarkSeenOnServer();
    uploads.Sent(hasArrived);
}

// --- the copy on the server

RoutineOf<StoredMetaData> ZephOnlineManager::GetMeta() {
    const auto result =
        co_await Ask<std::optional<StoredMetaData>>([this](auto done) { storage.GetStoredMetaInfo(done); });
    if (!result || !*result) co_return std::nullopt;
    Patcher.StorePatches((*result)->patches);
    if ((*result)->hasSave && IsOfAccount()) savesOwner.MarkSeenOnServer();
    co_return *result;
}

RoutineOf<ZephOnlineManager::ServerSave> ZephOnlineManager::GetSave(int saveVersion) {
    const double deadline = App().clock.UnscaledNow() + MaxLag;
    for (;;) {
        const auto request = [&](auto done) {
            storage.GetStored(saveVersion, [done](const auto& stored, auto json) {
                done(json ? std::optional(ServerSave{stored->saveVersion, *std::move(json)}) : std::nullopt);
            });
        };
        auto save = co_await Ask<std::optional<ServerSave>>(request);
        if (!save || !*save) co_return std::nullopt;
        if ((*save)->version >= saveVersion) co_return *std::move(save);
        authorization.LogVerbose(
            Base::Format("the server has sent version {0} of the save, and not {1}", (*save)->version, saveVersion));
        if (App().clock.UnscaledNow() >= deadline) co_return std::nullopt;
        co_await Engine::RealSeconds(RetryDelay);
    }
}

RoutineOf<bool> ZephOnlineManager::Load(int saveVersion) {
    const AccountRecord account = authorization.Account();
    const auto save = co_await GetSave(saveVersion);
    if (!save) co_return false;
    const bool isSameOwner = savesOwner.Owner() == account;
    if (isStorageInited && isSameOwner && HasProgress() && uploads.Version() >= save->version)
        co_return false; // the player has got further during the download
    // Pictures of another player have the same names, so the old files must be deleted.
    const auto pictures = isSameOwner ? std::vector<std::string>() : CraftPictures::StoredNames();
    const auto result = game.storage.TakeOver(save->json, RequiredRecords, !HasProgress());
    if (result != StorageManager::Takeover::Done) {
        Engine::Log::Error("The save from the server can't be used: " + std::string(Base::NameOf(result)));
        if (result != StorageManager::Takeover::OfLaterVersion) co_return false;
        uploads.hasLaterSave |= isSameOwner;
        // Without the update the player stays in the previous account, and keeps what they win there.
        game.windows.Open(TechnicalWindow::LaterSave, {},
                          {.message = isSameOwner ? "" : Translate("technical.LaterSave.otherAccount")});
        co_return false;
    }
    CraftPictures::Delete(pictures);
    // The server may have raised its number alone. With the lower one in the save, later progress would look older.
    auto& version = game.storage.GetOrCreateItem<MetaSystemStorage>().SaveVersion;
    version = std::max(version, save->version);
    StoreOwner(account);
    Patcher.ApplyStoredPatches();
    game.storage.InvalidateCache();
    savesOwner.ApplyNewOwner(account, game.storage.Save()); // the disk may be full
    authorization.LogVerbose(Base::Format("goes on with version {0} of the save, from the server", save->version));
    if (isStorageInited) { // during the start, nothing has used the old save yet
        restartText = "technical.RebootRequest.otherDevice";
        downloads.Begin();
        SaveReplaced.Raise();
    }
    co_return true;
}

// --- another account

void ZephOnlineManager::Authorize(AuthorizedBy by, std::function<void()> onDone) {
    ChangeAccount([this, by](auto done) { authorization.Authorize(by, std::move(done)); }, std::move(onDone));
}

void ZephOnlineManager::LogOut(std::function<void()> onDone) {
    const auto logOut = [this](const auto& done) {
        authorization.LogOut();
        done();
    };
    ChangeAccount(logOut, std::move(onDone));
}

void ZephOnlineManager::ChangeAccount(std::function<void(std::function<void()>)> change, std::function<void()> onDone) {
    if (!hasServer) return onDone();
    if (game.storage.IsOfLaterVersion()) { // the result couldn't be saved
        game.windows.Open(TechnicalWindow::LaterSave);
        return onDone();
    }
    AccountChanging.Raise();
    operations.push_back([this, change = std::move(change), onDone = std::move(onDone)]() -> Routine {
        isAccountChanging = true;
        game.storage.Flush(); // the old account gets the latest progress
        const AccountRecord previous = authorization.Account();
        if (co_await EnsureOnServer() == true) {
            co_await Ask<>(change);
            if (authorization.Account() != previous) co_await HandleAccountChange(previous);
        } else {
            game.windows.Open(TechnicalWindow::InternetNeeded);
        }
        onDone();
    });
}

Routine ZephOnlineManager::EndServerSession() {
    Patcher.StorePatches({}); // they belong to the old account
    co_await Ask<>([this](auto done) { network.LogOff(done); });
}

RoutineOf<bool> ZephOnlineManager::LoadNewer() {
    const int newer = std::exchange(newerVersion, 0);
    if (newer == 0) co_return false;
    co_await GetMeta(); // also gets new patches, which the server may not repeat
    if (newer > uploads.Version() && co_await Load(newer) == true) co_return true;
    if (newer > uploads.Version()) co_return false;
    Patcher.ApplyStoredPatches();
    co_return true; // the player has got further meanwhile
}

RoutineOf<bool> ZephOnlineManager::EnsureOnServer() {
    if (!HasProgress() || uploads.hasLaterSave) co_return true;
    for (int attempt = 0; attempt < 3; ++attempt) { // another device may be in use at the same time
        const int version = uploads.Version();
        co_await Send();
        if (storage.LastSendSaveVersion() >= version) co_return true;
        if (co_await LoadNewer() != true) co_return false;
    }
    co_return false;
}

bool ZephOnlineManager::IsDeleted(const StoredMetaData& meta) const {
    return !meta.hasSave && authorization.Account().IsAuthorized() && IsOfAccount() && savesOwner.HasToBeOnServer();
}

/// The player keeps the progress, which belongs to the device's own account from then on.
Routine ZephOnlineManager::LeaveDeletedAccount() {
    authorization.LogVerbose("the account was deleted on another device");
    authorization.LogOut();
    MoveProgressInto(authorization.Account());
    co_await EndServerSession();
}

/// Called if the game was closed before it knew whether the new account has a save. If there is none, and the progress
/// may move into the account, it does. Otherwise the player returns to the previous account, because new progress would
/// be lost as soon as the other save arrives.
void ZephOnlineManager::SettleAccount(bool isWithoutSave) {
    const AccountRecord account = authorization.Account();
    if (isWithoutSave && savesOwner.CanKeepSaves(account)) return MoveProgressInto(account);
    if (!isWithoutSave && !HasProgress()) return; // without progress there is nothing to lose
    authorization.Apply(savesOwner.Owner());
    Patcher.StorePatches({});
    network.LogOff([] {});
}

void ZephOnlineManager::MoveProgressInto(const AccountRecord& account) {
    savesOwner.ApplyNewOwner(account);
    StoreOwner(account);
}

void ZephOnlineManager::StoreOwner(const AccountRecord& account) {
    auto& owner = game.storage.GetOrCreateItem<MetaSystemStorage>().Owner;
    if (owner == HashOf(account)) return;
    owner = HashOf(account);
    game.storage.MarkForSaving<MetaSystemStorage>();
}

void ZephOnlineManager::ReconcileOwners() {
    const AccountRecord& account = authorization.Account();
    if (savesOwner.Owner() == account) return StoreOwner(account);
    const auto* save = game.storage.GetItem<MetaSystemStorage>();
    if (save && save->Owner == HashOf(account)) savesOwner.ApplyNewOwner(account);
}

Routine ZephOnlineManager::HandleAccountChange(AccountRecord previous) {
    const AccountRecord account = authorization.Account();
    co_await EndServerSession();
    const auto meta = co_await GetMeta();
    const bool isSettled = meta && (!meta->hasSave || co_await Load(meta->saveVersion.value_or(0)) == true);
    if (!isSettled) {
        // Going on would mix the progress of two accounts, or lose it.
        authorization.Apply(previous);
        co_await EndServerSession();
        if (!game.windows.Find(TechnicalWindow::LaterSave)) game.windows.Open(TechnicalWindow::InternetNeeded);
        co_return;
    }

    const bool isFacebook = account.AuthorizedBy == AuthorizedBy::Facebook;
    const bool wasFacebook = previous.AuthorizedBy == AuthorizedBy::Facebook;
    if (!meta->hasSave && savesOwner.CanKeepSaves(account)) {
        MoveProgressInto(account);
        uploads.SendToNewAccount();
        SocialTournaments().GetLeaderboardsHistory(
            [this, id = previous.ID](const auto&) { SocialTournaments().UseExistingAccountProgress(id, [](bool) {}); });
        SocialTournaments().TryRefreshFacebookFriends([](bool) {});
        if (isFacebook && !wasFacebook) game.windows.Open(TechnicalWindow::FbAuthSuccess);
        co_return;
    }
    if (meta->hasSave) {
        co_await FinishDownloads();
    } else {
        CraftPictures::Delete(CraftPictures::StoredNames());
        game.storage.DeleteFiles();
        savesOwner.ApplyNewOwner(account);
    }
    BlockForApplicationRestart(TextOfAccountChange(previous, account, meta->hasSave), wasFacebook && !isFacebook,
                               isFacebook && !wasFacebook);
}

void ZephOnlineManager::DeleteServerSaves(bool deleteUnauthorizedSave, std::function<void(bool)> onDone,
                                          bool asksForRestart) {
    const auto block = [this, asksForRestart] {
        if (asksForRestart)
            BlockForApplicationRestart(Translate("technical.RebootRequest.deleted"));
        else
            Block();
        AccountDeleted.Raise();
    };
    if (!hasServer) {
        onDone(true);
        return block();
    }
    operations.push_back([this, deleteUnauthorizedSave, onDone = std::move(onDone), block]() -> Routine {
        isAccountChanging = true;
        const auto deleteAll = [this](auto done) { storage.DeleteAllSaves(done); };
        const bool isDeleted = (co_await Ask<bool>(deleteAll)).value_or(false);
        if (isDeleted && deleteUnauthorizedSave) {
            authorization.LogOut();
            // else the player would be signed in again at the next start
            savesOwner.ApplyNewOwner(authorization.Account());
            co_await EndServerSession();
            if (!(co_await Ask<bool>(deleteAll)).value_or(false))
                Engine::Log::Error("The save of the device's former guest account could not be deleted on the server");
        }
        onDone(isDeleted);
        if (isDeleted) block();
    });
}

void ZephOnlineManager::Block() {
    isBlocked = true;
    game.storage.Lock("");
    App().clock.SetScale(0);
}

Routine ZephOnlineManager::FinishDownloads() {
    Block();
    if (!downloads.IsRunning()) co_return;
    game.windows.Open(TechnicalWindow::Transaction);
    co_await WaitForPictures();
    game.windows.Close(TechnicalWindow::Transaction);
}

void ZephOnlineManager::BlockForApplicationRestart(const std::string& reason, bool loggedOutOfFacebook,
                                                   bool loggedInFacebook) {
    Block();
    const auto askForRestart = [&windows = game.windows, reason] {
        windows.Open(TechnicalWindow::RebootRequest, {}, {.message = reason});
    };
    if (loggedInFacebook)
        game.windows.Open(TechnicalWindow::FbAuthSuccess, askForRestart);
    else if (loggedOutOfFacebook)
        game.windows.Open(TechnicalWindow::FbLogoutSuccess, askForRestart, TextsAfterFacebook(authorization.Account()));
    else
        askForRestart();
}

} // namespace Dodi
