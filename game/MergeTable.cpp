/*
 * Plays the merge board with a mock of the game around it: money, pass level and clock shift are
 * plain members that the board reaches through the host interface and the cheat menu changes
 * directly. The constructor creates the UI manager, the menu and the routine that restores energy,
 * which outlast a single game. Play replaces the board and shows its window; once the window is
 * there, the events are connected anew and logged.
 */
#include "game/MergeTable.h"

#include "base/Text.h"
#include "developer/TestLevels.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/content/CopyOf.h"
#include "engine/files/Preferences.h"
#include "engine/text/Languages.h"
#include "engine/time/Clock.h"
#include "features/merge/MergeFeatureConfig.h"
#include "match3/view/feedback/FeedbackTable.h"
#include "ui/frames/UiManager.h"

using namespace MergeGame;
using Engine::App;
using Puzzle::Match3::ToolWindow;

MergeTable::MergeTable(Modules::Sound::SoundManager& manager)
    : uiSounds(manager), sounds(manager, App().content.Load<Puzzle::Match3::FeedbackTable>("merge/Sounds")) {
    Dodi::UiManager::Create(nullptr, uiSounds);
    menu.emplace("Cheats", Base::Vector2(0, 150), Base::Vector2(1000, 900));
    cheats.emplace();
    FillMenu();
    Puzzle::Match3::AddToolButton("Cheats", {470, 960}, [this] {
        // The button closes whatever is open. With the cheats panel open, the menu is told to stay
        // hidden before the panel itself is closed; in the other order the panel would count as
        // closed and the menu would open.
        menu->Show(!menu->IsShown() && !cheats->IsShown());
        cheats->Show(nullptr);
    });
    restoring.Start([this]() -> Engine::Routine {
        for (;;) {
            // At 12:00:20 the function returns 39, so the wait is 40 seconds and ends at 12:01:00.
            // The added second keeps the wait from being 0 at the end of a minute.
            co_await Engine::Seconds(1 + SecondsToRestoreEnergy());
            if (money[CurrencyType::Energy] < MaximalEnergy()) Add(CurrencyType::Energy, 1, "Restore", false);
        }
    });
}

/// One energy is restored with each full minute of the clock.
int MergeTable::SecondsToRestoreEnergy() const {
    // Runs from 59 in the first second of a minute to 0 in the last.
    return 59 - static_cast<int>(RealTime().TimeOfDay().TotalSeconds()) % 60;
}

Base::DateTime MergeTable::RealTime() const { return App().clock.UtcNow() + shift; }

void MergeTable::Play(std::optional<BoardData> board) {
    money = {{CurrencyType::Coins, 10000}, {CurrencyType::Energy, 30}, {CurrencyType::Cameras, 0}};
    passLevel = 1;
    StartGameData data;
    data.State = BoardSerializer::ReadStartBoard("merge/StartBoard").value_or(MergeSaveData());
    const bool isTest = board.has_value();
    if (isTest) { // the tutorial needs items that a test board may lack
        data.State.Board = std::move(board);
        data.State.Tutorials.emplace().IsMainTutorialCompleted = true;
    }
    if (merge) merge->Object().DestroyNow();
    merge = &Engine::CopyOf<MergeController>("merge/Game");
    const auto feature = App().content.Load<Dodi::MergeFeatureConfig>("features/merge/MergeFeatureConfig");
    MergeServices services{*this, purchaser, &sounds, feature->Data.Bank};
    // has the items of the test boards
    if (isTest) services.Config = App().content.Load<MainConfig>("merge/TestConfig");
    if (!merge->StartGame(services, data)) {
        // Happens at most once in a row: the second call has no test board, and if that fails too,
        // the program quits.
        if (isTest) return Play(); // the test board is invalid
        return App().Quit();
    }
    Dodi::UiManager& ui = *Dodi::UiManager::Instance();
    ui.GameplayCamera = &merge->Camera();
    ui.Screens->Show<MainWindow>("MergeScreen", [this](MainWindow* window) {
        if (!window || !merge) return;
        window->SetGame(*merge);
        merge->Appear();
        // Drops the connections to the former game before new ones are added. LogAnalytics adds to
        // the same list, so it must come after this.
        events = {};
        events += window->OnExitRequest.Subscribe([] { App().Quit(); });
        LogAnalytics();
    });
}

