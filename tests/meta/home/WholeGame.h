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

/// Fixture that plays the shipped game without a screen and without its features. For these see GameWithFeatures.
struct WholeGame : testing::Test {
    TestApplication app{"build/content"};
    Modules::General::ServiceRoot services;
    std::optional<Modules::Sound::SoundManager> sounds;
    std::optional<MainManager> game;

    WholeGame() {
        // No window asks for the player's consent
        Modules::General::FeskActivity::Instance().isLocationInEeaOrUnknown = false;
        Modules::General::RegisterSdk(app.content);
        EnvironmentSettings::Instance().environmentType = EnvironmentType::Stage; // as for players, with ads
        MainManager::Register(app.content);
        app.scenes.Create("Game");
        app.scenes.Add("Touches").Add<Engine::EventDispatcher>();
        sounds.emplace(app.content.Load<Modules::Sound::AudioSourceWrapper>("SoundSource").get(), 24, true);
        Open();
    }
    /// Starts the game. A new game begins with the craft of its first quest. Unless `isNewcomer` is set, that quest is
    /// completed before, so that the game begins at home.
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
    /// Returns the home screen.
    MetaScreen& Screen() const { return *game->ui.Tabs->Find<MetaScreen>("MetaScreen"); }
    /// Returns the number on the counter of coins, which may be behind while coins fly to it.
    int ShownCoins() const {
        return Screen().Object().FindDescendant("Coins")->Get<MetaScreenStatisticsContainer>()->Count();
    }
    /// Opens the window of the tasks, and returns it.
    TasksWindow* OpenTasks() {
        game->CurrentHome->ShowQuestsWindow();
        Play(0.5);
        return dynamic_cast<TasksWindow*>(game->ui.Windows->Served());
    }
    /// Does the next task. Boxes and crafts are skipped.
    void DoNextTask() {
        OpenTasks()->QuestButtonClicked.Raise(*game->meta.Quests().Current().at(0));
        Play(4);
        if (auto* craft = app.scenes.Find<QuonMinigames::Minigame>()) {
            craft->Complete({});
            ReturnFromCraft();
        }
        if (const auto* box = dynamic_cast<TutorialWindow*>(game->ui.Tutorials->Served())) {
            box->Skip().Clicked.Raise();
            Play(3);
        }
    }
    /// Opens the chest for a finished room, and waits until the player can go to the next room.
    void FinishRoom() {
        for (int second = 0; second < 60 && Screen().State() != MetaScreenState::Complete &&
                             Screen().State() != MetaScreenState::CompleteComingSoon;
             ++second) {
            if (auto* reward = game->ui.FindActiveFrame("CompleteRoomRewardWindow"))
                reward->Object().FindDescendant("Dim")->Get<Engine::Button>()->Press();
            Play(1);
        }
    }
    /// Goes on in the current craft: chooses the first of what is offered, and skips what can be skipped.
    void FinishCraftStep() const {
        using enum QuonMinigames::MainPanelEvent::TypeOfEvent;
        auto* craft = app.scenes.Find<QuonMinigames::MinigameController>();
        craft->OnMainPanelEvent({.EventType = ButtonGroup_Click, .ButtonIndex = 0});
        craft->OnMainPanelEvent({.EventType = ButtonApply_Click});
        craft->OnMainPanelEvent({.EventType = ButtonSkip_Click});
    }
    void FinishCraft() {
        for (int second = 0; second < 60 && game->states.State() == GameState::Quon; ++second) {
            FinishCraftStep();
            Play(1);
        }
    }
    /// Waits until the player is at home with the finished craft, and the room has shown it.
    void ReturnFromCraft() {
        const auto& states = game->states;
        for (int i = 0; i < 200 && (states.State() == GameState::Quon || states.IsStateSwitching()); ++i) Play(0.05);
        EXPECT_TRUE(game->ui.IsShown() && game->CurrentHome->IsBusy())
            << "buttons must be visible while the room still shows the new object";
        Play(9);
    }
};

} // namespace Dodi
