#pragma once

#include "engine/drawing/Camera.h"
#include "minigames/framework/CraftController.h"
#include "minigames/painting/PaintingEnvironment.h"

namespace QuonMinigames::Pendulum {
struct StencilAsset;
}

namespace QuonMinigames::PaintingMinigames {

/// Keeps a camera in front of an object.
class CameraController final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::Camera>;

    Engine::Ref<Engine::SceneObject> lookAtObject;
    /// Direction in which the camera looks, in the local space of the object.
    Base::Vector3 faceForwardOfLookAtObject{0, 0, 1};
    float faceLookAtObjectOffsetDistance = 10;
    Base::Vector3 cameraPositionOffset, cameraRotationOffset;
    float speedSynchronization = 10; // fraction of the remaining distance per second

    void LookAtSynchronize(bool immediately);
    Engine::Camera& CameraObject() const { return *Object().Get<Engine::Camera>(); }

    void Describe(Base::Fields& f) override;

protected:
    void Update() override { LookAtSynchronize(false); }
};

/// Counts what the player does in a step, for targets and hints.
class IngameStatisticsBase {
public:
    virtual ~IngameStatisticsBase() = default;
    /// `source` is the name of what is counted.
    virtual float Count(const std::string& source) const = 0;
};

/// Data that the steps of a run hand over to each other.
struct IngameData {
    Engine::Ref<PaintingMinigames::CanvasAsset> CanvasAsset;
    /// The paintings at the end of each step so far.
    std::vector<MinigameRestorableData::Images> Images;
    /// Statistics of the steps that have some, the latest last.
    std::vector<std::shared_ptr<IngameStatisticsBase>> Statistics;
    /// After each step that lays or removes stencils: the stencil of each canvas, or null. An empty list = no stencils.
    std::vector<std::vector<const Pendulum::StencilAsset*>> Stencils;
    /// After each step that prints a silhouette: the index of the silhouette.
    std::vector<int> Silhouettes;

    /// Returns copies of the paintings as they are now.
    MinigameRestorableData::Images CopyImages() const;
    void SaveImages() { Images.push_back(CopyImages()); }
    /// Shows the paintings that were saved last. With `destructive` they are no longer saved then: the player has come
    /// back to the step that had saved them.
    void RestoreImages(bool destructive = false);
};

/// Controller of a painting craft: leads through the steps that the environment lists, in one studio.
class MinigameController final : public CraftController {
public:
    MinigameController();
    ~MinigameController() override;

    // --- the studio

    Engine::Ref<CameraController> camera;
    /// Parent of everything in the studio, and the object on which the work hangs in the finale.
    Engine::Ref<Engine::SceneObject> level, canvasTargetRoot;
    /// Camera of the finale. It replaces `camera`, which follows the work.
    Engine::Ref<Engine::Camera> finalCamera;
    Engine::Ref<Engine::SpriteRenderer> wall;
    void ShowFinalScene(bool isShown);

    // --- the run

    IngameData Data;
    /// True after the player has skipped a step. All later steps are done by the game, too.
    bool GameplaySkipped = false;

    const PaintingConfig& Config() const { return static_cast<const PaintingConfig&>(GetMinigame().Config()); }
    const PaintingEnvironment& Environment() const {
        return static_cast<const PaintingEnvironment&>(GetMinigame().Environment());
    }
    const MinigameGameplaySettings& Settings() const { return Config().SettingsFor(Environment()); }
    /// The steps start and complete these hints: "DrawWithBlots", "PulsingNext", "PushBucket", "StopBucket" and
    /// "PulsingFinish" for the pendulum, "PlaceString" and "PullString" for the string.
    MinigameTutorial& Tutorial() { return *tutorial; }

    void EnterNextState() { GoTo(currentStateIndex + 1); }
    /// The previous step goes on with what it had made.
    void EnterPrevState() { GoTo(currentStateIndex - 1); }
    bool IsFirstState() const { return currentStateIndex <= 0; }
    /// Returns everything in the studio that can be painted on, with the floors at the end.
    std::vector<Canvas*> Canvases() const;

