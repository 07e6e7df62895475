#pragma once

#include "merge/rules/Control.h"

namespace MergeGame {

/// Gives hints to a player who does nothing: two items that can be merged, or else the generator to tap.
class TutorialHighlightLogic {
public:
    TutorialHighlightLogic(BoardLogic& board, const MergeControlLogic& control);

    /// Set by the owner. Items that quests need are not suggested for merging.
    std::function<bool(ObjectType type, int stage)> IsQuestTarget = [](ObjectType, int) { return false; };

    /// Set by the owner: true while a tutorial dims the board. No pairs are shown then.
    std::function<bool()> IsDarkened = [] { return false; };

    Base::Signal<ObjectLogic&, ObjectLogic&> HintShown;

    struct Pair {
        ObjectLogic *first = nullptr, *second = nullptr;
        explicit operator bool() const { return first; }
    };
    /// Returns two items that can be merged, or none. Repeated calls go through all partners of the first item, but
    /// return the same pair again if it contains a generator.
    Pair GetPairs();
    /// Returns the generator to point at for an idle player who can't merge anything, or null.
    const ObjectLogic* GeneratorToTap() const { return board.GetObjectById(generatorToTap); }

    /// Must be called when a finger touches an item, and when it is lifted. There are no hints meanwhile, and for a
    /// while after that.
    void SelectObject() { SetPressed(true); }
    void UnelectObject() {
        if (isPressed) SetPressed(false);
    }
    void Tick(float seconds);

private:
    void SetPressed(bool isDown);
    /// Called when the player has touched something.
    void EndIdling();
    struct Move {
        ObjectLogic* item = nullptr;
        std::vector<ObjectLogic*> partners;
    };
    /// Returns an item and all partners for a merge; without partners, there is none. Prefers generators, then the
    /// first chains and their lowest stages.
    Move FindMove() const;
    const ObjectLogic* FindGenerator() const;

    BoardLogic& board;
    const MergeControlLogic& control;
    Base::Connections connections;
    float sinceHint = 0, idleFor; // seconds since the last hint, and since the player's last touch
    bool isIdle = false, isPressed = false;
    bool hasNewItem = false;      // an item has appeared since the last frame
    std::size_t partnerIndex = 0; // index of the partner for the next hint
    int generatorToTap = -1;      // RuntimeId; -1: none
};

/// State of a piggy's speech bubble. `showing` is a new number each time the bubble opens; 0: there is none.
struct PiggySpeech {
    static constexpr float EndingSeconds = 0.2f; // duration of the closing animation
    int showing = 0;
    bool isEnding = false;
    explicit operator bool() const { return showing > 0; }
    bool operator==(const PiggySpeech&) const = default;
};

/// Decides when piggies show what they still want: while they are selected, when a suitable item appears, and from time
/// to time.
class PigsBubbleLogic {
public:
    PigsBubbleLogic(BoardLogic& board, MergeControlLogic& control);

    PiggySpeech SpeechOf(const ObjectLogic& piggy) const;
    void Tick(float seconds);

private:
    void OnSelected(const ObjectLogic* item);
    void OnObjectCreate(const ObjectLogic& item);
    /// Opens the speech bubble for at least `seconds`.
    void OpenSpeech(const ObjectLogic& piggy, float seconds);

    BoardLogic& board;
    Base::Connections connections;
    struct Speech {
        int showing = 0;
        float remaining = 0; // seconds until the bubble closes
    };
    std::map<int, Speech> speeches; // by id
    int speechCount = 0;
    int lastSelected = -1; // RuntimeId
    float sinceLastSpeech = 0;
};

} // namespace MergeGame
