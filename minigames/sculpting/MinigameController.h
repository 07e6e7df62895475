#pragma once

#include "minigames/framework/GuidedController.h"
#include "minigames/sculpting/MainSculptureObject.h"
#include "minigames/sculpting/PolishingMachine.h"
#include "minigames/sculpting/StoneController.h"
#include "sdk/sound/RandomSoundList.h"

namespace QuonMinigames::DigIt {

/// Leads from a boulder to a polished figure.
class MinigameController final : public GuidedController {
public:
    /// The stone with the figure in it.
    Engine::Ref<Engine::SceneObject> gameplayObject;
    Engine::Ref<StoneController> stone;
    Engine::Ref<MainSculptureObject> sculpture;
    Engine::Ref<PolishingMachine> machine;
    /// On the table, below whatever stands there.
    Engine::Ref<Engine::SceneObject> shadow;

    /// What the player has chosen so far.
    MinigameRestorableData Choices;
    /// The player does not want to do the work himself.
    bool GameplaySkipped = false;
    /// He knows by now how one goes on from a choice.
    bool wasSelectedMaterial = false;

    const MinigameConfig& Config() const;
    const MinigameEnvironment& Environment() const;
    const MinigameGameplaySettings& Settings() const;
    void SetMaterial(int index);
    /// A part of the work is done: heard and seen as its designer wants.
    void CelebrateStage(const SculptureProcessingStage& stage) const;
    /// What shines around this figure in particular.
    void ShowWowEffect(bool value) const {
        if (wowEffect) wowEffect->SetActive(value);
    }
    /// "material" or "decor", for the rooms.
    void Record(const char* part, int index);
    /// Makes the decorations ahead, one a frame. Whoever doesn't wait for it has them made when they are chosen.
    Engine::Routine PrepareContent(std::function<void()> onComplete) const;

    std::shared_ptr<IMinigameRestorableData> Made() const override {
        return std::make_shared<MinigameRestorableData>(Choices);
    }
    void OnEntered() override;
    void OnMinigameReady() override;
    void OnMainPanelEvent(const MainPanelEvent& event) override;
    void Describe(Base::Fields& f) override;
    Finale::Show FinalShow() const override;

protected:
    void OnHintStarted() override;
    bool IsPassed(const std::string& state) const override;
    std::optional<Base::Vector3> CameraOf(const CraftStep& step) const override;
    bool IsPassedBack(const std::string& state) const override;
    bool KeepsTable(const CraftStep& step) const override { return OwnRotationOf(step).FixAngle; }
    bool TellsOfLeaving() const override { return true; }
    bool GlidesToFirstStep() const override { return true; }
    std::optional<RotationSettings> RotationOf(const CraftStep& step) const override;
    TableState* MakeState(const std::string& state, Engine::SceneObject& place) override;

private:
    /// Of the step itself, or of the part of the work that is going on in it.
    RotationSettings OwnRotationOf(const CraftStep& step) const;
    /// A template's copy that stands, and turns, with the piece; none: there is no such thing.
    Engine::SceneObject* AddToPiece(const std::string& address) const;
    /// A figure may stand elsewhere, and in another size.
    void PutInPlace(Engine::SceneObject& part) const;

    Engine::Ref<Engine::SceneObject> wowEffect;
    Modules::Sound::RandomSoundList rotateSounds, rotateShortSounds;
};

using DigItGameplayState = StateOf<MinigameController>;

} // namespace QuonMinigames::DigIt
