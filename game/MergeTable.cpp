#include "game/MergeTable.h"

#include "developer/TestLevels.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/scene/Copy.h"
#include "engine/text/Languages.h"
#include "engine/time/Clock.h"
#include "features/merge/MergeEvent.h"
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
        menu->Show(!menu->IsShown() && !cheats->IsShown());
        cheats->Show(nullptr);
    });
}

Base::DateTime MergeTable::RealTime() const { return App().clock.UtcNow() + shift; }

void MergeTable::Play(std::optional<BoardData> board) {
    money = {{CurrencyType::Coins, 10000}, {CurrencyType::Energy, 30}, {CurrencyType::Cameras, 0}};
    level = 1;
    StartGameData data;
    data.State = BoardSerializer::ReadStartBoard("merge/StartBoard").value_or(MergeSaveData());
    const bool isTest = board.has_value();
    if (isTest) { // it may lack what newcomers are shown
        data.State.Board = std::move(board);
        data.State.Tutorials.emplace().IsMainTutorialCompleted = true;
    }
    if (merge) merge->Object().DestroyNow();
    merge = &Engine::Copy(*App().content.Load<MergeController>("merge/Game"));
    const auto feature = App().content.Load<Dodi::MergeFeatureConfig>("features/merge/MergeFeatureConfig");
    if (!merge->StartGame({*this, purchaser, &sounds, feature->Data.Bank}, data)) return isTest ? Play() : App().Quit();
    Dodi::UiManager& ui = *Dodi::UiManager::Instance();
    ui.GameplayCamera = &merge->Camera();
    ui.Screens->Show<MainWindow>("MergeScreen", [this](MainWindow* window) {
        if (!window || !merge) return;
        window->SetGame(*merge);
        merge->Appear();
        events = {};
        events += window->OnExitRequest.Subscribe([] { App().Quit(); });
    });
}

// --- cheats

void MergeTable::FillMenu() {
    const auto add = [this](CurrencyType currency, int amount) {
        return [this, currency, amount] { money[currency] += amount; };
    };
    const auto wait = [this](double minutes) {
        return [this, minutes] { shift += Base::TimeSpan::FromMinutes(minutes); };
    };
    menu->AddRow({{"+10000 coins", add(CurrencyType::Coins, 10000)},
                  {"+20 energy", add(CurrencyType::Energy, 20)},
                  {"No energy", [this] { money[CurrencyType::Energy] = 0; }}});
    menu->AddRow({{"10 minutes later", wait(10)}, {"A day later", wait(24 * 60)}});
    menu->AddRow({{"Next level of the pass",
                   [this] {
                       ++level;
                       merge->Board().BlockerDataChanged();
                   }},
                  {"Board…", [this] {
                       menu->Show(false);
                       cheats->Show(merge.Get());
                   }}});
    menu->AddRow({{"Begin anew", [this] { Play(); }}});
    std::vector<ToolWindow::Button> boards;
    for (const TestLevel& one : TestLevels())
        boards.push_back({one.name, [this, &one] {
                              menu->Show(false);
                              Play(one.BoardData());
                          }});
    menu->AddRow(boards);
}
