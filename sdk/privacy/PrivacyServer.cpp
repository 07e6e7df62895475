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

constexpr double LongestWait = 30; // seconds; the player waits for the page

const FeskPrivacySettings& Settings() { return FeskPrivacySettings::Instance(); }

struct Identifiers {
    std::string idfa = Engine::App().device.advertisingId, deviceId = DeviceInfo::RequestDeviceId();
};

void Remember(const Identifiers& sent) {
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
    const bool isValid = appID.empty() || std::regex_match(appID, std::regex(R"(com(\.[a-z0-9_]+){2,3})"));
    if (!isValid) Engine::Log::Error("AppId in privacy plugin settings has incorrect format!");
    return isValid;
}

std::optional<Http::EngineHttpClient> PrivacyServer::Client() {
    if (Settings().ServerUri().empty() || !Settings().IsAppIdValid()) return {};
    Http::EngineHttpClient client(Settings().ServerUri());
    client.SetBasicAuthorizationToken(Engine::ToBase64(Settings().appID + ":" + Settings().SecretKey()));
    return client;
}

void PrivacyServer::Start(Engine::OwnRoutine& running, Engine::Routine (PrivacyServer::*routine)()) {
    if (!running.IsRunning() && Client()) running.Start([this, routine] { return (this->*routine)(); });
}

bool PrivacyServer::IsAgreementSaved() const { return CustomPrefs::Get<bool>(PrivacyKeys::WasIdfaSaved); }

void PrivacyServer::SendAgreement() { Start(registration, &PrivacyServer::Register); }

Engine::Routine PrivacyServer::Register() {
    const auto client = Client();
    const char* const platform = PlatformType();
    if (!platform) co_return;
    for (;;) {
        const Identifiers sent;
        const Json message = Json::Object({{"appId", Settings().appID},
                                           {"idfa", sent.idfa},
                                           {"idfv", Engine::App().device.id},
                                           {"osType", platform},
                                           {"targeting", CustomPrefs::Get(PrivacyKeys::IsUserConsentAvailable, true)},
                                           {"deviceId", sent.deviceId}});
        const auto answer = (co_await client->Post("/user", message.ToText())()).value_or(Engine::WebAnswer());
        if (answer.status == 200) {
            const auto read = Json::Parse(answer.body);
            Remember(sent);
            CustomPrefs::Set(PrivacyKeys::UserId, read ? (*read)["id"].Text() : std::string()); // may be empty
            CustomPrefs::Set(PrivacyKeys::WasIdfaSaved, true);
            CustomPrefs::Set(PrivacyKeys::WasDeviceIdSaved, true);
            ShareFirebaseId(firebaseId);
            co_return;
        }
        co_await Engine::Seconds(Settings().secondsForSendDataOnServer);
    }
}

void PrivacyServer::UpdateIdentifiers() {
    const Identifiers now;
    if (!UserId().empty() && (CustomPrefs::Get<std::string>(PrivacyKeys::SavedIdfa) != now.idfa ||
                              CustomPrefs::Get<std::string>(PrivacyKeys::SavedDeviceId) != now.deviceId))
        Start(update, &PrivacyServer::Update);
}

Engine::Routine PrivacyServer::Update() {
    const auto client = Client();
    for (;;) {
        const Identifiers sent;
        if (sent.idfa.empty() || sent.deviceId.empty()) co_return; // the player withholds them
        const Json message = Json::Object(
            {{"appId", Settings().appID}, {"idfa", sent.idfa}, {"userId", UserId()}, {"deviceId", sent.deviceId}});
        const auto answer = co_await client->Post("/user/idfa", message.ToText())();
        if (answer && answer->status == 200) {
            Remember(sent);
            co_return;
        }
        co_await Engine::Seconds(Settings().secondsForSendDataOnServer);
    }
}

void PrivacyServer::ShareFirebaseId(const std::string& id) {
    firebaseId = id;
    if (!firebaseId.empty() && !UserId().empty() &&
        CustomPrefs::Get<std::string>(PrivacyKeys::SavedFirebaseId) != firebaseId)
        Start(firebaseUpdate, &PrivacyServer::UpdateFirebaseId);
}

Engine::Routine PrivacyServer::UpdateFirebaseId() {
    const auto client = Client();
    for (;;) {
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

void PrivacyServer::Ask(Http::HttpOperation question, std::function<void(const Engine::WebAnswer&)> handler) {
    questions.Add(Http::SendAsync(std::move(question), std::move(handler)));
}

void PrivacyServer::CheckUserStatus(std::function<void(std::optional<UserStatus>)> answer) {
    const auto client = Client();
    if (!client || UserId().empty()) return answer({});
    const auto question = client->Get("/user/" + UserId()).SetHeader("Content-Type", "application/json");
    Ask(question, [answer = std::move(answer)](auto& got) {
        const auto read = Json::Parse(got.body);
        if (got.status != 200 || !read || !(*read)["userStatus"].IsText()) return answer({});
        answer(UserStatus{(*read)["userStatus"].Text() == "ACTIVE", (*read)["targeting"].Bool()});
    });
}

void PrivacyServer::GetTermsAndPolicyURI(Engine::Completion<std::string> answer) {
    const auto client = Client();
    const std::string& page = Settings().termsOfUseUri;
    if (!client || UserId().empty()) return answer(page);
    Ask(client->Get("/user/token/" + UserId()).Within(LongestWait), [answer, page](auto& got) {
        const std::string mode = BuildInfo::IsDebugBuild ? "&dev=true" : "";
        answer(got.status == 200 ? page + "?token=" + got.body + mode : "");
    });
}

} // namespace Modules::General
