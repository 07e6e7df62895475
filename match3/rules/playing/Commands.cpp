/*
 * Passes the player's swipes, taps and drags to the selection component, and drops them while
 * input is locked. A swipe may first be shifted by one step if it began in a hole beside a piece.
 * A separate command writes the owners of the held stability locks to the log.
 */
#include "match3/rules/playing/Commands.h"

#include "base/Text.h"
#include "match3/rules/movement/Stability.h"
#include "match3/rules/playing/Selection.h"
#include "match3/rules/playing/UserInputLock.h"
#include "puzzle/diagnostics/Debug.h"

#include <stdexcept>
#include <string>

namespace Puzzle::Match3 {

namespace {

/// Returns the component that handles gestures, or null while the player's input is locked.
ISelectionBoardComponent* FindSelection(Game& game) {
    auto* selection = game.Board().GetComponent<ISelectionBoardComponent>();
    // Rules without a selection are a setup error and throw; locked input is a normal state and
    // gives null.
    if (!selection) throw std::logic_error("The rules have no selection");
    const auto* lock = game.Board().GetComponent<IUserInputLockBoardComponent>();
    return lock && lock->IsLocked() ? nullptr : selection;
}

} // namespace

void SwipeCommandFeature::Execute(Game& game, const SwipeCommand& command) const {
    auto* selection = FindSelection(game);
    if (!selection) return;
    const CellOffset correction = GetSwipeCorrection(game.Board(), command);
    // Both ends move by the same offset, so the swipe keeps its direction and length.
    selection->Swipe(command.Pos1 + correction, command.Pos2 + correction);
}

CellOffset SwipeCommandFeature::GetSwipeCorrection(const Board& board, const SwipeCommand& swipe) const {
    if (!IsBorderCorrectionEnabled.Value()) return {};
    const CellOffset step = swipe.Pos2 - swipe.Pos1;
    // Half a step leads from the centre of Pos1 to the middle of the border. With step (1, 0) and
    // start (0.4, 0.1), dx is -0.1 and dy is 0.1, so the squared distance 0.02 passes a threshold
    // of 0.2, whose square is 0.04.
    const float dx = swipe.StartSwipeOffset.x - static_cast<float>(step.X) * 0.5f;
    const float dy = swipe.StartSwipeOffset.y - static_cast<float>(step.Y) * 0.5f;
    const float threshold = BorderCorrectionThreshold.Value();
    // The comparison is strict, so a threshold of 0 corrects nothing. Its negated form also
    // rejects NaN.
    if (!(dx * dx + dy * dy < threshold * threshold)) return {};

    const auto isActive = [&](CellPosition position) {
        const Cell* cell = board.GetCell(position);
        return cell && cell->IsActive();
    };
    // A swipe from the hole (2, 3) to (3, 3) becomes one from (3, 3) to (4, 3), which therefore
    // must be active too.
    return !isActive(swipe.Pos1) && isActive(swipe.Pos2) && isActive(swipe.Pos2 + step) ? step : CellOffset();
}

void TapCommand::Execute(Game& game) const {
    if (auto* selection = FindSelection(game)) selection->Tap(Pos);
}

void DragCommand::Execute(Game& game) const {
    if (Pos == CellPosition::Invalid) return;
    if (auto* selection = FindSelection(game)) selection->Drag(Pos);
}

/// Returns a name for the log; for pieces with type, id and cell.
static std::string NameOf(const IEntity* owner) {
    if (!owner) return "no owner";
    // A component is named together with its piece, because its type alone would not tell which
    // cell is meant.
    if (const auto* piece = dynamic_cast<const ICellObject*>(owner)) return piece->ToString();
    const auto* component = dynamic_cast<const ICellObjectComponent*>(owner);
    if (!component || !component->Owner()) return owner->TypeId().ToString();
    return Base::Format("{0}CellObjectComponent [{1}]", owner->TypeId().Id, component->Owner()->ToString());
}

void StabilityInfoCommand::Execute(Game& game) const {
    const auto* stability = game.Board().GetComponent<IStabilityBoardComponent>();
    if (!stability) return Debug::Log("StabilityBoardComponent not found");
    Debug::Log([&] {
        std::string text = "LOCKS INFO :\n";
        for (const ILockToken* token : stability->GetLockedObjects())
            if (token->IsLocked()) text += NameOf(token->Owner()) + "\n";
        return text;
    });
}

} // namespace Puzzle::Match3
