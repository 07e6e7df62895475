#pragma once

#include "engine/drawing/Camera.h"
#include "engine/drawing/SpriteRenderer.h"
#include "minigames/framework/CameraFlight.h"
#include "minigames/framework/CraftController.h"
#include "minigames/framework/MinigameTutorial.h"

#include <optional>

namespace QuonMinigames {

/// Step of a craft on a table, from its config: its name, its camera and its settings.
struct CraftStep {
    std::string state;
    /// Position to which the camera moves; empty = it stays where it is.
    std::optional<Base::Vector3> camera;
    /// In degrees. A field of view of 0 means: the camera keeps its own.
    float cameraPitch = 11, cameraYaw = 0, cameraFieldOfView = 0;
    /// Camera for variants of the craft that want another one.
    std::optional<CameraPlace> SecondCamera;
    /// Progress of the camera's movement and of its rotation, from 0 to 1, over seconds. If the second curve is empty,
    /// the first one is for both.
    Base::Curve movingTransitionToThisState = Base::Curve::EaseInOut({0, 0}, {1.1f, 1}), rotatingTransitionToThisState;
    /// Place to which the camera jumps before it begins to move.
    std::optional<CameraPlace> startPosition;
    /// Template of the light that is shown during the step. A light stays until a step without one begins: if the next
    /// step names another light, that is ignored.
    std::string sunlightVFX;
    GameplayStateSettings settings;

    void Describe(Base::Fields& f) {
        FIELDS(f, state, camera, cameraPitch, cameraYaw, cameraFieldOfView, SecondCamera, movingTransitionToThisState,
               rotatingTransitionToThisState, startPosition, sunlightVFX);
        settings.Describe(f);
    }
};

/// Config of a craft on a table: its steps, and what they have in common.
struct TableSettings {
    std::vector<CraftStep> states;
    Rotor::Config rotorConfig;
    /// Tutorial hints. Their ids are the names of the steps that show them. The tutorial ends with the last one.
    std::vector<TutorialStage> tutorialStages;
    std::string music = "minigames/Music";
    /// Ambient sound, and the one that replaces it while the table can turn; empty = it is not replaced.
    std::string ambient, ambientTableRotateSound;
    /// Animation of the table's parent in the finale, which lasts at least as long.
    std::shared_ptr<const Engine::Clip> finalAnimationClip;
    /// How the table turns to an angle that a step wants: progress from 0 to 1, over the seconds for half a turn.
    Base::Curve targetObjectRotationAngleCurve = Base::Curve::EaseInOut({0, 0}, {1.1f, 1});

    void Describe(Base::Fields& f);
};

class TableState;

/// Controller of a craft whose object stands on a table that the player can turn. Leads forwards and back through the
/// steps of its config, without those that are left out in this run.
class TableController : public CraftController {
public:
    Engine::Ref<Engine::Camera> camera;
    Engine::Ref<Engine::SceneObject> turntable;
    /// Shown over the background during the finale.
    Engine::Ref<Engine::SpriteRenderer> spotlight;
    void ShowSpotlight(bool value);

    Rotor Table;
    /// Whether touches turn the table.
    bool AllowUserRotation = true;
    /// While false, the table stands still, whatever the settings of `Table` are.
    bool IsRotorActive = true;
    /// Sets IsRotorActive, and changes the ambient sound accordingly.
    void SetRotorActivity(bool value);

    void NextState();
    void PreviousState();
    /// Like PreviousState(), but the cover hides the change, and the camera jumps.
    void PreviousStateUnderCover();
    /// Whether the player can go back to another step than the first one of the config.
    bool IsTherePreviewState() const;
    /// Moves the camera to another place, with the curves of the current step. It may fly beyond the place and back.
    void MoveCamera(const CameraPlace& place);
    /// Moves the camera at once.
    void PlaceCamera(const CameraPlace& place) { cameraWay.Jump(*camera, place); }
    /// Returns the camera of the current step, or of the last step that has one; empty if none has.
    std::optional<CameraPlace> PlacedCamera() const;
    /// Lets the table turn in another way, on behalf of the current step. Returns false if the table is reserved.
    bool TurnTable(const RotationSettings& rotation);
    /// Like TurnTable(), and changes the ambient sound accordingly.
    void ApplyRotation(const RotationSettings& rotation);
    /// Gives the table the usual config of the current step again, within `seconds` or as fast as the step says.
    void RestoreTableConfig(std::optional<float> seconds = {});

