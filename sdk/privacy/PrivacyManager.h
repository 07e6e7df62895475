#pragma once

#include "base/Signal.h"
#include "engine/time/OwnRoutine.h"
#include "sdk/privacy/PrivacyPopups.h"
#include "sdk/privacy/PrivacyServer.h"
#include "sdk/startup/IInitializableService.h"
#include "sdk/storage/CustomPrefs.h"

namespace Modules::General {

// Keys of preferences that are kept when the player's data is deleted.
namespace PrivacyKeys {
inline constexpr const char *WasPopupsShown = "was_privacy_popups_shown",
                            *IsUserConsentAvailable = "is_user_consent_available",
                            *IsInEurope = "is_last_position_in_europe", *WasDataDeleted = "was_personal_data_deleted",
                            *WasIdfaSaved = "was_idfa_saved_on_server", *UserId = "user_id_gdpr",
                            *WasDeviceIdSaved = "was_device_id_saved_on_server", *SavedIdfa = "saved_idfa",
                            *SavedDeviceId = "saved_device_id", *SavedFirebaseId = "saved_firebase_id";
inline const std::vector<std::string> All = {WasPopupsShown, IsUserConsentAvailable, IsInEurope, WasDataDeleted,
                                             WasIdfaSaved,   WasDeviceIdSaved,       UserId,     SavedIdfa,
                                             SavedDeviceId,  SavedFirebaseId};
} // namespace PrivacyKeys

/// Asks new players to accept the terms of use, and for consent to use their data for ads, unless their country is
/// known not to demand that. Services that use such data start afterwards, and are told of the decision.
class PrivacyManager final : public IInitializableService {
public:
    using InQueue = InitQueueService<-100, PrivacyManager>;

    PrivacyManager();
    PrivacyManager(const PrivacyManager&) = delete;

    void InitializeService(ServiceContainer& services, ServiceStart done) override;

    bool IsUserConsentAvailable() const { return isUserConsentAvailable; }
    Base::Signal<bool> ConsentChanged;

    /// Whether the game shows a button for changing the decision: only to players who have been asked.
    bool IsPrivacyButtonAvailable() const { return wasPopupsShown; }
    /// True if the player has requested the deletion of their data. The game does not start any more on this device.
    bool WasPersonalDataDeleted() const { return wasPersonalDataDeleted; }
    /// Tells the server the player's id in the analytics service, so that their data can be found when it has to be
    /// deleted.
    void ShareFirebaseId(const std::string& id) { server.ShareFirebaseId(id); }
    void GetTermsAndPolicyURI(Engine::Completion<std::string> answer) {
        server.GetTermsAndPolicyURI(std::move(answer));
    }

private:
    /// Button that the player has pressed. Other: "Terms of Use" in the first dialog, "Deny" in the second.
    enum class Pressed { Nothing, Other, Accept };

    Engine::Routine AskPlayer();
    Engine::Routine AskForConsent();
    Engine::Routine ShowPopup(SystemPopupType type);
    Engine::Routine ReadTerms();
    void SetAsked(bool value);
    void SetUserConsent(bool isAvailable);
    void ApplyStatus(std::optional<PrivacyServer::UserStatus> status);
    void DeleteData();
    void SynchroniseWithServer();

    CustomPref<bool> wasPopupsShown{PrivacyKeys::WasPopupsShown};
    CustomPref<bool> isUserConsentAvailable{PrivacyKeys::IsUserConsentAvailable, true};
    CustomPref<bool> wasPersonalDataDeleted{PrivacyKeys::WasDataDeleted};

    PrivacyServer server;
    ServiceStart reportStart;
    Pressed pressed = Pressed::Nothing;
    bool isAsked = false; // a dialog waits for the player's answer, or the player reads the terms of use
    Engine::OwnRoutine asking;
    Base::Connections connections;
};

} // namespace Modules::General
