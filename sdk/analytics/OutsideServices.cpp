/*
 * Adapts the game's events to the names and parameters of AppsFlyer, Firebase, Adjust and
 * Facebook, and keeps the results in memory through LocalAnalyticsService. Install data, device id
 * and consent are set first; then Initialize() calls Start() once, which ends in Finish() and so
 * raises the result. For each event, Send() gives a copy to the adapter's ToServiceEvent(), which
 * rewrites it or returns nothing to drop it. Firebase also passes the revenue of impressions to
 * the AdRevenueTracker.
 */
#include "sdk/analytics/OutsideServices.h"

#include "base/Guid.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Json.h"
#include "sdk/abtests/AbTestRecords.h"
#include "sdk/abtests/IAbTestService.h"
#include "sdk/analytics/AdRevenueTracker.h"
#include "sdk/log/CustomDebug.h"
#include "sdk/services/Services.h"
#include "sdk/storage/CustomPrefs.h"

#include <algorithm>
#include <cstdlib>
#include <set>

namespace Modules::General {

// The result is a reference, so a name that is not in the list gets the static empty text, which
// outlives the call. If a name is listed twice, the first entry wins.
const std::string& FeskAdjustSettings::TokenOf(std::string_view eventName) const {
    static const std::string none;
    const auto found = std::ranges::find(eventTokenList, eventName, &EventTokenStruct::eventName);
    return found == eventTokenList.end() ? none : found->eventToken;
}

namespace {

using Kind = AnalyticsEvent::Kind;

/// Base class of the services below. Creates and keeps a random id for this installation.
class OutsideService : public LocalAnalyticsService {
public:
    /// `library` is the name of the service's code, if that differs from `name`.
    OutsideService(const char* name, const char* idKey, const char* library = nullptr)
        : LocalAnalyticsService(name), library(library ? library : name), installationId(idKey) {}

    // For the library AppsFlyer this gives Modules.AppsFlyer.AppsFlyerAnalyticsServiceImplementor.
    // It is built from library because Name() is spelled differently there: Appsflyer.
    std::string ModuleName() const override {
        return Base::Format("Modules.{0}.{0}AnalyticsServiceImplementor", library);
    }
    void Initialize() final {
        // A first call without consent uses up the only attempt: it reports a failure, and later
        // calls return here without raising anything. SetUserConsent() therefore has to come
        // first.
        if (std::exchange(isStarted, true)) return;
        if (isConsentSpecified)
            Start();
        else
            Finish(InitializationStatus::Failed, "You should call SetUserConsent method before Initialize!");
    }
    std::string UserId() const override { return installationId.Get(); }
    // A refusal is a decision too, so Start() can run after it; only a missing call makes
    // Initialize() fail.
    void SetUserConsent(bool isAvailable) override {
        CustomDebug::Log(Base::Format("[{0}] Requested set user consent to {1}", library, Base::ToText(isAvailable)));
        LocalAnalyticsService::SetUserConsent(isAvailable);
        isConsentSpecified = true;
        CustomDebug::Log(Base::Format("[{0}] Set user consent to True", library)); // whatever the decision is
    }

protected:
    /// Called once, after the player's consent is known.
    virtual void Start() {
        // Created at the first start and stored, so later runs keep the same id. Until then
        // UserId() returns an empty text.
        if (installationId.Get().empty()) installationId = Base::NewGuid();
        Finish(status);
    }
    // None is not passed on as a result: it is logged as an error and raised as Failed. Success
    // and Skipped are raised without a log line.
    void Finish(InitializationStatus result, const std::string& error = "") {
        using enum InitializationStatus;
        if (result == None)
            CustomDebug::LogErrorFormat("{0} initialization status {1}. Something went wrong.", library, result);
        if (result == Failed) CustomDebug::LogErrorFormat("{0} initialization fail {1}", library, error);
        if (result == Warning) CustomDebug::LogWarningFormat("{0} initialization warning {1}", library, error);
        OnServiceInitialized.Raise(*this, result == None ? Failed : result);
    }

