#pragma once

#include "minigames/pottery/Piece.h"
#include "minigames/pottery/PieceCamera.h"
#include "minigames/pottery/PotteryTutorial.h"
#include "minigames/pottery/Workshop.h"

namespace QuonMinigames::PotterPvP {
class Tournament;
}

namespace QuonMinigames::Potter {

class GameplayState;

/// Runs a craft at the wheel (pottery, woodturning or glassblowing) from step to step.
class MinigameController final : public TableController {
public:
    Potter::Workshop workshop{*this};
    /// Both are set in OnEntered().
    std::optional<Potter::Piece> piece;
    std::optional<PieceCamera> pieceCamera;
    const MinigameConfig& Config() const;
    const MinigameEnvironment& Environment() const;
    const MinigameGameplaySettings& Settings() const { return Config().SettingsFor(Environment()); }

    void EnterNextState() { NextState(); }
    /// Returns to the previous step. If the piece was raw in that step, the craft begins anew instead, because a hard
    /// piece can't be shaped again. Does nothing in a tournament, which has buttons of its own for this.
    void EnterPrevState();
    /// Jumps to a step; to the first one if this craft doesn't have it.
    void LoadChosenState(StateType type);
    StateType CurrentType() const { return GetStateType(CurrentIndex()); }
    /// Returns true if EnterPrevState() would begin the craft anew.
    bool BackBeginsAnew() const;
    /// Begins the craft anew, with a new piece.
    void Reset();
    std::shared_ptr<IMinigameRestorableData> CurrentWork() const override;
    /// Continues a piece that was begun in an earlier run, in the step `state`.
    void GoOnWith(const MinigameRestorableData& begun, StateType state);
    void Complete() override;
    Finale::Settings FinaleSettings() const override;
    /// Called when the player has finished the work of the current step. Ends its tutorial hints.
    void StepCompleted();
    /// Called when the player has used a clay, a paint or an ornament. Only tournaments need it.
    void Applied(const std::string& id);

    void OnEntered() override;
    void OnMinigameReady() override;
    void OnClosing() override;
    void OnBeforeClose() override;
    void OnMainPanelEvent(const MainPanelEvent& event) override;

    void Describe(Base::Fields& f) override;

protected:
    bool IsLeftOut(const std::string& state) const override;
    bool GoesOnByItself(const std::string& state) const override;
    TableState* MakeState(const std::string& state, Engine::SceneObject& object) override;
    void OnStepEntered(const std::string& from) override;
    void Update() override;

private:
    /// Returns None if the index is out of range.
    StateType GetStateType(int index) const;

    TableSettings table;
    std::optional<PotteryTutorial> tutorial;           // null: no tutorial in this run
    std::shared_ptr<PotterPvP::Tournament> tournament; // null: no tournament
    bool beginsAnew = false;                           // the next step gets a new piece
};

/// Base of all steps at the wheel except the finale. By default "apply" leads to the next step and "revert" to the
/// previous one.
class GameplayState : public StateOf<MinigameController> {
public:
    StateType Type() const { return *Base::ValueOf<StateType>(StateName()); }
    IngameStatistics Statistics;
    void OnUIEvent(const MainPanelEvent& event) override;
    /// Called in a tournament when the player presses "revert". Undoes the work of this step without leaving it.
    virtual void RevertProgress() { OnUIEvent({.EventType = MainPanelEvent::TypeOfEvent::ButtonRevert_Click}); }

protected:
    /// Touches already count while the step fades in, except in a tournament, where no paint or ornament is selected
    /// yet.
    bool ReceivesEarly(MainPanelEvent::TypeOfEvent type) const override;
    bool BackBeginsAnew() const override { return Controller().BackBeginsAnew(); }
    void MoveToNextState();
    Workshop& TheWorkshop() const { return Controller().workshop; }
    PieceCamera& ThePieceCamera() const { return *Controller().pieceCamera; }
    Pot& ThePot() const { return *TheWorkshop().pot; }
    Potter::Piece& ThePiece() const { return *Controller().piece; }
    /// Returns the layer that this step paints. Throws if the step doesn't paint.
    PaintKind Kind() const;
    PaintLayer& Paint() const { return ThePiece().Paint(Kind()); }
    const MinigameEnvironment& Environment() const { return Controller().Environment(); }
    /// Converts a point of the screen to the world, in the plane of the piece's axis.
    Base::Vector3 ScreenToWorld(Base::Vector2 point) const;
};

} // namespace QuonMinigames::Potter
