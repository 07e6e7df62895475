#pragma once

#include "minigames/framework/MinigameTutorial.h"

namespace QuonMinigames::PaintingMinigames {

/// Teaches the painting crafts. The steps say when a hint is due and when it was heeded: "DrawWithBlots",
/// "PulsingNext", "PushBucket", "StopBucket" and "PulsingFinish" for the pendulum, "PlaceString" and "PullString" for
/// the string.
class PaintingTutorial {
public:
    PaintingTutorial(Minigame& minigame, std::vector<TutorialStage> stages);

    bool IsActive() const { return !isCompleted && hints.IsActive(); }
    bool IsStageActive(const std::string& id) const { return IsActive() && hints.IsStageActive(id); }
    bool IsStageComplete(const std::string& id) const { return !IsActive() || hints.IsStageComplete(id); }

    /// Shows it if it is due. Answers whether it began just now.
    bool Start(const std::string& id);
    void CompleteStage(const std::string& id);
    /// The player does what a hint says, which counts only while that is the present one.
    void Heed(const std::string& id) {
        if (IsStageActive(id)) CompleteStage(id);
    }
    /// The hint of a stage goes when the player does what it says, and comes back when he has stopped for a while.
    void Follow(const std::string& id, bool isDoingIt, float seconds);
    /// While another hint waits: one that was heeded comes again when the player has not done that for a while.
    void Remind(const std::string& id, bool isDoingIt, float seconds);
    /// What the present hint is about is here on the screen.
    void PointAt(Base::Vector2 screenPoint);
    /// No more hints.
    void Complete();

    void UpdateSelf(float seconds) { hints.UpdateSelf(seconds); }

private:
    MainPanel& panel;
    const std::vector<TutorialStage> stages;
    MinigameTutorial hints;
    float waitTime = 0;
    bool isHidden = false, isCompleted = false;
};

} // namespace QuonMinigames::PaintingMinigames
