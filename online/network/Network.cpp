#include "online/network/Network.h"

#include "base/Shorten.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Device.h"
#include "engine/app/Log.h"
#include "engine/scene/Scenes.h"
#include "engine/time/Ask.h"
#include "engine/time/WaitUntil.h"
#include "online/network/Packing.h"
#include "sdk/device/TargetSettings.h"

namespace ZephOnline {

using Engine::App;
using Engine::Json;
using Engine::Routine;
using Engine::RoutineOf;

namespace {

enum class NetworkProcess { Register = 1, Login, Logoff, RefreshToken };
ENUM_NAMES(NetworkProcess, Register, Login, Logoff, RefreshToken);

struct TokensInfo {
    std::string accessToken, refreshToken;
    void Describe(Base::Fields& f) { FIELDS(f, accessToken, refreshToken); }
};

struct LoginRequest {
    static constexpr auto ProcessType = NetworkProcess::Login;
    std::string email, password, clientId, clientSecret;
    std::string device = App().device.model, os = App().device.system;
    std::string version = Modules::General::TargetSettings::Instance().versionName;

    void Describe(Base::Fields& f) { FIELDS(f, email, password, clientId, clientSecret, device, os, version); }
};

struct RegisterRequest : LoginRequest {
    static constexpr auto ProcessType = NetworkProcess::Register;
    std::string userName;

    void Describe(Base::Fields& f) {
        FIELDS(f, userName);
        LoginRequest::Describe(f);
    }
};

struct RefreshTokensRequest : TokensInfo {
    static constexpr auto ProcessType = NetworkProcess::RefreshToken;
};

struct LogOffRequest {
    static constexpr auto ProcessType = NetworkProcess::Logoff;
    std::string refreshToken;
    void Describe(Base::Fields& f) { FIELDS(f, refreshToken); }
};

std::string Unpacked(const std::string& setting) {
    auto text = LZFCompression::DecompressText(setting);
    if (!text) Engine::Log::Error("The game's credentials in the network settings are damaged");
    return std::move(text).value_or("");
}

using Detail = LogOutputConfig::LogOutDetalization;

/// The server may reject even a new token as expired.
constexpr int MaxAttempts = 3;
constexpr std::int64_t MaxAnswerBytes = 4 << 20;
constexpr double SecondsBetweenAttempts = 1;

/// Shortens a token for the log, so that it cannot be used.
std::string ShortenToken(const std::string& token) {
    return token.size() < 30 ? "" : token.substr(0, 7) + "..." + token.substr(token.size() - 7);
}

} // namespace

struct Network::Reply {
    bool isSuccess = false, isTokenExpired = false, isTimeout = false;
    bool isSilent = false; // the player gets no error message
    int status = 0;
    std::string error;
    Json data;
};

struct Network::Choice {
    AccountChoice choice = AccountChoice::Cancelled;
    Account account;

    static auto Ask(INetworkScreens& screens, void (INetworkScreens::*show)(AccountProvider)) {
        return Engine::Ask<Choice>([&screens, show](auto answer) {
            (screens.*show)(AccountProvider(
                [answer](auto choice, auto account) {
                    answer({choice, std::move(account)});
                },
                AccountChoice::Cancelled, {}));
        });
    }

