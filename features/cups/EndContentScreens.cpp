#include "features/cups/EndContentScreens.h"

#include "app/network/InternetManager.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/scene/Scenes.h"
#include "engine/sound/Haptics.h"
#include "features/cups/EndContent.h"
#include "features/cups/EndContentStartWindow.h"
#include "features/profile/ChooseAvatarController.h"
#include "match3/screen/host/LevelPlayer.h"
#include "meta/MainManager.h"
#include "meta/home/Home.h"
#include "meta/home/LevelStart.h"
#include "rooms/room/RoomManager.h"
#include "rooms/room/RoomObjectCurtains.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameStateManager.h"
#include "widgets/Effects.h"

namespace Dodi {

using Engine::App;

static constexpr const char* GateName = "EndContentStartWindow";

EndContentScreens::EndContentScreens(MainManager& game, EndContentEventController& contest, EventButton& button,
                                     const EndContentEventConfig& config)
    : CupScreens(game, contest, button, config), contest(contest), config(config) {
    // After a round, the player returns to the scene of the rounds, not to the room. After the last level, or when the
    // time is over, no other level or round may be offered while the coins of this one arrive.
    stateChanges = game.states.GameStateChanged.Subscribe([this](GameState state) {
        if (state == GameState::Design && this->game.CurrentHome && this->contest.Activated())
            ShowPigScene(this->contest.IsInProgress() && !isInRoom);
    });
    // New levels come before the rounds.
    levelChanges = game.levels.LevelsChanged.Subscribe([this] {
        if (this->contest.Activated()) RefreshWidget();
    });
}

std::vector<std::string> EndContentScreens::Windows() const {
    auto windows = CupScreens::Windows();
    windows.push_back(GateName);
    return windows;
}

// --- the scene that covers the room

void EndContentScreens::OnEnterHome() {
    CupScreens::OnEnterHome();
    ShowPigScene(contest.IsInProgress() && !isInRoom);
    screenEvents.Clear();
    MetaScreen* screen = HomeScreen(game);
    if (!screen) return;
    screenEvents += screen->OnEndContentPressed.Subscribe([this] { RoundsButtonPressed(); });
    for (auto* toRoom : {&screen->OnTasksPressed, &screen->OnNewPressed, &screen->ComingSoonPressed})
        screenEvents += toRoom->Subscribe([this] {
            isInRoom = true;
            ShowPigScene(false);
        });
    // The bar with the tabs is hidden in the room, and the other tabs can only be left through it.
    screenEvents += game.ui.Tabs->OnChangedTab.Subscribe([this](int) {
        if (game.ui.Tabs->Served() != HomeScreen(game)) ReturnToPigScene();
    });
}

void EndContentScreens::Ended() {
    CupScreens::Ended();
    ReturnToPigScene();
}

void EndContentScreens::ShowPigScene(bool isShown) {
    const auto* rooms = App().scenes.Find<RoomManager>();
    auto* curtains = rooms ? rooms->Curtains() : nullptr;
    if (curtains && isShown && !curtains->EndContentStartWindowGate())
        if (const auto gate = App().content.Load<Engine::SceneObject>(config.endContentStartWindowGate))
            curtains->InstantiateEndContentGate(gate);
    pigScene = curtains ? curtains->EndContentStartWindowGate() : nullptr;
    if (pigScene) pigScene->SetActive(isShown);
    if (isShown || !contest.IsInProgress()) isInRoom = false;
    if (isInRoom)
        swipeLock.emplace(game.ui, "EndContentEventController", InputManager::LockLevel::LockSwipes);
    else
        swipeLock.reset();
    RefreshWidget();
}

void EndContentScreens::RefreshWidget() {
    using enum EndContentMetaScreenState;
    CupScreens::RefreshWidget();
    if (!contest.IsInProgress()) swipeLock.reset(); // it may have ended meanwhile
    MetaScreen* screen = HomeScreen(game);
    if (!screen) return;
    screen->SetEndContentState(contest.IsInProgress()                   ? (isInRoom ? InProgressRoomState : InProgress)
                               : contest.State() == CupState::Completed ? Completed
                               : contest.CanBeStarted()                 ? WaitToStart
                                                                        : Inactive);
}

bool EndContentScreens::HasPointsToShow() const {
    return (NewPoints() > 0 && pigScene) || CupScreens::HasPointsToShow();
}

void EndContentScreens::PlayPoints(Engine::Completion<> done) {
    if (NewPoints() > 0 && pigScene) {
        if (const auto* view = pigScene->Get<EndContentStartWindowGate>()) view->PlayEndContentAnimation();
        PlaySound("EndContent_Pig_Coins");
        Engine::CallAfter(0.1f, game.ui, [] { App().haptics.Play(Engine::Haptic::Success); });
    }
    CupScreens::PlayPoints(std::move(done));
}

// --- the gate

/// Called for the button that replaces the next level.
void EndContentScreens::RoundsButtonPressed() {
    if (contest.IsInProgress()) return ShowPigScene(true);
    if (contest.State() == CupState::Rest)
        ShowGate();
    else
        ButtonPressed();
}

/// Opens the invitation, which then no longer opens by itself.
void EndContentScreens::ButtonPressed() {
    if (contest.State() == CupState::Rest && game.internet.IsInternetAvailable()) contest.MarkInvited();
    CupScreens::ButtonPressed();
}

/// The invitation only informs: the player begins later, at the gate.
Engine::Routine EndContentScreens::Join(Engine::Completion<Shown> done) {
    done(Shown::Something);
    if (game.states.State() == GameState::Merge) game.states.SwitchToState(GameState::Design);
    co_return;
}

void EndContentScreens::ShowGate() {
    if (!game.internet.IsInternetAvailable()) return ShowNoInternetText(game);
    const auto fill = [this](EndContentStartWindow* gate) {
        if (!gate) { // there is no such window, or another one has replaced it before it was loaded
            if (game.ui.Windows->IsIdle()) contest.StartCup();
            return;
        }
        gateEvents.Clear();
        gateEvents += gate->PlayPressed.Subscribe([this, gate](std::function<void()> open) {
            open();
            if (game.internet.IsInternetAvailable()) // new players choose a name during the animation
                ChooseAvatarController::CheckPlayerAvatar(
                    game.ui, [this] { contest.StartCup(); }, game.ui.Popups.get());
            else // the gate leads back home
                gateEvents += gate->GateOpened.Subscribe([this] { ShowNoInternetText(game); });
        });
    };
    game.ui.Windows->Show<EndContentStartWindow>(GateName, ShowingQueueType::ReplaceServed, fill);
}

} // namespace Dodi
