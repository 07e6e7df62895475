#pragma once

#include "minigames/pottery/BackgroundAnimation.h"
#include "minigames/pottery/HandTool.h"
#include "minigames/pottery/HandsView.h"
#include "minigames/pottery/Piece.h"
#include "minigames/pottery/PotteryTutorial.h"

namespace QuonMinigames::PotterPvP {
class Tournament;
}

namespace QuonMinigames::Potter {

class GameplayState;

/// Leads through a pottery run: from step to step, with the workshop around the piece.
class MinigameController final : public TableController {
public:
    // --- the workshop

    Engine::Ref<Potter::Pot> pot;
    Engine::Ref<Engine::MeshRenderer> wheel;
    Engine::Ref<Engine::SpriteRenderer> shadow;
    Engine::Ref<HandsView> hands;
    Engine::Ref<HandTool> brush, iron, chisel, torch;
    Engine::Ref<Engine::ParticleEffect> fire, burner, coolingVfx, shavings, sawdust, glint;
    /// Lies over the background: how the room looks by the light of a piece that glows.
    Engine::Ref<Engine::SpriteRenderer> firelight;
    /// A step may want it at least so dark, from 0 to 1.
    float Twilight = 0;
    /// Stands behind a piece that is in the fire.
    Engine::Ref<Engine::SpriteRenderer> kiln;
    /// The lathe stands in another corner than the wheel.
    Engine::Ref<BackgroundAnimation> background;
    /// Glass hangs on it until it has its shape.
    Engine::Ref<Engine::SceneObject> blowpipe;
    /// Where that goes while the glass cools down: out of sight.
    Base::Vector3 suspensionOutPos{0, 3.8f, 0};
    /// Out of sight, where it goes when the wood has its shape.
    Base::Vector3 chiselHidePos;
    /// From where the iron comes, and to which side it leaves.
    Base::Vector3 burnerStartPos;
    /// The way of a turned piece from the lathe to the wheel.
    float transitionTime = 1;
    Base::Curve transitionFromTurning = Base::Curve::EaseInOut({0, 0}, {1, 1});
    /// How the lathe gets going and runs down: in seconds, and the share of its speed by that of the time.
    float startStopTime = 0.6f;
    Base::Curve changeCurve = Base::Curve::EaseInOut({0, 0}, {1, 1});

    // --- the run

    /// From its beginning on.
    std::optional<Potter::Piece> piece;
    const MinigameConfig& Config() const;
    const MinigameEnvironment& Environment() const;
    const MinigameGameplaySettings& Settings() const { return Config().SettingsFor(Environment()); }

    /// None beyond both ends.
    StateType GetStateType(int index) const;
    void EnterNextState() { NextState(); }
    /// In a tournament the player stays, and goes elsewhere when he wants to. What was shaped once can't be shaped
    /// again: before that there is only new clay.
    void EnterPrevState();
    void LoadChosenState(StateType type);
    /// That leads to new clay.
    bool BackBeginsAnew() const;
    /// Begins with new clay.
    void Reset();
    std::shared_ptr<IMinigameRestorableData> Made() const override;
    /// With a piece that was begun in another run.
    void GoOnWith(const MinigameRestorableData& begun, StateType state);
    void Complete() override;
    Finale::Show FinalShow() const override;
    /// It was not needed for a while, and comes up again.
    void RaiseWheel();
    void ShowWheel(bool value);
    /// From rest to the speed of this step, and back.
    void StartWheel();
    void StopWheel() { Table.Stop(startStopTime); }
    /// Glass does, as long as it is hot.
    void HangOnBlowpipe();
    /// What is done in this step is done: nobody has to be taught it any more.
    void StepCompleted();
    /// The player has put something on the piece, or under his hands.
    void Applied(const std::string& id);
    /// Whether the player has put anything on the piece in this step.
    bool HasWork(StateType step) const;
    /// Takes the last of its things off again.
    void TakeLastBack(StateType step);
    /// Moves the camera so far back that the whole piece is seen, and no nearer than this; where designers have placed
    /// it, no nearer than there.
    void ShowWholePiece(float nearest = 0);
    /// The same for what may stand that far out of it. For a little the camera does not move.
    void ShowRoomAbove(float height);
    /// To where it usually is.
    void ReturnCamera();

    void OnEntered() override;
    void OnMinigameReady() override;
    void OnBeforeClose() override;
    void OnMainPanelEvent(const MainPanelEvent& event) override;

    void Describe(Base::Fields& f) override;

protected:
    bool IsPassed(const std::string& state) const override;
    bool GoesOnByItself(const std::string& state) const override;
    TableState* MakeState(const std::string& state, Engine::SceneObject& place) override;
    void OnStepEntered(const std::string& from) override;
    void UpdateHint(float seconds) override;
    void Update() override;

private:
    void StartTutorial();
    void ShowFirelight(float seconds);
    /// From where this step is seen, if it or one before it says so.
    std::optional<CameraPlace> PlacedCamera() const;
    CameraPlace CameraPlaceFor(float top, float nearest) const;

    TableSettings table;
    std::unique_ptr<PotteryTutorial> tutorial;         // none: the player knows it all
    std::shared_ptr<PotterPvP::Tournament> tournament; // none: it is made for the player alone
    CameraPlace cameraHome;
    bool beginsAnew = false; // with the next step
};

/// A step of a pottery run. Its buttons go on and back, unless it has other plans for them.
class GameplayState : public StateOf<MinigameController> {
public:
    StateType Type() const { return *Base::ValueOf<StateType>(StateName()); }
    IngameStatistics Statistics;
    void OnUIEvent(const MainPanelEvent& event) override;
    /// In a tournament the player stays in the step, and takes back what he has done in it.
    virtual void RevertProgress() { OnUIEvent({.EventType = MainPanelEvent::TypeOfEvent::ButtonRevert_Click}); }

protected:
    /// Touches, too. In a tournament he has nothing in his hand yet.
    bool HearsEarly(MainPanelEvent::TypeOfEvent type) const override;
    bool BeginsAnew() const override { return Controller().BackBeginsAnew(); }
    void MoveToNextState();
    Potter::Pot& ThePot() const { return *Controller().pot; }
    Potter::Piece& ThePiece() const { return *Controller().piece; }
    /// What it paints on the piece; only for steps that do.
    PaintKind Kind() const;
    PaintLayer& Paint() const { return ThePiece().Paint(Kind()); }
    const MinigameEnvironment& Environment() const { return Controller().Environment(); }
    /// Where a finger is, level with the piece.
    Base::Vector3 PlaceOf(Base::Vector2 point) const;
};

} // namespace QuonMinigames::Potter
