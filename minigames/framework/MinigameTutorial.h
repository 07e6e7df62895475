#pragma once

#include "base/Fields.h"
#include "base/Math.h"

#include <string>
#include <vector>

namespace QuonMinigames {

class MainPanel;
class Minigame;

/// A hint of a tutorial: when it may come, what shows it and how long it stays.
struct TutorialStage {
    std::string id;
    /// The name of the panel's part that shows it, and what that says.
    std::string widget, text;
    /// All the rest of the screen gets darker.
    bool needFade = false;
    /// After the hint before it was heeded, or had its time. In seconds; a duration of 0 lasts until it is heeded.
    float delayAfterPreviousStage = 0, duration = 0;
    /// It cannot be heeded sooner.
    float minLifetime = 0;

    void Describe(Base::Fields& f);
};

/// Hints that come one after the other, as the player gets on. Each minigame says when one begins and when it is
/// heeded.
class MinigameTutorial {
public:
    /// After so many seconds of rest a hint that was heeded comes again.
    static constexpr float RepeatTime = 4;

    /// Only who is taught sees any, and has no targets to reach.
    MinigameTutorial(Minigame& minigame, std::vector<TutorialStage> stages);

    /// From the beginning until the last hint was heeded.
    bool IsActive() const { return isActive; }

    bool IsStageActive(const std::string& id) const { return active && active->stage.id == id; }
    /// One that there isn't is complete.
    bool IsStageComplete(const std::string& id) const;

    /// Shows it when its turn has come. Answers whether it is seen from now on.
    bool Start(const std::string& id);
    /// Answers whether it was the time for that.
    bool CompleteStage(const std::string& id);
    /// What it is about is over: it goes, however short it was seen.
    void EndStage(const std::string& id);
    /// The player does what a hint says, which counts only while that is the present one.
    void Heed(const std::string& id) {
        if (IsStageActive(id)) CompleteStage(id);
    }
    /// Once a frame, while he could do again what a hint has taught him: it comes back when he rests. Answers whether
    /// it is seen from now on.
    bool Remind(const std::string& id, float seconds, bool withText = true);
    /// Once a frame, for a hint that lasts as long as what it shows: it goes while he does that, and comes back when he
    /// rests.
    void Follow(const std::string& id, bool isDoingIt, float seconds);
    /// He does something.
    void PutOffReminder() { idleFor = 0; }
    /// What the present hint is about is here on the screen.
    void PointAt(Base::Vector2 screenPoint);
    /// The hand of the present hint goes from one point of the screen to another, or taps one.
    void Lead(Base::Vector2 screenFrom, Base::Vector2 screenTo);
    /// The player knows that already: when its turn comes, it is complete at once and nothing is shown.
    void SetSkipped(const std::string& id);
    /// He may have forgotten all of it.
    void UnskipAll();
    /// It may be shown once more.
    void InCompleteStage(const std::string& id);
    /// What the next one waits for begins now.
    void RestAnew() { restedFor = 0; }
    /// No more hints.
    void Complete();

    /// Once a frame.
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
    Entry* active = nullptr;
    float activeFor = 0, restedFor = 0, idleFor = 0;
    bool isActive;
};

} // namespace QuonMinigames
