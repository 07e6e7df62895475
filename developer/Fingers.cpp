/*
 * Plays a level by touches on the screen instead of calling the rules, so that moves take the same
 * way as a player's. PlayLevel() waits for a stable board, then either repeats what a tutorial's
 * hand shows or swipes a move chosen by the bot. The hand is known only by watching its place over
 * time, from which FollowTutorialHand() works out a tap or a swipe. Places are in pixels of the
 * screen, so cells are converted through the camera first.
 */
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
struct VisibleHand {
    Vector2 tip;
    bool isDragging; // at this moment
};
static std::optional<VisibleHand> FindHand() {
    // Walks from the hand up to the root, since one faded group above it is enough to hide it. An
    // alpha of exactly 0.9 still counts as hidden.
    const auto isVisible = [](const Engine::SceneObject* object) {
        for (; object; object = object->Parent())
            if (const auto* group = object->Get<Engine::CanvasGroup>(); group && group->Alpha() <= 0.9f) return false;
        return true;
    };
    for (const auto* hand : App().scenes.FindAll<Puzzle::Match3::TutorialHand>()) {
        const auto tip = Hand::PlaceOf(hand->Object(), {});
        const auto* trail = hand->Object().FindDescendant("Trail");
        if (tip && isVisible(&hand->Object())) return VisibleHand{*tip, trail && trail->IsActive()};
    }
    return {};
}

bool IsHandShown() { return FindHand().has_value(); }

Engine::RoutineOf<bool> FollowTutorialHand() {
    constexpr double interval = 0.05, maxTime = 2.6; // seconds; the hand's animation repeats within `maxTime`
    std::vector<Vector2> path;
    bool isSwipe = false;
    for (double time = 0; time < maxTime; time += interval) {
        if (const auto hand = FindHand()) {
            path.push_back(hand->tip);
            // One sample with an active trail makes the whole gesture a swipe.
            isSwipe |= hand->isDragging;
        }
        // Without a hand for 1.2 seconds it gives up early; once a point is known, it watches for
        // the full time.
        if (path.empty() && time > 1.2) co_return false;
        co_await Engine::RealSeconds(interval);
    }
    if (path.empty()) co_return false;
    // Watching may begin in the middle of a swipe. With samples at x = 50, 75, 100, 0, 25 the
    // farthest from the first is 50, so only the jump of 100 exceeds half of it, and the swipe
    // goes from 0 to 100. Without such a jump, the first and last samples are used.
    Vector2 from = path.front(), to = path.back();
    float maxDistance = 0;
    for (const Vector2 point : path) maxDistance = std::max(maxDistance, (point - from).Length());
    for (std::size_t i = 1; i < path.size(); ++i) // the longest jump leads from the end of the path back to its start
        if ((path[i] - path[i - 1]).Length() > maxDistance / 2) {
            from = path[i];
            to = path[i - 1];
        }
    if (!isSwipe) // the target of a tap may move, so the last point counts
        co_await Hand::Tap(path.back());
    else
        co_await Hand::Swipe(from, to);
    co_await Engine::RealSeconds(0.5);
    co_return true;
}

/// Returns the middle of a cell, in pixels of the screen.
static Vector2 ScreenPositionOf(Puzzle::CellPosition cell) {
    // A level must be on the screen, as its input object and camera are used unchecked. Cell
    // coordinates serve as local units of that object.
    const auto& cells = App().scenes.Find<Puzzle::Match3::GameplaySessionUserInput>()->Object();
    const Base::Vector3 position = cells.LocalToWorld({static_cast<float>(cell.X), static_cast<float>(cell.Y), 0});
    return Puzzle::Match3::MainCamera::Instance()->Camera().WorldToScreen(position).XY();
}

Engine::Routine PlayLevel(MainManager& game, Base::Random& random, int averageMoves, Puzzle::Match3::BotHand hand) {
    using namespace Puzzle::Match3;
    const Match3GameSession* const session = game.levels.CurrentGame();
    if (!session || !session->GetGame()) co_return;
    const Puzzle::Board& board = session->GetGame()->Board();
    const auto& state = *board.GetComponent<IGameStateBoardComponent>();
    const auto& stability = *board.GetComponent<IStabilityBoardComponent>();
    const auto& match = *board.GetComponent<MatchBoardComponent>();
    const auto& guide = *board.GetComponent<IGuideBoardComponent>();
    MoveChooser chooser(hand);
    // Seeded from the caller's generator, so that the bot's choices follow from it too.
    std::mt19937 botRandom(static_cast<unsigned>(random.Integer(0, 1000)));
    // The session is compared first: `state` belongs to its board and may be gone once another
    // game is current.
    const auto isPlaying = [&] { return game.levels.CurrentGame() == session && state.IsPlaying(); };
    // With 0.1 seconds a check, this waits at least 20 seconds or 10 minutes; time spent on moves
    // comes on top.
    const int maxChecks = averageMoves > 0 ? 200 : 6000; // the board may be waiting for something else
    for (int i = 0; i < maxChecks && isPlaying(); ++i) {
        co_await Engine::RealSeconds(0.1);
        // The level may have ended during the wait, and a moving board isn't ready for a touch.
        if (!isPlaying() || !stability.IsStable()) continue;
        if (guide.HasActiveTutorialStep()) {
            // A step without a hand gets a tap in the middle of the screen. A missing result
            // counts as no hand.
            if (!(co_await FollowTutorialHand()).value_or(false)) co_await Hand::Tap(App().screen.Size() / 2.0f);
            if (averageMoves > 0) co_return;
            continue;
        }
        const auto moves = match.GetAllMoveHints();
        const MatchHint* const move = chooser.Choose(board, moves, botRandom);
        // Without a move, it looks again at the next check.
        if (!move) continue;
        co_await Hand::Swipe(ScreenPositionOf(move->From), ScreenPositionOf(move->To));
        // lets the caller react to what has appeared
        if (averageMoves > 0 && random.Integer(0, averageMoves) == 0) co_return;
    }
}

} // namespace Dodi
