/*
 * Holds the booster the player has selected and turns taps and swipes on the board into calls to
 * the matching booster component. SelectBooster stores the choice in `current`; OnBeforeTap and
 * OnBeforeSwap then check the cells, look up the component by its BoosterType and start it through
 * RunBooster, which takes the stability lock. The component schedules its later steps with After
 * and Tick, and ends with Finish, which fires BoosterApplyEvent and clears the shared state
 * through FinishBoosterProcess. A tap or swap that can't be used goes to ResetBoosters, which
 * deselects the booster unless that is disabled.
 */
#include "match3/rules/boosters/InGameBoosters.h"

#include "match3/rules/boosters/Glove.h"
#include "match3/rules/guide/Guide.h"
#include "match3/rules/movement/GravityFlow.h"
#include "match3/rules/movement/Stability.h"
#include "match3/rules/playing/Selection.h"
#include "match3/rules/playing/UserInputLock.h"
#include "puzzle/game/StateDigest.h"

namespace Puzzle::Match3 {

using enum InGameBoosterType;

void BoosterChoice::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    // None is stored as -1. On reading, Add replaces `number`, and a negative value gives none
    // again.
    std::int32_t number = Type ? static_cast<std::int32_t>(*Type) : -1;
    s.Add(number);
    if (!s.IsWriter()) Type = number < 0 ? std::nullopt : std::optional(static_cast<InGameBoosterType>(number));
}

void IInGameBoostersBoardComponent::OnInit() {
    BoardComponent::OnInit();
    selection = game.Board().GetComponent<ISelectionBoardComponent>();
    connections += selection->BeforeTap.Subscribe([this](CellPosition cell) { OnBeforeTap(cell); });
    connections +=
        selection->BeforeSwap.Subscribe([this](CellPosition from, CellPosition to) { OnBeforeSwap(from, to); });
    stabilityLock = game.Board().GetComponent<IStabilityBoardComponent>()->CreateLock(this);
}

void IInGameBoostersBoardComponent::OnRelease() {
    BoardComponent::OnRelease();
    stabilityLock->Release();
}

// --- selection

void IInGameBoostersBoardComponent::SelectBooster(BoosterChoice booster) {
    // DisableResetBooster blocks only the choice of none; another booster can still be selected.
    if (!booster.Type && isDisableResetBooster) return;
    // The running booster keeps its place. The event repeats `current`, which tells listeners that
    // the request changed nothing.
    if (isAtWork && current.Type) return game.EventBus().FireEvent(BoosterSelectedEvent(current));
    firstCell = CellPosition::Invalid;
    current = booster;
    CellSelectionChanged.Raise(CellPosition::Invalid);
    selection->SetSelectionActivity(!booster.Type, true);
    // `current` is set even while the board is unstable, but the event then reports none. A tap in
    // that state fails the IsStable check in OnBeforeTap and leads to ResetBoosters.
    const bool isStable = game.Board().GetComponent<IStabilityBoardComponent>()->IsStable();
    game.EventBus().FireEvent(BoosterSelectedEvent(isStable ? booster : BoosterChoice()));
    BoosterSelected.Raise(current);
}

void IInGameBoostersBoardComponent::FinishBoosterProcess() {
    isAtWork = false;
    current = {};
    stabilityLock->Unlock();
    CellSelectionChanged.Raise(CellPosition::Invalid);
    boosterDisabledView = {};
    // This uses up the free booster, so Finish has to read InfinityBooster before it calls this
    // method.
    SetInfinityBooster({});
}

void IInGameBoostersBoardComponent::SetInfinityBooster(BoosterChoice booster) {
    infinityBooster = booster;
    game.EventBus().FireEvent(BoosterInfinitySelectedEvent(booster));
}

void IInGameBoostersBoardComponent::SetInteractable(bool value) {
    if (isInteractable == value) return;
    isInteractable = value;
    InteractableChanged.Raise(value);
}

/// Deselects the booster, but only after the present command: the tap that causes this must not count as an ordinary
/// one.
void IInGameBoostersBoardComponent::ResetBoosters() {
    if (isDisableResetBooster) return;
    stabilityLock->Unlock();
    game.InternalInvoke([this] {
        // The selection may have ended before this deferred call runs; then there is nothing left
        // to announce.
        if (!current.Type) return;
        current = {};
        firstCell = CellPosition::Invalid;
        game.EventBus().FireEvent(BoosterSelectedEvent());
        BoosterSelected.Raise(current);
        selection->SetSelectionActivity(true, true);
    });
    CellSelectionChanged.Raise(CellPosition::Invalid);
}

// --- cells

void IInGameBoostersBoardComponent::AddLockCellPosition(CellPosition position, std::shared_ptr<const ILock> lock) {
    lockedCells[position].AddLock(std::move(lock));
}

void IInGameBoostersBoardComponent::RemoveLockCellPosition(CellPosition position, const ILock& lock) {
    if (const auto found = lockedCells.find(position); found != lockedCells.end()) found->second.RemoveLock(lock);
}

template <class T>
T* IInGameBoostersBoardComponent::FindBooster() const {
    // An empty `current` equals no BoosterType, so the result is null, just as when the board has
    // no such component.
    for (IBoardComponent* component : game.Board().Components())
        if (auto* booster = dynamic_cast<T*>(component); booster && booster->BoosterType() == current.Type)
            return booster;
    return nullptr;
}

