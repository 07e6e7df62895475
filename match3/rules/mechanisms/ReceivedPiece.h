#pragma once

#include "match3/rules/elements/Element.h"

#include <string>
#include <string_view>

namespace Puzzle::Match3 {

/// Piece that is collected when it lies on an artifact receiver and no other element in its cell protects it.
class IReceivedPiece : public IElement {
public:
    mutable Base::Signal<> Damaged; // the piece has been collected

    bool CanBeAttachedTo(const Cell& cell) const override;
    bool CanAttachSibling(const ICellObject& sibling) const override;
    void SetSibling(ICellObject& newSibling, Cell* previousOwner) override;

protected:
    explicit IReceivedPiece(const Origin& origin);

    /// Time until the piece is collected: after its arrival on a receiver, and after the loss of its protection.
    virtual DeltaTime ReceiveDelay() const = 0;
    virtual DeltaTime UncoverDelay() const { return ReceiveDelay(); }

    /// Called when the piece is collected, just before it dies.
    virtual void OnReceived() {}

    void OnChangeOwner(Cell* oldOwner, Cell* newOwner) override;

private:
    void WatchProtection(const ICellObject& cover);
    void TryRelease();

    IRichSeekerTargetCellObjectComponent* seekerTarget;
    Base::Connections protection;
};

/// Reports `noReceiverError` if the level has such pieces, but no receivers, and `sameCellError` if a piece and a
/// receiver share a cell.
void CheckReceivers(const Game& game, std::string_view piece, const std::string& sameCellError,
                    const std::string& noReceiverError, ProblemList& reporter);

} // namespace Puzzle::Match3
