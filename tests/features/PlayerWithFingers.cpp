#include "tests/features/PlayerWithFingers.h"

#include "engine/drawing/Camera.h"
#include "engine/input/Input.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/RectTransform.h"
#include "engine/window/Screen.h"
#include "match3/editor/bot/MoveChoice.h"
#include "match3/rules/guide/Guide.h"
#include "match3/rules/matching/Match.h"
#include "match3/rules/movement/Stability.h"
#include "match3/rules/playing/GameState.h"
#include "match3/screen/guide/TutorialHand.h"
#include "match3/screen/host/LevelPlayer.h"
#include "match3/screen/session/Match3GameSession.h"
#include "match3/screen/touch/GameplaySessionUserInput.h"
#include "match3/view/board/MainCamera.h"
#include "meta/home/Home.h"
#include "meta/quests/MetagameManager.h"
#include "meta/screens/MetaButtons.h"
#include "puzzle/board/Board.h"
#include "puzzle/game/Game.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameStateManager.h"

#include <array>
#include <cstdlib>

using namespace Dodi;
using Puzzle::Match3::Match3GameSession;

namespace {

std::string PathOf(const Engine::SceneObject& object) {
    const std::string name = object.Name();
    return object.Parent() ? PathOf(*object.Parent()) + "/" + name : name;
}

/// Where the player sees a point of the UI, if he does.
std::optional<Base::Vector2> PlaceOf(const Engine::SceneObject& object, Base::Vector2 point) {
    const auto* canvas = object.GetAbove<Engine::Canvas>();
    if (!canvas) return {};
    Base::Vector3 place = object.LocalToWorld(Base::Vector3(point));
    if (const Engine::Camera* camera = canvas->GetCamera())
        place = Engine::ViewOf(camera).WorldToViewport(place) * Base::Vector3(Engine::App().screen.Size(), 1);
    const Base::Rect screen(0, 0, Engine::App().screen.Size().x, Engine::App().screen.Size().y);
    return screen.Contains(place.XY()) ? std::optional(place.XY()) : std::nullopt;
}

/// The middle of a button.
std::optional<Base::Vector2> PlaceOf(const Engine::SceneObject& button) {
    if (!button.Rectangle()) return {};
    return PlaceOf(button, button.Rectangle()->OwnRect().Center());
}

/// The tip of a hand that is shown now.
std::optional<Base::Vector2> FindHand() {
    for (const auto* hand : Engine::App().scenes.FindAll<Puzzle::Match3::TutorialHand>())
        if (hand->Object().Get<Engine::CanvasGroup>()->Alpha() > 0.9f) return PlaceOf(hand->Object(), {});
    return {};
}

} // namespace

int PlayerWithFingers::Setting(const char* name, int otherwise) {
    const char* const value = std::getenv(name);
    return value ? std::atoi(value) : otherwise;
}

void PlayerWithFingers::TouchAt(Base::Vector2 point) {
    app.input.BeginTouch(1, point);
    Play(0.05);
    app.input.EndTouch(1, point);
}

void PlayerWithFingers::Swipe(Base::Vector2 from, Base::Vector2 to) {
    app.input.BeginTouch(1, from);
    for (int i = 1; i <= 4; ++i) {
        Play(0.05);
        app.input.MoveTouch(1, Base::Mix(from, to, float(i) / 4));
    }
    Play(0.05);
    app.input.EndTouch(1, to);
}

void PlayerWithFingers::Drag() {
    const Base::Vector2 size = app.screen.Size();
    const auto any = [&] { return Base::Vector2(float(Roll(100)), float(Roll(100))) * size / 100.0f; };
    const Base::Vector2 from = any();
    Swipe(from, any());
}

void PlayerWithFingers::PressBack() {
    app.input.PressKey(Engine::Key::Escape);
    Play(0.05);
    app.input.ReleaseKey(Engine::Key::Escape);
}

void PlayerWithFingers::PressSomething() {
    std::map<std::string, Base::Vector2> places; // one of a list is enough
    for (const auto* button : app.scenes.FindAll<Engine::Button>())
        if (const auto place = PlaceOf(button->Object())) places[PathOf(button->Object())] = *place;
    const auto isBehind = [](const auto& entry) {
        return entry.first.starts_with("Ui/Tabs") || entry.first.starts_with("Ui/Screens");
    };
    if (Roll(5) != 0 && !std::ranges::all_of(places, isBehind)) std::erase_if(places, isBehind);
    // He would have to start again, and of crafts he would see little or never the end.
    std::erase_if(places, [&](auto& entry) {
        const std::string& path = entry.first;
        const bool leavesCraft = std::ranges::any_of(std::array{"/buttonClose", "/buttonSkip", "/buttonBack"},
                                                     [&](auto* name) { return path.find(name) != path.npos; });
        return path.ends_with("/Delete") || (leavesCraft && Roll(20) != 0);
    });
    if (places.empty()) return;
    const auto& [path, place] = *std::next(places.begin(), Roll(int(places.size())));
    if (tells) {
        const auto* window = game->ui.Windows->Served();
        std::printf("  %s %s press %s\n", Base::NameOf(game->states.State()).data(),
                    window ? window->Type().c_str() : "", path.c_str());
    }
    TouchAt(place);
}

