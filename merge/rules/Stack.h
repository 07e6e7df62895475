#pragma once

#include "merge/rules/Board.h"

namespace MergeGame {

/// An item that the player has won and not yet put on the board.
struct StackItemInfo {
    ObjectType Type = ObjectType::None;
    int ObjectStage = 0;
    /// Still flies to the pile, so it cannot be taken. Is not saved: what was won is never lost.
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

/// The pile beside the board. A tap brings its top item to a free cell.
class StackLogic {
public:
    /// What was on its way when the game was closed has landed.
    StackLogic(BoardLogic& board, const StackData& data) : board(board), items(data.Save.StackSaveInfos) {
        ReleaseAll();
    }

    /// What lies there has changed, and should be saved together with the board.
    Base::Signal<> Changed;

    /// Without those that still fly, and those that only another version of the game knows.
    int CountInStack() const;
    /// The top one, or none.
    const StackItemInfo* TryPeek() const;
    void Push(const StackItemInfo& item);
    /// The item has landed: it lies on top now. Nothing happens when no such item is on its way.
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
