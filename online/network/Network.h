#pragma once

#include "engine/app/Completion.h"
#include "engine/content/JsonFields.h"
#include "engine/time/OwnRoutine.h"
#include "engine/time/RoutineOf.h"
#include "online/network/NetworkConfig.h"

#include <list>
#include <optional>

namespace ZephOnline {

/// By whom the server knows the player.
struct Account {
    std::string NickName, Email, PasswordHash;
};
enum class AccountChoice { UseAccount, WantsRegistration, Cancelled };
/// Dropped without an answer it means "cancelled".
using AccountProvider = Engine::Completion<AccountChoice, Account>;

/// What the online services ask of the game.
class INetworkScreens {
public:
    virtual void ShowErrorScreen(const std::string& text, Engine::Completion<> onShown) = 0;
    virtual void ShowLoginScreen(AccountProvider provider) = 0;
    virtual void ShowRegistrationScreen(AccountProvider provider) = 0;

protected:
    ~INetworkScreens() = default;
};

/// What answers bring that only say whether it worked.
struct NoData {
    void Describe(Base::Fields&) {}
};

/// The way to the game's servers: JSON over HTTP, with a token for the player's account. Tokens are kept in memory
/// only. The layer outlives the services that use it.
class Network {
public:
    /// The client's hosting counts where the config leaves the choice to him.
    Network(const NetworkConfig& config, HostingType clientHosting, INetworkScreens& screens);

    /// A request is a record that names its ProcessType and the Data of its answer. The handler gets them; after a
    /// failure, or when nobody can read the answer, it gets none, as soon as the player has seen the error. If the
    /// routine is stopped, it gets nothing.
    template <class Request>
    Engine::RoutineHandle SendCommonRequest(const ZephOnlineFeatureConfig& sender, const Request& request,
                                            std::function<void(std::optional<typename Request::Data>)> onResponse) {
        return Send(MakeCall(sender, request), [onResponse = std::move(onResponse)](const Engine::Json* json) {
            std::optional<typename Request::Data> data;
            if (json) data.emplace();
            if (json && !std::is_same_v<typename Request::Data, NoData> && !IsRead(Engine::FromJson(*json, *data))) {
                if (!json->IsNone()) return false;
                data.reset(); // the server has nothing for him, such as a save
            }
            onResponse(std::move(data));
            return true;
        });
    }

    /// Whoever asks next signs in again. The handler is called when the server knows, or cannot be told.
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
    static bool IsRead(const Base::Result<>& result);

    /// The handler answers whether it could read the data. Where it couldn't, it is called once more, without any.
    Engine::RoutineHandle Send(Call call, std::function<bool(const Engine::Json* data)> onResponse);
    Engine::RoutineOf<Reply> Perform(const Call& call);
    /// One exchange, without looking at what came of it.
    Engine::RoutineOf<Reply> Transfer(const Call& call) const;
    Engine::RoutineOf<Reply> Exchange(const Call& call) const;
    Engine::Routine ShowError(const Call& call, const Reply& reply) const;

    /// Gets a new token. There is one way to it at a time, and all who need one wait for its end.
    Engine::Routine Authorize();
    Engine::Routine RefreshOrLogIn();
    Engine::Routine LogIn();
    Engine::Routine Register();
    /// Answers whether the player is signed in now.
    Engine::RoutineOf<bool> Enter(const Call& call);
    bool TakeTokens(const Reply& reply);

    const NetworkConfig& config;
    const HostingType hosting;
    INetworkScreens& screens;
    const std::string gameId, clientSecret;
    std::string accessToken, refreshToken;
    Engine::OwnRoutine authorization;
    Engine::OwnRoutines leaving;
};

/// Base of the online services.
class ZephOnlineFeature {
public:
    /// While an answer is awaited.
    bool IsAnyProcess() const { return awaited > 0; }

protected:
    ZephOnlineFeature(Network& network, const ZephOnlineFeatureConfig& config) : network(network), config(config) {}
    ~ZephOnlineFeature() = default;

    template <class Request>
    void Send(const Request& request, std::function<void(std::optional<typename Request::Data>)> onResponse) {
        ++awaited;
        requests.Add(network.SendCommonRequest(config, request, [this, onResponse = std::move(onResponse)](auto data) {
            --awaited;
            onResponse(std::move(data));
        }));
    }

private:
    Network& network;
    const ZephOnlineFeatureConfig& config;
    int awaited = 0;
    Engine::OwnRoutines requests; // end with us
};

} // namespace ZephOnline
