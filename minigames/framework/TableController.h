#pragma once

#include "engine/drawing/Camera.h"
#include "engine/drawing/SpriteRenderer.h"
#include "minigames/framework/CameraWay.h"
#include "minigames/framework/CraftController.h"
#include "minigames/framework/MinigameTutorial.h"

#include <optional>

namespace QuonMinigames {

/// A step as designers list it: what happens, and from where it is seen.
struct CraftStep {
    std::string state;
    /// Where the camera goes for it; none: it stays where it is.
    std::optional<Base::Vector3> camera;
    float cameraPitch = 11, cameraYaw = 0, cameraFieldOfView = 0;
    /// Another place for it, which some environments prefer.
    std::optional<CameraPlace> SecondCamera;
    /// How it gets there and how it turns on the way: the share of both, by seconds. They go together unless the second
    /// one says something else.
    Base::Curve movingTransitionToThisState = Base::Curve::EaseInOut({0, 0}, {1.1f, 1}), rotatingTransitionToThisState;
    /// It jumps there first.
    std::optional<CameraPlace> startPosition;
    /// A template that is seen meanwhile. That of the first step that has one goes on until a step has none.
    std::string sunlightVFX;
    GameplayStateSettings settings;

    void Describe(Base::Fields& f) {
        FIELDS(f, state, camera, cameraPitch, cameraYaw, cameraFieldOfView, SecondCamera, movingTransitionToThisState,
               rotatingTransitionToThisState, startPosition, sunlightVFX);
        settings.Describe(f);
    }
};

/// The steps of a craft on a table, and what they have in common.
struct TableSettings {
    std::vector<CraftStep> states;
    Rotor::Config rotorConfig;
    /// Named after the steps in which they are shown. There are no more when the last one was heeded.
    std::vector<TutorialStage> tutorialStages;
    std::string music = "minigames/Music";
    /// What is heard all the time, and instead while the table may turn; empty: there is no difference.
    std::string ambient, ambientTableRotateSound;
    /// How the place where the finished thing stands moves. It is shown for at least so long.
    std::shared_ptr<const Engine::Clip> finalAnimationClip;
    /// How the table gets to an angle that a step wants: the share of the way, by seconds for half a turn.
    Base::Curve targetObjectRotationAngleCurve = Base::Curve::EaseInOut({0, 0}, {1.1f, 1});

    void Describe(Base::Fields& f);
};

class TableState;

/// Leads through a craft whose piece stands on a table that the player can turn: forwards and back through the steps
/// that its config lists, but for those that this run passes over.
class TableController : public CraftController {
public:
    Engine::Ref<Engine::Camera> camera;
    Engine::Ref<Engine::SceneObject> turntable;
    /// Lies over the background while the finished thing is shown.
    Engine::Ref<Engine::SpriteRenderer> spotlight;
    void ShowSpotlight(bool value);

    Rotor Table;
    /// Touches turn the table.
    bool AllowUserRotation = true;
    /// It turns by itself, or as it is told.
    bool IsRotorActive = true;
    /// The same, and it is heard.
    void SetRotorActivity(bool value);

    void NextState();
    void PreviousState();
    /// The same in the dark, where the camera is there at once.
    void PreviousStateInTheDark();
    /// The first step does not count.
    bool IsTherePreviewState() const;
    /// As it comes to this step, but the curve may lead it beyond its place and back.
    void MoveCamera(const CameraPlace& place);
    /// It is there at once.
    void PlaceCamera(const CameraPlace& place) { cameraWay.Jump(*camera, place); }
    /// From where this step is seen, if it or one before it says so.
    std::optional<CameraPlace> PlacedCamera() const;
    /// How the table stands now, as this step wants it, while nobody else holds it.
    bool TurnTable(const RotationSettings& wanted);
    /// The same, with what is heard of it.
    void ApplyRotation(const RotationSettings& wanted);
    /// Something else had the table for a while.
    void ReturnTable(std::optional<float> seconds = {});

    virtual Finale::Show FinalShow() const {
        return {.clip = settings->finalAnimationClip, .object = turntable->Parent()};
    }
    std::shared_ptr<IMinigameRestorableData> Made() const override = 0;
    /// The player has seen it.
    virtual void Complete() { GetMinigame().Complete(Made()); }

    void OnMainPanelEvent(const MainPanelEvent& event) override;
    void Describe(Base::Fields& f) override { FIELDS(f, camera, turntable, sparkles, spotlight); }

protected:
    /// From now on there can be steps.
    void Begin(const TableSettings& settings);
    void GoTo(int index, bool inTheDark = false);
    const std::vector<CraftStep>& Steps() const { return settings->states; }
    int CurrentIndex() const { return current; }
    int PlaceAfter(int index) const;
    /// -1: there is none before this one.
    int PlaceBefore(int index) const;
    virtual bool IsPassed(const std::string& /*state*/) const { return false; }
    /// A step that leads on without the player: there is no way back to it.
    virtual bool GoesOnByItself(const std::string& /*state*/) const { return false; }
    /// The way back leads past it.
    virtual bool IsPassedBack(const std::string& state) const { return IsPassed(state) || GoesOnByItself(state); }
    /// Who goes back from this step finds the table as it held it.
    virtual bool KeepsTable(const CraftStep& /*step*/) const { return false; }
    /// Analytics learn that a step is left as soon as it is, not when the next one has begun.
    virtual bool TellsOfLeaving() const { return false; }
    /// Its camera comes to the first step from where the scene has it, as to the others; else it is there at once.
    virtual bool GlidesToFirstStep() const { return false; }
    /// From where a step is seen.
    virtual std::optional<Base::Vector3> CameraOf(const CraftStep& step) const { return step.camera; }
    /// How the table stands in a step; none: as it does by now.
    virtual std::optional<RotationSettings> RotationOf(const CraftStep& step) const { return step.settings.rotation; }
    /// None: there is no such step.
    virtual TableState* MakeState(const std::string& state, Engine::SceneObject& place) = 0;
    void OnStepEntered(const std::string& from) override;
    void Update() override;

private:
    const Rotor::Config& RotorOfState() const;
    void ShowSunlight(const std::string& effect);
    void PlayAmbientWithTable(bool turns);

    const TableSettings* settings = nullptr;
    int current = -1;
    CameraWay cameraWay;
    Engine::Ref<Engine::SceneObject> sunlight;
};

/// A step of such a craft. Its buttons go on and back, unless it has other plans for them.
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

/// The finished thing is shown from all sides and praised; when both are over, the run is complete.
class FinalState : public TableState {
public:
    void OnUIEvent(const MainPanelEvent& event) override;

protected:
    void OnEntered() override;
    /// Whoever goes on working has his table as it was.
    void OnClose() override;
    /// The finished work does not turn back in full view.
    virtual bool GoesBackInTheDark() const { return false; }
};

/// A step that knows the family it belongs to.
template <class Family, class Kind = TableState>
class StateOf : public Kind {
protected:
    Family& Controller() const { return static_cast<Family&>(Kind::Controller()); }
};

} // namespace QuonMinigames
