/*
 * Turns taps, drags and swipes into hits, fusions and swaps of pieces. A tap or swipe is only
 * noted in an Interaction; Tick then carries it through its states. A swap runs from BeforeSwap
 * over Swapping to SwapChecking, where it either counts as a user action or is moved back. The
 * ends of the piece movements, not Tick, lead out of the two moving states.
 * SelectThenSwapComponent replaces the handling of a tap, so that two taps on neighbouring cells
 * make a swap.
 */
#include "match3/rules/playing/Selection.h"

#include "match3/rules/board/CellType.h"
#include "match3/rules/board/Handling.h"
#include "match3/rules/elements/CellParameters.h"
#include "match3/rules/elements/Fusion.h"
#include "match3/rules/elements/Health.h"
#include "match3/rules/matching/MatchContract.h"
#include "match3/rules/movement/GravityFlow.h"
#include "match3/rules/movement/Mass.h"
#include "match3/rules/movement/Stability.h"
#include "match3/rules/movement/Topology.h"
#include "match3/rules/objectives/TargetsManager.h"
#include "match3/rules/objectives/Tokens.h"
#include "match3/rules/playing/Commands.h"
#include "puzzle/diagnostics/Debug.h"
#include "puzzle/game/StateDigest.h"

namespace Puzzle::Match3 {

namespace {

template <class T, class... Blocking>
ICellObject* FindTopObject(Cell* cell) {
    auto* parameters = cell ? cell->GetComponent<IParametersComponent>() : nullptr;
    return parameters ? parameters->FindTopObject<T, Blocking...>() : nullptr;
}

bool AreNeighbours(CellPosition a, CellPosition b) { return (a - b).OrtoLength() == 1; }

IMoveCellObjectComponent* MoveOf(ICellObject* piece) {
    return piece ? piece->GetComponent<IMoveCellObjectComponent>() : nullptr;
}

} // namespace

// These accessors look up the board anew at each call. Their results change when pieces are
// exchanged or when `from` and `to` are swapped, so code that needs the earlier pieces must keep
// them itself, as `swapped1` and `swapped2` do.
Cell* UserInteractionData::Cell1() const { return selection.Owner()->GetCell(from); }
Cell* UserInteractionData::Cell2() const { return selection.Owner()->GetCell(to); }
ICellObject* UserInteractionData::SwapObject1() const { return selection.GetSwapObject(from); }
ICellObject* UserInteractionData::SwapObject2() const { return selection.GetSwapObject(to); }
ICellObject* UserInteractionData::TapObject1() const { return selection.GetTapObject(from); }
ICellObject* UserInteractionData::TapObject2() const { return selection.GetTapObject(to); }

void ISelectionBoardComponent::OnInit() {
    BoardComponent::OnInit();
    Board& board = *Owner();
    // `targets` and `match` may be null and are checked before use. `topology` and `stability` are
    // used without a check, so the board must have them.
    topology = board.GetComponent<ITopologyBoardComponent>();
    targets = board.GetComponent<ITargetsManagerBoardComponent>();
    match = board.GetComponent<IMatchBoardComponent>();
    stability = board.GetComponent<IStabilityBoardComponent>();
}

ICellObject* ISelectionBoardComponent::GetTapObject(CellPosition position) const {
    return FindTopObject<TapableFeatureParameter>(game.Board().GetCell(position));
}

ICellObject* ISelectionBoardComponent::GetSwapObject(CellPosition position) const {
    return FindTopObject<SwappableFeatureParameter, SwapBlockerFeatureParameter>(game.Board().GetCell(position));
}

// Gestures

auto ISelectionBoardComponent::FindOrAddInteraction() -> Interaction& {
    // Gestures share one waiting interaction: a new tap or swipe changes it instead of adding a
    // second one. Interactions from Swapping on are left alone, so a new gesture can be noted
    // while an earlier swap still runs. Wake is needed because Tick rests while the list is empty.
    Wake();
    const auto waiting = std::ranges::find_if(
        interactions, [](const Interaction* interaction) { return interaction->state < Interaction::State::Swapping; });
    return waiting != interactions.end() ? **waiting : *interactions.emplace_back(game.Make<Interaction>(*this));
}

void ISelectionBoardComponent::Tap(CellPosition position) {
    BeforeTap.Raise(position);
    // Checked after BeforeTap, so a listener that turns the selection off in that signal still
    // stops this tap. Swipe does the same with BeforeSwap.
    if (!isActive || !CanTap(position)) return;
    Interaction& interaction = FindOrAddInteraction();
    interaction.tapped = position;
    interaction.state = Interaction::State::BeforeSelection;
    FireTapEvent(*GetTapObject(position), true);
    Tapped.Raise(position);
}

void ISelectionBoardComponent::Drag(CellPosition position) {
    if (!isActive || !FindTopObject<TapableOnDragFeatureParameter>(Owner()->GetCell(position))) return;
    ICellObject* piece = GetTapObject(position);
    if (!piece) return;
    // A piece with a master stands for the master, so a drag across several parts of one large
    // element fires a single event.
    if (piece->Master()) piece = piece->Master();
    if (piece == lastDragged) return;
    lastDragged = piece;
    FireTapEvent(*piece, true);
}

void ISelectionBoardComponent::Swipe(CellPosition from, CellPosition to) {
    if (!CanBegin(from)) return;
    if (swapFilter && !(swapFilter->CheckCellPosition(from) && swapFilter->CheckCellPosition(to))) return;
    BeforeSwap.Raise(from, to);
    if (!isActive) return;
    Interaction& interaction = FindOrAddInteraction();
    // A swipe to a cell that isn't a neighbour counts as a tap on the cell where it ended.
    if (!AreNeighbours(from, to)) return Tap(to);
    interaction.from = from;
    interaction.to = to;
    interaction.selectedAt = game.CurrentTime();
    interaction.state = Interaction::State::BeforeSwap;
}

void ISelectionBoardComponent::SetSelectionActivity(bool enabled, bool needResetSelection) {
    isActive = enabled;
    // Swaps that already move are not reset and run to their end. The loop walks a copy, because
    // ResetSelection erases from `interactions`.
    if (needResetSelection)
        for (Interaction* interaction : std::vector(interactions))
            if (interaction->state < Interaction::State::Swapping) ResetSelection(*interaction);
}

// Takes the interaction out of the list, but callers such as SetSwap and DoubleTap's callers may
// still use the object afterwards, so it must outlive its entry here.
void ISelectionBoardComponent::ResetSelection(Interaction& interaction) {
    std::erase(interactions, &interaction);
    if (interactions.empty()) SelectionChanged.Raise(CellPosition::Invalid);
}

void ISelectionBoardComponent::Tick(DeltaTime) {
    if (interactions.empty()) return Rest();
    // Processing can erase interactions, and listeners can add some, so the loop walks a copy.
    tickedInteractions = interactions;
    for (Interaction* interaction : tickedInteractions)
        if (IsTimeout(*interaction))
            ResetSelection(*interaction);
        else
            Process(*interaction);
}

bool ISelectionBoardComponent::IsTimeout(const Interaction& interaction) const {
    if (interaction.state != Interaction::State::Selected) return false;
    const ICellObject* piece = interaction.SwapObject1();
    const auto* parameter = piece ? piece->TryGetOwnParameter<SwappableFeatureParameter>() : nullptr;
    // A timeout of 0 means that the selection never expires. Otherwise the age must exceed it:
    // with 5000 ms and a selection at 1000 ms, it still holds at 6000 ms and expires at 6001 ms.
    return parameter && parameter->SelectionTimeout &&
           parameter->SelectionTimeout < (game.CurrentTime() - interaction.selectedAt).Milliseconds();
}

void ISelectionBoardComponent::Process(Interaction& interaction) {
    // `isActive` holds back only the gestures that haven't begun to move pieces. Later states go
    // on regardless, so that locks are released and pieces are not left halfway. Swapping and
    // Swapping_Reverting fall to the default, since EndMove ends them.
    switch (interaction.state) {
    case Interaction::State::BeforeSelection:
        if (isActive) SetSelection(interaction);
        break;
    case Interaction::State::BeforeSwap:
        if (isActive) SetSwap(interaction);
        break;
    case Interaction::State::Swapped: BeginCheck(interaction); break;
    case Interaction::State::SwapChecking: EndCheck(interaction); break;
    case Interaction::State::Swapping_Reverted: EndSwapping(interaction); break;
    default: break;
    }
}

// Taps

bool ISelectionBoardComponent::CanTap(CellPosition position) const { return GetTapObject(position) != nullptr; }

bool ISelectionBoardComponent::IsAllowDoubleTap(CellPosition position) const {
    const ICellObject* piece = GetTapObject(position);
    const auto* health = piece ? piece->GetComponent<IHealthCellObjectComponent>() : nullptr;
    // A dry run with DoubleTap damage: it tells whether a double tap would have an effect on the
    // piece at this position.
    return health && health->DryApplyDamage(Damage(0, DamageType::DoubleTap, 1)).Result.DamageApplied;
}

Cell* ISelectionBoardComponent::FindTappedCell(const Interaction& interaction) const {
    Cell* cell = game.Board().GetCell(interaction.tapped);
    // Cells are locked while pieces swap between them, so a tap that is processed during that time
    // finds no cell.
    return cell && cell->IsActive() && !cell->IsLocked() ? cell : nullptr;
}

void ISelectionBoardComponent::SetSelection(Interaction& interaction) {
    // Without a selection step, a single tap already acts as a double tap. The interaction ends
    // whether or not anything was hit.
    if (Cell* cell = FindTappedCell(interaction)) DoubleTap(interaction, *cell);
    ResetSelection(interaction);
}

void ISelectionBoardComponent::DoubleTap(Interaction& interaction, Cell& cell) {
    const CellPosition position = cell.Position();
    if (tapFilter && !tapFilter->CheckCellPosition(position)) return;
    if (ICellObject* piece = interaction.TapObject1()) FireTapEvent(*piece, false);
    Tapped.Raise(position);
    DoubleTapped.Raise(position);
    if (!Hit(&cell, Damage(game, DamageType::DoubleTap, 1))) return;
    // FinishUserAction puts its token into the cell at `from`, so this must be set first. A tap
    // that hits nothing has returned above and doesn't count as a user action.
    interaction.from = position;
    FinishUserAction(interaction);
}

void ISelectionBoardComponent::FireTapEvent(ICellObject& piece, bool isFirstTap) {
    // The first tap reports the master of a piece, the second one the touched piece itself.
    const ICellObject* touched = isFirstTap && piece.Master() ? piece.Master() : &piece;
    game.EventBus().FireEvent(TapEvent(touched->Id(), isFirstTap));
}

// Swaps

bool ISelectionBoardComponent::CanSwap(CellPosition from, CellPosition to) const {
    // The rules for a swap: both cells are active, not of type Bank and not reserved as a target;
    // at least one holds a swappable piece; and whatever each cell holds may leave it.
    const auto isAvailable = [&](CellPosition position) {
        const Cell* cell = game.Board().GetCell(position);
        if (!cell || !cell->IsActive()) return false;
        const auto* type = cell->GetComponent<ICellTypeCellComponent>();
        return !(type && type->Type() == CellType::Bank) && !(targets && targets->IsReserved(position));
    };
    if (!isAvailable(from) || !isAvailable(to)) return false;
    ICellObject *first = GetSwapObject(from), *second = GetSwapObject(to);
    if (!first && !second) return false;
    // A single piece needs room in the other cell, which may hold something that can't be swapped.
    if (!second && !game.Board().GetCell(to)->CanAttach(*first)) return false;
    if (!first && !game.Board().GetCell(from)->CanAttach(*second)) return false;
    return CanLeave(from, to, first) && CanLeave(to, from, second);
}

bool ISelectionBoardComponent::CanLeave(CellPosition from, CellPosition to, ICellObject* piece) const {
    // A piece needs a free way in its own direction, so swapping two pieces checks both
    // directions, and moving a single piece checks one. An empty side only has to be free of swap
    // blockers, because GetSwapObject may also have found nothing due to a blocker.
    if (piece) return CanBeSwapped(piece) && CanCross(from, to);
    return !game.Board().GetCell(from)->GetComponent<IParametersComponent>()->Exist<SwapBlockerFeatureParameter>();
}

// Rejects pieces that are gone, moving or locked. The move lock matters between BeginCheck and
// EndCheck: it keeps a piece whose swap is still being judged from being swapped again.
bool ISelectionBoardComponent::CanBeSwapped(ICellObject* piece) const {
    if (!piece || piece->IsReleased() || piece->Owner()->IsLocked()) return false;
    const auto* flow = piece->Owner()->GetComponent<IGravityFlowCellComponent>();
    if (flow && flow->IsLocked()) return false;
    const auto* move = MoveOf(piece);
    return move && piece->GetComponent<IMassCellObjectComponent>() && !move->IsLocked() && !move->IsMoving();
}

bool ISelectionBoardComponent::CanCross(CellPosition from, CellPosition to) const {
    if (!AreNeighbours(from, to)) return false;
    const INode* target = topology->GetNode(to);
    // Only a locked edge to the target blocks the way. If the node has no direct edge to the
    // target, the way counts as free.
    return std::ranges::none_of(topology->GetNode(from)->DirectConnections(),
                                [&](const IEdge* edge) { return &edge->To == target && edge->IsLocked(); });
}

void ISelectionBoardComponent::SetSwap(Interaction& interaction) {
    if (!CanSwap(interaction.from, interaction.to)) {
        // The state stays BeforeSwap here, so a swipe made during another swap waits for its turn
        // instead of being refused.
        if (IsSwapping()) return; // tried again in the next tick
        FireSwipeEvent(interaction, false, false);
        Swap.Raise(interaction);
        return ResetSelection(interaction);
    }
    interaction.state = Interaction::State::Swapping;
    const auto fusionOf = [](ICellObject* piece) {
        return piece ? piece->GetComponent<IFusionCellObjectComponent>() : nullptr;
    };
    // A fusion replaces the swap: no pieces are moved, nothing is checked or moved back, and it
    // counts as a user action at once.
    if (TryFuseWith(fusionOf(interaction.SwapObject1()), fusionOf(interaction.SwapObject2()))) {
        ResetSelection(interaction);
        FinishUserAction(interaction);
    } else {
        BeginSwap(interaction, Interaction::State::Swapped);
        FireSwipeEvent(interaction, true, false);
    }
    Swap.Raise(interaction);
    isSwapping = true; // after a fusion, true until the next swap has ended; replays depend on that
}

void ISelectionBoardComponent::BeginSwap(Interaction& interaction, Interaction::State finalState) {
    interaction.swapLock = std::make_shared<ReleasableLock>();
    for (Cell* cell : {interaction.Cell1(), interaction.Cell2()})
        if (!cell->TryLock(interaction.swapLock)) Debug::Warning("Fix me asap can't lock!");

    // Two pieces keep their offset while views animate the swap. A single piece moves into the empty cell.
    ICellObject* const pieces[] = {interaction.SwapObject1(), interaction.SwapObject2()};
    const bool hasTwoPieces = pieces[0] && pieces[1];
    // With `from` (2,3) and `to` (3,3), the offset is (-1,0). A single piece at `from` then moves
    // by (1,0), and a single piece at `to` by (-1,0).
    const FixedVector2 offset =
        hasTwoPieces ? FixedVector2() : ToFixedVector(ToDirection(interaction.from - interaction.to));
    const DeltaTime time = finalState == Interaction::State::Swapped ? times.SwapTime.Value() : RevertTime();
    // Counts the finish handlers still to come. CanSwap has made sure that there is at least one
    // piece.
    interaction.movingPieces = hasTwoPieces ? 2 : 1;
    for (ICellObject* piece : pieces) {
        if (!piece) continue;
        IMoveCellObjectComponent::Handlers handlers;
        // The handler keeps a reference to the interaction, which must therefore live until the
        // last piece has arrived.
        handlers.OnFinish = [this, &interaction, finalState, piece](IMoveCellObjectComponent& move) {
            EndMove(interaction, finalState, *piece, move);
        };
        MoveOf(piece)->StartMove(MoveCause,
                                 std::make_unique<LineTrajectory>(FixedVector2(), piece == pieces[0] ? -offset : offset,
                                                                  Fixed(time.Milliseconds(), 1000), Trajectory::Linear,
                                                                  true),
                                 std::move(handlers));
    }
    // Kept so that ExchangePieces can tell whether one of these pieces was released on the way.
    interaction.swapped1 = pieces[0];
    interaction.swapped2 = pieces[1];
}

void ISelectionBoardComponent::EndMove(Interaction& interaction, Interaction::State finalState,
                                       const ICellObject& piece, IMoveCellObjectComponent& move) {
    SwapFinished.Raise(piece.Id());
    if (!move.IsReleased()) move.SetOffset({});
    // With two pieces, the first to arrive only lowers the count from 2 to 1. The last one
    // exchanges them while the cells are still locked, then frees the cells and moves the state
    // on.
    if (--interaction.movingPieces == 0) {
        ExchangePieces(interaction);
        interaction.swapLock->Release();
        interaction.state = finalState;
    }
    if (finalState == Interaction::State::Swapped) OnSwapped(interaction);
}

void ISelectionBoardComponent::ExchangePieces(Interaction& interaction) {
    const auto isReleased = [](const ICellObject* piece) { return piece && piece->IsReleased(); };
    // If either piece was released during the movement, nothing is exchanged and the remaining
    // piece stays in its cell.
    if (!isReleased(interaction.swapped1) && !isReleased(interaction.swapped2)) {
        ICellObject *first = interaction.SwapObject1(), *second = interaction.SwapObject2();
        if (first && second)
            Cell::Swap(*first, *second);
        else if (first)
            interaction.Cell2()->Attach(*first);
        else if (second)
            interaction.Cell1()->Attach(*second);
    }
    // From here on, `swapped1` is what now lies at `from`, usually the former second piece.
    // EndCheck compares against this.
    interaction.swapped1 = interaction.SwapObject1();
    interaction.swapped2 = interaction.SwapObject2();
}

void ISelectionBoardComponent::OnSwapped(Interaction& interaction) {
    // True only after the last piece has arrived. BeginCheck comes before the match check, so that
    // damage caused by the match is already seen by its subscriptions.
    if (interaction.state == Interaction::State::Swapped) BeginCheck(interaction);
    if (match) match->ForceCheckMatch();
}

// Holds the pieces in place until EndCheck in a later tick, and notes in `wasHit` whether either
// cell receives damage in the meantime. The lock is on the movement of the pieces, not on the
// cells.
void ISelectionBoardComponent::BeginCheck(Interaction& interaction) {
    interaction.swapLock = std::make_shared<ReleasableLock>();
    for (ICellObject* piece : {interaction.swapped1, interaction.swapped2})
        if (auto* move = MoveOf(piece)) move->AddLock(interaction.swapLock);
    for (Cell* cell : {interaction.Cell1(), interaction.Cell2()})
        if (auto* health = cell->GetComponent<IHealthCellComponent>())
            interaction.hitConnections +=
                health->DamageReceived.Subscribe([&interaction](const Damage&) { interaction.wasHit = true; });
    interaction.state = Interaction::State::SwapChecking;
}

void ISelectionBoardComponent::EndCheck(Interaction& interaction) {
    ICellObject *first = interaction.SwapObject1(), *second = interaction.SwapObject2();
    // Released before anything else, because CanSwap below refuses pieces with a locked movement
    // and the swap could then never be moved back.
    interaction.swapLock->Release();
    interaction.hitConnections.Clear();
    const auto hitPiece = [&](const ICellObject* piece, const ICellObject* swapped, Cell* cell) {
        // A cell is hit only if it still holds the piece that the swap brought there. A piece that
        // has since been replaced or released must not pass the hit on to another one.
        if (piece && piece == swapped && !piece->IsReleased() && Hit(cell, Damage(game, DamageType::Swipe, 1)))
            interaction.wasHit = true;
    };
    hitPiece(first, interaction.swapped1, interaction.Cell1());
    hitPiece(second, interaction.swapped2, interaction.Cell2());

    // Damage from a match during the check and a successful Swipe hit count alike: either one
    // makes the swap final.
    if (interaction.wasHit) {
        FinishUserAction(interaction);
        return EndSwapping(interaction);
    }
    // Moving back is a swap in the other direction: a swipe from A to B now runs from B to A, and
    // BeginSwap needs no special case. If it isn't possible, the pieces stay where they are, and
    // no user action is counted.
    std::swap(interaction.from, interaction.to);
    if (!CanSwap(interaction.from, interaction.to)) {
        Debug::Warning("Failed to roll back swipe");
        return EndSwapping(interaction);
    }
    interaction.state = Interaction::State::Swapping_Reverting;
    BeginSwap(interaction, Interaction::State::Swapping_Reverted);
    FireSwipeEvent(interaction, true, true);
}

void ISelectionBoardComponent::EndSwapping(Interaction& interaction) {
    ResetSelection(interaction);
    isSwapping = false;
}

// Must be called before the pieces are exchanged, as the ids are read from the cells. If P at A
// was swapped with Q at B, the first event names A, B, P, Q. The reverse one names A, B, Q, P,
// since Q lies at A by then.
void ISelectionBoardComponent::FireSwipeEvent(const Interaction& interaction, bool isValid, bool isReverse) {
    const auto idOf = [](const ICellObject* piece) { return piece ? piece->Id() : ObjectId::Invalid; };
    SwipeEvent event(isValid, isReverse, interaction.from, interaction.to, idOf(interaction.SwapObject1()),
                     idOf(interaction.SwapObject2()));
    if (isReverse) { // the event has the same order as that of the first swipe
        std::swap(event.From, event.To);
        std::swap(event.ObjectA, event.ObjectB);
    }
    game.EventBus().FireEvent(event);
}

void ISelectionBoardComponent::FinishUserAction(Interaction& interaction) {
    // The board counts as disturbed even if no token can be built. The token is attached to the
    // cell at `from` and released at once, so it leaves no lasting piece behind.
    stability->Disturb();
    ICellObject* token = game.Factory().Build(*UserActionTokenCellObjectData::Instance());
    if (!token) return;
    interaction.Cell1()->Attach(*token);
    token->Release();
}

void ISelectionBoardComponent::AddState(StateDigest& digest) const {
    for (const Interaction* interaction : interactions) {
        // The number of the state goes into the digest, so renumbering the states changes the
        // digests of otherwise equal games.
        digest.Add(static_cast<int>(interaction->state));
        digest.Add(interaction->wasHit);
        for (const CellPosition position : {interaction->tapped, interaction->from, interaction->to}) {
            digest.Add(position.X);
            digest.Add(position.Y);
        }
    }
    digest.Add(isActive);
    digest.Add(isSwapping);
}

// Select, then swap

void SelectThenSwapComponent::SetSelection(Interaction& interaction) {
    // The waiting interaction is reused, so `from` still holds the earlier selection. After (2,3)
    // is selected, a tap on (2,3) acts as a double tap, one on (2,4) asks for a swap, and one on
    // (5,5) selects that cell instead.
    Cell* cell = FindTappedCell(interaction);
    if (!cell) return ResetSelection(interaction);
    if (cell == interaction.Cell1()) {
        DoubleTap(interaction, *cell);
        return ResetSelection(interaction);
    }

    const CellPosition tapped = cell->Position();
    if (interaction.SwapObject1() && AreNeighbours(interaction.from, tapped)) {
        if (swapFilter && !(swapFilter->CheckCellPosition(interaction.from) && swapFilter->CheckCellPosition(tapped)))
            return ResetSelection(interaction);
        interaction.to = tapped;
        // The swap itself starts in the next tick, by the same path as a swipe.
        interaction.state = Interaction::State::BeforeSwap;
        return;
    }
    // Set again at each try, so the timeout counts from the moment the piece is really selected,
    // not from the tap.
    interaction.selectedAt = game.CurrentTime();
    if (!CanBeSwapped(GetSwapObject(tapped))) return; // tried again until the piece can be swapped
    interaction.from = tapped;
    interaction.tapped = CellPosition::Invalid;
    interaction.state = Interaction::State::Selected;
    SelectionChanged.Raise(tapped);
}

} // namespace Puzzle::Match3
