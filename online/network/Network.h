#pragma once

#include "engine/app/Completion.h"
#include "engine/content/JsonFields.h"
#include "engine/time/OwnRoutine.h"
#include "engine/time/RoutineOf.h"
#include "online/network/NetworkConfig.h"

#include <list>
#include <optional>

namespace ZephOnline {

/// The player's account at the game's server.
struct Account {
    std::string NickName, Email, PasswordHash;
};
enum class AccountChoice { UseAccount, WantsRegistration, Cancelled };
/// Result of a login or registration screen. Destroyed without a call, it means "cancelled".
using AccountProvider = Engine::Completion<AccountChoice, Account>;

/// Screens that the game must provide for the online services.
class INetworkScreens {
public:
    virtual void ShowErrorScreen(const std::string& text, Engine::Completion<> onShown) = 0;
    virtual void ShowLoginScreen(AccountProvider provider) = 0;
    virtual void ShowRegistrationScreen(AccountProvider provider) = 0;

protected:
    ~INetworkScreens() = default;
};

/// For requests whose answers have no data.
struct NoData {
    void Describe(Base::Fields&) {}
};

/// Sends requests to the game's servers: JSON over HTTP, with tokens that identify the player's account. The tokens are
/// kept in memory only. Must outlive the online services.
class Network {
public:
    /// `clientHosting` is only used if the config's hosting is ForcedByClient.
    Network(const NetworkConfig& config, HostingType clientHosting, INetworkScreens& screens);

    /// Sends a request: a record with a ProcessType and the type of the answer's Data. `onResponse` gets the data, or
    /// nothing if the answer has none or the request has failed. After a failure, it is called when the player has
    /// closed the error message, if there is one. If the returned routine is stopped, it is not called.
    template <class Request>
    Engine::RoutineHandle SendCommonRequest(const ZephOnlineFeatureConfig& sender, const Request& request,
                                            std::function<void(std::optional<typename Request::Data>)> onResponse) {
        return Send(MakeCall(sender, request), [onResponse = std::move(onResponse)](const Engine::Json* json) {
            constexpr bool needsData = !std::is_same_v<typename Request::Data, NoData>;
            std::optional<typename Request::Data> data;
            if (json && !(needsData && json->IsNone())) { // JSON null: for example, the player has no save yet
                data.emplace();
                if (needsData && !CheckAndLog(Engine::FromJson(*json, *data))) return false;
            }
            onResponse(std::move(data));
            return true;
        });
    }

    /// Signs the player out. The next request that needs an account signs in again. `onFinished` is called when the
    /// server has answered, or cannot be reached.
    void LogOff(std::function<void()> onFinished);

private:
    struct Call {
        const ZephOnlineFeatureConfig& sender;
        std::string name;
        const ZephNetworkProcessConfig& process;
        Engine::Json body;
    };
    struct Reply;
    struct Choice;

    template <class Request>
    static Call MakeCall(const ZephOnlineFeatureConfig& sender, const Request& request) {
        const std::string name = Base::NameOf(Request::ProcessType);
        Call call{sender, name, sender.FindProcess(name), Engine::ToJson(request)};
        for (const char* member : {"ProcessType", "ProcessTypeCode"})
            call.body.Append(member, static_cast<int>(Request::ProcessType));
        return call;
    }
    /// Returns false, and logs the error, if an answer could not be read.
    static bool CheckAndLog(const Base::Result<>& result);

    /// `onResponse` returns false if it cannot read the data. It is then called again with null.
    Engine::RoutineHandle Send(Call call, std::function<bool(const Engine::Json* data)> onResponse);
    /// Signs the player in if the request needs it. Sends the request, and again with new tokens if they have expired.
    Engine::RoutineOf<Reply> Perform(const Call& call);
    /// Sends the request once, and logs errors.
    Engine::RoutineOf<Reply> Transfer(const Call& call) const;
    /// Part of Transfer(): sends the request and reads the answer.
    Engine::RoutineOf<Reply> Exchange(const Call& call) const;
    Engine::Routine ShowError(const Call& call, const Reply& reply) const;

    /// Gets new tokens, by a refresh or a login. Only one attempt runs at a time, and all callers wait for its end.
    Engine::Routine Authorize();
    Engine::Routine RefreshOrLogIn();
    Engine::Routine LogIn();
    Engine::Routine Register();
    /// Returns whether the player is signed in now.
    Engine::RoutineOf<bool> SignIn(const Call& call);
    /// Returns false if the reply contains no tokens.
    bool StoreTokens(const Reply& reply);

    const NetworkConfig& config;
    const HostingType hosting;
    INetworkScreens& screens;
    const std::string gameId, clientSecret;
    std::string accessToken, refreshToken;
    Engine::OwnRoutine authorization;
    Engine::OwnRoutines loggingOff;
};

/// Base class of the online services.
class ZephOnlineFeature {
public:
    /// True while the service waits for an answer.
    bool IsAnyProcess() const { return pendingRequests > 0; }

protected:
    ZephOnlineFeature(Network& network, const ZephOnlineFeatureConfig& config) : network(network), config(config) {}
    ~ZephOnlineFeature() = default;

    template <class Request>
    void Send(const Request& request, std::function<void(std::optional<typename Request::Data>)> onResponse) {
        ++pendingRequests;
        requests.Add(network.SendCommonRequest(config, request, [this, onResponse = std::move(onResponse)](auto data) {
            --pendingRequests;
            onResponse(std::move(data));
        }));
    }

private:
    Network& network;
    const ZephOnlineFeatureConfig& config;
    int pendingRequests = 0;
    Engine::OwnRoutines requests; // destroying the service cancels its requests
};

} // namespace ZephOnline
