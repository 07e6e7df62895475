#include "developer/Fingers.h"

#include "base/Random.h"
#include "engine/app/Application.h"
#include "engine/drawing/Camera.h"
#include "engine/input/Hand.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/window/Screen.h"
#include "match3/rules/guide/Guide.h"
#include "match3/rules/matching/Match.h"
#include "match3/rules/movement/Stability.h"
#include "match3/rules/playing/GameState.h"
#include "match3/screen/guide/TutorialHand.h"
#include "match3/screen/host/LevelPlayer.h"
#include "match3/screen/session/Match3GameSession.h"
#include "match3/screen/touch/GameplaySessionUserInput.h"
#include "match3/view/board/MainCamera.h"
#include "meta/MainManager.h"
#include "puzzle/board/Board.h"
#include "puzzle/game/Game.h"

#include <random>

namespace Dodi {

using Base::Vector2;
using Engine::App;
using Engine::Hand;

/// The hand of a tutorial that is visible now.
struct SeenHand {
    Vector2 tip;
    bool drags; // at this moment
};
static std::optional<SeenHand> FindHand() {
    const auto isSeen = [](const Engine::SceneObject* object) {
        for (; object; object = object->Parent())
            if (const auto* group = object->Get<Engine::CanvasGroup>(); group && group->Alpha() <= 0.9f) return false;
        return true;
    };
    for (const auto* hand : App().scenes.FindAll<Puzzle::Match3::TutorialHand>()) {
        const auto tip = Hand::PlaceOf(hand->Object(), {});
        const auto* trail = hand->Object().FindDescendant("Trail");
        if (tip && isSeen(&hand->Object())) return SeenHand{*tip, trail && trail->IsActive()};
    }
    return {};
}

bool IsHandShown() { return FindHand().has_value(); }

Engine::RoutineOf<bool> FollowTutorialHand() {
    constexpr double step = 0.05, longest = 2.6; // seconds; `longest` covers a whole repetition of the hand's animation
    std::vector<Vector2> way;
    bool drags = false;
    for (double time = 0; time < longest; time += step) {
        if (const auto hand = FindHand()) {
            way.push_back(hand->tip);
            drags |= hand->drags;
        }
        if (way.empty() && time > 1.2) co_return false;
        co_await Engine::RealSeconds(step);
    }
    if (way.empty()) co_return false;
    Vector2 from = way.front(), to = way.back();
    float longestWay = 0;
    for (const Vector2 place : way) longestWay = std::max(longestWay, (place - from).Length());
    for (std::size_t i = 1; i < way.size(); ++i) // the longest jump leads from the end of the way back to its start
        if ((way[i] - way[i - 1]).Length() > longestWay / 2) from = way[i], to = way[i - 1];
    if (!drags) // the target of a tap may move, so the last place counts
        co_await Hand::Tap(way.back());
    else
        co_await Hand::Swipe(from, to);
    co_await Engine::RealSeconds(0.5);
    co_return true;
}

/// Returns the middle of a cell, in pixels of the screen.
static Vector2 PlaceOf(Puzzle::CellPosition cell) {
    const auto& cells = App().scenes.Find<Puzzle::Match3::GameplaySessionUserInput>()->Object();
    const Base::Vector3 place = cells.LocalToWorld({static_cast<float>(cell.X), static_cast<float>(cell.Y), 0});
    return Puzzle::Match3::MainCamera::Instance()->Camera().WorldToScreen(place).XY();
}

Engine::Routine PlayLevel(MainManager& game, Base::Random& random, int patience, Puzzle::Match3::BotHand hand) {
    using namespace Puzzle::Match3;
    const Match3GameSession* const session = game.levels.CurrentGame();
    if (!session || !session->GetGame()) co_return;
    const Puzzle::Board& board = session->GetGame()->Board();
    const auto& state = *board.GetComponent<IGameStateBoardComponent>();
    const auto& stability = *board.GetComponent<IStabilityBoardComponent>();
    const auto& match = *board.GetComponent<MatchBoardComponent>();
    const auto& guide = *board.GetComponent<IGuideBoardComponent>();
    MoveChooser chooser(hand);
    std::mt19937 thoughts(static_cast<unsigned>(random.Whole(0, 1000)));
    const auto goesOn = [&] { return game.levels.CurrentGame() == session && state.IsPlaying(); };
    const int looks = patience > 0 ? 200 : 6000; // the board may be waiting for something else
    for (int i = 0; i < looks && goesOn(); ++i) {
        co_await Engine::RealSeconds(0.1);
        if (!goesOn() || !stability.IsStable()) continue;
        if (guide.HasActiveTutorialStep()) {
            if (!(co_await FollowTutorialHand()).value_or(false)) co_await Hand::Tap(App().screen.Size() / 2.0f);
            if (patience > 0) co_return;
            continue;
        }
        const auto moves = match.GetAllMoveHints();
        const MatchHint* const move = chooser.Choose(board, moves, thoughts);
        if (!move) continue;
        co_await Hand::Swipe(PlaceOf(move->From), PlaceOf(move->To));
        if (patience > 0 && random.Whole(0, patience) == 0) co_return; // lets the caller react to what has appeared
    }
}

} // namespace Dodi