// The lock is taken before `activate` because a booster may finish at once. Its Unlock would
// otherwise come before the Lock, and the lock would stay held. In that case `current` is already
// empty when BoosterActivated is raised.
template <class Activate>
void IInGameBoostersBoardComponent::RunBooster(Activate&& activate) {
    isAtWork = true;
    stabilityLock->Lock();
    activate();
    BoosterActivated.Raise(current);
}

void IInGameBoostersBoardComponent::OnBeforeTap(CellPosition position) {
    if (!current.Type || isAtWork) return;
    const Cell* cell = game.Board().GetCell(position);
    const auto locks = lockedCells.find(position);
    if (!cell || !cell->IsActive() || (locks != lockedCells.end() && locks->second.IsLocked()) ||
        !game.Board().GetComponent<IStabilityBoardComponent>()->IsStable())
        return ResetBoosters();
    if (current.Type == Shuffle) return; // works on the whole board, not on a cell
    if (current.Type == Move) return TapToMove(position);
    auto* booster = FindBooster<ITargetedBooster>();
    // Aoe may be aimed at an empty cell; other targeted boosters need an object there.
    if (!booster || (current.Type != Aoe && cell->Objects().IsEmpty())) return ResetBoosters();
    RunBooster([&] { booster->ActivateBooster(position); });
}

// A swipe supplies both cells at once, so it goes straight to TryMove without using firstCell.
void IInGameBoostersBoardComponent::OnBeforeSwap(CellPosition from, CellPosition to) {
    if (current.Type == Move && !isAtWork && from != to) TryMove(from, to);
}

// Collects two cells over two taps: a tap on A stores A in firstCell, and a tap on B then calls
// TryMove(A, B). A second tap on A deselects the booster, except while the glove tutorial is
// active.
void IInGameBoostersBoardComponent::TapToMove(CellPosition position) {
    const ICellObject* piece = selection->GetSwapObject(position);
    if (!piece) return ResetBoosters();
    if (position == firstCell) {
        const auto* guide = game.Board().GetComponent<IGuideBoardComponent>();
        return guide && guide->IsGloveBoosterTutorialActive() ? void() : ResetBoosters();
    }
    if (firstCell != CellPosition::Invalid) return TryMove(firstCell, position);
    if (piece->Owner()->GetComponent<IGravityFlowCellComponent>()->IsLocked()) return ResetBoosters();
    firstCell = position;
    CellSelectionChanged.Raise(position);
}

void IInGameBoostersBoardComponent::TryMove(CellPosition from, CellPosition to) {
    auto* glove = FindBooster<IGloveBoosterBoardComponent>();
    const bool hasBothPieces = selection->GetSwapObject(from) && selection->GetSwapObject(to);
    if (!glove || !hasBothPieces || !selection->CanSwap(from, to)) return ResetBoosters();
    // Cleared before the glove starts, so that its next use begins with a first cell again.
    firstCell = CellPosition::Invalid;
    RunBooster([&] { glove->ActivateBooster(from, to); });
    CellSelectionChanged.Raise(to);
}

void IInGameBoostersBoardComponent::AddState(StateDigest& digest) const {
    digest.Add(current.Type ? static_cast<int>(*current.Type) : -1);
    digest.Add(infinityBooster.HasSelected());
    digest.Add(isAtWork);
}

// --- boosters

void IBooster::OnInit() {
    IBoardComponent::OnInit();
    boosters = game.Board().GetComponent<IInGameBoostersBoardComponent>();
}

// Wake is needed because Tick lets the component rest once no action is waiting.
void IBooster::After(DeltaTime delay, std::function<void()> action) {
    delayedActions.push_back({game.CurrentTime() + delay, std::move(action)});
    Wake();
}

// The comparison is strict: an action due at 500 doesn't run at 500, but in the first tick with a
// later time. Each action is moved out and erased before its call, since it may call After and so
// reallocate the vector. For the same reason the loop uses an index, which stays in place after an
// erase because the next action has moved there.
void IBooster::Tick(DeltaTime) {
    for (std::size_t i = 0; i < delayedActions.size();)
        if (delayedActions[i].Due < game.CurrentTime()) {
            const auto action = std::move(delayedActions[i].Action);
            delayedActions.erase(delayedActions.begin() + static_cast<std::ptrdiff_t>(i));
            action();
        } else {
            ++i;
        }
    if (delayedActions.empty()) Rest();
}

void IBooster::AddState(StateDigest& digest) const { digest.Add(delayedActions.empty()); }

void IBooster::Finish(bool isSuccessful) {
    const bool isFree = boosters->InfinityBooster().Type == BoosterType();
    game.EventBus().FireEvent(BoosterApplyEvent(BoosterType(), isSuccessful, isFree));
    boosters->FinishBoosterProcess();
}

void SelectBoosterCommand::Execute(Game& game) const {
    auto* boosters = game.Board().GetComponent<IInGameBoostersBoardComponent>();
    const auto* input = game.Board().GetComponent<IUserInputLockBoardComponent>();
    // Without an input lock component no booster can be selected, but deselecting still works.
    if (boosters && (!SelectedType.HasSelected() || (input && !input->IsLocked())))
        boosters->SelectBooster(SelectedType);
}

void UIClickCommand::Execute(Game& game) const {
    // As with other requests for none, nothing is deselected while a selected booster is at work
    // or resetting is disabled.
    if (auto* boosters = game.Board().GetComponent<IInGameBoostersBoardComponent>()) boosters->SelectBooster({});
}

} // namespace Puzzle::Match3