    /// How the finished object is shown.
    virtual Finale::Settings FinaleSettings() const {
        return {.clip = settings->finalAnimationClip, .object = turntable->Parent()};
    }
    std::shared_ptr<IMinigameRestorableData> CurrentWork() const override = 0;
    /// Called when the player has seen the finale. Ends the craft with its result.
    virtual void Complete() { GetMinigame().Complete(CurrentWork()); }

    void OnMainPanelEvent(const MainPanelEvent& event) override;
    void Describe(Base::Fields& f) override { FIELDS(f, camera, turntable, sparkles, spotlight); }

protected:
    /// Must be called before the first step.
    void Begin(const TableSettings& settings);
    void GoTo(int index, bool inTheDark = false);
    const std::vector<CraftStep>& Steps() const { return settings->states; }
    int CurrentIndex() const { return current; }
    /// Returns the index of the step that follows, without those that are left out.
    int StepAfter(int index) const;
    /// Returns the index of the step to which the player goes back, or -1.
    int StepBefore(int index) const;
    /// Whether this run leaves the step out.
    virtual bool IsLeftOut(const std::string& /*state*/) const { return false; }
    /// Whether the step leads on without the player. They can't go back to such a step.
    virtual bool GoesOnByItself(const std::string& /*state*/) const { return false; }
    /// Whether the player skips the step on the way back.
    virtual bool IsLeftOutOnWayBack(const std::string& state) const {
        return IsLeftOut(state) || GoesOnByItself(state);
    }
    /// Whether the table stays as this step has turned it when the player goes back from here.
    virtual bool KeepsTable(const CraftStep& /*step*/) const { return false; }
    /// Whether a change of steps is reported to analytics when the old step is left, instead of when the next one has
    /// begun.
    virtual bool ReportsLeaving() const { return false; }
    /// Whether the camera flies to the first step from its place in the scene. If false, it jumps.
    virtual bool GlidesToFirstStep() const { return false; }
    /// Returns the position of the camera in a step; empty = it stays where it is.
    virtual std::optional<Base::Vector3> CameraOf(const CraftStep& step) const { return step.camera; }
    /// Returns how the table turns in a step; empty = as before.
    virtual std::optional<RotationSettings> RotationOf(const CraftStep& step) const { return step.settings.rotation; }
    /// Adds the component of a step to `object`. Returns null if there is no such step.
    virtual TableState* MakeState(const std::string& state, Engine::SceneObject& object) = 0;
    void OnStepEntered(const std::string& from) override;
    void Update() override;

private:
    const Rotor::Config& RotorOfState() const;
    void ShowSunlight(const std::string& effect);
    void PlayAmbientWithTable(bool isTurning);

    const TableSettings* settings = nullptr;
    int current = -1;
    CameraFlight cameraWay;
    Engine::Ref<Engine::SceneObject> sunlight;
};

/// Step of a craft on a table. By default, its buttons lead on and back.
class TableState : public GameplayStateBase {
public:
    std::string StateName() const final { return name; }
    void OnUIEvent(const MainPanelEvent& event) override;

protected:
    TableController& Controller() const { return *controller; }
    Minigame& TheMinigame() const { return controller->GetMinigame(); }

private:
    friend class TableController;
    TableController* controller = nullptr;
    std::string name;
};

/// Last step of a craft: shows the finished object from all sides, then ends the craft.
class FinalState : public TableState {
public:
    void OnUIEvent(const MainPanelEvent& event) override;

protected:
    void OnEntered() override;
    /// Resets what the finale has changed, if the player goes back to work.
    void OnClose() override;
    /// Whether the cover hides the way back to the step before.
    virtual bool GoesBackUnderCover() const { return false; }
};

/// Step that knows the type of its controller.
template <class Family, class Kind = TableState>
class StateOf : public Kind {
protected:
    Family& Controller() const { return static_cast<Family&>(Kind::Controller()); }
};

} // namespace QuonMinigames
