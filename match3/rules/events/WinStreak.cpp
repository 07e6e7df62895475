/*
 * Replaces chips with special pieces at the start of a level, while input and reshuffles are
 * locked. Process fills the list of pieces, and ProcessOnGameStart begins a wave through TryBegin.
 * SendNext then takes one piece at a time and schedules both its landing and the next send, so
 * several can be in flight at once. A wave ends when the list is empty or no chip is free, and the
 * lock goes once nothing is flying any more. Pieces left over wait for a stable board during play,
 * which begins another wave.
 */
#include "match3/rules/events/WinStreak.h"

#include "match3/rules/board/Chip.h"
#include "match3/rules/matching/ReshuffleContract.h"
#include "match3/rules/movement/Stability.h"
#include "match3/rules/playing/GameState.h"
#include "match3/rules/playing/PreGame.h"
#include "match3/rules/playing/UserInputLock.h"
#include "puzzle/diagnostics/Debug.h"
#include "puzzle/game/StateDigest.h"

#include <utility>

namespace Puzzle::Match3 {

using enum WinStreakStep;

IWinStreakBoardComponent::IWinStreakBoardComponent(const Origin& origin, const WinStreakBoardComponentFeature& feature)
    : BoardComponent(origin), settings(feature.Settings), places(feature.LowPriority) {}

void IWinStreakBoardComponent::OnInit() {
    BoardComponent::OnInit();
    Board& board = *Owner();
    connections += board.GetComponent<IStabilityBoardComponent>()->BoardStabilityChanged.Subscribe(
        [this, &state = *board.GetComponent<IGameStateBoardComponent>()](bool isStable) {
            if (step == WaitingForFreeObjects && isStable && state.IsPlaying()) TryBegin();
        });
}

void IWinStreakBoardComponent::Process(const ICommand& command) {
    const auto* streak = dynamic_cast<const WinStreakCommand*>(&command);
    if (!streak) return;
    level = streak->WinStreakLevel;
    pieces.clear();
    for (const StartBoosterType type : streak->Bonuses)
        if (auto piece = MakeBonusPiece(game, type))
            pieces.push_back(std::move(piece));
        else
            Debug::Error("There is no piece for the start booster " + std::to_string(static_cast<int>(type)));
}

void IWinStreakBoardComponent::ProcessOnGameStart(std::function<void()> onEnd) {
    onProcessEnd = std::move(onEnd);
    // Without pieces there is no lock to release, but Unlock must still run, because it calls
    // onEnd.
    if (level <= 0 || pieces.empty()) return Unlock();
    PrepareBoosters.Raise(pieces, level);
    // A board without a free chip may never get one. So the level begins, and the pieces come as soon as there is one.
    if (!TryBegin()) End(WaitingForFreeObjects);
}

bool IWinStreakBoardComponent::TryBegin() {
    // Only tests whether there is a place. SendNext searches again, since the board may change
    // during the delay.
    if (!places.Find(game).Chip) return false;
    step = Playing;
    // The old lock must be released before the pointer is replaced, as nothing here could reach it
    // afterwards.
    if (lock) lock->Release(); // pieces of the last wave may still be flying
    lock = std::make_shared<ReleasableLock>();
    Owner()->GetComponent<IUserInputLockBoardComponent>()->AddLock(lock);
    Owner()->GetComponent<IReshuffleBoardComponent>()->Lock(lock);
    SpawnStart.Raise();
    actions.AddAction("Next", DeltaTime(settings.BoosterStartSpawnDelay + settings.SpawnInterval),
                      [this] { SendNext(); });
    Wake();
    return true;
}

void IWinStreakBoardComponent::SendNext() {
    // Checked before sending, so a wave ends one interval after its last piece has left.
    if (pieces.empty()) return End(Finished);
    const auto [cell, chip] = places.Find(game);
    if (!chip) return End(WaitingForFreeObjects);
    const auto piece = std::move(pieces.back());
    pieces.pop_back();
    places.MarkIncoming(*cell);
    const DeltaTime flight(settings.DelayBeforeReplaceBooster);
    ReplaceObjectStarted.Raise(*cell, static_cast<int>(pieces.size()), flight);
    BeforeFly.Raise();
    // The chip's id keeps the names of overlapping landings apart. The action shares ownership of
    // the piece, which has already left the list.
    actions.AddAction("Land" + chip->Id().ToString(), flight,
                      [this, cell, chip, piece] { Land(*cell, *chip, *piece); });
    actions.AddAction("Next", DeltaTime(settings.SpawnInterval), [this] { SendNext(); });
}

void IWinStreakBoardComponent::Land(Cell& cell, IChipCellObject& chip, const ICellObjectData& data) {
    places.UnmarkIncoming(cell);
    DestroyReplacedChip(chip, this);
    ICellObject* piece = game.Factory().Build(data);
    if (cell.CanAttach(*piece)) {
        cell.Attach(*piece);
        ReplaceObjectFinished.Raise(*piece);
        AfterFly.Raise();
    } else {
        // The chip is gone by now and the piece is lost, so neither ReplaceObjectFinished nor
        // AfterFly is raised.
        piece->Release();
    }
    // During a wave, End takes care of unlocking. After it, the last landing does.
    if (step != Playing && !places.HasIncoming()) Unlock();
}

void IWinStreakBoardComponent::End(WinStreakStep newStep) {
    // ProcessOnGameStart can end a wave that never began, and then SpawnStart was not raised
    // either.
    if (step == Playing) SpawnEnd.Raise();
    step = newStep;
    if (!places.HasIncoming()) Unlock();
}

void IWinStreakBoardComponent::Unlock() {
    if (lock) lock->Release();
    UserUnlocked.Raise();
    // Emptied before the call, so that the callback runs once even though later waves unlock
    // again.
    if (onProcessEnd) std::exchange(onProcessEnd, nullptr)();
}

void IWinStreakBoardComponent::Tick(DeltaTime dt) {
    actions.Update(dt);
    if (actions.IsEmpty()) Rest();
}

void IWinStreakBoardComponent::AddState(StateDigest& digest) const {
    digest.Add(static_cast<int>(step));
    digest.Add(pieces.size());
}

void WinStreakBoardComponentFeature::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    CommandedBoardComponentFeature::Serialize(s);
    s.AddAny(Settings.DelayBeforeReplaceBooster, Settings.BoosterStartSpawnDelay, Settings.SpawnInterval);
}

} // namespace Puzzle::Match3
