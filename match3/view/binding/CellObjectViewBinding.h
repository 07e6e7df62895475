#pragma once

#include "match3/view/binding/ViewBinding.h"
#include "puzzle/board/Board.h"

namespace Puzzle::Match3 {

class GameViewBinding;
enum class Direction : std::uint8_t;
struct MatchHint;

/// View of an object in a cell, such as a piece, a blocker or a tile.
class CellObjectViewBinding : public ViewOf<ICellObject> {
public:
    Puzzle::CellPosition CellPosition() const { return cellPosition; }
    /// Position of the object's cell, in coordinates of the board's view.
    Base::Vector3 CellViewPosition() const { return cellViewPosition; }

    GameViewBinding& Game() const { return *game; }
    void SetParent(GameViewBinding& newGame) { game = &newGame; }

    /// Called once after the view is created, and each time the object has moved to another cell.
    void OwnerChanged();

    /// Destroys the view and returns true. Returns false if OutlivesObject(): then the view is updated until it calls
    /// Finish().
    virtual bool SmartDestroy() {
        if (OutlivesObject()) return false;
        Destroy();
        return true;
    }
    /// Destroys the view at once, even if its object is still on the board. A second call does nothing.
    void Finish();

    // Reactions to events of the board. Views that have no animation for one do nothing.

    virtual void Tap() {}
    /// Plays the swap with the neighbour in `direction`. `isUpper`: this is the piece that the player has moved, and it
    /// passes in front of the other one. With `isReverse` both return after a swap that made no match.
    virtual void Swap(Direction /*direction*/, bool /*isUpper*/, bool /*isReverse*/) {}
    virtual void FailSwap(Direction /*direction*/) {}
    /// Plays the animation of a move hint until StopHint(). Returns the duration of one repetition.
    virtual DeltaTime PlayHint(const MatchHint& /*hint*/) { return DeltaTime::Zero; }
    virtual void StopHint() {}
    /// Slides the view from one cell to another. The rules move the object itself just before ReshuffleFinish() is
    /// called.
    virtual void ReshufflePlay(Puzzle::CellPosition /*from*/, Puzzle::CellPosition /*to*/, DeltaTime /*duration*/) {}
    virtual void ReshuffleFinish() {}

protected:
    /// Whether the view must play its end after its object has left the board. If so, it has to call Finish().
    virtual bool OutlivesObject() const { return false; }
    void OnInit() override { FindCell(); }
    virtual void OnChangedCell() {}

private:
    void FindCell();

    GameViewBinding* game = nullptr;
    Puzzle::CellPosition cellPosition;
    Base::Vector3 cellViewPosition;
};

/// View of a component of the board, of a cell or of a border. Owner() is the view of that board, cell or border.
template <class T, class TOwnerView>
class ComponentViewBinding : public ViewOf<T> {
public:
    TOwnerView& Owner() const { return *owner; }
    void SetParent(TOwnerView& newOwner) { owner = &newOwner; }

private:
    TOwnerView* owner = nullptr;
};

class BoardViewBinding;
/// View of a component of the board, such as gravity or move hints.
using BoardComponentViewBinding = ComponentViewBinding<IBoardComponent, BoardViewBinding>;

} // namespace Puzzle::Match3