void PlayerWithFingers::PlayLevel(Match3GameSession& session) {
    using namespace Puzzle::Match3;
    const Puzzle::Board& board = session.GetGame()->Board();
    const auto& state = *board.GetComponent<IGameStateBoardComponent>();
    const auto& stability = *board.GetComponent<IStabilityBoardComponent>();
    const auto& match = *board.GetComponent<MatchBoardComponent>();
    const auto placeOf = [this](Puzzle::CellPosition cell) {
        const auto& cells = app.scenes.Find<GameplaySessionUserInput>()->Object();
        const Base::Vector3 place = cells.LocalToWorld({float(cell.X), float(cell.Y), 0});
        return MainCamera::Instance()->Camera().WorldToScreen(place).XY();
    };
    std::mt19937 thoughts(static_cast<unsigned>(Roll(1000)));
    const auto& guide = *board.GetComponent<IGuideBoardComponent>();
    for (int i = 0; i < 200 && game->levels.CurrentGame() == &session && state.IsPlaying(); ++i) {
        Play(0.1);
        if (game->levels.CurrentGame() != &session || !stability.IsStable()) continue;
        if (guide.HasActiveTutorialStep()) {
            if (!FollowHand()) TouchAt(app.screen.Size() / 2.0f);
            return;
        }
        const auto moves = match.GetAllMoveHints();
        const MatchHint* const move = ChooseMove(board, moves, thoughts);
        if (!move) continue;
        if (tells) std::printf("  swipe %d %d to %d %d\n", move->From.X, move->From.Y, move->To.X, move->To.Y);
        Swipe(placeOf(move->From), placeOf(move->To));
        if (Roll(8) == 0) return; // somebody may want to tell him something
    }
}

void PlayerWithFingers::Press(const Engine::SceneObject& button) {
    if (const auto place = PlaceOf(button)) TouchAt(*place);
}

bool PlayerWithFingers::FollowHand() {
    constexpr double longest = 2.6; // from where it drags to where it drags again
    std::vector<Base::Vector2> way;
    for (double time = 0; time < longest; time += 0.05) {
        if (const auto tip = FindHand()) way.push_back(*tip);
        if (way.empty() && time > 1.2) return false;
        Play(0.05);
    }
    Base::Vector2 from = way.back(), to = from;
    for (std::size_t i = 1; i < way.size(); ++i) // where it ends it jumps back
        if ((way[i] - way[i - 1]).Length() > std::max((to - from).Length(), 40.0f)) from = way[i], to = way[i - 1];
    from == to ? TouchAt(from) : Swipe(from, to);
    Play(0.5);
    return true;
}

void PlayerWithFingers::Renovate() {
    if (game->states.IsStateSwitching()) return Play(0.5);
    if (FindHand() && Roll(5) != 0 && FollowHand()) return;
    auto* const session = dynamic_cast<Match3GameSession*>(game->levels.CurrentGame());
    const auto* frame = game->ui.Popups->Served() ? game->ui.Popups->Served() : game->ui.Windows->Served();
    const MetaScreen* home = game->CurrentHome ? game->CurrentHome->Screen() : nullptr;
    const auto* nextRoom = app.scenes.Find<MetaScreenNewButton>();
    if (session && session->GetGame() && !frame && Roll(4) != 0)
        PlayLevel(*session);
    else if (!frame && home && game->ui.Tabs->Served() == home && Roll(4) != 0)
        Press(nextRoom                                         ? nextRoom->Object()
              : game->meta.GetQuestsCountReadyToComplete() > 0 ? home->TasksButton().Object()
                                                               : home->LevelButton().Object());
    else if (game->states.State() == GameState::Quon && Roll(2) == 0)
        Drag();
    else if (game->states.State() == GameState::Merge)
        Roll(3) == 0 ? PressBack() : Drag(); // his room waits for him
    else
        PressSomething();
    Play(0.5);
}
