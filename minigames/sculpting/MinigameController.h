#pragma once

#include "minigames/framework/GuidedController.h"
#include "minigames/sculpting/MainSculptureObject.h"
#include "minigames/sculpting/PolishingMachine.h"
#include "minigames/sculpting/StoneController.h"
#include "sdk/sound/RandomSoundList.h"

namespace QuonMinigames::DigIt {

/// Runs the craft of sculpting, from the boulder to the decorated figure.
class MinigameController final : public GuidedController {
public:
    /// Parent of the stone and the figure.
    Engine::Ref<Engine::SceneObject> gameplayObject;
    Engine::Ref<StoneController> stone;
    Engine::Ref<MainSculptureObject> sculpture;
    Engine::Ref<PolishingMachine> machine;
    /// Default shadow on the table.
    Engine::Ref<Engine::SceneObject> shadow;

    /// Choices of the player so far.
    MinigameRestorableData Choices;
    /// The player has pressed "skip".
    bool GameplaySkipped = false;
    /// The player has left the choice of a stone or a paint once, so the tutorial doesn't show how to go on any more.
    bool wasSelectedMaterial = false;

    const MinigameConfig& Config() const;
    const MinigameEnvironment& Environment() const;
    const MinigameGameplaySettings& Settings() const;
    void SetMaterial(int index);
    /// Plays the sound and the animation of a completed stage.
    void CelebrateStage(const SculptureProcessingStage& stage) const;
    /// Shows or hides the effect around the finished figure.
    void ShowWowEffect(bool value) const {
        if (wowEffect) wowEffect->SetActive(value);
    }
    /// Stores a choice in the result of the run. `part` is "material" or "decor".
    void Record(const char* part, int index);
    /// Waits until the meshes of all decorations are built. Without this call, the choice of one may have to wait for
    /// it.
    Engine::Routine PrepareContent(std::function<void()> onComplete) const;

    std::shared_ptr<IMinigameRestorableData> CurrentWork() const override {
        return std::make_shared<MinigameRestorableData>(Choices);
    }
    void OnEntered() override;
    void OnMinigameReady() override;
    void OnMainPanelEvent(const MainPanelEvent& event) override;
    void Describe(Base::Fields& f) override;
    Finale::Settings FinaleSettings() const override;

protected:
    void OnHintStarted() override;
    bool IsLeftOut(const std::string& state) const override;
    std::optional<Base::Vector3> CameraOf(const CraftStep& step) const override;
    bool IsLeftOutOnWayBack(const std::string& state) const override;
    bool KeepsTable(const CraftStep& step) const override { return OwnRotationOf(step).FixAngle; }
    bool ReportsLeaving() const override { return true; }
    bool GlidesToFirstStep() const override { return true; }
    std::optional<RotationSettings> RotationOf(const CraftStep& step) const override;
    TableState* MakeState(const std::string& state, Engine::SceneObject& object) override;

private:
    /// Returns the rotation that the step wants, or its current stage.
    RotationSettings OwnRotationOf(const CraftStep& step) const;
    /// Adds a copy of a template that turns with the figure. Returns null if there is no such template.
    Engine::SceneObject* AddToPiece(const std::string& address) const;
    /// Applies the position and the scale that the environment sets.
    void PutInPlace(Engine::SceneObject& part) const;

    Engine::Ref<Engine::SceneObject> wowEffect;
    Modules::Sound::RandomSoundList rotateSounds, rotateShortSounds;
};

using DigItGameplayState = StateOf<MinigameController>;

} // namespace QuonMinigames::DigIt
