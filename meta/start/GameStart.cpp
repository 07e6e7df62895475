#include "meta/start/GameStart.h"

#include "app/analytics/Analytics.h"
#include "app/configs/AbTestConfigs.h"
#include "app/configs/Environment.h"
#include "app/configs/Shipped.h"
#include "app/network/InternetManager.h"
#include "app/shop/AdsConfig.h"
#include "app/shop/Shop.h"
#include "app/storage/CommonStorage.h"
#include "app/storage/StorageManager.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Device.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/files/Files.h"
#include "engine/files/Preferences.h"
#include "engine/text/Font.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/time/Ask.h"
#include "engine/time/Clock.h"
#include "engine/window/Screen.h"
#include "meta/MainManager.h"
#include "meta/account/TechnicalUiManager.h"
#include "meta/account/ZephOnlineManager.h"
#include "meta/analytics/PlayerAnalytics.h"
#include "meta/crafts/CraftedThings.h"
#include "meta/crafts/QuonManager.h"
#include "meta/home/Home.h"
#include "meta/home/RoomPackages.h"
#include "meta/home/StateSwitchers.h"
#include "meta/match3/Match3Progress.h"
#include "meta/quests/MetagameManager.h"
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
#include "ui/frames/InputManager.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameStateManager.h"
#include "ui/states/LoadingTask.h"
#include "ui/transitions/Transitions.h"

#include <hb.h>

#include <algorithm>
#include <set>
#include <stdexcept>
#include <utility>

