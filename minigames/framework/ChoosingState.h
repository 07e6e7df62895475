#pragma once

#include "minigames/framework/GuidedController.h"

namespace QuonMinigames {

/// The player chooses one thing of a row and sees it at once. One goes, the next one comes; what he presses in the
/// meantime, another thing or the button that goes on or back, has to wait, and the last press counts.
class ChoosingState : public StateOf<GuidedController> {
public:
    void OnUIEvent(const MainPanelEvent& event) final;

protected:
    virtual int Chosen() const = 0;
    /// Both begin a movement and answer how many seconds it takes.
    virtual float TakeAway(int /*next*/) { return 0; }
    virtual float Bring(int next) = 0;
    /// What was chosen goes; seconds again.
    virtual float GiveUp() { return 0; }
    /// So many seconds pass without buttons before the next step.
    virtual float SecondsToLeave() const { return 0; }
    /// The next thing may come while the last one is still on its way.
    virtual bool MayOverlap() const { return false; }
    /// He need not choose anything first.
    virtual bool MayGoOn() const { return Chosen() >= 0; }
    virtual bool MayGoBack() const { return Controller().IsTherePreviewState(); }
    /// By the cross, which throws away what he has made.
    virtual bool MayClose() const { return true; }
    /// Who is taught is shown how to go on when he has chosen.
    virtual bool ShowsWayOn() const { return TheMinigame().Params().TutorialEnabled; }

    /// The row comes when he can choose.
    template <class Asset>
    void Offer(const std::vector<Asset>& assets) {
        Panel().Group(1).SetContent(assets);
    }
    void OnWorking() override;
    void Choose(int index);

private:
    void WhenDone(std::function<void()> act);

    int changes = 0; // that have not come to their end
    std::function<void()> afterwards;
};

} // namespace QuonMinigames
