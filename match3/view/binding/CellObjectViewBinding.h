#pragma once

#include "match3/view/binding/ViewBinding.h"
#include "puzzle/board/Board.h"

namespace Puzzle::Match3 {

class GameViewBinding;
enum class Direction : std::uint8_t;
struct MatchHint;

/// The view of something that stands in a cell.
class CellObjectViewBinding : public ViewOf<ICellObject> {
public:
    Puzzle::CellPosition CellPosition() const { return cellPosition; }
    /// Where its cell stands in the view of the board.
    Base::Vector3 CellViewPosition() const { return cellViewPosition; }

    GameViewBinding& Game() const { return *game; }
    void SetParent(GameViewBinding& newGame) { game = &newGame; }

    /// The thing has come to another cell.
    void OwnerChanged();

    /// Destroys the view and returns true. Returns false if the view `GoesLater`: then it is updated until it calls
    /// `Finish`.
    virtual bool SmartDestroy() {
        if (GoesLater()) return false;
        Destroy();
        return true;
    }
    /// It goes at once, also when the rules still have what it shows.
    void Finish();

    // What the board tells it to show. A kind that does not know it does nothing.

    virtual void Tap() {}
    /// It changes places with its neighbour, passing over or under that, or they change back.
    virtual void Swap(Direction /*direction*/, bool /*isUpper*/, bool /*isReverse*/) {}
    virtual void FailSwap(Direction /*direction*/) {}
    /// Answers how long it takes once; it goes on until it is stopped.
    virtual DeltaTime PlayHint(const MatchHint& /*hint*/) { return DeltaTime::Zero; }
    virtual void StopHint() {}
    /// It slides to the other cell, where it is really put just before the end is told.
    virtual void ReshufflePlay(Puzzle::CellPosition /*from*/, Puzzle::CellPosition /*to*/, DeltaTime /*duration*/) {}
    virtual void ReshuffleFinish() {}

protected:
    /// Whether the view still has something to show after the rules have removed its object.
    virtual bool GoesLater() const { return false; }
    void OnInit() override { FindCell(); }
    virtual void OnChangedCell() {}

private:
    void FindCell();

    GameViewBinding* game = nullptr;
    Puzzle::CellPosition cellPosition;
    Base::Vector3 cellViewPosition;
};

/// The view of one of the rules of the board, a cell or a border; the owner is the view of that.
template <class T, class TOwnerView>
class ComponentViewBinding : public ViewOf<T> {
public:
    TOwnerView& Owner() const { return *owner; }
    void SetParent(TOwnerView& newOwner) { owner = &newOwner; }

private:
    TOwnerView* owner = nullptr;
};

class BoardViewBinding;
/// Such as that of gravity or hints.
using BoardComponentViewBinding = ComponentViewBinding<IBoardComponent, BoardViewBinding>;

} // namespace Puzzle::Match3
