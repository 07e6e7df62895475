#pragma once

#include "engine/app/Completion.h"
#include "engine/time/OwnRoutine.h"
#include "sdk/http/HttpOperation.h"

#include <optional>
#include <string>
#include <vector>

namespace Http {
class EngineHttpClient;
}

namespace Modules::General {

/// Keeps the server that has the players' choices up to date, and hears from it who wants his data deleted.
class PrivacyServer {
public:
    PrivacyServer() = default;
    PrivacyServer(const PrivacyServer&) = delete;

    /// Tries until the server has it, also after the next start.
    void SendAgreement();
    bool IsAgreementSaved() const;
    /// Where the device has other identifiers than the server knows.
    void UpdateIdentifiers();
    void ShareFirebaseId(const std::string& id);

    struct UserStatus {
        bool isActive = true, isConsentAvailable = true;
    };
    /// None when the server cannot be reached or does not know the player.
    void CheckUserStatus(std::function<void(std::optional<UserStatus>)> answer);

    /// The address of a page that knows the player; empty when the server does not answer.
    void GetTermsAndPolicyURI(Engine::Completion<std::string> answer);

private:
    Engine::Routine Register();
    Engine::Routine Update();
    Engine::Routine UpdateFirebaseId();
    void Start(Engine::OwnRoutine& running, Engine::Routine (PrivacyServer::*routine)());
    void Ask(Http::HttpOperation question, std::function<void(const Engine::WebAnswer&)> handler);
    static std::optional<Http::EngineHttpClient> Client();

    std::string firebaseId;
    Engine::OwnRoutine registration, update, firebaseUpdate;
    Engine::OwnRoutines questions;
};

} // namespace Modules::General
