#pragma once

#include "merge/rules/Control.h"

namespace MergeGame {

/// Shows a player who does nothing two items that can be merged.
class TutorialHighlightLogic {
public:
    TutorialHighlightLogic(BoardLogic& board, const MergeControlLogic& control);

    /// Items that somebody has ordered are not to be merged away.
    std::function<bool(ObjectType type, int stage)> IsQuestTarget;

    Base::Signal<ObjectLogic&, ObjectLogic&> HintShown;

    struct Pair {
        ObjectLogic *first = nullptr, *second = nullptr;
        explicit operator bool() const { return first; }
    };
    /// None when there is none. The same item comes with another partner each time.
    Pair GetPairs();

    void Tick(float seconds);

private:
    BoardLogic& board;
    const MergeControlLogic& control;
    Base::Connections connections;
    float waited = 0;
    std::size_t partner = 0;
};

/// When piggies say what they still want: while they are selected, when something comes that they would eat, and now
/// and then.
class PigsBubbleLogic {
public:
    PigsBubbleLogic(BoardLogic& board, const MergeControlLogic& control);

    bool IsTalking(const ObjectLogic& piggy) const;
    void Tick(float seconds);

private:
    void Talk(const ObjectLogic& piggy);

    BoardLogic& board;
    const MergeControlLogic& control;
    Base::Connections connections;
    int talker = -1; // its id
    float sinceLast = 0;
};

} // namespace MergeGame
