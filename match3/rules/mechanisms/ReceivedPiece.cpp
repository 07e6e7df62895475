/*
 * Lets a piece be collected from a receiver once nothing covers it. Arrival in a cell and the
 * death of a cover each start a timer, and both timers end in TryRelease, which checks the
 * conditions anew. CheckReceivers validates levels separately and needs no piece object.
 */
#include "match3/rules/mechanisms/ReceivedPiece.h"

#include "match3/rules/elements/Parameters.h"
#include "match3/rules/mechanisms/Artifacts.h"
#include "match3/rules/movement/Mass.h"
#include "match3/rules/movement/Move.h"
#include "match3/rules/spawning/GlobalEmitConfigure.h"

namespace Puzzle::Match3 {

namespace {

// An object without the layer parameter is on no layer.
bool IsOnLayer(const ICellObject& object, LayerType layer) {
    const auto* layers = object.TryGetParameter<LayerFeatureParameter>();
    return layers && layers->HasLayer(layer);
}

bool IsBox(const ICellObject& object) { return IsOnLayer(object, LayerType::Box); }

/// Whether an object keeps the piece in its cell from being collected.
bool IsCover(const ICellObject& object) { return !object.IsDead() && IsOnLayer(object, LayerType::Protection); }

bool HoldsAny(const Cell& cell, const auto& test) {
    for (const ICellObject* object : cell.Objects())
        if (test(*object)) return true;
    return false;
}

} // namespace

IReceivedPiece::IReceivedPiece(const Origin& origin) : IElement(origin) {
    Add<IMassCellObjectComponent>(true);
    Add<IMoveCellObjectComponent>();
    seekerTarget = Add<IRichSeekerTargetCellObjectComponent>();
}

// Together with CanAttachSibling this keeps pieces and boxes apart in both directions: here the
// piece comes to a box, there the box comes to the piece.
bool IReceivedPiece::CanBeAttachedTo(const Cell& cell) const {
    return !HoldsAny(cell, IsBox) && IElement::CanBeAttachedTo(cell);
}

bool IReceivedPiece::CanAttachSibling(const ICellObject& sibling) const {
    return !IsBox(sibling) && IElement::CanAttachSibling(sibling);
}

void IReceivedPiece::OnChangeOwner(Cell* oldOwner, Cell* newOwner) {
    IElement::OnChangeOwner(oldOwner, newOwner);
    // Drops the covers of the old cell, whose death would otherwise still start a timer for this
    // piece.
    protection.Clear();
    if (!newOwner || game.IsEditorMode()) return;

    // Hits don't destroy the piece, so any number of seekers may aim at it. But while one is on its way, its next layer
    // counts, which adds less value to the cells below the piece.
    if (!oldOwner)
        seekerTarget->BeginWithFirstLayer(std::make_shared<RichSeekerLayerValidator>(*this, [](int) { return true; }));
    // The lower the piece lies, the more it is worth to seekers.
    if (const auto* layers = TryGetParameter<RichSeekerTargetFeatureParameter>(); layers && !layers->Data.empty())
        seekerTarget->Priority = layers->Data.back().PriorityInTargets * (10 - newOwner->Position().Y);
    // Covers that come later are watched through SetSibling.
    for (const ICellObject* object : newOwner->Objects()) WatchProtection(*object);
    // The timer starts even under a cover. TryRelease then does nothing, and the death of the
    // cover starts another one.
    if (IArtifactReceiverCellObject::IsIn(newOwner)) After(ReceiveDelay(), "receive", [this] { TryRelease(); });
}

void IReceivedPiece::SetSibling(ICellObject& newSibling, Cell* previousOwner) {
    IElement::SetSibling(newSibling, previousOwner);
    if (!game.IsEditorMode()) WatchProtection(newSibling);
}

void IReceivedPiece::WatchProtection(const ICellObject& cover) {
    if (!IsCover(cover)) return;
    protection += cover.Died.Subscribe([this] { After(UncoverDelay(), "receive", [this] { TryRelease(); }); });
}

void IReceivedPiece::TryRelease() {
    // During the delay the piece may have died, moved or been covered again. With two covers, the
    // death of the first leads here too, and the second still blocks.
    if (IsDead() || !IArtifactReceiverCellObject::IsIn(Owner()) || HoldsAny(*Owner(), IsCover)) return;
    Damaged.Raise();
    OnReceived();
    game.InternalInvoke([this] { Die(); });
}

void CheckReceivers(const Game& game, std::string_view piece, const std::string& sameCellError,
                    const std::string& noReceiverError, ProblemList& reporter) {
    bool hasPiece = false;
    for (const Cell& cell : game.Board().AllCells()) {
        if (!HoldsAny(cell, [&](const ICellObject& object) { return object.TypeId().Id == piece; })) continue;
        hasPiece = true;
        if (!IArtifactReceiverCellObject::IsIn(&cell)) continue;
        reporter.Error(sameCellError);
        // One report is enough, and hasPiece is already set, so the rest of the board needn't be
        // searched.
        break;
    }
    // Pieces may also come only from the default preset, so a board without them can still need a
    // receiver.
    if (const auto* spawning = game.Board().GetComponent<IGlobalEmitConfigureBoardComponent>())
        for (auto& chance : spawning->DefaultPreset().Chances)
            hasPiece |= chance->ObjectPattern && chance->ObjectPattern->TypeId() == piece;
    if (hasPiece && IArtifactReceiverCellObject::CountOn(game.Board()) == 0) reporter.Error(noReceiverError);
}

} // namespace Puzzle::Match3