// --- cheats

void MergeTable::FillMenu() {
    // Changes the money directly, without the limit of MaximalEnergy: 30 energy become 50 with
    // +20, and restoring pauses until less than 30 are left.
    const auto add = [this](CurrencyType currency, int amount) {
        return [this, currency, amount] { money[currency] += amount; };
    };
    const auto advanceClock = [this](double minutes) {
        return [this, minutes] { shift += Base::TimeSpan::FromMinutes(minutes); };
    };
    menu->AddRow({{"+10000 coins", add(CurrencyType::Coins, 10000)},
                  {"+20 energy", add(CurrencyType::Energy, 20)},
                  {"No energy", [this] { money[CurrencyType::Energy] = 0; }}});
    menu->AddRow({{"Back from a level", [this] {
                       const Purchase reward{.Items = {}, .Energy = 10, .Coins = 50};
                       money[CurrencyType::Energy] += reward.Energy;
                       money[CurrencyType::Coins] += reward.Coins;
                       menu->Show(false);
                       auto* window = Dodi::UiManager::Instance()->FindActiveFrame<MainWindow>("MergeScreen");
                       if (window) window->Flights().ShowReceived(reward);
                   }}});
    // Whole minutes leave the seconds of the clock as they were, so the running wait for energy
    // still ends on a full minute.
    menu->AddRow({{"10 minutes later", advanceClock(10)}, {"A day later", advanceClock(24 * 60)}});
    menu->AddRow({{"Next level of the pass",
                   [this] {
                       // Raised first, because the board can ask for it through
                       // CurrentProgressLevel.
                       ++passLevel;
                       Engine::Log::Message("Mock SPStageUp");
                       merge->Board().HighlightUnlockableBoxes();
                   }},
                  {"Board…", [this] {
                       menu->Show(false);
                       cheats->Show(merge.Get());
                   }}});
    // Preferences are deleted before play begins, so that the new game finds none of the old ones.
    const auto restart = [this](std::function<void()> play) {
        return [this, play = std::move(play)] {
            App().preferences.DeleteAll();
            menu->Show(false);
            play();
        };
    };
    menu->AddRow({{"Restart", restart([this] { Play(); })}});
    std::vector<ToolWindow::Button> boards;
    for (const TestLevel& testLevel : TestLevels()) {
        boards.push_back({testLevel.name, restart([this, testLevel] { Play(testLevel.BoardData()); })});
        // Makes rows of four; the exchange leaves the list empty for the next row. Nine test
        // levels give rows of 4, 4 and 1.
        if (boards.size() == 4) menu->AddRow(std::exchange(boards, {}));
    }
    if (!boards.empty()) menu->AddRow(boards);
}

// --- the log

void MergeTable::LogAnalytics() {
    // The handlers below copy this, since they run after the method has returned.
    const auto log = [](std::string_view line, const auto&... values) {
        Engine::Log::Message("Mock " + Base::Format(line, values...));
    };
    log("WithCurrencyManager {0}", "CurrencyManager");
    log("WithQuestsManager");
    events += merge->Quests().QuestStarted.Subscribe(
        [log](auto& quest) { log("EventQuestStart {0}_{1} {2}", quest.ChainID(), quest.Number, quest.Chain->Kind); });
    events += merge->Quests().HandedIn.Subscribe([log](auto& quest) {
        log("EventQuestFinished {0}_{1} {2}", quest.ChainID(), quest.Number, quest.Stage.Rewards.CamerasRewardAmount);
    });
    events += merge->Bank().Delivered.Subscribe([log](const Purchase& purchase) {
        for (const StackItemInfo& item : purchase.Items)
            log("ItemChange {0}, {1}, {2}, {3}, {4}", item.Type, item.ObjectStage, 1, purchase.Price, purchase.Source);
        if (purchase.Energy > 0) log("ConsumableAdd");
        if (purchase.Coins > 0) log("EventCurrencyGet");
    });
    events += merge->Board().Coins.Spent.Subscribe([log](int) { log("ConsumableSpend"); });
    events += merge->Board().Energy.Spent.Subscribe(
        [log](int amount) { log("ConsumableUseEvent {0} {1}", amount, "energy"); });
}
