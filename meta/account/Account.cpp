/*
 * Keeps the account under which the player plays, and separately the account that owns the save on
 * this device. Authorize picks a service and runs SignIn as a routine; an accepted answer goes
 * through OnSignedIn to Apply, which changes the account and stores it. LogOut ends in Apply too,
 * with the account of the device. ZephSavesOwner decides whether the save may pass to another
 * account and remembers when it was first seen on the server. The list of friends carries a hash,
 * which shows whether it has changed since it was last sent.
 */
#include "meta/account/Account.h"

#include "base/DateTime.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Device.h"
#include "engine/app/Log.h"
#include "engine/files/Preferences.h"
#include "engine/time/Clock.h"
#include "sdk/log/CustomDebug.h"
#include "sdk/native/FeskActivity.h"
#include "sdk/signin/AuthorizationServices.h"
#include "sdk/storage/CustomPrefs.h"
#include "sdk/storage/KeyValueStorage.h"
#include "sdk/utilities/HashUtilities.h"

#include <algorithm>
#include <limits>
#include <optional>

namespace Dodi {

using Engine::App;
using Modules::General::HashUtilities;
using Modules::General::IAuthorizationService;
using Modules::General::SocialNetwork;
using Modules::Vorrel::PersistentStorage;

namespace {

// Values are stored on the players' devices under these keys. After a rename they would no longer
// be found, and without a stored id the player starts with the device account.
constexpr const char *UserIdKey = "qarn_auth_uid", *AuthorizedByKey = "qarn_auth_by",
                     *AvatarKey = "FACEBOOK_AVATAR_PREFSKEY", *OwnerKey = "ZephSavesOwnerPrefsKey",
                     *SentFriendsKey = "PREFSKEY_SentFacebookFriendsHashCode";

/// Reads a value that is stored in two places, since one of them may have been cleared.
std::string Read(const char* key) {
    const std::string text = PersistentStorage::Get(key);
    return text.empty() ? App().preferences.GetText(key) : text;
}

// Both places must get the same text. If only the preferences were written, Read would go on
// returning the old text from the persistent storage. Saving the preferences is left to the
// caller, so that several writes need one save.
void Write(const char* key, const std::string& text) {
    PersistentStorage::Set(key, text);
    App().preferences.SetText(key, text);
}

/// Seconds after which a sign-in without an answer counts as refused: while the player is in the game, and after they
/// have returned to it.
constexpr double MaxSignIn = 60, MaxSignInAfterReturn = 20;

// Only 0 to 3 are accepted; a stored 7 becomes Default. A new type with a higher number needs a
// higher limit here, or its accounts lose their type at the next start.
AuthorizedBy ToAuthorizedBy(std::int32_t number) {
    return number < 0 || number > 3 ? AuthorizedBy::Default : static_cast<AuthorizedBy>(number);
}

/// Signs in without asking the player, for tests on platforms that have no real service.
class EditorFakeAuthorizationService final : public IAuthorizationService {
public:
    // GetAuthorizationService makes a new object for each request, so the id has to come from the
    // preferences to outlive the object.
    EditorFakeAuthorizationService() { SetId(App().preferences.GetText(PrefsKey)); }
    void LogIn(LogInCallback done) override {
        SaveId("Authorized_" + App().device.id);
        // This answers before LogIn returns. SignIn copes with it, since its callback only posts
        // the answer.
        done(true);
    }
    void LogOut() override { SaveId(""); }

private:
    static constexpr auto PrefsKey = "EditorFakeAuthorizationServicePrefsKey";
    void SaveId(const std::string& newId) {
        App().preferences.SetText(PrefsKey, newId);
        App().preferences.Save();
        SetId(newId);
    }
};

struct SignIn {
    std::shared_ptr<IAuthorizationService> service;
    AuthorizedBy by; // type of the accounts that it creates
};

// Types other than Google and Facebook get the fake service, and its accounts count as Google. The
// caller must therefore use the returned type, not the requested one.
SignIn GetAuthorizationService(AuthorizedBy by) {
    using namespace Modules::General;
    auto& manager = AuthorizationManager::Instance();
    switch (by) {
    case AuthorizedBy::Google: return {manager.GetService<GPGSAuthorizationService>(), by};
    case AuthorizedBy::Facebook: return {manager.GetService<FacebookAuthorizationService>(), by};
    default: return {std::make_shared<EditorFakeAuthorizationService>(), AuthorizedBy::Google};
    }
}

/// Returns a hash that is the same on every device and at every start.
std::uint32_t HashOf(std::string_view text) {
    // The hash is compared with one stored at an earlier start, so std::hash won't do, as it may
    // differ between runs. The cast gives bytes above 127 the same value whether char is signed or
    // not, and the unsigned product simply wraps.
    std::uint32_t hash = 2166136261;
    for (const char character : text) hash = (hash ^ static_cast<unsigned char>(character)) * 16777619;
    return hash;
}

// Stored form of ZephSavesOwner. An empty ID means that no owner has been stored yet.
struct OwnerRecord {
    std::string ID;
    std::int32_t AuthorizedBy = 0;
    std::int64_t OnServerSince = 0;
    void Describe(Base::Fields& f) { f("ID", ID)("AuthorizedBy", AuthorizedBy)("OnServerSince", OnServerSince); }
};

} // namespace

// --- ZephOnlineFacebookFriends

void ZephOnlineFacebookFriends::ReadFriends(const std::vector<Modules::General::SocialProfile>& friends) {
    ids.clear();
    std::uint32_t combined = 0;
    for (std::size_t i = 0; i < std::min(friends.size(), FRIENDSLIST_MAX_LENGTH); ++i) {
        ids.push_back(friends[i].id);
        // XOR makes the hash independent of the order of the friends: A ^ B equals B ^ A. Friends
        // beyond the maximum are neither kept nor hashed.
        combined ^= HashOf(friends[i].id);
    }
    hash = static_cast<std::int32_t>(combined);
}

bool ZephOnlineFacebookFriends::NeedSendFriends() const {
    return !ids.empty() && App().preferences.GetInteger(SentFriendsKey) != hash;
}

// Records the hash of the list held now, so it has to be called before ReadFriends replaces the
// list that was sent.
void ZephOnlineFacebookFriends::OnFriendsListSent() const {
    App().preferences.SetInteger(SentFriendsKey, hash);
    App().preferences.Save();
}

// --- ZephOnlineCurrentAuthorization

ZephOnlineCurrentAuthorization::ZephOnlineCurrentAuthorization() : account(DeviceAccount()) {
    using namespace Modules::General;
    FeskActivity::Instance().isDebugEnabled = true;
    auto& manager = AuthorizationManager::Instance();
    // The manager is shared by the whole process, so the services may already be there. They are
    // added together, so one check covers both.
    if (!manager.Has<GPGSAuthorizationService>()) {
        manager.AddService(std::make_shared<GPGSAuthorizationService>());
        manager.AddService(std::make_shared<FacebookAuthorizationService>());
    }
    const std::string id = ReadUserIdFromStorage(), by = Read(AuthorizedByKey);
    // The type is stored as one digit: "2" gives '2' - '0' = 2. Text of another length gives 0,
    // and a character that is no digit falls outside the range and becomes Default.
    if (!id.empty()) account = {id, ToAuthorizedBy(by.size() == 1 ? by[0] - '0' : 0)};
}

ZephOnlineCurrentAuthorization::~ZephOnlineCurrentAuthorization() = default;

std::string ZephOnlineCurrentAuthorization::ReadUserIdFromStorage() { return Read(UserIdKey); }

AccountRecord ZephOnlineCurrentAuthorization::DeviceAccount() {
    return {Modules::General::AuthorizationManager::Instance().DefaultService()->Id(), AuthorizedBy::Default};
}

std::string ZephOnlineCurrentAuthorization::PublicID() const { return HashUtilities::Sha256Hash(UserID()); }

std::string ZephOnlineCurrentAuthorization::UserName() const { return "Player_" + PublicID(); }

void ZephOnlineCurrentAuthorization::LogVerbose(const std::string& data) const {
    // The data is appended after formatting, so braces in it are left as they are.
    CustomDebug::Log(Base::Format("[{0}][{1}] :: ", account.AuthorizedBy, UserName()) + data);
}

// The stored avatar isn't erased when the account changes, so the type has to be checked here.
std::string ZephOnlineCurrentAuthorization::FacebookAvatar() const {
    return account.AuthorizedBy == AuthorizedBy::Facebook ? App().preferences.GetText(AvatarKey) : "";
}

void ZephOnlineCurrentAuthorization::Authorize(AuthorizedBy requested, std::function<void()> onFinish) {
    const auto [provider, by] = GetAuthorizationService(requested);
    // Kept in the object because OnSignedIn reads the id from it after the answer.
    service = provider;
    signingIn.Start([this, by = by, onFinish = std::move(onFinish)] { return SignIn(by, onFinish); });
}

Engine::Routine ZephOnlineCurrentAuthorization::SignIn(AuthorizedBy by, std::function<void()> onFinish) {
    // For example, a sign-in started at 100 may last until 160. If the player leaves at 130 the
    // limit is lifted, and a return at 200 sets it to 220.
    double deadline = App().clock.UnscaledNow() + MaxSignIn;
    Base::Connections events;
    for (auto* signal : {&App().Paused, &App().FocusLost}) // the player may need long on the page of the provider
        events += signal->Subscribe([&] { deadline = std::numeric_limits<double>::infinity(); });
    for (auto* signal : {&App().Resumed, &App().FocusGained})
        events += signal->Subscribe([&] { deadline = App().clock.UnscaledNow() + MaxSignInAfterReturn; });

    const auto answer = std::make_shared<std::optional<bool>>();
    // Services answer on any thread, maybe after this routine has ended.
    const auto receive = [answer](bool isAccepted) { App().Post([=] { *answer = isAccepted; }); };
    if (service)
        service->LogIn(receive);
    else
        receive(false);
    co_await Engine::Until([&] { return answer->has_value() || App().clock.UnscaledNow() >= deadline; });
    if (answer->value_or(false)) OnSignedIn(by); // otherwise the player keeps the current account
    // Called after success, refusal and timeout alike; the caller has to look at the account to
    // learn the result.
    onFinish();
}

void ZephOnlineCurrentAuthorization::OnSignedIn(AuthorizedBy by) {
    const std::string& id = service->Id();
    if (id.empty()) return;
    // Facebook ids are kept as they are, others are hashed. Changing either would give returning
    // players a different account id.
    if (by != AuthorizedBy::Facebook) return Apply({HashUtilities::Sha256Hash(id), by});
    App().preferences.SetText(AvatarKey, SocialNetwork::Instance().user.id);
    Apply({id, by});
}

void ZephOnlineCurrentAuthorization::LogOut() {
    // The service is looked up by the type of the account, since the member is only set by
    // Authorize and not after a restart.
    if (const auto old = GetAuthorizationService(account.AuthorizedBy).service; old && !old->Id().empty())
        old->LogOut();
    Apply(DeviceAccount());
}

void ZephOnlineCurrentAuthorization::Apply(const AccountRecord& newAccount) {
    // An unchanged account isn't written, so a player who never signs in has no stored id.
    if (account == newAccount) return;
    account = newAccount;
    Write(UserIdKey, account.ID);
    Write(AuthorizedByKey, std::to_string(static_cast<int>(account.AuthorizedBy)));
    App().preferences.Save();
}

void ZephOnlineCurrentAuthorization::RefreshFacebookFriends(std::function<void()> onFinished) {
    Engine::Log::Message("RefreshFacebookFriends called");
    SocialNetwork& network = SocialNetwork::Instance();
    if (!network.IsLogin()) return onFinished(); // without a login the network never answers
    // Subscribed before the request, so that an immediate answer isn't missed.
    friendsSubscriptions +=
        network.OnUserFriendsGet.SubscribeOnce([this, onFinished = std::move(onFinished)](auto& friends) {
            FacebookFriends.ReadFriends(friends);
            Engine::Log::Message(Base::Format("FeskFacebookManagerOnOnUserFriendsGet on cauth: {0}",
                                              FacebookFriends.FriendIds().size()));
            onFinished();
        });
    network.GetUserFriends();
}

// --- ZephSavesOwner

ZephSavesOwner::ZephSavesOwner(const std::string& deviceId) {
    const auto record = Modules::General::CustomPrefs::Get<OwnerRecord>(OwnerKey);
    owner = record.ID.empty() ? AccountRecord{deviceId, AuthorizedBy::Default}
                              : AccountRecord{record.ID, ToAuthorizedBy(record.AuthorizedBy)};
    onServerSince = record.OnServerSince;
}

// A save without an authorized owner may pass to an authorized account. It can't go from one
// authorized account to a different one, nor back to the device account.
bool ZephSavesOwner::CanKeepSaves(const AccountRecord& next) const {
    return owner == next || (!owner.IsAuthorized() && next.IsAuthorized());
}

void ZephSavesOwner::ApplyNewOwner(const AccountRecord& newOwner, bool isSaved) {
    // Compared before the owner is replaced, since the time on the server belongs to the old
    // owner. With isSaved false the change stays in memory and the stored record keeps its
    // previous content.
    if (owner != newOwner) onServerSince = 0;
    owner = newOwner;
    isStored = isSaved;
    Write();
}

void ZephSavesOwner::Write() const {
    if (!isStored) return;
    const OwnerRecord record{owner.ID, static_cast<std::int32_t>(owner.AuthorizedBy), onServerSince};
    Modules::General::CustomPrefs::Set(OwnerKey, record, true);
}

void ZephSavesOwner::MarkSeenOnServer() {
    // Only the first sighting counts; later calls must not move the time forward, or
    // HasToBeOnServer would keep waiting.
    if (onServerSince != 0) return;
    onServerSince = App().clock.UtcTicks();
    Write();
}

bool ZephSavesOwner::HasToBeOnServer() const {
    constexpr auto maxLag = Base::TimeSpan::FromMinutes(5);
    // A save first seen at 12:00 has to be there once more than five minutes have passed, so not
    // yet at exactly 12:05. Zero means never seen.
    return onServerSince != 0 && App().clock.UtcTicks() - onServerSince > maxLag.Ticks();
}

} // namespace Dodi
