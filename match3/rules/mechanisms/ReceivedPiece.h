#pragma once

#include "match3/rules/elements/Element.h"

#include <string>
#include <string_view>

namespace Puzzle::Match3 {

/// A piece that artifact receivers take off the board, as soon as nothing protects it there any more.
class IReceivedPiece : public IElement {
public:
    mutable Base::Signal<> Damaged; // it is taken

    bool CanBeAttachedTo(const Cell& cell) const override;
    bool CanAttachSibling(const ICellObject& sibling) const override;
    void SetSibling(ICellObject& newSibling, Cell* previousOwner) override;

protected:
    explicit IReceivedPiece(const Origin& origin);

    /// How long it takes: from its arrival, and from the moment when it is no longer protected.
    virtual DeltaTime ReceiveDelay() const = 0;
    virtual DeltaTime UncoverDelay() const { return ReceiveDelay(); }

    /// Just before it dies.
    virtual void OnReceived() {}

    void OnChangeOwner(Cell* oldOwner, Cell* newOwner) override;

private:
    void WatchProtection(const ICellObject& cover);
    void TryRelease();

    IRichSeekerTargetCellObjectComponent* seekerTarget;
    Base::Connections protection;
};

/// Levels with such pieces need receivers, in other cells than theirs.
void CheckReceivers(const Game& game, std::string_view piece, const std::string& together, const std::string& missing,
                    ProblemList& reporter);

} // namespace Puzzle::Match3
