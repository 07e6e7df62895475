#pragma once

#include "minigames/framework/TableController.h"

namespace QuonMinigames {

/// Controller of a craft on a table with a tutorial: each step may have a hint, whose id is the name of the step.
class GuidedController : public TableController {
public:
    /// Called when the player does what the hint of the current step shows. The hint disappears, and returns when they
    /// rest.
    void CompleteHint();
    /// Called while the player is busy, so that the hint doesn't return yet.
    void PutOffHint() { tutorial->PutOffReminder(); }
    /// Called when the player has done what the current step is for. Its hint doesn't return.
    void SkipHint();
    /// Allows all hints again for which SkipHint() was called.
    void UnskipHints() { tutorial->UnskipAll(); }
    /// Ends the tutorial: no more hints in this run.
    void EndTutorial() { tutorial->Complete(); }

protected:
    /// Must be called before the first step.
    void Begin(const TableSettings& settings);
    /// Called when the hint of the current step has appeared, so that its hand can be pointed at something.
    virtual void OnHintStarted() {}
    void OnStepEntered(const std::string& from) override;
    void Update() override;

private:
    std::optional<MinigameTutorial> tutorial;
};

} // namespace QuonMinigames
