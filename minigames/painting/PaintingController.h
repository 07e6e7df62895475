#pragma once

#include "engine/drawing/Camera.h"
#include "minigames/framework/CraftController.h"
#include "minigames/painting/PaintingEnvironment.h"

namespace QuonMinigames::Pendulum {
struct StencilAsset;
}

namespace QuonMinigames::PaintingMinigames {

/// Keeps a camera in front of something.
class CameraController final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::Camera>;

    Engine::Ref<Engine::SceneObject> lookAtObject;
    /// The way the camera looks, in the space of what it follows.
    Base::Vector3 faceForwardOfLookAtObject{0, 0, 1};
    float faceLookAtObjectOffsetDistance = 10;
    Base::Vector3 cameraPositionOffset, cameraRotationOffset;
    float speedSynchronization = 10;

    void LookAtSynchronize(bool immediately);
    Engine::Camera& CameraObject() const { return *Object().Get<Engine::Camera>(); }

    void Describe(Base::Fields& f) override;

protected:
    void Update() override { LookAtSynchronize(false); }
};

/// What a step counts of the player's doings, for targets and hints.
class IngameStatisticsBase {
public:
    virtual ~IngameStatisticsBase() = default;
    /// By the name of what is counted.
    virtual float Count(const std::string& source) const = 0;
};

/// What the steps of a run leave to each other.
struct IngameData {
    Engine::Ref<PaintingMinigames::CanvasAsset> CanvasAsset;
    /// The paintings as they were at the end of the steps so far.
    std::vector<MinigameRestorableData::Images> Images;
    /// Of each step that counts, the latest last.
    std::vector<std::shared_ptr<IngameStatisticsBase>> Statistics;
    /// What lies on each canvas after the steps that lay stencils on or take them off; none: it is free.
    std::vector<std::vector<const Pendulum::StencilAsset*>> Stencils;
    /// Which print each step that prints has left, by its place in the row.
    std::vector<int> Silhouettes;

    /// As they are now.
    MinigameRestorableData::Images CopyImages() const;
    void SaveImages() { Images.push_back(CopyImages()); }
    /// As they were saved last. `destructive`: the step that has saved them goes on with them.
    void RestoreImages(bool destructive = false);
};

/// Leads through a painting craft: one step after the other, as the environment wants them, in the same studio.
class MinigameController final : public CraftController {
public:
    MinigameController();
    ~MinigameController() override;

    // --- the studio

    Engine::Ref<CameraController> camera;
    /// Where everything lies, and what the work hangs on in the end.
    Engine::Ref<Engine::SceneObject> level, canvasTargetRoot;
    /// Sees the end in place of the other one, which follows the work.
    Engine::Ref<Engine::Camera> finalCamera;
    Engine::Ref<Engine::SpriteRenderer> wall;
    void ShowFinalScene(bool isShown);

    // --- the run

    IngameData Data;
    /// The player wants to see the end of it.
    bool GameplaySkipped = false;

    const PaintingConfig& Config() const { return static_cast<const PaintingConfig&>(GetMinigame().Config()); }
    const PaintingEnvironment& Environment() const {
        return static_cast<const PaintingEnvironment&>(GetMinigame().Environment());
    }
    const MinigameGameplaySettings& Settings() const { return Config().SettingsFor(Environment()); }
    /// The steps say when a hint is due and when it was heeded: "DrawWithBlots", "PulsingNext", "PushBucket",
    /// "StopBucket" and "PulsingFinish" for the pendulum, "PlaceString" and "PullString" for the string.
    MinigameTutorial& Tutorial() { return *tutorial; }

    void EnterNextState() { GoTo(currentStateIndex + 1); }
    /// That goes on with what it had made.
    void EnterPrevState() { GoTo(currentStateIndex - 1); }
    bool IsFirstState() const { return currentStateIndex <= 0; }
    /// All that lies in the studio and can be painted on, with the floors at the end.
    std::vector<Canvas*> Canvases() const;

    std::shared_ptr<IMinigameRestorableData> Made() const override;
    void OnEntered() override;
    void OnMinigameReady() override;
    void Describe(Base::Fields& f) override;

protected:
    void OnStepEntered(const std::string& from) override;
    void Update() override;
    void Disabled() override { ReturnLight(); }

private:
    void GoTo(int index);
    /// The finale turns the lamp, and the work is seen in its light until home is there.
    static void ReturnLight();

    std::optional<MinigameTutorial> tutorial; // as soon as there are steps
    std::vector<Engine::Ref<Canvas>> canvases;
    int currentStateIndex = -1;
    std::vector<std::string> left; // steps, until it is known where that has led
};

/// A step of a painting craft.
class PaintingState : public GameplayStateBase {
public:
    void OnUIEvent(const MainPanelEvent& event) override {
        if (!hasEnded) OnPlayed(event);
    }

protected:
    /// Called for what the player does on the panel, until End().
    virtual void OnPlayed(const MainPanelEvent& /*event*/) {}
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
    /// The player has come back to it from a later one.
    bool IsRestored() const { return isRestored; }
    /// To the step before, with everything as it was between both. The first one stays.
    void GoBack();
    /// Nothing is decided in this step: who comes back to it is led to the one before, in the dark if it is dark.
    /// Answers whether he is.
    bool PassBack();
    /// Undoes what this step has done.
    virtual void TakeBack() {}
    /// New ones, or those of its first time.
    template <class T>
    std::shared_ptr<T> OwnStatistics() const {
        if (!isRestored) Data().Statistics.push_back(std::make_shared<T>());
        return std::static_pointer_cast<T>(Data().Statistics.back());
    }
    /// They are measured by the statistics of this step.
    void ActivateTargets(TargetID targets) const;
    /// The present hint is about something at this place.
    void LetHintPointAt(Base::Vector3 place);
    /// A looped sound that ends with the step, in place of the last one.
    void PlayLoopedSound(std::string_view sound);
    void PauseLoopedAudio(bool isPaused) { TheMinigame().Services().Pause(looped, isPaused); }
    void StopLoopedAudio() { TheMinigame().Services().Stop(looped); }
    void OnClose() override { StopLoopedAudio(); }

private:
    friend class MinigameController;

    MinigameController* controller = nullptr;
    const GameStateConfig* config = nullptr;
    bool isRestored = false, hasEnded = false;
    Modules::Sound::SoundHandle looped;
};

/// A step with work that the player may leave to the game: what is left of it goes by itself then, and so does the work
/// of all later steps. Nothing that he does is heard there.
class WorkState : public PaintingState {
public:
    void OnUIEvent(const MainPanelEvent& event) final;

protected:
    /// He can begin.
    virtual void OnPlayable() = 0;
    virtual void Skip() = 0;
    bool IsSkipped() const { return Controller().GameplaySkipped; }

private:
    void OnWorking() final;
    void SkipWork();
};

} // namespace QuonMinigames::PaintingMinigames