    // A missing parameter and an empty one look the same to the callers.
    static std::string ParameterOf(const AnalyticsEvent& event, const char* key) {
        const auto found = event.parameters.find(key);
        return found == event.parameters.end() ? "" : found->second;
    }
    /// Returns the parameters of an ad that AppsFlyer and Facebook expect.
    static AnalyticsParameters AdParameters(const AnalyticsEvent& ad) {
        // A missing revenue becomes 0, because atof() returns 0 for an empty text.
        return {{"unit_id", ParameterOf(ad, "unit_id")},
                {"af_revenue", Base::ToText(std::atof(ParameterOf(ad, "revenue").c_str()), "F17")},
                {"impression_json_data", ParameterOf(ad, "impression_json_data")},
                {"session_id", ParameterOf(ad, "session_id")}};
    }

private:
    // Kept as a pointer and not copied, so the names given to the constructor have to live as long
    // as the service, as string literals do.
    const char* const library;
    bool isStarted = false, isConsentSpecified = false;
    CustomPref<std::string> installationId;
};

class AppsFlyerAnalytics final : public OutsideService {
public:
    AppsFlyerAnalytics() : OutsideService(AnalyticsServices::AppsFlyer, "appsflyer_id", "AppsFlyer") {}

protected:
    void Start() override {
        const auto* tests = Services::AbTestService();
        const auto* data = tests ? tests->GetTestData<RemoteAvailabilityAbTestData>() : nullptr;
        // On by default: without a test service or without its data, AppsFlyer starts. If the test
        // turns it off, the Start() of the base class is left out, so no id is created, and the
        // result is Skipped instead of a failure.
        if (!data || data->IsAppsflyerInitializationEnabled) return OutsideService::Start();
        CustomDebug::Log("Appsflyer: Disabled via AbTest");
        Finish(InitializationStatus::Skipped);
    }
    std::optional<AnalyticsEvent> ToServiceEvent(AnalyticsEvent event) const override {
        // SendImpressionData() reports known revenue both as an impression and as a conversion.
        // Only the impression is taken here, so the revenue arrives once.
        if (event.kind == Kind::Conversion || event.kind == Kind::UserProperty) return {};
        if (event.kind == Kind::Impression) {
            event.parameters = AdParameters(event);
            event.kind = Kind::Event;
        }
        return event;
    }
};

class FirebaseAnalytics final : public OutsideService {
public:
    FirebaseAnalytics() : OutsideService(AnalyticsServices::Firebase, "firebase_instance_id") {}

    void SetInstallData(const InstallData& data) override {
        OutsideService::SetInstallData(data);
        SendProperty("kc_uid", data.uid);
        SendProperty("kc_install_date", data.date);
    }
    void SetDeviceId(const std::string& id) override {
        OutsideService::SetDeviceId(id);
        SendProperty(UserIdName, id);
    }
    void Send(const AnalyticsEvent& event) override {
        OutsideService::Send(event);
        // Takes the event as it came in, since the converted one has lost impression_json_data,
        // which contains the country. Revenue is counted even if ToServiceEvent() drops the event
        // for lack of a config.
        if (event.kind == Kind::Impression) CountRevenue(event);
    }

protected:
    void Start() override {
        // This and hasConfig have to be set before the two calls below: SendProperty() does
        // nothing until isRunning is true, and ToServiceEvent() reads hasConfig.
        isRunning = true;
        hasConfig = FeskFirebaseSettings::DoesInstanceExist();
        // Install data and device id arrived before Initialize(), when properties were not sent
        // yet. Setting the stored values again sends them.
        SetInstallData(installData);
        SetDeviceId(deviceId);
        Engine::App().The<AdRevenueTracker>(); // created now: it reads its config in the constructor
        errorLog = Engine::Log::Written().Subscribe([this](Engine::LogKind kind, auto& text, auto& where) {
            // Other kinds of log entries are ignored. ToServiceEvent() lets this event through
            // even without a config.
            if (kind == Engine::LogKind::Exception) Send({ErrorEventName, {{"message", text}, {"where", where}}});
        });
        OutsideService::Start();
    }
    std::optional<AnalyticsEvent> ToServiceEvent(AnalyticsEvent event) const override {
        const bool isErrorReport = event.name == ErrorEventName || event.name.starts_with("crashlytics_");
        // Without a config, crashlytics_log, exception and user_id pass, while level_start and
        // kc_uid are dropped.
        if (!hasConfig && !isErrorReport && event.name != UserIdName) return {};
        if (event.kind == Kind::Impression) {
            event.parameters = {{"unit_id", ParameterOf(event, "unit_id")},
                                {"session_id", ParameterOf(event, "session_id")},
                                {"value", ParameterOf(event, "revenue")},
                                {"currency", "USD"}};
            // Has to change along with the parameter: the list came in with "revenue", which is
            // now called "value".
            event.numbers = {"value"};
        }
        if (event.kind != Kind::UserProperty) event.kind = Kind::Event;
        return event;
    }

private:
    static constexpr auto UserIdName = "user_id", ErrorEventName = "exception";

