#pragma once

#include "app/configs/Environment.h"
#include "engine/input/EventDispatcher.h"
#include "engine/scene/Scenes.h"
#include "meta/MainManager.h"
#include "meta/home/Home.h"
#include "meta/quests/MetagameManager.h"
#include "meta/screens/MetaScreen.h"
#include "meta/screens/TasksWindow.h"
#include "minigames/framework/Minigame.h"
#include "sdk/RegisterSdk.h"
#include "sdk/native/FeskActivity.h"
#include "sdk/services/ServiceRoot.h"
#include "sdk/sound/SoundManager.h"
#include "tests/TestApplication.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameStateManager.h"
#include "ui/tutorials/TutorialWindow.h"
#include "widgets/Counter.h"

#include <gmock/gmock.h>

#include <optional>

namespace Dodi {

/// The game as it is shipped, played without a screen.
struct WholeGame : testing::Test {
    TestApplication app{"build/content"};
    Modules::General::ServiceRoot services;
    std::optional<Modules::Sound::SoundManager> sounds;
    std::optional<MainManager> game;

    WholeGame() {
        Modules::General::FeskActivity::Instance().isLocationInEeaOrUnknown = false; // nobody is asked for his consent
        Modules::General::RegisterSdk(app.content);
        EnvironmentSettings::Instance().environmentType = EnvironmentType::Stage; // as for players, films and all
        MainManager::Register(app.content);
        app.scenes.Create("Game");
        app.scenes.Add("Touches").Add<Engine::EventDispatcher>();
        sounds.emplace(app.content.Load<Modules::Sound::AudioSourceWrapper>("SoundSource").get(), 24, true);
        Open();
    }
    /// Who is no newcomer has made a window before he came home for the first time.
    void Open(bool isNewcomer = false) {
        game.emplace(*sounds);
        RoomQuests& quests = game->meta.Quests();
        if (!isNewcomer && game->meta.CurrentRoomIndex() == 0 && quests.Completed().empty())
            quests.SetStatus(quests.All().front(), QuestStatus::Completed);
        game->Start();
        Play(3);
    }
    void Play(double seconds) {
        for (double time = 0; time < seconds; time += 0.05) app.RunFrame(0.05);
    }
    MetaScreen& Screen() const { return *game->ui.Tabs->Find<MetaScreen>("MetaScreen"); }
    int ShownCoins() const {
        return Screen().Object().FindDescendant("Coins")->Get<MetaScreenStatisticsContainer>()->Count();
    }
    TasksWindow* Tasks() {
        game->CurrentHome->ShowQuestsWindow();
        Play(0.5);
        return dynamic_cast<TasksWindow*>(game->ui.Windows->Served());
    }
    /// Without the work that a box or a craft is.
    void DoNextTask() {
        Tasks()->QuestButtonClicked.Raise(*game->meta.Quests().Current().at(0));
        Play(4);
        if (auto* craft = app.scenes.Find<QuonMinigames::Minigame>()) {
            craft->Complete({});
            LookAtWork();
        }
        if (const auto* box = dynamic_cast<TutorialWindow*>(game->ui.Tutorials->Served())) {
            box->Skip().Clicked.Raise();
            Play(3);
        }
    }
    /// Opens the chest for a finished room, and looks on until the player is asked to go on.
    void FinishRoom() {
        for (int second = 0; second < 60 && Screen().State() != MetaScreenState::Complete &&
                             Screen().State() != MetaScreenState::CompleteComingSoon;
             ++second) {
            if (auto* reward = game->ui.FindActiveFrame("CompleteRoomRewardWindow"))
                reward->Object().FindDescendant("Dim")->Get<Engine::Button>()->Press();
            Play(1);
        }
    }
    /// Takes the first of everything, and goes on.
    void FinishCraft() {
        using enum QuonMinigames::MainPanelEvent::TypeOfEvent;
        for (int second = 0; second < 60 && game->states.State() == GameState::Quon; ++second) {
            auto* craft = app.scenes.Find<QuonMinigames::MinigameController>();
            craft->OnMainPanelEvent({.EventType = ButtonGroup_Click, .ButtonIndex = 0});
            craft->OnMainPanelEvent({.EventType = ButtonApply_Click});
            craft->OnMainPanelEvent({.EventType = ButtonSkip_Click});
            Play(1);
        }
    }
    /// He comes home with what he has made.
    void LookAtWork() {
        const auto& states = game->states;
        for (int i = 0; i < 200 && (states.State() == GameState::Quon || states.IsStateSwitching()); ++i) Play(0.05);
        EXPECT_TRUE(game->ui.IsShown() && game->CurrentHome->IsBusy()) << "his buttons don't wait until it is there";
        Play(9);
    }
};

} // namespace Dodi
