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

/// What a piggy says at the moment. Each showing has a number of its own; 0 is silence.
struct PiggySpeech {
    static constexpr float EndingSeconds = 0.2f; // until what is over has gone
    int showing = 0;
    bool isEnding = false;
    explicit operator bool() const { return showing > 0; }
    bool operator==(const PiggySpeech&) const = default;
};

/// When piggies say what they still want: while they are selected, when something comes that they would eat, and now
/// and then.
class PigsBubbleLogic {
public:
    PigsBubbleLogic(BoardLogic& board, MergeControlLogic& control);

    PiggySpeech SpeechOf(const ObjectLogic& piggy) const;
    void Tick(float seconds);

private:
    void OnSelected(const ObjectLogic* item);
    void OnObjectCreate(const ObjectLogic& item);
    /// For so many seconds.
    void Talk(const ObjectLogic& piggy, float seconds);

    BoardLogic& board;
    Base::Connections connections;
    struct Talker {
        int showing = 0;
        float left = 0; // seconds until it has said all
    };
    std::map<int, Talker> talkers; // by id
    int showings = 0;
    int lastSelected = -1; // its id
    float sinceLast = 0;
};

} // namespace MergeGame
