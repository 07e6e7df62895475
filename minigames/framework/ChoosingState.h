#pragma once

#include "minigames/framework/GuidedController.h"

namespace QuonMinigames {

/// Step in which the player chooses one object of a row, such as a vase, and sees it at once: the old object leaves,
/// then the new one arrives. What the player presses during this change takes effect afterwards, and only the last
/// press counts.
class ChoosingState : public StateOf<GuidedController> {
public:
    void OnUIEvent(const MainPanelEvent& event) final;

protected:
    virtual int ChosenIndex() const = 0;
    /// Start the animation in which the chosen object leaves, or the next one arrives. Both return its duration in
    /// seconds.
    virtual float AnimateOut(int /*next*/) { return 0; }
    virtual float AnimateIn(int next) = 0;
    /// Starts the animation in which the chosen object leaves because the player goes back. Returns its duration in
    /// seconds.
    virtual float AnimateBack() { return 0; }
    /// Seconds between the click that leads on and the next step. The row is hidden meanwhile.
    virtual float SecondsToLeave() const { return 0; }
    /// Whether another object can be chosen before the last change has ended.
    virtual bool MayOverlap() const { return false; }
    /// Whether the button that leads on is there from the beginning. By default only if something is chosen already.
    virtual bool MayGoOn() const { return ChosenIndex() >= 0; }
    virtual bool MayGoBack() const { return Controller().IsTherePreviewState(); }
    /// Whether there is a button to close the craft, which discards what the player has made.
    virtual bool MayClose() const { return true; }
    /// Whether the button that leads on pulsates after a choice.
    virtual bool PulsatesApply() const { return TheMinigame().Params().TutorialEnabled; }

    /// Fills the row with the objects to choose from. The row appears when the step can be played.
    template <class Asset>
    void Offer(const std::vector<Asset>& assets) {
        Panel().Group(1).SetContent(assets);
    }
    void OnWorking() override;
    void Choose(int index);

private:
    void DoWhenIdle(std::function<void()> action);

    int runningChanges = 0;
    std::function<void()> pendingAction; // what the player has pressed meanwhile
};

} // namespace QuonMinigames
