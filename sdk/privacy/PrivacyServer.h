#pragma once

#include "engine/app/Completion.h"
#include "engine/time/OwnRoutine.h"
#include "sdk/http/HttpOperation.h"

#include <optional>
#include <string>

namespace Http {
class EngineHttpClient;
}

namespace Modules::General {

/// Keeps the player's decisions on a server, and asks the server whether the player has requested the deletion of their
/// data.
class PrivacyServer {
public:
    PrivacyServer() = default;
    PrivacyServer(const PrivacyServer&) = delete;

    /// Sends the player's decision. Repeats this until the server has accepted it, also after a restart.
    void SendAgreement();
    bool IsAgreementSaved() const;
    /// Sends the device's ids again if they have changed.
    void UpdateIdentifiers();
    void ShareFirebaseId(const std::string& id);

    struct UserStatus {
        bool isActive = true, isConsentAvailable = true;
    };
    /// `callback` gets nothing if the server cannot be reached, or does not know the player.
    void CheckUserStatus(std::function<void(std::optional<UserStatus>)> callback);

    /// Returns the address of the terms of use. If the server knows the player, adds a token that identifies them;
    /// empty if this request fails.
    void GetTermsAndPolicyURI(Engine::Completion<std::string> callback);

private:
    Engine::Routine Register();
    Engine::Routine SendIdentifiers();
    Engine::Routine SendFirebaseId();
    void Start(Engine::OwnRoutine& running, Engine::Routine (PrivacyServer::*routine)());
    void Send(Http::HttpOperation request, std::function<void(const Engine::WebAnswer&)> handler);
    static std::optional<Http::EngineHttpClient> Client();

    std::string firebaseId;
    Engine::OwnRoutine registration, sendingIdentifiers, sendingFirebaseId;
    Engine::OwnRoutines requests;
};

} // namespace Modules::General
