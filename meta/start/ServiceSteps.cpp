/*
 * Provides the steps of the start that concern services: monitoring, sprite atlases, the SDK, the
 * A/B test and the gestures of testers. ServiceSteps() maps names to functions, which call `done`
 * with an output when the steps that wait for it may go on. Monitoring and the services live in
 * singletons, so InitMonitoring() and InitializeServices() first look whether an earlier start has
 * done the work. InitializeServices() has two outputs, because analytics can be used before the
 * remaining services run.
 */
#include "meta/start/ServiceSteps.h"

#include "app/analytics/AnalyticEventsConfig.h"
#include "app/analytics/Analytics.h"
#include "app/configs/Environment.h"
#include "app/configs/Shipped.h"
#include "app/network/InternetManager.h"
#include "app/shop/AdsConfig.h"
#include "app/shop/Shop.h"
#include "app/storage/StorageManager.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Device.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/files/Preferences.h"
#include "engine/text/Languages.h"
#include "engine/window/Screen.h"
#include "meta/MainManager.h"
#include "meta/account/ZephOnlineManager.h"
#include "meta/match3/Match3Progress.h"
#include "meta/start/PerfmonConfig.h"
#include "online/network/ResettingFlow.h"
#include "sdk/ads/AdvertisingManager.h"
#include "sdk/analytics/AnalyticsManager.h"
#include "sdk/analytics/OutsideServices.h"
#include "sdk/assets/SpriteAtlases.h"
#include "sdk/device/AdvertisingIdentifierService.h"
#include "sdk/device/AutoRotationLock.h"
#include "sdk/device/DeviceInfo.h"
#include "sdk/device/SystemPopupService.h"
#include "sdk/device/TargetSettings.h"
#include "sdk/log/BuildInfo.h"
#include "sdk/metrics/Profiling.h"
#include "sdk/notifications/NotificationManager.h"
#include "sdk/player/StatisticsManager.h"
#include "sdk/privacy/AtTrackingManager.h"
#include "sdk/privacy/PrivacyManager.h"
#include "sdk/services/EventDispatcher.h"
#include "sdk/services/ServiceRoot.h"
#include "sdk/sound/SoundDecorator.h"
#include "sdk/startup/RemoteAvailabilityService.h"
#include "sdk/store/PurchaseReports.h"
#include "sdk/time/CheckServerTimeService.h"
#include "sdk/time/Scheduler.h"
#include "sdk/updates/InAppUpdateChecker.h"
#include "sdk/values/DataStateService.h"
#include "ui/states/GameStateManager.h"

#include <hb.h>

#include <stdexcept>