namespace Dodi {

using namespace Modules::General;
using Engine::App;
using Engine::Json;

namespace {

constexpr int QuotesCount = 40;
const std::string Out = "Out";

/// What new players are asked, in their language; what advertisers may do stands as lawyers have written it.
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

/// No library can be reached from a computer: it has films of its own.
std::unique_ptr<AdvertisingManagerSettings> AdsOfDevice() {
    auto settings = std::make_unique<AdvertisingManagerSettings>();
    const auto config = App().content.Load<AdsConfig>("shop/AdsConfig");
    if (!config) {
        Engine::Log::Error("[MaxAdvertisingServiceImplementor] Need FeskMaxSettings to init Max");
        return settings;
    }
    settings->AdServices = {
        std::make_shared<AdService>(config->Service, std::make_unique<LocalAdNetwork>(config->Films))};
    settings->AdvertisingInfo = AdvertisingNecessaryInfo(config->NoAdsItem);
    settings->AdvertisingInfo.CurrentPlayerLevel = [] { return Match3Progress().GetMainBranchLevelNumber(); };
    return settings;
}

/// In any language.
bool IsLetterOrDigit(char32_t c) {
    switch (hb_unicode_general_category(hb_unicode_funcs_get_default(), c)) {
    case HB_UNICODE_GENERAL_CATEGORY_LOWERCASE_LETTER:
    case HB_UNICODE_GENERAL_CATEGORY_UPPERCASE_LETTER:
    case HB_UNICODE_GENERAL_CATEGORY_TITLECASE_LETTER:
    case HB_UNICODE_GENERAL_CATEGORY_MODIFIER_LETTER:
    case HB_UNICODE_GENERAL_CATEGORY_OTHER_LETTER:
    case HB_UNICODE_GENERAL_CATEGORY_NON_SPACING_MARK:
    case HB_UNICODE_GENERAL_CATEGORY_DECIMAL_NUMBER:
    case HB_UNICODE_GENERAL_CATEGORY_CONNECT_PUNCTUATION: return true;
    default: return false;
    }
}

/// As analytics take it: up to 36 letters, digits and underscores.
std::string CleanName(std::string_view name) {
    std::string clean;
    for (int count = 0; count < 36 && !name.empty(); ++count) {
        const std::string_view rest = name;
        const bool isKept = IsLetterOrDigit(Base::TakeCodePoint(name));
        clean += isKept ? rest.substr(0, rest.size() - name.size()) : "_";
    }
    return clean;
}

} // namespace

void LoadingQuotesStorage::Describe(Base::Fields& f) {
    f("CurrentQuoteNumber", CurrentQuoteNumber)("QuouteDay", QuouteDay);
}

int LoadingQuotesStorage::Today() { return App().clock.LocalNow().Day(); }

GameStart::GameStart(MainManager& game)
    : game(game), flow(App().content.Load<AppFlow::AppFlowGraph>("meta/StartFlow")),
      loading(std::make_shared<LoadingTask>()), basics(AddPart(0.5f)), firstScreen(AddPart(0.5f)) {
    if (!flow) throw std::runtime_error("Nobody says how the game starts: meta/StartFlow is missing");
    const auto step = [this](void (GameStart::*run)(const Done&)) {
        return [this, run](const Done& done) { (this->*run)(done); };
    };
    steps = {{"ShowLoadingScreen", step(&GameStart::ShowLoadingScreen)},
             {"InitMonitoring", step(&GameStart::InitMonitoring)},
             {"InitSpriteAtlasManager", step(&GameStart::InitSpriteAtlasManager)},
             {"InitializeServices",
              {[this](const AppFlow::Run& run, const Done& done) { InitializeServices(run, done); },
               {"OnAnalytics", "OnAll"}}},
             {"InitZephOnline", {step(&GameStart::InitZephOnline), {"OnInited", "OnSaves", "OnVersion", "OnRConfigs"}}},
             {"SendABTestAnalytics", step(&GameStart::SendABTestAnalytics)},
             {"TouchScreenFunctions", step(&GameStart::TouchScreenFunctions)},
             {"InitMetagame", step(&GameStart::InitMetagame)}};
}

std::shared_ptr<LoadingTask> GameStart::AddPart(float weight) const { return {loading, &loading->AddPart(weight)}; }

void GameStart::Begin() {
    if (const auto font = App().fonts.Find("")) font->Prepare(App().languages.Letters());
    Engine::Log::Message("Version " + TargetSettings::Instance().versionName);
    time.Begin();
    events += loading->ProgressChanged.Subscribe([this] {
        game.transitions.ShowProgress(*loading, LoadingText(loading->DownloadedBytes(), loading->TotalBytes()));
    });
    events += loading->NetworkFailed.Subscribe([this] { LookForInternet(); });
    events += Engine::Files::DiskFull().Subscribe([this] { game.technicalWindows.Open(TechnicalWindow::DiskFull); });
    flow->Start(
        steps,
        [this](AppFlow::AppFlowGraphDiagnostics& diagnostics) {
            diagnostics.LogOut(AppFlow::AppFlowGraphDiagnostics::None, true);
            Finish();
        },
        &game);
}

/// The player learns why he has waited for nothing. The window goes by itself: when there is a network again, and at
/// the latest when the game is there.
void GameStart::LookForInternet() {
    game.internet.ForceUpdate([this](bool isThere) {
        if (isThere || !isLoading) return;
        game.technicalWindows.Open(TechnicalWindow::InternetNeeded);
        returning = game.internet.InternetStatusChanged.Subscribe([this](bool isBack) {
            if (isBack) game.technicalWindows.Close(TechnicalWindow::InternetNeeded);
        });
    });
}

void GameStart::Finish() {
    returning = {};
    game.technicalWindows.Close(TechnicalWindow::InternetNeeded);
    isLoading = false;
    events.Clear();
    time.End();
    game.playerAnalytics.SendDefaultPlayerProperties();
    if (auto* analytics = Services::AnalyticsManager())
        analytics->SetCrashlyticsUserId(game.online.Authorization().PublicID());
    game.transitions.PrewarmAsync();
    watching.Start([this] { return WatchFirstScreen(); });
}

Engine::Routine GameStart::WatchFirstScreen() {
    constexpr float untilCalm = 1; // second
    for (float free = 0; free < untilCalm; co_await Engine::NextFrame())
        free = game.ui.UiInput->IsLockAllInput() ? 0 : free + App().clock.UnscaledDelta();
    game.online.RemoteConfigs().HaveDoneNoHarm();
}

std::string GameStart::QuoteOfTheDay() const {
    auto& shown = game.storage.GetOrCreateItem<LoadingQuotesStorage>();
    if (const int today = LoadingQuotesStorage::Today(); today != shown.QuouteDay) {
        shown.CurrentQuoteNumber = (shown.CurrentQuoteNumber + 1) % QuotesCount;
        shown.QuouteDay = today;
        game.storage.MarkForSaving<LoadingQuotesStorage>();
    }
    return "loadingscreen_quote" + std::to_string(shown.CurrentQuoteNumber);
}

// --- the steps

void GameStart::ShowLoadingScreen(const Done& done) {
    running.Start([this, done]() -> Engine::Routine {
        co_await game.transitions.Show("Loading", 0);
        game.transitions.SetQuote(QuoteOfTheDay());
        done(Out);
    });
}

void GameStart::InitMonitoring(const Done& done) {
    auto& monitoring = Monitoring::Instance();
    if (monitoring.IsTagExists("appName")) return done(Out); // an earlier game has set it up
    const auto& device = App().device;
    const Base::Vector2 screen = App().screen.Size();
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
    const auto config = LoadRecord<PerfmonConfig>("meta/PerfmonConfig");
    if (config) monitoring.SendPeriodInSeconds(config->SendPeriodInSeconds);
    if (config && !config->Endpoint.empty())
        monitoring.AddSender(TsdbReportSender({config->Endpoint, config->Url, config->Username, config->Password}));
    if (Environment::Settings().isDebuggerConsoleEnabled) monitoring.AddSender(ConsoleReportSender());
    monitoring.Run();
    done(Out);
}

void GameStart::InitSpriteAtlasManager(const Done& done) {
    auto& atlases = App().The<SpriteAtlasManager>();
    atlases.Initialize();
    PreloadSpriteAtlas::SpriteAtlasPreloader(App().The<SpriteAtlasLoading::SpriteAtlasLoader>(), atlases)
        .Initialize([done] { done(Out); });
}

/// "OnAnalytics" comes as soon as events can be sent, "OnAll" when every service is there.
void GameStart::InitializeServices(const AppFlow::Run& run, const Done& goOn) {
    const auto done = [goOn, &progress = run.state.Progress](const char* output) {
        progress += 0.5f;
        goOn(output);
    };
    auto& root = ServiceRoot::Instance();
    if (root.services.GetService<PrivacyManager>()) return done("OnAnalytics"), done("OnAll"); // an earlier game's
    const auto configuration = App().content.Load<InitializationQueueConfiguration>("InitializationQueueConfiguration");
    if (!configuration) throw std::runtime_error("Nobody says which services the game starts");
    auto analytics = std::make_unique<AnalyticsManagerSettings>();
    analytics->Services = OutsideAnalyticsServices();
    root.services.AddSingletonService<AnalyticsManagerSettings>(std::move(analytics));
    root.services.AddSingletonService<IPrivacyPopupContentTexts, LocalizePrivacyPopupContentTexts>();
    root.services.AddSingletonService<AdvertisingManagerSettings>(AdsOfDevice());

    root.queue
        .KnowClasses<CheckServerTimeService, PurchaseReports, AnalyticsManager, SystemPopupService, Scheduler,
                     AtTrackingManager, PrivacyManager, StatisticsManager, AnalyticsProcessor, InAppUpdateChecker,
                     RemoteAvailabilityService, AdvertisingManager, AdvertisingIdentifierService, DataStateService,
                     AndroidAutoRotationLockService, NotificationManager, Modules::Sound::SoundDecorator>();
    events += root.queue.OnServicePostInit.Subscribe([done, &root, isTold = false]() mutable {
        if (!isTold && root.services.GetService<AnalyticsProcessor>()) isTold = true, done("OnAnalytics");
    });
    root.queue
        .SetOnError([](Base::TypeKey, InitializationStatus status) {
            Engine::Log::Error(Base::Format("Error has occured while initialization: {0}", status));
        })
        .SetOnComplete([this, done] {
            ShareInstallation();
            Services::GetRequiredService<StatisticsManager>().SetCurrentLevelNumber(
                game.progress.GetMainBranchLevelNumber());
            Services::GetRequiredService<PurchaseReports>().ReportActiveSubscriptions(game.shop.store);
            done("OnAll");
        })
        .Apply(*configuration);
    game.analytics.SendEvent("game_start",
                             Json::Object({{"internet_connection", Base::ToText(game.internet.IsInternetAvailable())},
                                           {"sound_enabled", Base::ToText(!App().device.mediaMuted)}}));
}

/// "OnVersion" comes when the server has said whether this version of the game is too old, or can't be asked,
/// "OnSaves" when the save is the one that the player goes on with, and "OnRConfigs" when his configs are there, too.
void GameStart::InitZephOnline(const Done& goOn) {
    const auto done = [this, goOn, told = std::make_shared<std::set<std::string>>()](const std::string& output,
                                                                                     const char* report) {
        if (!told->insert(output).second) return;
        game.analytics.SendEvent(report, {});
        goOn(output);
    };
    const auto versionKnown = [done] { done("OnVersion", "get_save_meta"); };
    const auto saveKnown = [done] { done("OnSaves", "get_save_data"); };
    goOn("OnInited");
    events += game.online.VersionReceived.Subscribe(versionKnown);
    events += game.online.StageChanged.Subscribe([this, saveKnown](ZephOnlineStage stage) {
        const std::string text = Base::Format("loadingscreen.text_{0}", int(stage) + 1);
        Engine::Log::Message(Base::Format("[{0:hh:mm:ss}] LoadingStage: {1}", App().clock.UtcNow(), text));
        game.transitions.SetQuote(text);
        if (stage == ZephOnlineStage::GetRemoteConfigs) saveKnown();
    });
    game.online.Init([this, done, versionKnown, saveKnown](bool isSaveReplaced) {
        game.DataArrived(isSaveReplaced);
        game.transitions.SetQuote(QuoteOfTheDay());
        versionKnown();
        saveKnown();
        done("OnRConfigs", "get_remote_configs");
    });
}

void GameStart::SendABTestAnalytics(const Done& done) {
    using enum ZephOnline::UsingConfig::StateChange;
    const ZephOnline::UsingConfig& config = game.online.RemoteConfigs().UsingConfig();
    const std::string test = CleanName(config.TestName), group = CleanName(config.GroupName);
    if (auto* analytics = Services::AnalyticsManager()) {
        analytics->SetUserProperty("ab_test_name", test);
        analytics->SetUserProperty("ab_group_name", group);
    }
    const auto change = game.online.RemoteConfigs().LastStateChanging();
    const std::string names = "AB-Test:'" + config.TestName + "' Group:'" + config.GroupName;
    switch (change) {
    case StillNoTest: Engine::Log::Message("Still no AB-Test"); break;
    case StillInTest: Engine::Log::Message("Still in " + names); break;
    case EnterInTest: Engine::Log::Message("Enter to " + names); break;
    case ExitFromTest: Engine::Log::Message("Exit from AB-Test"); break;
    case ReenterInOtherTest: Engine::Log::Message("Reenter to " + names); break;
    case Unknown: break;
    }
    game.online.RemoteConfigs().TellOfTest();
    done(Out);
}

/// Fingers that rest on the screen while the game loads are a tester's.
void GameStart::TouchScreenFunctions(const Done& done) {
    using ZephOnline::ResetGesture;
    using ZephOnline::ResettingFlow;
    if (!Environment::IsProd() && ResettingFlow::Check(ResetGesture::FourCorners))
        return game.online.DeleteServerSaves(false, [this, done](bool isDeleted) {
            if (!isDeleted) return done(Out); // or else he has to start the game again
            game.storage.Delete();
            App().preferences.DeleteAll();
        });
    if (ResettingFlow::Check(ResetGesture::LeftRightCenters))
        App().device.SetClipboard(game.online.RemoteConfigs().ConfigUserID());
    done(Out);
}

void GameStart::InitMetagame(const Done& done) {
    loading->SetActive(basics.get());
    game.states.SwitchToState(GameState::Initializing, {}, {}, basics);
    running.Start([this, done]() -> Engine::Routine {
        co_await Engine::While([this] { return game.states.IsStateSwitching(); });
        Engine::Log::Message("Game Initialize finished");
        loading->SetActive(firstScreen.get());
        co_await BringRoom();
        ShowFirstScreen([this, done] {
            game.storage.GetOrCreateItem<CommonStorage>().HasProgress = true;
            game.storage.MarkForSaving<CommonStorage>();
            done(Out);
        });
    });
}

Engine::Routine GameStart::BringRoom() {
    const RoomPackages packages(game, game.meta.CurrentRoomType());
    if (packages.AreThere()) co_return;
    LoadingTask &whole = *firstScreen, &download = whole.AddPart(1);
    firstScreen = {loading, &whole.AddPart(1)}; // what is left of it then
    whole.SetActive(&download);
    download.SetNameKey("download.title");
    LookForInternet(); // without it nothing begins
    packages.Bring([packages, &download] {
        packages.FitOnDevice() ? download.ReportNetworkFail() : Engine::Files::DiskFull().Raise();
    });
    for (; !packages.AreThere(); co_await Engine::NextFrame())
        download.SetProgress(packages.Progress(), packages.Arrived(), packages.Whole());
    download.SetProgress(1); // no numbers any more
    whole.SetActive(firstScreen.get());
}

void GameStart::ShowFirstScreen(std::function<void()> isThere) {
    const auto* flow = StartFlowFeature::Instance();
    const bool isLevelFirst = flow && flow->FlowType == StartFlowFeature::StartFlowType::Match3;
    if (isLevelFirst && game.progress.GetMainBranchLevelNumber() < 2) {
        game.analytics.SendLevelEvent("tap_m3_button");
        game.states.SwitchToState(GameState::Match3, std::make_shared<Match3SwitchPayload>(GameState::Design),
                                  std::move(isThere), firstScreen);
        return;
    }
    RoomQuests& quests = game.meta.Quests();
    const auto current = quests.Current();
    const bool isNew = game.meta.CurrentRoomIndex() == 0 && quests.Completed().empty() && !current.empty() &&
                       game.storage.GetOrCreateItem<QuonStorage>().FinishedQuest.empty();
    if (isNew && !isLevelFirst && QuonManager::CanPlay(current[0]->data->Action)) {
        quests.SetStatus(*current[0], QuestStatus::Started);
        game.states.SwitchToState(GameState::Quon, CraftFor(game, *current[0]), std::move(isThere), firstScreen);
        return;
    }
    game.states.SwitchToState(GameState::Design, {}, std::move(isThere), firstScreen);
}

} // namespace Dodi
