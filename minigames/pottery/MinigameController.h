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

/// Leads through a pottery run, from step to step.
class MinigameController final : public TableController {
public:
    Potter::Workshop workshop{*this};
    /// From the beginning of the run on.
    std::optional<Potter::Piece> piece;
    std::optional<PieceCamera> pieceCamera;
    const MinigameConfig& Config() const;
    const MinigameEnvironment& Environment() const;
    const MinigameGameplaySettings& Settings() const { return Config().SettingsFor(Environment()); }

    void EnterNextState() { NextState(); }
    /// In a tournament the player stays, and goes elsewhere when he wants to. What was shaped once can't be shaped
    /// again: before that there is only new clay.
    void EnterPrevState();
    void LoadChosenState(StateType type);
    StateType CurrentType() const { return GetStateType(CurrentIndex()); }
    /// That leads to new clay.
    bool BackBeginsAnew() const;
    /// Begins with new clay.
    void Reset();
    std::shared_ptr<IMinigameRestorableData> Made() const override;
    /// With a piece that was begun in another run.
    void GoOnWith(const MinigameRestorableData& begun, StateType state);
    void Complete() override;
    Finale::Show FinalShow() const override;
    /// What is done in this step is done: nobody has to be taught it any more.
    void StepCompleted();
    /// The player has put something on the piece, or under his hands.
    void Applied(const std::string& id);

    void OnEntered() override;
    void OnMinigameReady() override;
    void OnClosing() override;
    void OnBeforeClose() override;
    void OnMainPanelEvent(const MainPanelEvent& event) override;

    void Describe(Base::Fields& f) override;

protected:
    bool IsPassed(const std::string& state) const override;
    bool GoesOnByItself(const std::string& state) const override;
    TableState* MakeState(const std::string& state, Engine::SceneObject& place) override;
    void OnStepEntered(const std::string& from) override;
    void Update() override;

private:
    /// None beyond both ends.
    StateType GetStateType(int index) const;

    TableSettings table;
    std::optional<PotteryTutorial> tutorial;           // none: the player knows it all
    std::shared_ptr<PotterPvP::Tournament> tournament; // none: it is made for the player alone
    bool beginsAnew = false;                           // with the next step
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
    Workshop& TheWorkshop() const { return Controller().workshop; }
    PieceCamera& ThePieceCamera() const { return *Controller().pieceCamera; }
    Pot& ThePot() const { return *TheWorkshop().pot; }
    Potter::Piece& ThePiece() const { return *Controller().piece; }
    /// What it paints on the piece; only for steps that do.
    PaintKind Kind() const;
    PaintLayer& Paint() const { return ThePiece().Paint(Kind()); }
    const MinigameEnvironment& Environment() const { return Controller().Environment(); }
    /// Where a finger is, level with the piece.
    Base::Vector3 PlaceOf(Base::Vector2 point) const;
};

} // namespace QuonMinigames::Potter
