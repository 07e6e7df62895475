/*
 * Turns the player's intentions into touches, swipes and key presses, and runs the game while they
 * happen. Renovate() chooses what to do from the state of the game: follow a tutorial's hand, play
 * a level, press a button at home, continue a craft, or press something at random. Gestures run as
 * routines of the game, which RunRoutine() plays to their end. The choices draw on one random
 * generator, so their order matters for repeating a run with the same seed.
 */
#include "tests/features/PlayerWithFingers.h"

#include "developer/Fingers.h"
#include "engine/input/Hand.h"
#include "engine/input/Input.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Button.h"
#include "engine/window/Screen.h"
#include "match3/screen/host/LevelPlayer.h"
#include "match3/screen/session/Match3GameSession.h"
#include "meta/home/Home.h"
#include "meta/quests/MetagameManager.h"
#include "meta/screens/MetaButtons.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameStateManager.h"

#include <array>
#include <cstdlib>

using namespace Dodi;
using Engine::Hand;
using Puzzle::Match3::Match3GameSession;

namespace {

/// Does what the hand of a tutorial shows.
Engine::Routine FollowHand() { co_await FollowTutorialHand(); }

} // namespace

// Goes up to the root first and adds the names on the way back: a "Close" below "Tabs" below "Ui"
// gives "Ui/Tabs/Close".
std::string PlayerWithFingers::PathOf(const Engine::SceneObject& object) {
    const std::string name = object.Name();
    return object.Parent() ? PathOf(*object.Parent()) + "/" + name : name;
}

int PlayerWithFingers::Setting(const char* name, int defaultValue) {
    const char* const value = std::getenv(name);
    // A value that is no number counts as 0, not as the default, since atoi returns 0 for it.
    return value ? std::atoi(value) : defaultValue;
}

void PlayerWithFingers::RunRoutine(std::function<Engine::Routine()> routine) {
    // The routine advances only while the game plays, in steps of 0.05 seconds. There is no time
    // limit, so it must end by itself.
    const auto handle = app.scenes.routines.Start(std::move(routine));
    while (handle.IsRunning()) Play(0.05);
}

void PlayerWithFingers::TouchAt(Base::Vector2 point) {
    RunRoutine([point] { return Hand::Tap(point); });
}

Base::Vector2 PlayerWithFingers::RandomPoint() {
    // Percentages from 0 to 99: a roll of 40 on a screen 1000 wide gives 400. The two rolls are
    // separate declarations, which fixes their order and so the point for a given seed.
    const float right = float(Roll(100)), up = float(Roll(100));
    return Base::Vector2(right, up) * app.screen.Size() / 100.0f;
}

void PlayerWithFingers::SwipeRandomly() {
    const Base::Vector2 from = RandomPoint(), to = RandomPoint();
    RunRoutine([=] { return Hand::Swipe(from, to); });
}

void PlayerWithFingers::PressBack() {
    app.input.PressKey(Engine::Key::Escape);
    // Time must pass between press and release, so that the game has a chance to see the key held
    // down.
    Play(0.05);
    app.input.ReleaseKey(Engine::Key::Escape);
}

void PlayerWithFingers::PressRandomButton() {
    std::map<std::string, std::vector<Base::Vector2>> places; // by path: buttons of a list count as one
    for (const auto* button : app.scenes.FindAll<Engine::Button>())
        if (const auto place = Hand::PlaceOf(button->Object())) places[PathOf(button->Object())].push_back(*place);
    const auto isBehind = [](const auto& entry) {
        return entry.first.starts_with("Ui/Tabs") || entry.first.starts_with("Ui/Screens");
    };
    // In four of five cases, the buttons of tabs and screens are left out. If there are no others
    // they stay, as otherwise nothing would be left to press.
    if (Roll(5) != 0 && !std::ranges::all_of(places, isBehind)) std::erase_if(places, isBehind);
    // Deleting the account would end the test, and leaving crafts at random would mean that few are ever finished.
    std::erase_if(places, [&](auto& entry) {
        // A button that leaves a craft stays in the choice in only one of 20 cases, while those
        // for the account are always removed.
        const std::string& path = entry.first;
        const bool leavesCraft = std::ranges::any_of(std::array{"/buttonClose", "/buttonSkip", "/buttonBack"},
                                                     [&](auto* name) { return path.find(name) != path.npos; });
        const bool leavesAccount = path.ends_with("/Delete") || path.find("/Sign") != path.npos;
        return leavesAccount || (leavesCraft && Roll(20) != 0);
    });
    if (places.empty()) return;
    // Chooses a path first and a place later: beside a list of 30 equal buttons, a single other
    // button still gets half of the presses.
    const auto& [path, points] = *std::next(places.begin(), Roll(int(places.size())));
    if (isTracing) {
        const auto* window = game->ui.Windows->Served();
        std::printf("  %s %s press %s\n", Base::NameOf(game->states.State()).data(),
                    window ? window->Type().c_str() : "", path.c_str());
    }
    TouchAt(points[Roll(int(points.size()))]);
}

void PlayerWithFingers::Press(const Engine::SceneObject& button) {
    if (const auto place = Hand::PlaceOf(button)) TouchAt(*place);
}

void PlayerWithFingers::ContinueCraft() {
    auto* const craft = app.scenes.Find<QuonMinigames::Minigame>();
    if (!craft) return Play(0.5);
    // Begin() is called only when the craft is another one than last time, so that the finger
    // keeps its state from step to step.
    if (craft != currentCraft) finger.Begin(*craft);
    currentCraft = craft;
    const std::string action = finger.Act();
    if (isTracing) std::printf("  %s: %s\n", finger.State().c_str(), action.c_str());
}

void PlayerWithFingers::Renovate() {
    if (game->states.IsStateSwitching()) return Play(0.5);
    // One time in five the hand is ignored, so the player also does what a tutorial does not
    // expect.
    if (IsHandShown() && Roll(5) != 0) return RunRoutine([] { return FollowHand(); });
    auto* const session = dynamic_cast<Match3GameSession*>(game->levels.CurrentGame());
    // A popup is taken before a window. Either one keeps the player from the level, the home
    // buttons and the merge board.
    const auto* frame = game->ui.Popups->Served() ? game->ui.Popups->Served() : game->ui.Windows->Served();
    const MetaScreen* home = game->CurrentHome ? game->CurrentHome->Screen() : nullptr;
    const auto* nextRoom = app.scenes.Find<MetaScreenNewButton>();
    // The rolls here and below leave some turns to random buttons. A roll is drawn only when the
    // conditions before it hold, so a changed condition also changes the numbers that later
    // choices get.
    if (session && session->GetGame() && !frame && Roll(4) != 0)
        RunRoutine([this] { return ::PlayLevel(*game, random, 8, hand); });
    else if (!frame && home && game->ui.Tabs->Served() == home && Roll(4) != 0)
        Press(nextRoom                                         ? nextRoom->Object()
              : game->meta.GetQuestsCountReadyToComplete() > 0 ? home->TasksButton().Object()
                                                               : home->LevelButton().Object());
    else if (game->states.State() == GameState::Quon && Roll(3) != 0)
        ContinueCraft();
    else if (game->states.State() == GameState::Merge && !frame && Roll(3) != 0)
        SwipeRandomly();
    else
        PressRandomButton();
    Play(1); // until the tutorial's hand is back, which disappears during a touch
}