namespace Dodi {

using namespace Modules::General;
using AppFlow::Done;
using AppFlow::Out;
using Engine::App;
using Engine::Json;

namespace {

/// Texts of the questions about terms and privacy. Titles and buttons are translated; the text about advertising stays
/// as lawyers have written it.
class LocalizePrivacyPopupContentTexts final : public DefaultPrivacyPopupContentTexts {
public:
    PopupContentTexts FirstSystemPopupContentTexts() const override {
        return {Text("termsofuse.important"), Text("termsofuse.descr"), Text("termsofuse.terms"),
                Text("termsofuse.accept")};
    }
    PopupContentTexts SecondSystemPopupContentTexts() const override {
        PopupContentTexts texts = DefaultPrivacyPopupContentTexts::SecondSystemPopupContentTexts();
        texts.Header = Text("termsofuse.important");
        texts.SecondButtonText = Text("termsofuse.accept");
        return texts;
    }

private:
    static std::string Text(const char* term) { return Engine::Translate(term); }
};

/// Returns the settings of the ads. No ad network supports desktop computers, so the game plays video ads of its own.
std::unique_ptr<AdvertisingManagerSettings> AdsOfDevice() {
    auto settings = std::make_unique<AdvertisingManagerSettings>();
    const auto config = App().content.Load<AdsConfig>("shop/AdsConfig");
    // Without the config the settings have no ad service, but they still exist, so that
    // InitializeServices() can register them and the start goes on.
    if (!config) {
        Engine::Log::Error("[MaxAdvertisingServiceImplementor] Need FeskMaxSettings to init Max");
        return settings;
    }
    settings->AdServices = {
        std::make_shared<AdService>(config->Service, std::make_unique<LocalAdNetwork>(config->Films))};
    // A function and not a number, so that the level is read when it is asked for; the player's
    // level rises after the start.
    settings->AdvertisingInfo.CurrentPlayerLevel = [] { return Match3Progress().GetMainBranchLevelNumber(); };
    return settings;
}

/// Returns true for letters and digits of all languages, and for underscores.
bool IsLetterOrDigit(char32_t c) {
    switch (hb_unicode_general_category(hb_unicode_funcs_get_default(), c)) {
    case HB_UNICODE_GENERAL_CATEGORY_LOWERCASE_LETTER:
    case HB_UNICODE_GENERAL_CATEGORY_UPPERCASE_LETTER:
    case HB_UNICODE_GENERAL_CATEGORY_TITLECASE_LETTER:
    case HB_UNICODE_GENERAL_CATEGORY_MODIFIER_LETTER:
    case HB_UNICODE_GENERAL_CATEGORY_OTHER_LETTER:
    // These marks combine with the letter before them, as accents and many vowel signs do. Without
    // them, words of some languages would get underscores in the middle.
    case HB_UNICODE_GENERAL_CATEGORY_NON_SPACING_MARK:
    case HB_UNICODE_GENERAL_CATEGORY_DECIMAL_NUMBER:
    // Besides the underscore this category has a few rarer characters that join words, such as
    // U+203F.
    case HB_UNICODE_GENERAL_CATEGORY_CONNECT_PUNCTUATION: return true;
    default: return false;
    }
}

/// Returns a name as analytics accepts it: at most 36 characters, with an underscore in place of all but letters and
/// digits.
std::string CleanName(std::string_view name) {
    std::string clean;
    // Counts code points, not bytes: 36 Cyrillic letters are kept although they take 72 bytes.
    // "A/B test" becomes "A_B_test".
    for (int count = 0; count < 36 && !name.empty(); ++count) {
        const std::string_view rest = name;
        // TakeCodePoint() removes the first character from `name`, so the difference in size is
        // its length in bytes. With "é1", `rest` has 3 bytes and `name` has 1 afterwards, so 2
        // bytes are copied.
        const bool isKept = IsLetterOrDigit(Base::TakeCodePoint(name));
        clean += isKept ? rest.substr(0, rest.size() - name.size()) : "_";
    }
    return clean;
}

// --- the steps

void InitMonitoring(MainManager& game, const Done& done) {
    auto& monitoring = Monitoring::Instance();
    if (monitoring.IsTagExists("appName")) return done(Out); // set up by an earlier MainManager of this process
    const auto& device = App().device;
    const Base::Vector2 screen = App().screen.Size();
    // SetTag() gets a value as it is now, while AddTagFunction() gets a function, for values that
    // change during the game. The lambdas may refer to `device` after this function has returned,
    // because it belongs to App(). The memory is divided by 2^30: 3221225472 gives "3.00".
    monitoring.SetTag("appName", "Dodi")
        .SetTag("deviceModel", device.model)
        .SetTag("deviceId", DeviceInfo::RequestDeviceId())
        .SetTag("buildNumber", BuildInfo::GetInfoByKey(BuildInfo::BuildNumberKey))
        .SetTag("screenResolution", Base::Format("{0}x{1}", int(screen.x), int(screen.y)))
        .SetTag("platform", device.platform == Engine::PlatformKind::Android ? "Android" : "Desktop")
        .SetTag("buildType", BuildInfo::IsDebugBuild ? "Debug" : "Release")
        .SetTag("gameState", std::string(Base::NameOf(game.states.State())))
        .SetTag("version", TargetSettings::Instance().versionName)
        .SetTag("totalMemory", Base::Format("{0:F2}", double(device.memory) / (1 << 30)))
        .SetTag("featuresDownloaded", "0")
        .AddTagFunction("batteryLevel", [&device] { return Base::Format("{0:F2}", device.GetBattery().level); })
        .AddTagFunction("batteryStatus", [&device] { return device.GetBattery().status; })
        .AddMetric("memoryUsed", [] { return Json(MemoryUsed()); })
        .AddSensor<FpsSensor>()
        .AddSensorMetric(MedianFloatSensorMetric, "fps.avg");
    // The config is optional. Without it, or with an empty Endpoint, no server gets reports, but
    // monitoring still runs, and the console receives them if the environment enables it.
    const auto config = LoadRecord<PerfmonConfig>("meta/PerfmonConfig");
    if (config) monitoring.SendPeriodInSeconds(config->SendPeriodInSeconds);
    if (config && !config->Endpoint.empty())
        monitoring.AddSender(TsdbReportSender({config->Endpoint, config->Url, config->Username, config->Password}));
    if (Environment::Settings().isDebuggerConsoleEnabled) monitoring.AddSender(ConsoleReportSender());
    monitoring.Run();
    done(Out);
}

void InitSpriteAtlasManager(const Done& done) {
    auto& atlases = App().The<SpriteAtlasManager>();
    atlases.Initialize();
    // The step ends in the callback, so that the steps that depend on it wait until the preloader
    // has finished.
    PreloadSpriteAtlas::SpriteAtlasPreloader(App().The<SpriteAtlasLoading::SpriteAtlasLoader>(), atlases)
        .Initialize([done] { done(Out); });
}

/// Starts all services of the SDK. Outputs: "OnAnalytics" as soon as events can be sent, and "OnAll" when all services
/// run.
void InitializeServices(MainManager& game, const Base::Lifetime& start, const AppFlow::Run& run, const Done& onOutput) {
    // Each of the two outputs adds half of the progress: 0, 0.5, 1. `progress` refers to the state
    // of the run, which has to live until the last service has started.
    const auto done = [onOutput, &progress = run.state.Progress](const char* output) {
        progress += 0.5f;
        onOutput(output);
    };
    auto& root = ServiceRoot::Instance();
    // PrivacyManager stands for all services here. Both outputs are still sent, since steps that
    // wait for them would otherwise never run.
    if (root.services.GetService<PrivacyManager>()) { // started by an earlier MainManager
        done("OnAnalytics");
        return done("OnAll");
    }
    const auto configuration = App().content.Load<InitializationQueueConfiguration>("InitializationQueueConfiguration");
    if (!configuration)
        throw std::runtime_error(
            "The config InitializationQueueConfiguration is missing, which lists the services of the game");
    auto analytics = std::make_unique<AnalyticsManagerSettings>();
    analytics->Services = OutsideAnalyticsServices();
    // The settings are registered before Apply() starts the queue, so that the services can find
    // them when they are created.
    root.services.AddSingletonService<AnalyticsManagerSettings>(std::move(analytics));
    root.services.AddSingletonService<IPrivacyPopupContentTexts>(std::make_unique<LocalizePrivacyPopupContentTexts>());
    root.services.AddSingletonService<AdvertisingManagerSettings>(AdsOfDevice());

    root.queue
        .RegisterClasses<CheckServerTimeService, PurchaseReports, AnalyticsManager, SystemPopupService, Scheduler,
                         AtTrackingManager, PrivacyManager, StatisticsManager, AnalyticsProcessor, InAppUpdateChecker,
                         RemoteAvailabilityService, AdvertisingManager, AdvertisingIdentifierService, DataStateService,
                         AndroidAutoRotationLockService, NotificationManager, Modules::Sound::SoundDecorator>();
    // Called as services finish their initialization, so it has to wait for AnalyticsProcessor and
    // then stay silent. `isReported` is shared, so that copies of the callback agree. Release()
    // leaves the subscription in place without an owner; Guard() keeps it from running once
    // `start` has ended.
    root.queue.OnServicePostInit
        .Subscribe(start.Guard([done, &root, isReported = std::make_shared<bool>()] {
            if (*isReported || !root.services.GetService<AnalyticsProcessor>()) return;
            *isReported = true;
            done("OnAnalytics");
        }))
        .Release();
    root.queue
        .SetOnError([](Base::TypeKey, InitializationStatus status) {
            // An error is only logged; "OnAll" comes from the completion callback, not from here.
            Engine::Log::Error(Base::Format("Error has occured while initialization: {0}", status));
        })
        .SetOnComplete(start.Guard([&game, done] {
            ShareInstallation();
            // StatisticsManager and PurchaseReports are required here, so the configuration has to
            // include them.
            Services::GetRequiredService<StatisticsManager>().SetCurrentLevelNumber(
                game.progress.GetMainBranchLevelNumber());
            Services::GetRequiredService<PurchaseReports>().ReportActiveSubscriptions(game.shop.store);
            done("OnAll");
        }))
        .Apply(*configuration);
    // Runs when Apply() returns, whether or not the queue has finished; its end is known only to
    // the callback above.
    game.analytics.SendEvent("game_start",
                             Json::Object({{"internet_connection", Base::ToText(game.internet.IsInternetAvailable())},
                                           {"sound_enabled", Base::ToText(!App().device.mediaMuted)}}));
}

void SendABTestAnalytics(MainManager& game, const Done& done) {
    using enum ZephOnline::UsingConfig::StateChange;
    const ZephOnline::UsingConfig& config = game.online.RemoteConfigs().UsingConfig();
    // Analytics gets the cleaned names, the log below the original ones.
    const std::string test = CleanName(config.TestName), group = CleanName(config.GroupName);
    SetUserProperty("ab_test_name", test);
    SetUserProperty("ab_group_name", group);
    const auto change = game.online.RemoteConfigs().LastStateChanging();
    const std::string names = "AB-Test:'" + config.TestName + "' Group:'" + config.GroupName;
    // Only the log depends on the change: ReportTest() follows in every case, also for Unknown.
    switch (change) {
    case StillNoTest: Engine::Log::Message("Still no AB-Test"); break;
    case StillInTest: Engine::Log::Message("Still in " + names); break;
    case EnterInTest: Engine::Log::Message("Enter to " + names); break;
    case ExitFromTest: Engine::Log::Message("Exit from AB-Test"); break;
    case ReenterInOtherTest: Engine::Log::Message("Reenter to " + names); break;
    case Unknown: break;
    }
    game.online.RemoteConfigs().ReportTest();
    done(Out);
}

/// Handles gestures of testers, who hold fingers on the screen while the game loads: one deletes the save, the other
/// copies the player's id for configs.
void TouchScreenFunctions(MainManager& game, const Done& done) {
    using ZephOnline::ResetGesture;
    using ZephOnline::ResettingFlow;
    // Returning here leaves `done` to the answer of the server. The local save and the preferences
    // are deleted only after the server's save is gone: if that fails, both stay and the start
    // goes on. In production the gesture does nothing.
    if (!Environment::IsProd() && ResettingFlow::Check(ResetGesture::FourCorners))
        return game.online.DeleteServerSaves(false, [&game, done](bool isDeleted) {
            if (!isDeleted) return done(Out); // when it is deleted, the player has to restart the game
            game.storage.Delete();
            App().preferences.DeleteAll();
        });
    // This gesture works in production, too, and doesn't hold up the start.
    if (ResettingFlow::Check(ResetGesture::LeftRightCenters))
        App().device.SetClipboard(game.online.RemoteConfigs().ConfigUserID());
    done(Out);
}

} // namespace

AppFlow::Steps ServiceSteps(MainManager& game, const Base::Lifetime& start) {
    const auto step = [&game](void (*run)(MainManager&, const Done&)) {
        return [&game, run](const Done& done) { run(game, done); };
    };
    // The names and outputs have to match those that the graph of the start uses. The lambda
    // refers to the caller's `game` and `start` themselves, so the steps may run after this
    // function has returned, but not after either object is destroyed.
    return {{"InitMonitoring", step(InitMonitoring)},
            {"InitSpriteAtlasManager", InitSpriteAtlasManager},
            {"InitializeServices",
             {[&](const AppFlow::Run& run, const Done& done) { InitializeServices(game, start, run, done); },
              {"OnAnalytics", "OnAll"}}},
            {"SendABTestAnalytics", step(SendABTestAnalytics)},
            {"TouchScreenFunctions", step(TouchScreenFunctions)}};
}

} // namespace Dodi
