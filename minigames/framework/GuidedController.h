#pragma once

#include "minigames/framework/TableController.h"

namespace QuonMinigames {

/// Teaches a craft on a table: each step may have a hint, which is named after it.
class GuidedController : public TableController {
public:
    /// The player does what the hint of this step shows; it comes again when he rests.
    void HeedHint();
    /// He does not rest yet.
    void PutOffHint() { tutorial->PutOffReminder(); }
    /// He has done what this step is for: no more hints for it.
    void EndHint();
    /// He gets to see again what he had done before.
    void RefreshHints() { tutorial->UnskipAll(); }
    /// No more hints at all.
    void EndTutorial() { tutorial->Complete(); }

protected:
    /// From now on there can be steps, and hints for them.
    void Begin(const TableSettings& settings);
    /// That of this step is seen from now on: its hand may point at something.
    virtual void OnHintStarted() {}
    void OnStepEntered(const std::string& from) override;
    void Update() override;

private:
    std::optional<MinigameTutorial> tutorial;
};

} // namespace QuonMinigames
