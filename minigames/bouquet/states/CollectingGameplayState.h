#pragma once

#include "minigames/bouquet/MinigameController.h"

namespace QuonMinigames::Florist {

/// Step in which the player binds the bouquet. Each press of a button adds several flowers of one group, or removes the
/// last ones.
class CollectingGameplayState final : public FloristGameplayState {
public:
    void OnUIEvent(const MainPanelEvent& event) override;
    /// Fills the bouquet at once: half of the free slots with flowers of the first group, the others with the next two
    /// groups. Up to two slots may stay free.
    void Fill();

protected:
    void OnEntered() override;
    void OnWorking() override { ShowButtons(); }
    void UpdateSelf() override;
    void OnClose() override;

private:
    /// Returns how many flowers the next press adds: a handful, or all that are missing if they are less than two
    /// handfuls.
    int FlowersPerPress() const;
    /// Returns a quarter of the flowers of a full bouquet.
    int Handful() const;
    /// Called when the player presses the button of a group, and repeatedly while they hold it.
    void Collect(int group);
    void AddFlowers(int group);
    void AddFlower(int group);
    void OnFlowerLanded();
    bool IsFull() const;
    void ShowProgress();
    void RemoveFlowers();
    /// Returns false if no flower may be removed.
    bool RemoveLastFlower();
    /// Returns the group of which fewest flowers were requested.
    int GetMostRareFlowerInBouquet() const;
    void ShowButtons();
    /// Lets the buttons repeat their action while they are held.
    void EnableButtonRepeat();
    void GoToNextStep();

    int pendingFlowers = 0; // requested flowers that don't fly yet
    int flowersFlyed = 0;   // flowers in the bouquet, without flying ones
    /// Group of each flower that was requested. The first group counts once from the beginning.
    std::vector<int> flowersIndexes{0};
    /// The player has added a flower. Until then, a full bouquet doesn't end the step: the player may have returned to
    /// change it.
    bool hasAdded = false;
    bool isSkipped = false, isApplyPressed = false;
};

} // namespace QuonMinigames::Florist
