/*
 * Adds developers' tools to the running game: a menu that a button or a gesture opens, the log,
 * and a sign that something is downloading. Two settings decide what is there: isCheatPanelEnabled
 * brings the level tools, the clock and the merge cheats, isDebuggerConsoleEnabled the log and the
 * download sign. The menu is filled anew whenever it is toggled or the clock is turned, so that
 * its rows fit the current state. Its buttons hold this, so the panel must live as long as they
 * can be pressed.
 */
#include "game/DeveloperPanel.h"

#include "app/configs/Environment.h"
#include "app/downloads/AssetManager.h"
#include "app/features/FeaturesManager.h"
#include "app/log/LogTransmitter.h"
#include "app/storage/StorageManager.h"
#include "app/time/TimeChecker.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Scenes.h"
#include "features/merge/MergeFeatureController.h"
#include "match3/screen/host/LevelPlayer.h"
#include "meta/MainManager.h"
#include "meta/account/ZephOnlineManager.h"
#include "sdk/log/CustomGUI.h"
#include "sdk/log/ScreenshotMaker.h"

using Dodi::TimeCheckerCheatShift;

bool DeveloperPanel::IsWanted() {
    const auto& settings = Dodi::Environment::Settings();
    return settings.isCheatPanelEnabled || settings.isDebuggerConsoleEnabled;
}

DeveloperPanel::DeveloperPanel(Dodi::MainManager& game)
    : game(game), levelTools(Engine::App().settings.dataFolder + "/replays"), menu("Developer", {0, 250}, {1000, 700}),
      log("Log", {0, 0}, {1100, 2000}) {
    if (Dodi::Environment::Settings().isCheatPanelEnabled) game.levels.Tools = &levelTools;
    auto& pictures = Engine::App().scenes.Add("Screenshots");
    pictures.Add<Dodi::ScreenshotMaker>();
    Engine::App().scenes.MakeSurvive(pictures);
    // Closes whichever window is open, or opens the menu if none is. The log is hidden last,
    // because the menu's line asks whether it was shown; hidden earlier, a press with the log open
    // would bring up the menu.
    const auto open = [this] {
        Fill();
        menu.Show(!menu.IsShown() && !log.IsShown());
        log.Show(false);
    };
    Puzzle::Match3::AddToolButton("Dev", {470, 780}, open);
    if (const auto gestures = Modules::General::CustomGUI::Instance())
        toggling = gestures->OnSwitched.Subscribe([open](bool) { open(); });
    if (!Dodi::Environment::Settings().isDebuggerConsoleEnabled) return;
    // Has to be set before the routine starts, because WatchDownloads uses it without a check.
    downloads = &Puzzle::Match3::AddToolButton("Loading", {470, 640}, [] {});
    watching = Engine::App().scenes.routines.Start([this] { return WatchDownloads(); });
}

Engine::Routine DeveloperPanel::WatchDownloads() {
    // The wait is in the loop's last part, so the first look comes before any waiting. The loop
    // has no end of its own; the destructor stops it.
    for (;; co_await Engine::RealSeconds(1)) {
        const bool isActive = game.assets.HasActiveDownloads();
        downloads->SetActive(isActive);
        if (isActive) Engine::Pulse(downloads->Child(0));
    }
}

void DeveloperPanel::Fill() {
    const auto& settings = Dodi::Environment::Settings();
    menu.Clear();
    menu.AddLine("Environment: " + Base::NameOf(settings.environmentType));
    menu.AddLine(Base::Format("It is {0:yyyy-MM-dd HH:mm} (UTC)", game.now()));
    if (settings.isCheatPanelEnabled) {
        // TurnClock takes minutes, so a day is 24 * 60 = 1440.
        constexpr int hour = 60, day = 24 * hour;
        menu.AddRow(
            {{"An hour later", [this] { TurnClock(hour); }}, {"An hour earlier", [this] { TurnClock(-hour); }}});
        menu.AddRow({{"A day later", [this] { TurnClock(day); }}, {"A day earlier", [this] { TurnClock(-day); }}});
        if (auto* merge = Engine::App().scenes.Find<MergeGame::MergeController>())
            menu.AddRow({{"Merge board…", [this, merge = Engine::Ref(merge)] {
                              menu.Show(false);
                              mergeCheats.Show(merge.Get());
                          }}});
        FillMergeEvent();
        menu.AddRow({{"As late as it is", [this] {
                          TimeCheckerCheatShift::ClearShift();
                          Fill();
                      }}});
    }
    menu.AddRow({{"Copy the configs", [this] { game.online.CopyClientConfigToClipboardAsJson(); }},
                 {"Copy their variables", [] { Dodi::ZephOnlineManager::CopyClientVariablesToClipboardAsJson(); }}});
    if (settings.isDebuggerConsoleEnabled) menu.AddRow({{"Log…", [this] { ShowLog(); }}});
}

void DeveloperPanel::FillMergeEvent() {
    auto* const merge = game.features.FindFeature<Dodi::MergeFeatureController>();
    if (!merge || !merge->CurrentEvent()) return;
    // Makes a button that looks up the event again when pressed, as it may have ended since the
    // menu was filled. The lambdas passed in capture nothing, which lets them convert to a plain
    // function pointer.
    const auto act = [this, merge](const char* name, void (*change)(Dodi::EventInstance&)) {
        return Puzzle::Match3::ToolWindow::Button{name, [this, merge, change] {
                                                      if (auto* event = merge->CurrentEvent()) change(*event);
                                                      game.storage.MarkForSaving<Dodi::MergeFeatureSave>();
                                                  }};
    };
    menu.AddRow({act("Merge: a card", [](auto& event) { event.ClaimCard_ByCheats(); }),
                 act("Merge: a pass level", [](auto& event) { event.UnlockLevel_ByCheats(); })});
    menu.AddRow({act("Merge: no golden pass", [](auto& event) { event.ResetPremium_ByCheats(); }),
                 {"Merge: ends in 10 s", [this, merge] {
                      if (auto* event = merge->CurrentEvent()) event->CompleteEvent_ByCheats(game.now());
                  }}});
}

// Filling the menu again makes its time line show the new shift.
void DeveloperPanel::TurnClock(int minutes) {
    TimeCheckerCheatShift::AddShift(minutes);
    Fill();
}

/// The newest lines first.
void DeveloperPanel::ShowLog() {
    constexpr std::size_t most = 60;
    game.log.Flush();
    log.Clear();
    log.AddRow({{"Close", [this] { log.Show(false); }}});
    const auto names = Dodi::LogTransmitter::GetAllLogNames();
    const std::string text = names.empty() ? "" : Dodi::LogTransmitter::LoadLog(names.front());
    const auto lines = Base::Split(text, "\n");
    // Counts back from the end: of 100 lines, i = 0 takes index 99 and i = 59 takes index 40. With
    // fewer than 60 lines, std::min keeps the index from falling below 0.
    for (std::size_t i = 0; i < std::min(most, lines.size()); ++i)
        log.AddLine(std::string(lines[lines.size() - 1 - i]));
    menu.Show(false);
    log.Show(true);
}
