#pragma once

#include "minigames/sculpting/MainSculptureObject.h"
#include "minigames/sculpting/PolishingMachine.h"
#include "minigames/sculpting/StoneController.h"

namespace QuonMinigames::DigIt {

/// Leads from a boulder to a polished figure.
class MinigameController final : public TableController {
public:
    /// The stone with the figure in it.
    Engine::Ref<Engine::SceneObject> gameplayObject;
    Engine::Ref<StoneController> stone;
    Engine::Ref<MainSculptureObject> sculpture;
    Engine::Ref<PolishingMachine> machine;

    /// What the player has chosen so far.
    MinigameRestorableData Choices;
    /// The player does not want to do the work himself.
    bool GameplaySkipped = false;

    const MinigameEnvironment& Environment() const;
    const MinigameGameplaySettings& Settings() const;
    void SetMaterial(int index);
    /// A part of the work is done: heard, and seen by a hop.
    void CelebrateStage(const SculptureProcessingStage& stage);
    /// The camera goes to where decorations are seen best, if there is such a place.
    void MoveToDecor();
    /// "material" or "decor", for the rooms.
    void Record(const char* part, int index);

    std::shared_ptr<IMinigameRestorableData> Made() const override {
        return std::make_shared<MinigameRestorableData>(Choices);
    }
    void OnEntered() override;
    void OnMinigameReady() override;
    void OnMainPanelEvent(const MainPanelEvent& event) override;
    void Describe(Base::Fields& f) override;

protected:
    bool IsPassed(const std::string& state) const override;
    RotationSettings RotationOf(const CraftStep& step) const override;
    TableState* MakeState(const std::string& state, Engine::SceneObject& place) override;

private:
    Engine::Tween hop;
};

using DigItGameplayState = StateOf<MinigameController>;

} // namespace QuonMinigames::DigIt
