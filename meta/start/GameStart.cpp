/*
 * Takes the player from the loading screen to the first playable one by running a graph of named
 * steps. The constructor joins the steps of this class with those of ServiceSteps(), Begin()
 * starts the graph, and each step announces its outputs through the callback it gets. The graph's
 * final callback leads to Finish(), which ends the subscriptions and the time measurement.
 * `basics` shows the progress of the switch to the Initializing state, `firstScreen` that of the
 * room's download and of the first screen. Callbacks and routines hold `this`, so the object has
 * to outlive them.
 */
#include "meta/start/GameStart.h"

#include "app/analytics/Analytics.h"
#include "app/configs/AbTestConfigs.h"
#include "app/storage/CommonStorage.h"
#include "app/storage/StorageManager.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/files/Files.h"
#include "engine/text/Font.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/time/Ask.h"
#include "engine/time/Clock.h"
#include "meta/MainManager.h"
#include "meta/account/TechnicalUiManager.h"
#include "meta/account/ZephOnlineManager.h"
#include "meta/analytics/PlayerAnalytics.h"
#include "meta/crafts/QuonManager.h"
#include "meta/crafts/SavedCrafts.h"
#include "meta/home/Home.h"
#include "meta/home/RoomPackages.h"
#include "meta/home/StateSwitchers.h"
#include "meta/match3/Match3Progress.h"
#include "meta/quests/MetagameManager.h"
#include "meta/start/LoadingQuotes.h"
#include "meta/start/MissingInternet.h"
#include "meta/start/ServiceSteps.h"
#include "sdk/analytics/AnalyticsManager.h"
#include "sdk/device/TargetSettings.h"
#include "sdk/services/Services.h"
#include "ui/frames/InputManager.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameStateManager.h"
#include "ui/states/LoadingTask.h"
#include "ui/transitions/Transitions.h"

#include <algorithm>
#include <set>
#include <stdexcept>
#include <utility>

