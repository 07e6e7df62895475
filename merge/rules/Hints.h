#pragma once

#include "merge/rules/Control.h"

namespace MergeGame {

/// Shows a player who does nothing two items that can be merged, or else where new ones come from.
class TutorialHighlightLogic {
public:
    TutorialHighlightLogic(BoardLogic& board, const MergeControlLogic& control);

    /// What somebody has ordered is not to be merged away.
    std::function<bool(ObjectType type, int stage)> IsQuestTarget = [](ObjectType, int) { return false; };

    /// By a tutorial, which has the player's eye.
    std::function<bool()> IsDarkened = [] { return false; };

    Base::Signal<ObjectLogic&, ObjectLogic&> HintShown;

    struct Pair {
        ObjectLogic *first = nullptr, *second = nullptr;
        explicit operator bool() const { return first; }
    };
    /// None when there is none. The same item comes with another partner each time, but for generators.
    Pair GetPairs();
    /// What gives new items to an idle player who can merge nothing; none when there is no need.
    const ObjectLogic* GeneratorToTap() const { return board.GetObjectById(toTap); }

    /// A finger lies on an item: nothing is pointed out until it is up, and for a while after that.
    void SelectObject() { Press(true); }
    void UnelectObject() {
        if (isPressed) Press(false);
    }
    void Tick(float seconds);

private:
    void Press(bool isDown);
    /// He has touched something.
    void EndIdling();
    struct Move {
        ObjectLogic* item = nullptr;
        std::vector<ObjectLogic*> partners;
    };
    /// With a generator before all others, then with the first stages of the first chains. Without partners: none.
    Move FindMove() const;
    const ObjectLogic* FindGenerator() const;

    BoardLogic& board;
    const MergeControlLogic& control;
    Base::Connections connections;
    float waited = 0, idle;
    bool isIdle = false, isPressed = false;
    bool hasNew = false; // something has come since the last frame
    std::size_t partner = 0;
    int toTap = -1; // its id
};

/// When piggies say what they still want: while they are selected, when something comes that they would eat, and now
/// and then.
class PigsBubbleLogic {
public:
    PigsBubbleLogic(BoardLogic& board, MergeControlLogic& control);

    bool IsTalking(const ObjectLogic& piggy) const;
    void Tick(float seconds);

private:
    void OnSelected(const ObjectLogic* item);
    void OnObjectCreate(const ObjectLogic& item);
    void Talk(const ObjectLogic& piggy);

    BoardLogic& board;
    Base::Connections connections;
    std::map<int, float> talkers; // by id: seconds until each is silent again
    int lastSelected = -1;        // its id
    float sinceLast = 0;
};

} // namespace MergeGame