    template <class Request>
    Request MakeRequest(const std::string& gameId, const std::string& clientSecret) const {
        Request request;
        request.email = account.Email;
        request.password = account.PasswordHash;
        request.clientId = gameId;
        request.clientSecret = clientSecret;
        return request;
    }
};

Network::Network(const NetworkConfig& config, HostingType clientHosting, INetworkScreens& screens)
    : config(config), hosting(config.hosting == HostingType::ForcedByClient ? clientHosting : config.hosting),
      screens(screens), gameId(Unpacked(config.gameId)), clientSecret(Unpacked(config.clientSecret)) {}

bool Network::CheckAndLog(const Base::Result<>& result) {
    if (!result) Engine::Log::Error(result.GetError().Within("an answer of the game's server").ToText());
    return bool(result);
}

Engine::RoutineHandle Network::Send(Call call, std::function<bool(const Json* data)> onResponse) {
    return App().scenes.routines.Start([this, call = std::move(call), onResponse = std::move(onResponse)]() -> Routine {
        const Reply reply = (co_await Perform(call)).value_or(Reply());
        if (reply.isSuccess && onResponse(&reply.data)) co_return;
        if (reply.isSuccess) Engine::Log::Error("httpResponse is NULL");
        co_await ShowError(call, reply.isSuccess ? Reply() : reply);
        onResponse(nullptr);
    });
}

RoutineOf<Network::Reply> Network::Perform(const Call& call) {
    for (int attempt = 1;; ++attempt) {
        if (call.process.needAuthentification && refreshToken.empty()) {
            co_await Authorize();
            if (refreshToken.empty()) {
                const std::string error = "CheckAuthentification Failed!";
                config.logOutput.Out(error, Detail::Medium);
                co_return Reply{.error = error};
            }
        }
        const std::string usedToken = accessToken;
        Reply reply = (co_await Transfer(call)).value_or(Reply());
        if (!reply.isTokenExpired || attempt == MaxAttempts) co_return reply;
        if (accessToken == usedToken) co_await Authorize();
        if (accessToken == usedToken) {
            reply.isSilent = true;
            co_return reply;
        }
        config.logOutput.Out("Previous request re-sending...", Detail::Important);
    }
}

RoutineOf<Network::Reply> Network::Transfer(const Call& call) const {
    const std::string process = "PROCESS " + Base::Upper(call.name);
    config.logOutput.Out(process + " STARTS... (jwt: " + ShortenToken(accessToken) + ")", call.process.logOutput);
    const Reply reply = (co_await Exchange(call)).value_or(Reply());
    if (reply.isSuccess || reply.isTokenExpired || !call.sender.HasServer()) co_return reply;
    // Logged here, because most requests fail without telling anyone.
    if (reply.isTimeout) {
        Engine::Log::Warning("ZephOnline TIMEOUT on " + call.name);
        config.logOutput.Out(process + " FINISHED WITH: FAILED!", call.process.logOutput);
    }
    Engine::Log::Warning("##### HTTP ERRORS (1):  [" + call.name + "] #####\n     => " + reply.error +
                         "\n=====================");
    co_return reply;
}

RoutineOf<Network::Reply> Network::Exchange(const Call& call) const {
    if (!call.sender.HasServer(hosting)) { // no server: does not use the network
        co_await Engine::NextFrame();
        config.logOutput.Out("Response CONNECTION ERROR", Detail::Important);
        co_return Reply{.error = "Connection error!"};
    }
    Engine::WebRequest request{.address = call.sender.GetUrlPrefix(hosting) + call.process.urlPostfix,
                               .method = call.process.sendMethod,
                               .timeLimit = call.process.timeout + 1.0, // after this time, no one waits for the answer
                               .maxBytes = MaxAnswerBytes};
    if (request.method != Engine::WebMethod::Get && request.method != Engine::WebMethod::Delete) {
        request.headers.emplace_back("Content-Type", "application/json");
        request.body = call.body.ToText();
    }
    if (!accessToken.empty()) request.headers.emplace_back("Authorization", "Bearer " + accessToken);
    request.headers.emplace_back("X-Origin", gameId);
    request.headers.emplace_back("platform", "Android");

    Engine::OwnWebHandle handle(App().web.Send(std::move(request)));
    if (!co_await Engine::WaitUntil([&] { return handle.IsDone(); }, 0, call.process.timeout * 1000))
        co_return Reply{.isTimeout = true, .error = "Timeout!"};
    const Engine::WebAnswer& answer = handle.Answer();
    Reply reply{.status = answer.status};
    config.logOutput.Out("Response recieved with result " + std::string(Base::NameOf(answer.result)),
                         Detail::Unimportant);
    if (answer.result == Engine::WebResult::NoConnection) {
        config.logOutput.Out("Response CONNECTION ERROR", Detail::Important);
        reply.error = "Connection error!";
        co_return reply;
    }
    if (HasTooManyValues(answer.body)) {
        reply.error = "The answer is too large to be read";
        co_return reply;
    }
    const auto json = Json::Parse(answer.body);
    reply.isSuccess = answer && json && (*json)["isSuccess"].Bool();
    if (reply.isSuccess) {
        reply.data = (*json)["data"];
        co_return reply;
    }
    reply.isTokenExpired = answer.Header("IS-TOKEN-EXPIRED") == "true";
    // Answers about accounts may contain tokens, even if they are damaged. So only their status is logged.
    const std::string body = &call.sender == &config ? std::to_string(answer.status) : Base::Shorten(answer.body);
    if (!reply.isTokenExpired) Engine::Log::Message("NETWORK ERROR: " + body);
    reply.error = "JSON RESPONSE: " + body;
    co_return reply;
}

Routine Network::ShowError(const Call& call, const Reply& reply) const {
    if (reply.isSilent || call.process.workSilently) co_return;
    const std::string text = reply.error.empty() ? "Network error!" : reply.error;
    Engine::Log::Error("Network.ShowErrorMessage:: " + call.name + " get errors: " + text);
    co_await Engine::Ask<>([&](auto answer) { screens.ShowErrorScreen(text, Engine::Completion<>(answer)); });
}

// --- account

Routine Network::Authorize() {
    if (!authorization.IsRunning()) authorization.Start([this] { return RefreshOrLogIn(); });
    co_await authorization;
}

Routine Network::RefreshOrLogIn() {
    if (!refreshToken.empty()) {
        config.logOutput.Out("JWT refreshing...", Detail::Important);
        const Call call = MakeCall(config, RefreshTokensRequest{{accessToken, refreshToken}});
        const Reply reply = (co_await Transfer(call)).value_or(Reply());
        const bool isRefreshed = StoreTokens(reply);
        config.logOutput.Out(isRefreshed ? "JWT refreshing... : Success!" : "JWT refreshing... : FAILED!",
                             Detail::Important);
        if (isRefreshed) co_return;
        if (reply.status != 400) co_return config.logOutput.Out(" fail!", Detail::Important);
        refreshToken.clear(); // the server does not know the token any more
        config.logOutput.Out(" ... relogin", Detail::Important);
        co_await LogIn();
        co_return config.logOutput.Out(refreshToken.empty() ? " ... fail" : " ... success", Detail::Important);
    }
    co_await LogIn();
}

Routine Network::LogIn() {
    for (;;) {
        const Choice choice = *co_await Choice::Ask(screens, &INetworkScreens::ShowLoginScreen);
        if (choice.choice == AccountChoice::Cancelled) co_return;
        if (choice.choice == AccountChoice::WantsRegistration) break;

        if (co_await SignIn(MakeCall(config, choice.MakeRequest<LoginRequest>(gameId, clientSecret))) == true)
            co_return;
        if (config.onLoginFailedAction == OnLoginFailAction::Registration) break;
        if (config.onLoginFailedAction == OnLoginFailAction::Fail) co_return;
        co_await Engine::RealSeconds(SecondsBetweenAttempts);
    }
    co_await Register();
}

Routine Network::Register() {
    for (;;) {
        const Choice choice = *co_await Choice::Ask(screens, &INetworkScreens::ShowRegistrationScreen);
        if (choice.choice != AccountChoice::UseAccount) co_return;

        auto request = choice.MakeRequest<RegisterRequest>(gameId, clientSecret);
        request.userName = choice.account.NickName;
        const bool isSignedIn = co_await SignIn(MakeCall(config, request)) == true;
        if (isSignedIn || !config.autoRetryRegistration) co_return;
        co_await Engine::RealSeconds(SecondsBetweenAttempts);
    }
}

RoutineOf<bool> Network::SignIn(const Call& call) {
    const Reply reply = (co_await Transfer(call)).value_or(Reply());
    const bool isSignedIn = StoreTokens(reply);
    if (!isSignedIn) co_await ShowError(call, reply);
    co_return isSignedIn;
}

bool Network::StoreTokens(const Reply& reply) {
    TokensInfo tokens;
    if (!reply.isSuccess || !CheckAndLog(Engine::FromJson(reply.data, tokens))) return false;
    if (tokens.accessToken.empty() || tokens.refreshToken.empty()) return false;
    accessToken = std::move(tokens.accessToken);
    refreshToken = std::move(tokens.refreshToken);
    return true;
}

void Network::LogOff(std::function<void()> onFinished) {
    authorization.Stop(); // it could sign in the player who has just signed out
    if (refreshToken.empty()) {
        accessToken.clear();
        return onFinished();
    }
    loggingOff.Start([this, onFinished, call = MakeCall(config, LogOffRequest{refreshToken})]() -> Routine {
        const Reply reply = (co_await Transfer(call)).value_or(Reply()); // sent at once, with the old token
        if (!reply.isSuccess && !reply.isTokenExpired) co_await ShowError(call, reply);
        onFinished();
    });
    accessToken.clear();
    refreshToken.clear();
}

} // namespace ZephOnline
