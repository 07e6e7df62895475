/*
 * Keeps one current colour for each of two kinds of elements, as an index into a shuffled list of
 * the level's colours. OnInit() builds the list and takes the starting index from elements on the
 * board. Taps and swaps record whether a deferred piece took part, and the following update of the
 * moves reads that flag: it either shifts both cycles at once or leaves this to the next stable
 * board. Shift() announces the new colour through ColorChange and does not touch the elements
 * itself. The component for single pieces at the end has its own list and is independent of this.
 */
#include "match3/rules/spawning/ColorProvider.h"

#include "base/Find.h"
#include "match3/rules/board/Chip.h"
#include "match3/rules/movement/Stability.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/Objective.h"
#include "match3/rules/playing/Selection.h"
#include "match3/rules/spawning/GlobalEmitConfigure.h"
#include "puzzle/game/StateDigest.h"

#include <algorithm>

namespace Puzzle::Match3 {

void IGlobalColorBoardComponent::OnInit() {
    BoardComponent::OnInit();
    Board& board = *Owner();
    connections += board.GetComponent<IStabilityBoardComponent>()->BoardStabilityChanged.Subscribe(
        [this](bool isStable) { OnStabilityChanged(isStable); });
    const auto* objectives = board.GetComponent<ILevelObjectivesBoardComponent>();
    if (const ILevelObjective* moves = objectives ? objectives->UserActionObjective() : nullptr)
        connections += moves->Updated.Subscribe([this](auto& updated, auto*) { OnMovesUpdated(updated.Progress()); });
    if (auto* selection = board.GetComponent<ISelectionBoardComponent>()) {
        connections += selection->Tapped.Subscribe([this, selection](CellPosition position) {
            // Each tap or swap overwrites the flag, so the latest gesture counts.
            hasDeferredInteraction = IsDeferred(selection->GetTapObject(position));
        });
        connections += selection->Swap.Subscribe([this](const UserInteractionData& swap) {
            // Either of the two pieces can defer the change. Where a cell has no swap object, its
            // tap object is checked instead.
            hasDeferredInteraction = IsDeferred(swap.SwapObject1() ? swap.SwapObject1() : swap.TapObject1()) ||
                                     IsDeferred(swap.SwapObject2() ? swap.SwapObject2() : swap.TapObject2());
        });
    }
    // The list must be complete and shuffled first, because the next call stores indices into it.
    PrepareColors();
    StartWithColorsOfBoard();
}

void IGlobalColorBoardComponent::PrepareColors() {
    const auto* configuration = Owner()->GetComponent<IGlobalEmitConfigureBoardComponent>();
    if (!configuration) return;
    // Duplicates are left out: searches by colour stop at the first match, so GetNext() would
    // never get past a second copy.
    for (const Color color : configuration->GetPresetsColors())
        if (!Base::Contains(colors, color)) colors.push_back(color);
    game.RandomShuffle(colors);
}

void IGlobalColorBoardComponent::StartWithColorsOfBoard() {
    for (Cell& cell : Owner()->AllCells())
        for (Cycle& cycle : cycles) {
            const auto* object = dynamic_cast<const ISharedColorCellObject*>(cell.FindCellObject(cycle.Kind));
            if (!object) continue;
            // A colourless element in a running level needs a first colour. Shift() moves the
            // index from -1 to 0 and announces that colour. Without handlers nobody would apply
            // it, so the index stays at -1.
            if (!game.IsEditorMode() && object->Color().IsColorless() && cycle.Index < 0) {
                if (ColorChange.HasHandlers()) Shift(cycle);
                continue;
            }
            const auto found = std::ranges::find(colors, object->Color());
            // If several elements of a kind are found, the last one decides. A colour outside the
            // list gives -1, so the next shift starts with the first colour.
            cycle.Index = found == colors.end() ? -1 : static_cast<int>(found - colors.begin());
        }
}

void IGlobalColorBoardComponent::OnMovesUpdated(int newRemainingMoves) {
    // False for added moves, and for the first update of a level, because `remainingMoves` is 0 until then.
    const bool isMoveSpent = newRemainingMoves < remainingMoves;
    remainingMoves = newRemainingMoves;
    if (!isMoveSpent) return;
    // A second move before the board is stable ends the wait. The colours then change once for both moves.
    const bool mustWait = !waitForStable && hasDeferredInteraction;
    // Example: 20 moves are left and a deferred piece is tapped. The update to 19 only sets
    // `waitForStable`, and the next stable board shifts the colours. If an update to 18 comes
    // before that, they shift right here.
    if (!mustWait)
        for (Cycle& cycle : cycles) Shift(cycle);
    waitForStable = mustWait;
}

void IGlobalColorBoardComponent::OnStabilityChanged(bool isStable) {
    if (!isStable || !waitForStable) return;
    // Clearing both flags makes later stable boards leave the colours alone, and a move without a
    // new deferred gesture shift them at once.
    waitForStable = hasDeferredInteraction = false;
    for (Cycle& cycle : cycles) Shift(cycle);
}

bool IGlobalColorBoardComponent::IsDeferred(const ICellObject* object) const {
    return object && Base::Contains(feature.DeferredTypes, object->TypeId());
}

void IGlobalColorBoardComponent::Shift(Cycle& cycle) {
    // With four colours, index 3 goes back to 0, and -1 becomes 0. An empty list gives -1, and
    // handlers then receive the colourless default.
    cycle.Index = colors.empty() ? -1 : (cycle.Index + 1) % static_cast<int>(colors.size());
    ColorChange.Raise(cycle.Kind, cycle.Index < 0 ? Color() : colors[static_cast<std::size_t>(cycle.Index)]);
}

// Only looks the colour up; the cycles do not change.
Color IGlobalColorBoardComponent::GetNext(Color current) const {
    const auto found = std::ranges::find(colors, current);
    if (found == colors.end()) return Color();
    return found + 1 == colors.end() ? colors.front() : found[1];
}

void IGlobalColorBoardComponent::AddState(StateDigest& digest) const {
    for (const Cycle& cycle : cycles) digest.Add(cycle.Index);
    digest.Add(remainingMoves);
    digest.Add(hasDeferredInteraction);
    digest.Add(waitForStable);
}

void IGlobalColorCellObjectComponent::SetColor(Match3::Color color) {
    // The new colour is stored before the signal, so handlers already read it from Color().
    // Setting the same colour again raises nothing.
    if (std::exchange(Data().Color, color) != color) ColorChanged.Raise(color);
}

Color IGlobalColorCellObjectComponent::ShiftColor() {
    if (Colors.empty()) return Data().Color;
    const auto current = std::ranges::find(Colors, Data().Color);
    // False for the last colour and for one that is not in the list; both continue with the first.
    // In a list of one, its colour is set again, so no signal is raised.
    const bool hasNext = current != Colors.end() && current + 1 != Colors.end();
    SetColor(hasNext ? current[1] : Colors.front());
    return Data().Color;
}

} // namespace Puzzle::Match3
