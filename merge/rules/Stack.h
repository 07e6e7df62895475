#pragma once

#include "merge/rules/Board.h"

namespace MergeGame {

/// Item that the player has got, but not put on the board yet.
struct StackItemInfo {
    ObjectType Type = ObjectType::None;
    int ObjectStage = 0;
    /// True while the item still flies to the stack, and can't be taken. Not saved, so that it is on the stack after a
    /// restart.
    bool Reserved = false;

    void Describe(Base::Fields& f) {
        f("ObjectType", Type);
        f("ObjectStage", ObjectStage);
    }
};

struct StackData {
    struct StackSave {
        std::vector<StackItemInfo> StackSaveInfos; // the last one lies on top
        void Describe(Base::Fields& f) { f("StackSaveInfos", StackSaveInfos); }
    };
    StackSave Save;
    void Describe(Base::Fields& f) { f("Save", Save); }
};

/// Stack of items beside the board. A tap moves the top item to a free cell.
class StackLogic {
public:
    /// Items that were still reserved when the game was closed are now on the stack.
    StackLogic(BoardLogic& board, const StackData& data) : board(board), items(data.Save.StackSaveInfos) {
        ReleaseAll();
    }

    /// Raised when the items have changed. They should be saved together with the board.
    Base::Signal<> Changed;

    /// Returns the number of items that can be taken: without those that still fly, and those that this version of the
    /// game doesn't know.
    int CountInStack() const;
    /// Returns the top item that can be taken, or null.
    const StackItemInfo* TryPeek() const;
    void Push(const StackItemInfo& item);
    /// Must be called when an item has arrived: moves it to the top. Does nothing if no such item is reserved.
    void ReleaseReserved(ObjectType type, int stage);
    void ReleaseAll();

    void OnStackClicked();
    StackData CollectData() const { return {{items}}; }

private:
    bool CanBeTaken(const StackItemInfo& item) const;

    BoardLogic& board;
    std::vector<StackItemInfo> items;
};

} // namespace MergeGame
