#pragma once

#include "base/Fields.h"
#include "base/Math.h"

#include <string>
#include <vector>

namespace QuonMinigames {

class MainPanel;
class Minigame;

/// Hint of a minigame's tutorial, from its config.
struct TutorialStage {
    std::string id;
    /// Name of the panel's widget that shows the hint, and key of its text.
    std::string widget, text;
    /// Darkens the rest of the screen.
    bool needFade = false;
    /// In seconds. The delay counts from the end of the last hint. A duration of 0 means: until the player follows the
    /// hint.
    float delayAfterPreviousStage = 0, duration = 0;
    /// Seconds before the hint can be completed by CompleteStage().
    float minLifetime = 0;

    void Describe(Base::Fields& f);
};

/// Tutorial of a minigame: hints that appear one after the other. The minigame says when each of them may start, and
/// when the player has followed it.
class MinigameTutorial {
public:
    /// Seconds without activity after which a hint returns.
    static constexpr float RepeatTime = 4;

    /// The hints are only shown if the minigame was launched with TutorialEnabled. There are no targets to reach then.
    MinigameTutorial(Minigame& minigame, std::vector<TutorialStage> stages);

    /// True until the last hint is complete.
    bool IsActive() const { return isActive; }

    bool IsStageActive(const std::string& id) const { return current && current->stage.id == id; }
    /// Also true if there is no such hint.
    bool IsStageComplete(const std::string& id) const;

    /// Shows the hint if the one before it is complete and its delay is over. Returns true if the hint has appeared.
    bool Start(const std::string& id);
    /// Completes the hint and hides it. Returns false if it is complete already, or has not been shown for
    /// `minLifetime`.
    bool CompleteStage(const std::string& id);
    /// Completes the hint and hides it, however short it was shown.
    void EndStage(const std::string& id);
    /// Called when the player does what a hint shows. Only the current hint is completed by that.
    void CompleteIfCurrent(const std::string& id) {
        if (IsStageActive(id)) CompleteStage(id);
    }
    /// Shows a complete hint again after some seconds without activity. Must be called each frame while the player can
    /// do once more what the hint shows. Returns true if the hint has appeared.
    bool Remind(const std::string& id, float seconds, bool withText = true);
    /// Must be called each frame for a hint that is not completed by the first success: hides it while the player does
    /// what it shows, and shows it again when they rest.
    void Follow(const std::string& id, bool isDoingIt, float seconds);
    /// Called when the player does something, so that no hint returns yet.
    void PutOffReminder() { idleSeconds = 0; }
    /// Moves the current hint to a point of the screen.
    void PointAt(Base::Vector2 screenPoint);
    /// Lets the hand of the current hint move from one point of the screen to another, or tap if both are the same.
    void Lead(Base::Vector2 screenFrom, Base::Vector2 screenTo);
    /// Marks a hint that the player doesn't need. When its turn comes, it is complete at once and not shown.
    void SetSkipped(const std::string& id);
    /// Removes the marks of all calls of SetSkipped().
    void UnskipAll();
    /// Allows a complete hint to start again.
    void InCompleteStage(const std::string& id);
    /// Restarts the delay before the next hint.
    void RestartDelay() { secondsSinceHint = 0; }
    /// Hides the current hint. There will be no others.
    void Complete();

    /// Must be called once a frame.
    void UpdateSelf(float seconds);

private:
    struct Entry {
        TutorialStage stage;
        bool isComplete = false, isSkipped = false;
    };
    void Begin(Entry& entry, bool withText);
    void SetComplete(Entry& entry);
    Entry* Find(const std::string& id);
    const Entry* Find(const std::string& id) const { return const_cast<MinigameTutorial*>(this)->Find(id); }

    MainPanel& panel;
    std::vector<Entry> entries;
    Entry* current = nullptr;
    float secondsShown = 0, secondsSinceHint = 0, idleSeconds = 0;
    bool isActive;
};

} // namespace QuonMinigames
