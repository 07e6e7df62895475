#pragma once

#include "minigames/pottery/ContourTemplate.h"
#include "minigames/pottery/MinigameController.h"

namespace QuonMinigames::Potter {

/// Base of the steps in which the piece gets its shape. An outline shows the wanted shape; when the piece is near
/// enough, it snaps to the outline and the step ends. The player can also start anew, skip the step, or accept the
/// shape as it is.
class BlankChangingGameplayState : public GameplayState {
public:
    void OnUIEvent(const MainPanelEvent& event) override;

    /// Returns true if the piece is near enough to the wanted shape.
    bool CheckContourReached() const;
    /// Lets the piece return to an earlier shape. If that is near enough to the wanted one, the piece snaps to it.
    void ResetTo(const TurningObjectParameters& earlierShape);

protected:
    bool BackBeginsAnew() const override { return true; }
    void OnEntered() override;
    void UpdateSelf() override;
    void OnClose() override;

    /// Prepares the piece at the start of the step. A new piece gets its first shape from TargetFor().
    virtual void PrepareBlank();
    /// What the piece is changing into by itself: a new blank, the wanted shape, or an earlier one.
    enum class ResettingType : std::uint8_t { ToDefaults, ToReachedContour, ToCached };
    struct Target {
        std::vector<float> radiuses;
        float height, unevenness;
        ResettingType type = ResettingType::ToDefaults;
        std::vector<float> forcedUnevenness = {}; // for each row; empty = `unevenness` for all
        float time = 0, speed = 1;
    };
    /// Returns the change that gives a new piece the shape `blank`.
    virtual Target TargetFor(Contour blank);
    /// True: the first blank also grows into its shape, like those after "revert".
    virtual bool GrowsAtFirst() const { return false; }
    /// Called for all events except the buttons "revert", "apply" and "skip".
    virtual void OnShaping(const MainPanelEvent& event) = 0;
    /// Called when the player's tool or hands must leave the piece.
    virtual void EndShaping() = 0;

    /// Returns the shape that the player has to make; null = any shape.
    const Contour* WantedContour() const;
    /// Like WantedContour(), but null while the outline is hidden.
    const Contour* ShownContour() const { return outline ? WantedContour() : nullptr; }
    /// Returns true if there is a wanted shape that is shown as an outline.
    bool IsContourAvailable() const;
    bool IsDone() const { return isDone; }
    bool IsResetting() const { return target.has_value(); }
    /// Returns true if the piece has reached the outline; false while the outline is hidden, as after the piece has
    /// snapped.
    bool HasReachedOutline() const { return outline && CheckContourReached(); }
    /// Snaps the piece to the wanted shape, and ends the step after `time` seconds. A tournament stays in the step.
    void CompleteContour(float time = 0);
    /// Shows the outline again if the player has changed the shape after it had snapped.
    void ShowContourAgain();
    /// Called when the shape is final.
    virtual void OnDone() {}
    /// Called at the end of the shaping. Leads to the next step, by default after `time` seconds.
    virtual void DelayedStateChange(float time);
    virtual void GoToNextState() { Controller().EnterNextState(); }

private:
    /// Sets the shape between the old one (0) and `target` (1).
    void ShowChange(float progress);
    void CompleteSculpting(float time);
    void SnapToContour();
    void ShowContour();
    void CloseContour();
    float DifferenceFromContour(const std::vector<float>& rows) const;

    std::optional<Target> target;
    Engine::Ref<ContourTemplate> outline; // null while the piece has the wanted shape
    Modules::Sound::SoundHandle wheelSound;
    float initialDifference = 0;
    bool isDone = false;
    bool isApplyHidden = false; // until the player touches the new blank
};

} // namespace QuonMinigames::Potter
