#pragma once

#include "match3/view/binding/ViewBinding.h"
#include "puzzle/board/Board.h"

namespace Puzzle::Match3 {

class GameViewBinding;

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

    /// Asks it to go. One that has something to finish first answers false, goes on being told of steps, and calls
    /// `Finish` when it is done.
    virtual bool SmartDestroy() {
        Destroy();
        return true;
    }

protected:
    void Finish();
    void OnInit() override { FindCell(); }
    virtual void OnChangedCell() {}

private:
    void FindCell();

    GameViewBinding* game = nullptr;
    Puzzle::CellPosition cellPosition;
    Base::Vector3 cellViewPosition;
};

class BoardViewBinding;

/// The view of one of the board's own rules, such as gravity or hints.
class BoardComponentViewBinding : public ViewOf<IBoardComponent> {
public:
    BoardViewBinding& Owner() const { return *owner; }
    void SetParent(BoardViewBinding& board) { owner = &board; }

private:
    BoardViewBinding* owner = nullptr;
};

} // namespace Puzzle::Match3