namespace Dodi {

using namespace Modules::General;
using Engine::App;

// AddPart() dereferences `loading`, so the header has to declare `loading` before `basics` and
// `firstScreen`: members are initialized in the order of their declaration, not of this list.
GameStart::GameStart(MainManager& game)
    : game(game), flow(App().content.Load<AppFlow::AppFlowGraph>("meta/StartFlow")),
      loading(std::make_shared<LoadingTask>()), basics(AddPart(0.5f)), firstScreen(AddPart(0.5f)) {
    if (!flow)
        throw std::runtime_error("The config meta/StartFlow is missing, which defines the steps of the game's start");
    const auto step = [this](void (GameStart::*run)(const Done&)) {
        return [this, run](const Done& done) { (this->*run)(done); };
    };
    // Filled here and not in the initializer list, since the steps keep a reference to `lifetime`,
    // which is declared last and exists only now.
    steps = ServiceSteps(game, lifetime);
    steps.insert(
        {{"ShowLoadingScreen", step(&GameStart::ShowLoadingScreen)},
         {"InitZephOnline", {step(&GameStart::InitZephOnline), {"OnInited", "OnSaves", "OnVersion", "OnRConfigs"}}},
         {"InitMetagame", step(&GameStart::InitMetagame)}});
}

// The returned pointer points at the part but shares the ownership of `loading`, so whoever still
// holds a part keeps the whole task alive.
std::shared_ptr<LoadingTask> GameStart::AddPart(float weight) const { return {loading, &loading->AddPart(weight)}; }

void GameStart::Begin() {
    if (const auto font = App().fonts.Find("")) font->Prepare(App().languages.Letters());
    Engine::Log::Message("Version " + TargetSettings::Instance().versionName);
    time.Begin();
    events += loading->ProgressChanged.Subscribe([this] {
        game.transitions.ShowProgress(*loading, LoadingText(loading->DownloadedBytes(), loading->TotalBytes()));
    });
    events += Engine::Files::DiskFull().Subscribe([this] { game.technicalWindows.Open(TechnicalWindow::DiskFull); });
    flow->Start(
        steps,
        [this](AppFlow::AppFlowGraphDiagnostics& diagnostics) {
            diagnostics.LogOut(AppFlow::AppFlowGraphDiagnostics::None, true);
            Finish();
        },
        &game);
}

void GameStart::Finish() {
    // Besides the two subscriptions of Begin() this ends those of InitZephOnline(), so a later
    // stage of the connection no longer changes the quote.
    events.Clear();
    time.End();
    game.playerAnalytics.SendDefaultPlayerProperties();
    if (auto* analytics = Services::AnalyticsManager())
        analytics->SetCrashlyticsUserId(game.online.Authorization().PublicID());
    game.transitions.PrewarmAsync();
    watching.Start([this] { return WatchFirstScreen(); });
}

// Counts time without interruption: after 0.7 seconds a single locked frame sets the count back to
// 0, and a full second has to pass again. Unscaled time keeps the result independent of the game's
// time scale.
Engine::Routine GameStart::WatchFirstScreen() {
    constexpr float minUnlockedTime = 1; // seconds without a lock of the input
    for (float unlockedTime = 0; unlockedTime < minUnlockedTime; co_await Engine::NextFrame())
        unlockedTime = game.ui.UiInput->IsLockAllInput() ? 0 : unlockedTime + App().clock.UnscaledDelta();
    game.online.RemoteConfigs().ConfirmStart();
}

// --- the steps

void GameStart::ShowLoadingScreen(const Done& done) {
    running.Start([this, done]() -> Engine::Routine {
        co_await game.transitions.Show("Loading", 0);
        game.transitions.SetQuote(QuoteOfTheDay(game.storage));
        done(AppFlow::Out);
    });
}

/// Connects to the server. Outputs: "OnVersion" when the server has checked the version of the game or can't be
/// reached, "OnSaves" when the player's save is final, and "OnRConfigs" when the configs are, too.
void GameStart::InitZephOnline(const Done& onOutput) {
    // Several sources can report the same output, but it may go out only once, with one analytics
    // event. The set is shared because `done` is copied into several callbacks; with a set of its
    // own each copy would send the output again.
    const auto done = [this, onOutput, sentOutputs = std::make_shared<std::set<std::string>>()](
                          const std::string& output, const char* report) {
        if (!sentOutputs->insert(output).second) return;
        game.analytics.SendEvent(report, {});
        onOutput(output);
    };
    const auto versionKnown = [done] { done("OnVersion", "get_save_meta"); };
    const auto saveKnown = [done] { done("OnSaves", "get_save_data"); };
    onOutput("OnInited");
    events += game.online.VersionReceived.Subscribe(versionKnown);
    events += game.online.StageChanged.Subscribe([this, saveKnown](ZephOnlineStage stage) {
        // The keys count from 1: the stage with the value 0 shows loadingscreen.text_1.
        const std::string text = Base::Format("loadingscreen.text_{0}", int(stage) + 1);
        Engine::Log::Message(Base::Format("[{0:hh:mm:ss}] LoadingStage: {1}", App().clock.UtcNow(), text));
        game.transitions.SetQuote(text);
        if (stage == ZephOnlineStage::GetRemoteConfigs) saveKnown();
    });
    // DataArrived() goes first, so that the steps released by the outputs find the new data. The
    // outputs for version and save are repeated for a start in which their events never came; if
    // they did come, `done` drops the repetition.
    game.online.Init([this, done, versionKnown, saveKnown](bool isSaveReplaced) {
        game.DataArrived(isSaveReplaced);
        game.transitions.SetQuote(QuoteOfTheDay(game.storage));
        versionKnown();
        saveKnown();
        done("OnRConfigs", "get_remote_configs");
    });
}

void GameStart::InitMetagame(const Done& done) {
    loading->SetActivePart(basics.get());
    game.states.SwitchToState(GameState::Initializing, {}, {}, basics);
    running.Start([this, done]() -> Engine::Routine {
        co_await Engine::While([this] { return game.states.IsStateSwitching(); });
        Engine::Log::Message("Game Initialize finished");
        loading->SetActivePart(firstScreen.get());
        co_await DownloadRoom();
        // Has to follow DownloadRoom(), which may replace `firstScreen` by a smaller part.
        // HasProgress is set only once the first screen is shown, so a start that ends earlier
        // leaves it as it was.
        ShowFirstScreen([this, done] {
            game.storage.GetOrCreateItem<CommonStorage>().HasProgress = true;
            game.storage.MarkForSaving<CommonStorage>();
            done(AppFlow::Out);
        });
    });
}

Engine::Routine GameStart::DownloadRoom() {
    const RoomPackages packages(game, game.meta.CurrentRoomType());
    if (packages.AreDownloaded()) co_return;
    // `wholeTask` stays valid when `firstScreen` is replaced below, because `loading` keeps the
    // parts alive.
    LoadingTask &wholeTask = *firstScreen, &download = wholeTask.AddPart(1);
    firstScreen = {loading, &wholeTask.AddPart(1)}; // the rest of the progress bar
    wholeTask.SetActivePart(&download);
    download.SetNameKey("download.title");
    const MissingInternet missingInternet(game, download);
    // Handles a failure: a full disk raises the event to which Begin() has subscribed, otherwise
    // `missingInternet` gets to check the connection. A failure doesn't end the loop below, which
    // waits until the packages are there. `packages` is copied, so the callback doesn't depend on
    // this routine's locals.
    packages.Download([packages, &download] {
        if (packages.FitOnDevice())
            download.ReportNetworkFail();
        else
            Engine::Files::DiskFull().Raise();
    });
    for (; !packages.AreDownloaded(); co_await Engine::NextFrame())
        // At 1 the task would ignore further updates.
        download.SetProgress(std::min(0.99f, packages.Progress()), packages.DownloadedBytes(), packages.TotalBytes());
    download.SetProgress(1); // removes the numbers of bytes from the bar
    wholeTask.SetActivePart(firstScreen.get());
}

void GameStart::ShowFirstScreen(std::function<void()> onShown) {
    const auto* flow = StartFlowFeature::Instance();
    const bool isLevelFirst = flow && flow->FlowType == StartFlowFeature::StartFlowType::Match3;
    // A number below 2 means that the player hasn't passed level 1 yet.
    if (isLevelFirst && game.progress.GetMainBranchLevelNumber() < 2) {
        game.analytics.SendLevelEvent("tap_m3_button");
        game.states.SwitchToState(GameState::Match3, std::make_shared<Match3SwitchPayload>(GameState::Design),
                                  std::move(onShown), firstScreen);
        return;
    }
    RoomQuests& quests = game.meta.Quests();
    const auto current = quests.Current();
    // `!current.empty()` also protects current[0] below. In a flow that begins with a level, a
    // player at level 2 goes straight to Design, even if the first room is untouched.
    const bool isNew = game.meta.CurrentRoomIndex() == 0 && quests.Completed().empty() && !current.empty() &&
                       game.storage.GetOrCreateItem<QuonStorage>().FinishedQuest.empty();
    if (isNew && !isLevelFirst && QuonManager::CanPlay(current[0]->data->Action)) {
        quests.SetStatus(*current[0], QuestStatus::Started);
        game.states.SwitchToState(GameState::Quon, CraftFor(game, *current[0]), std::move(onShown), firstScreen);
        return;
    }
    game.states.SwitchToState(GameState::Design, {}, std::move(onShown), firstScreen);
}

} // namespace Dodi
