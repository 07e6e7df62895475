#pragma once

#include "minigames/painting/PaintingController.h"
#include "minigames/painting/strings/RopeController.h"

namespace QuonMinigames::StringPull {

using PaintingMinigames::PaintingState, PaintingMinigames::WorkState;

/// Config of the step that draws the contour.
class PrepareStateConfig final : public PaintingMinigames::GameStateConfig {
public:
    ContourAsset contourAsset;
    /// Templates for the line, with its width and its colours, and for the pencil.
    std::string contourTemplate = "minigames/painting/Contour", penAsset = "minigames/painting/Pen";
    float contourDrawingDelay = 0;
    std::string pencilSoundKey = "minigames/painting/Pencil";
    PaintingState& AddTo(Engine::SceneObject& object) const override;
    Base::Result<> CheckAfter(Steps) const override {
        const bool isValid =
            contourAsset.corners.empty() || std::size_t(contourAsset.startSegment) < contourAsset.corners.size();
        return isValid ? Base::Result<>() : Base::Error{"the contour begins at a corner that it does not have", ""};
    }
    void Describe(Base::Fields& f) override;
};

/// Step in which a pencil draws the line for the string.
class PrepareState final : public WorkState {
public:
    std::string StateName() const override { return "prepare"; }

protected:
    void OnEntered() override;
    void OnPlayable() override;
    void Skip() override;

private:
    Engine::Ref<Contour> contour;
};

/// Config of the step in which the string is laid.
class PlaceRopeStateConfig final : public PaintingMinigames::GameStateConfig {
public:
    RopeConfig ropeConfig;
    std::string ropeTemplate = "minigames/painting/Rope";
    DrawingConfig drawingConfig;
    /// Speed in units per second when the player has skipped the step.
    float skipSpeed = 30;
    /// See Rope::Move().
    float dragAwayDistance = 5;
    std::string ropePlaceSoundKey = "minigames/painting/RopePlace";
    PaintingState& AddTo(Engine::SceneObject& object) const override;
    Base::Result<> CheckAfter(Steps before) const override;
    void Describe(Base::Fields& f) override;
};

/// Step in which the player chooses the colours of the string, and lays it along the line.
class PlaceRopeState final : public WorkState {
public:
    std::string StateName() const override { return "place rope"; }

protected:
    void OnEntered() override;
    void OnPlayable() override;
    void UpdateSelf() override;
    void OnPanelEvent(const MainPanelEvent& event) override;
    void Skip() override;

private:
    const PlaceRopeStateConfig& Settings() const { return Config<PlaceRopeStateConfig>(); }
    /// Begins to lay the string, in the chosen colours.
    void BeginLaying();
    /// Moves the hand of the tutorial: to the button that confirms the choice, then along the line.
    void LeadHint() const;

    Engine::Ref<RopeController> rope;
    bool started = false;  // the colours are chosen, and the string can be laid
    bool hasMoved = false; // since the last update
};

/// Config of the step in which the string is pulled off.
class DragRopeStateConfig final : public PaintingMinigames::GameStateConfig {
public:
    float skipSpeed = 30;
    /// Seconds for which the player must hold the string, all in all, before they can end the step without pulling it
    /// off completely.
    float dragTimeToApply = 2;
    std::string ropeDragSoundKey = "minigames/painting/RopeDrag";
    PaintingState& AddTo(Engine::SceneObject& object) const override;
    Base::Result<> CheckAfter(Steps before) const override;
    void Describe(Base::Fields& f) override;
};

/// Step in which the player pulls the string off the canvas, and its colours with it.
class DragRopeState final : public WorkState {
public:
    std::string StateName() const override { return "drag rope"; }

protected:
    void OnEntered() override;
    void OnPlayable() override;
    void UpdateSelf() override;
    void OnPanelEvent(const MainPanelEvent& event) override;
    void Skip() override;

private:
    const DragRopeStateConfig& Settings() const { return Config<DragRopeStateConfig>(); }
    void Complete();

    Engine::Ref<RopeController> rope;
    bool isHeld = false;
    bool hasMoved = false;     // since the last update
    bool wasPulledOff = false; // before the player came back
    float dragTime = 0;        // seconds
};

} // namespace QuonMinigames::StringPull
