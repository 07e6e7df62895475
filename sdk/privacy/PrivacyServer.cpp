/*
 * Tells a server of the player's consent and ids, and asks it about the player. SendAgreement
 * starts Register, which stores the user id from the answer in CustomPrefs; sending changed ids or
 * the Firebase id, and asking for the status or a token, all need that user id. Register,
 * SendIdentifiers and SendFirebaseId repeat their request after a pause until the status is 200,
 * then store what they sent, so that later calls can detect changes. Requests for the status or a
 * token go through Send and are not repeated.
 */
#include "sdk/privacy/PrivacyServer.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Device.h"
#include "engine/app/Log.h"
#include "engine/content/Json.h"
#include "engine/files/Base64.h"
#include "sdk/device/DeviceInfo.h"
#include "sdk/http/HttpClient.h"
#include "sdk/privacy/PrivacyManager.h"
#include "sdk/privacy/PrivacySettings.h"
#include "sdk/startup/PlatformInfo.h"

#include <regex>

namespace Modules::General {
namespace {

using Engine::Json;

constexpr double MaxWait = 5; // seconds; the player waits for the page

const FeskPrivacySettings& Settings() { return FeskPrivacySettings::Instance(); }

struct Identifiers {
    std::string idfa, deviceId;
};

Identifiers CurrentIdentifiers() { return {Engine::App().device.advertisingId, DeviceInfo::RequestDeviceId()}; }

void SaveSentIdentifiers(const Identifiers& sent) {
    CustomPrefs::Set(PrivacyKeys::SavedIdfa, sent.idfa);
    CustomPrefs::Set(PrivacyKeys::SavedDeviceId, sent.deviceId);
}

std::string UserId() { return CustomPrefs::Get<std::string>(PrivacyKeys::UserId); }

/// Returns null, and logs an error, for stores that the server does not support.
const char* PlatformType() {
    switch (const AndroidTarget target = PlatformInfo::AndroidTarget()) {
    case AndroidTarget::GooglePlay: return "ANDROID";
    case AndroidTarget::Amazon: return "AMAZON";
    case AndroidTarget::Huawei: return "HUAWEI";
    default:
        Engine::Log::Error(Base::Format("Privacy plugin: android target {0} is not supported", target));
        return nullptr;
    }
}

} // namespace

bool FeskPrivacySettings::IsAppIdValid() const {
    if (appID.empty()) Engine::Log::Warning("AppId in privacy plugin settings is empty!");
    // The whole id must match: "com" and two or three further parts of lower-case letters, digits
    // or underscores. "com.studio.game" passes; "com.game" has too few parts, and
    // "com.Studio.game" fails because of the capital letter.
    const bool isValid = appID.empty() || std::regex_match(appID, std::regex(R"(com(\.[a-z0-9_]+){2,3})"));
    if (!isValid) Engine::Log::Error("AppId in privacy plugin settings has incorrect format!");
    return isValid;
}

// Returns nothing if the address is empty or the app id is malformed, which turns off all requests
// of this class. The authorization is the Base64 form of "appID:secretKey".
std::optional<Http::EngineHttpClient> PrivacyServer::Client() {
    if (Settings().ServerUri().empty() || !Settings().IsAppIdValid()) return {};
    Http::EngineHttpClient client(Settings().ServerUri());
    client.SetBasicAuthorizationToken(Engine::ToBase64(Settings().appID + ":" + Settings().SecretKey()));
    return client;
}

// A call is dropped while the same routine is still running, so there are no parallel loops for
// one kind of data. The loops read the current ids before each attempt, so a retry sends new
// values without being restarted. Because Client() is checked here, the routines use their client
// without a check.
void PrivacyServer::Start(Engine::OwnRoutine& running, Engine::Routine (PrivacyServer::*routine)()) {
    if (!running.IsRunning() && Client()) running.Start([this, routine] { return (this->*routine)(); });
}

/// The server saves the agreement and the ids with the same request.
bool PrivacyServer::IsAgreementSaved() const { return CustomPrefs::Get<bool>(PrivacyKeys::WasIdfaSaved); }

void PrivacyServer::SendAgreement() { Start(registration, &PrivacyServer::Register); }

Engine::Routine PrivacyServer::Register() {
    const auto client = Client();
    const char* const platform = PlatformType();
    // Repeating would not help with an unsupported store, so the routine ends. The agreement stays
    // unsaved.
    if (!platform) co_return;
    for (;;) {
        // The ids may change while the request is under way. Saving this copy, not the ids at the
        // time of the answer, lets UpdateIdentifiers notice such a change later.
        const Identifiers sent = CurrentIdentifiers();
        const Json message = Json::Object({{"appId", Settings().appID},
                                           {"idfa", sent.idfa},
                                           {"idfv", Engine::App().device.id},
                                           {"osType", platform},
                                           {"targeting", CustomPrefs::Get(PrivacyKeys::IsUserConsentAvailable, true)},
                                           {"deviceId", sent.deviceId}});
        const auto answer = (co_await client->Post("/user", message.ToText())()).value_or(Engine::WebAnswer());
        if (answer.status == 200) {
            const auto json = Json::Parse(answer.body);
            SaveSentIdentifiers(sent);
            CustomPrefs::Set(PrivacyKeys::UserId, json ? (*json)["id"].Text() : std::string()); // may be empty
            // Set even if the user id is empty: the agreement then counts as saved, but the
            // requests that need a user id are skipped.
            CustomPrefs::Set(PrivacyKeys::WasIdfaSaved, true);
            CustomPrefs::Set(PrivacyKeys::WasDeviceIdSaved, true);
            // ShareFirebaseId may have been called before there was a user id; it then just kept
            // the id in the member. It is called again here, after UserId has been stored, because
            // it sends nothing without one.
            ShareFirebaseId(firebaseId);
            co_return;
        }
        co_await Engine::Seconds(Settings().secondsForSendDataOnServer);
    }
}

// Without a user id there is nothing to update, since Register sends the ids itself. A difference
// in one of the two ids is enough to send both.
void PrivacyServer::UpdateIdentifiers() {
    const Identifiers current = CurrentIdentifiers();
    if (!UserId().empty() && (CustomPrefs::Get<std::string>(PrivacyKeys::SavedIdfa) != current.idfa ||
                              CustomPrefs::Get<std::string>(PrivacyKeys::SavedDeviceId) != current.deviceId))
        Start(sendingIdentifiers, &PrivacyServer::SendIdentifiers);
}

Engine::Routine PrivacyServer::SendIdentifiers() {
    const auto client = Client();
    for (;;) {
        const Identifiers sent = CurrentIdentifiers();
        // Checked before each attempt, so the repetition also stops if an id becomes empty during
        // the pause. The saved ids stay as they are.
        if (sent.idfa.empty() || sent.deviceId.empty()) co_return; // the player withholds them
        const Json message = Json::Object(
            {{"appId", Settings().appID}, {"idfa", sent.idfa}, {"userId", UserId()}, {"deviceId", sent.deviceId}});
        const auto answer = co_await client->Post("/user/idfa", message.ToText())();
        if (answer && answer->status == 200) {
            SaveSentIdentifiers(sent);
            co_return;
        }
        co_await Engine::Seconds(Settings().secondsForSendDataOnServer);
    }
}

void PrivacyServer::ShareFirebaseId(const std::string& id) {
    firebaseId = id;
    if (!firebaseId.empty() && !UserId().empty() &&
        CustomPrefs::Get<std::string>(PrivacyKeys::SavedFirebaseId) != firebaseId)
        Start(sendingFirebaseId, &PrivacyServer::SendFirebaseId);
}

Engine::Routine PrivacyServer::SendFirebaseId() {
    const auto client = Client();
    for (;;) {
        // A copy, because ShareFirebaseId can replace the member during the request. The newer id
        // then differs from the saved one, and the next call of ShareFirebaseId sends it.
        const std::string sent = firebaseId;
        const Json message = Json::Object({{"firebaseId", sent}, {"userId", UserId()}});
        const auto answer = co_await client->Post("/user/firebase", message.ToText())();
        if (answer && answer->status == 200) {
            CustomPrefs::Set(PrivacyKeys::SavedFirebaseId, sent);
            co_return;
        }
        co_await Engine::Seconds(Settings().secondsForSendDataOnServer);
    }
}

void PrivacyServer::Send(Http::HttpOperation request, std::function<void(const Engine::WebAnswer&)> handler) {
    requests.Add(Http::SendAsync(std::move(request), std::move(handler)));
}

void PrivacyServer::CheckUserStatus(std::function<void(std::optional<UserStatus>)> callback) {
    const auto client = Client();
    // Here the callback runs before this method returns; otherwise it runs when the answer has
    // arrived.
    if (!client || UserId().empty()) return callback({});
    const auto request = client->Get("/user/" + UserId()).SetHeader("Content-Type", "application/json");
    Send(request, [callback = std::move(callback)](auto& response) {
        const auto json = Json::Parse(response.body);
        if (response.status != 200 || !json || !(*json)["userStatus"].IsText()) return callback({});
        // An answer with userStatus "ACTIVE" and targeting false gives isActive true and
        // isConsentAvailable false. Any other text in userStatus means inactive.
        callback(UserStatus{(*json)["userStatus"].Text() == "ACTIVE", (*json)["targeting"].Bool()});
    });
}

void PrivacyServer::GetTermsAndPolicyURI(Engine::Completion<std::string> callback) {
    const auto client = Client();
    const std::string& page = Settings().termsOfUseUri;
    if (!client || UserId().empty()) return callback(page);
    Send(client->Get("/user/token/" + UserId()).Within(MaxWait), [callback, page](auto& response) {
        const std::string mode = BuildInfo::IsDebugBuild ? "&dev=true" : "";
        // The body of the answer is the bare token. For the page "terms" and the body "abc" the
        // result is "terms?token=abc", with "&dev=true" added in debug builds. The page must
        // therefore have no query of its own.
        callback(response.status == 200 ? page + "?token=" + response.body + mode : "");
    });
}

} // namespace Modules::General
