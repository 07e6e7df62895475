#pragma once

#include "minigames/bouquet/MinigameController.h"

namespace QuonMinigames::Florist {

/// The player binds the bouquet: each press brings a handful of flowers of one kind, or takes the last ones out.
class CollectingGameplayState final : public FloristGameplayState {
public:
    void OnUIEvent(const MainPanelEvent& event) override;
    /// At once, with half of what is free for the first kind, and less for the others.
    void Fill();

protected:
    void OnEntered() override;
    void OnWorking() override { ShowButtons(); }
    void UpdateSelf() override;
    void OnClose() override;

private:
    /// A quarter of the bouquet; the last one takes what is left.
    int Handful() const;
    /// As the player wishes, by a tap or while he holds the button.
    void Collect(int group);
    void AddFlowers(int group);
    void AddFlower(int group);
    void Landed();
    bool IsFull() const;
    void ShowProgress();
    void RemoveFlowers();
    /// Answers whether there was one that may go.
    bool RemoveLastFlower();
    /// The kind that was asked for least.
    int GetMostRareFlowerInBouquet() const;
    void ShowButtons();
    /// For as long as they are held.
    void LetButtonsRepeat();
    void GoOn();

    int asked = 0;        // flowers that are still to start
    int flowersFlyed = 0; // that have come and are still there
    /// The kinds of all flowers that were asked for. The first kind counts once from the beginning.
    std::vector<int> flowersIndexes{0};
    /// Who comes back to a full bouquet may want to change it.
    bool hasAdded = false;
    bool isSkipped = false, wantsToGoOn = false;
};

} // namespace QuonMinigames::Florist