    void SendProperty(const char* property, const std::string& value) {
        if (isRunning) Send({property, {{"value", value}}, Kind::UserProperty});
    }
    static void CountRevenue(const AnalyticsEvent& ad) {
        const auto json = Engine::Json::Parse(ParameterOf(ad, "impression_json_data"));
        // Without readable JSON the country is empty, and a missing revenue is added as 0 by
        // strtof().
        const std::string country = json ? (*json)["country_code"].Text() : "", revenue = ParameterOf(ad, "revenue");
        CustomDebug::Log("Ad Revenue Tracker: impression with country code " + country + ", revenue " + revenue);
        Engine::App().The<AdRevenueTracker>().AddRevenue(std::strtof(revenue.c_str(), nullptr), country);
    }

    bool isRunning = false;
    bool hasConfig = false;    // without a config, only ids and errors are sent
    Base::Connection errorLog; // errors that did not end the game
};

class AdjustAnalytics final : public OutsideService {
public:
    AdjustAnalytics() : OutsideService(AnalyticsServices::Adjust, "adjustIdKey") {}

protected:
    void Start() override {
        std::set<std::string_view> names;
        // The set holds views into the texts of the settings, so token has to be a reference;
        // views into a copy would dangle. A duplicate is only logged, and TokenOf() goes on using
        // the first entry.
        for (const auto& token : FeskAdjustSettings::Instance().eventTokenList)
            if (!names.insert(token.eventName).second)
                CustomDebug::LogError("[AdjustManager] eventToken with name: " + token.eventName + " already exists!");
        OutsideService::Start();
    }
    std::optional<AnalyticsEvent> ToServiceEvent(AnalyticsEvent event) const override {
        if (event.kind == Kind::Impression || event.kind == Kind::UserProperty) return {};
        // Handled before the token lookup, so ad revenue needs no entry in the token list, and
        // keeps its name and kind. An ad_impression with the value 0.02 leaves with the revenue
        // 0.02.
        if (event.kind == Kind::Conversion) { // revenue of an ad
            event.parameters = {{"source", "applovin_max_sdk"},
                                {"revenue", ParameterOf(event, "value")},
                                {"currency", "USD"},
                                {"network", ParameterOf(event, "ad_source")},
                                {"unit", ParameterOf(event, "ad_unit_name")},
                                {"placement", ParameterOf(event, "placement")},
                                {"ad_format", ParameterOf(event, "ad_format")}};
            event.numbers = {"revenue"};
            return event;
        }
        const std::string& token = FeskAdjustSettings::Instance().TokenOf(event.name);
        if (token.empty()) {
            // Without a token the event does not reach Adjust. For a purchase this is logged as an
            // error, for other events as a warning.
            const auto log = event.name == "af_purchase" ? CustomDebug::LogError : CustomDebug::LogWarning;
            log("[AdjustManager] missed eventToken for event with name: " + event.name);
            return {};
        }
        // Adjust identifies events by token and not by name.
        event.name = token;
        return event;
    }
};

class FacebookAnalytics final : public OutsideService {
public:
    FacebookAnalytics() : OutsideService(AnalyticsServices::Facebook, "facebook_analytics_id") {}

protected:
    std::optional<AnalyticsEvent> ToServiceEvent(AnalyticsEvent event) const override {
        if (event.kind == Kind::UserProperty) return {};
        // Conversions keep their parameters, so Facebook gets two events for an ad whose revenue
        // is known.
        if (event.kind == Kind::Impression) event.parameters = AdParameters(event);
        event.kind = Kind::Event;
        return event;
    }
};

} // namespace

// In AnalyticsManagerSettings, the order of this list is the order in which the services get an
// event. Each call creates new adapters that have not started, but their ids come from the same
// preferences.
std::vector<std::shared_ptr<IAnalyticsService>> OutsideAnalyticsServices() {
    return {std::make_shared<AppsFlyerAnalytics>(), std::make_shared<FirebaseAnalytics>(),
            std::make_shared<AdjustAnalytics>(), std::make_shared<FacebookAnalytics>()};
}

} // namespace Modules::General
