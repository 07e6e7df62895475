/*
 * Runs the consent dialogs as a service of the start and holds the start up until they are done.
 * AskPlayer() asks the server for the player's status, then for the location, shows the dialogs if
 * needed, and reports success. The decision is kept in preferences and announced through
 * ConsentChanged. A status from the server can override it, at the start or on a later resume, and
 * can also lead to DeleteData(), which reports failure instead.
 */
#include "sdk/privacy/PrivacyManager.h"

#include "engine/app/Application.h"
#include "engine/app/Device.h"
#include "engine/app/Log.h"
#include "engine/files/Preferences.h"
#include "engine/net/Web.h"
#include "engine/time/Ask.h"
#include "sdk/abtests/IAbTestService.h"
#include "sdk/analytics/AnalyticsManager.h"
#include "sdk/native/FeskActivity.h"
#include "sdk/privacy/AtTrackingManager.h"
#include "sdk/privacy/PrivacySettings.h"
#include "sdk/services/EventDispatcher.h"
#include "sdk/services/Services.h"

#include <algorithm>

namespace Modules::General {
namespace {

constexpr double MaxStatusCheckTime = 0.5; // seconds that the start waits for the server
constexpr double TimeToLeave = 1;          // seconds until the browser covers the game

/// Counts a step of the consent dialogs. Sent to one analytics service only.
void SendStep(const char* popupEvent) {
    if (auto* manager = Services::AnalyticsManager())
        manager->Send({.name = popupEvent, .service = AnalyticsServices::Firebase});
}

PopupContentTexts TextsOf(SystemPopupType type) {
    const auto* gameTexts = Services::PrivacyPopupContentTexts();
    return *(gameTexts ? gameTexts->OfType(type) : DefaultPrivacyPopupContentTexts().OfType(type));
}

// Without a test service or test data the dialogs are shown. They are left out only if a test says
// so.
bool ArePopupsAllowed() {
    const auto* tests = Services::AbTestService();
    const auto* data = tests ? tests->GetTestData<AbTestPopupData>() : nullptr;
    return !data || data->IsShowGdprPopup();
}

} // namespace

PrivacyManager::PrivacyManager() {
    auto& application = Engine::App();
    connections += application.Resumed.Subscribe([this] {
        server.UpdateIdentifiers();
        server.CheckUserStatus([this](auto status) {
            ApplyStatus(status);
            if (!wasPersonalDataDeleted) return;
            // The dialogs may still be waiting for an answer. Without the stop, AskPlayer() could
            // go on and report success after the deletion.
            asking.Stop();
            DeleteData();
        });
    });
    connections += application.web.ReachabilityChanged.Subscribe([this](auto) {
        // Makes up for an agreement that could not be sent while the device was offline.
        if (wasPopupsShown) SynchroniseWithServer();
    });
}

void PrivacyManager::InitializeService(ServiceContainer&, ServiceStart done) {
    // Kept as a member because DeleteData() may have to report from the resume handler, outside
    // the routine.
    reportStart = std::move(done);
    asking.Start([this] { return AskPlayer(); });
}

Engine::Routine PrivacyManager::AskPlayer() {
    co_await Engine::Ask<>(
        [this](auto answer) {
            server.CheckUserStatus([this, answer](auto status) { // is also called after the time limit
                answer();
                // Outside the answer on purpose of the time limit: a status that takes longer than
                // 0.5 seconds is still stored, though the start has gone on. A deletion reported
                // that late is acted on at the next resume or start.
                ApplyStatus(status);
            });
        },
        MaxStatusCheckTime);
    // The flag is a preference that survives the deletion, so later starts end here even without
    // an answer from the server.
    if (wasPersonalDataDeleted) {
        DeleteData();
        co_return;
    }

    CustomPref<bool> isInEurope(PrivacyKeys::IsInEurope, true);
    if (!wasPopupsShown && Engine::App().web.IsOnline()) {
        const auto& settings = FeskPrivacySettings::Instance();
        const float maxSeconds = settings.maxSecondsBeforeEeaLocationResponse;
        const auto isInEea = co_await Engine::Ask<bool>(
            [&](auto answer) {
                FeskActivity::Instance().RequestIsEeaLocation(settings.publisherID, maxSeconds, answer);
            },
            static_cast<double>(maxSeconds));
        // No answer in time counts as Europe, so in doubt the player is asked. Offline, the value
        // of the last start is used, or true on the first.
        isInEurope = isInEea.value_or(true);
    }
    // Elsewhere nothing is asked and wasPopupsShown stays unset: the consent keeps its value, true
    // by default, nothing is sent to the server, and the next start online asks for the location
    // again.
    if (!wasPopupsShown && isInEurope) co_await AskForConsent();
    if (wasPopupsShown) SynchroniseWithServer();
    reportStart(InitializationStatus::Success);
}

Engine::Routine PrivacyManager::AskForConsent() {
    const auto& settings = FeskPrivacySettings::Instance();
    const auto* tracking = Services::AtTrackingManager();
    bool isAccepted = tracking && tracking->IsIDFAAvailable(); // used if the player is not asked below
    if (ArePopupsAllowed()) {
        // Only accepting leads out of the loop. Reading the terms brings the same dialog back.
        for (;;) {
            EventDispatcher::Dispatch(PrivacyFirstGdprPopupReadyToShow());
            // A setting of 0 still waits 0.1 seconds, a setting of 2 waits 2.
            co_await Engine::Seconds(std::max(settings.additionalDelayBeforeFirstGDPRPopup, 0.1f));
            SendStep("terms_of_use_popup_show");
            co_await ShowPopup(SystemPopupType::First);
            if (pressed == Pressed::Accept) break;
            SendStep("terms_of_use_popup_details");
            co_await ReadTerms();
        }
        SendStep("terms_of_use_popup_accept");

        // One of the two settings is enough to skip the second dialog. Accepting the terms is not
        // consent to ads, so isAccepted then keeps its value from above.
        if (!settings.shouldSkipGdprConsentPopup && !settings.skipPersonalizedAdsConsent) {
            SendStep("consent_popup_show");
            co_await ShowPopup(SystemPopupType::Second);
            isAccepted = pressed == Pressed::Accept;
            SendStep(isAccepted ? "consent_popup_accept" : "consent_popup_deny");
        }
    }
    // Set only after the last dialog, so a game closed halfway asks again at the next start. It
    // comes before the consent, so listeners of ConsentChanged already find the privacy button
    // available.
    wasPopupsShown = true;
    SetUserConsent(isAccepted);
}

/// Opens the terms of use in the browser, and waits until the player returns.
Engine::Routine PrivacyManager::ReadTerms() {
    auto& application = Engine::App();
    const auto isAway = std::make_shared<bool>(false);
    Base::Connections watching;
    watching += application.FocusLost.Subscribe([isAway] { *isAway = true; });
    watching += application.FocusGained.Subscribe([isAway] { *isAway = false; });
    if (!application.device.OpenAddress(FeskPrivacySettings::Instance().termsOfUseUri))
        Engine::Log::Error("The terms of use have no page: see termsOfUseUri in FeskPrivacySettings.json");
    // The focus is not lost at once. Without this pause the next wait would find isAway still
    // false and end immediately. If no page opens, the dialog is back after this second.
    co_await Engine::Seconds(TimeToLeave);
    co_await Engine::Until([isAway] { return !*isAway; });
}

/// Tells others whether the player is being asked: the game does not load meanwhile.
void PrivacyManager::SetAsked(bool value) {
    // Repeated values raise no event. If the player reads the terms once and then accepts, others
    // hear a single true and a single false for the first dialog.
    if (isAsked == value) return;
    isAsked = value;
    EventDispatcher::Dispatch(PrivacyPlayerIsAsked{value});
}

Engine::Routine PrivacyManager::ShowPopup(SystemPopupType type) {
    using enum FeskAndroidButtonOnPopup::ButtonIndex;
    // An Accept left from the first dialog would otherwise end the wait for the second at once.
    pressed = Pressed::Nothing;
    const PopupContentTexts texts = TextsOf(type);
    const auto press = [this](Pressed button) { return [this, button] { pressed = button; }; };
    FeskActivity::ShowPopup(texts.Header, texts.Message, false,
                            {{texts.FirstButtonText, press(Pressed::Other), Neutral},
                             {texts.SecondButtonText, press(Pressed::Accept), Positive}},
                            true);
    SetAsked(true);
    co_await Engine::Until([this] { return pressed != Pressed::Nothing; });
    const bool readsTerms = type == SystemPopupType::First && pressed == Pressed::Other;
    SetAsked(readsTerms); // the same dialog follows once more
}

void PrivacyManager::SetUserConsent(bool isAvailable) {
    if (isUserConsentAvailable.Set(isAvailable)) ConsentChanged.Raise(isAvailable);
}

void PrivacyManager::SynchroniseWithServer() {
    // Nothing is queued here. The next change of reachability or the next start tries again.
    if (!Engine::App().web.IsOnline()) return;
    if (server.IsAgreementSaved())
        server.UpdateIdentifiers();
    else
        server.SendAgreement();
}

void PrivacyManager::ApplyStatus(std::optional<PrivacyServer::UserStatus> status) {
    // No status means no answer: consent and deletion flag stay as they are. The flag is only ever
    // set here, so a later active status does not take it back.
    if (!status) return;
    SetUserConsent(status->isConsentAvailable);
    if (!status->isActive) wasPersonalDataDeleted = true;
}

/// Deletes all preferences except PrivacyKeys::All, and raises an event for others that hold data. Called when the
/// server reports that the player has requested this. The game cannot be started any more.
void PrivacyManager::DeleteData() {
    // From here on, resuming or coming online no longer reaches the server or starts the deletion
    // a second time.
    connections = {};
    Engine::App().preferences.DeleteAllBut(PrivacyKeys::All);
    EventDispatcher::Dispatch(PrivacyPersonalDataDeletingDetected());
    SendStep("deleted_data_popup_show");
    FeskActivity::ShowPopup("Data removal",
                            "Your data is being deleted. Please reinstall the game to start from the very beginning.",
                            false, {}, false);
    // Empty if the deletion is found before InitializeService() was called.
    if (reportStart) reportStart(InitializationStatus::Failed); // no further service starts
}

} // namespace Modules::General