    std::shared_ptr<IMinigameRestorableData> CurrentWork() const override;
    void OnEntered() override;
    void OnMinigameReady() override;
    void Describe(Base::Fields& f) override;

protected:
    void OnStepEntered(const std::string& from) override;
    void Update() override;
    void Disabled() override { RestoreLight(); }

private:
    void GoTo(int index);
    /// Restores the light, which the finale has turned. At the end of the craft, this waits until the scene is gone.
    static void RestoreLight();

    std::optional<MinigameTutorial> tutorial; // set before the first step
    std::vector<Engine::Ref<Canvas>> canvases;
    int currentStateIndex = -1;
    std::vector<std::string> unreportedSteps; // names of steps that the run has left
};

/// A step of a painting craft.
class PaintingState : public GameplayStateBase {
public:
    void OnUIEvent(const MainPanelEvent& event) override {
        if (!hasEnded) OnPanelEvent(event);
    }

protected:
    /// Called for what the player does on the panel, until End().
    virtual void OnPanelEvent(const MainPanelEvent& /*event*/) {}
    /// Ends the work of this step. Returns false if it had ended before.
    bool End() { return !std::exchange(hasEnded, true); }
    bool HasEnded() const { return hasEnded; }
    MinigameController& Controller() const { return *controller; }
    Minigame& TheMinigame() const { return controller->GetMinigame(); }
    IngameData& Data() const { return controller->Data; }
    CanvasAsset& TheCanvasAsset() const { return *controller->Data.CanvasAsset; }
    template <class T>
    const T& Config() const {
        return static_cast<const T&>(*config);
    }
    /// Whether the player has come back to this step from a later one.
    bool IsRestored() const { return isRestored; }
    /// Leads to the previous step, with everything as it was between both. Does nothing in the first step.
    void GoBack();
    /// For steps in which the player decides nothing: if they have come back to this step, leads them on to the
    /// previous one and returns true. If the cover is closed, it stays closed.
    bool PassBack();
    /// Undoes what this step has done. Called by GoBack().
    virtual void TakeBack() {}
    /// Adds statistics for this step, or returns those from before if the player has come back to it. Must be called
    /// once.
    template <class T>
    std::shared_ptr<T> AddOrRestoreStatistics() const {
        if (!isRestored) Data().Statistics.push_back(std::make_shared<T>());
        return std::static_pointer_cast<T>(Data().Statistics.back());
    }
    /// Begins a phase of targets, which are measured by the latest statistics.
    void ActivateTargets(TargetID targets) const;
    /// Moves the current hint to a position in the world.
    void PointHintAt(Base::Vector3 position);
    /// Plays a sound in a loop, in place of the last one. It ends with the step.
    void PlayLoopedSound(std::string_view sound);
    void PauseLoopedAudio(bool isPaused) { TheMinigame().Services().Pause(loopedSound, isPaused); }
    void StopLoopedAudio() { TheMinigame().Services().Stop(loopedSound); }
    void OnClose() override { StopLoopedAudio(); }

private:
    friend class MinigameController;

    MinigameController* controller = nullptr;
    const GameStateConfig* config = nullptr;
    bool isRestored = false, hasEnded = false;
    Modules::Sound::SoundHandle loopedSound;
};

/// Step that the player can skip: the game then does the rest of its work, and that of all later steps. The player's
/// input is ignored meanwhile.
class WorkState : public PaintingState {
public:
    void OnUIEvent(const MainPanelEvent& event) final;

protected:
    /// Called when the player can begin.
    virtual void OnPlayable() = 0;
    /// Lets the game do the rest of the work.
    virtual void Skip() = 0;
    bool IsSkipped() const { return Controller().GameplaySkipped; }

private:
    void OnWorking() final;
    void SkipWork();
};

} // namespace QuonMinigames::PaintingMinigames
