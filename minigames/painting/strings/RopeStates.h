#pragma once

#include "minigames/painting/PaintingController.h"
#include "minigames/painting/strings/RopeController.h"

namespace QuonMinigames::StringPull {

using PaintingMinigames::PaintingState, PaintingMinigames::WorkState;

class PrepareStateConfig final : public PaintingMinigames::GameStateConfig {
public:
    ContourAsset contourAsset;
    /// Templates: the line, with its width and its colours, and what draws it.
    std::string contourTemplate = "minigames/painting/Contour", penAsset = "minigames/painting/Pen";
    float contourDrawingDelay = 0;
    std::string pencilSoundKey = "minigames/painting/Pencil";
    PaintingState& AddTo(Engine::SceneObject& place) const override;
    Base::Result<> CheckAfter(Steps) const override {
        const bool isThere =
            contourAsset.corners.empty() || std::size_t(contourAsset.startSegment) < contourAsset.corners.size();
        return isThere ? Base::Result<>() : Base::Error{"the contour begins at a corner that it does not have", ""};
    }
    void Describe(Base::Fields& f) override;
};

/// A pencil draws the line along which the string is to be laid.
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

class PlaceRopeStateConfig final : public PaintingMinigames::GameStateConfig {
public:
    RopeConfig ropeConfig;
    std::string ropeTemplate = "minigames/painting/Rope";
    DrawingConfig drawingConfig;
    /// Units a second when the player leaves it to the game.
    float skipSpeed = 30;
    /// Pulled so far away from what lies, the string leaves the line.
    float dragAwayDistance = 5;
    std::string ropePlaceSoundKey = "minigames/painting/RopePlace";
    PaintingState& AddTo(Engine::SceneObject& place) const override;
    Base::Result<> CheckAfter(Steps before) const override;
    void Describe(Base::Fields& f) override;
};

/// The player chooses the colours of the string, and lays it along the line.
class PlaceRopeState final : public WorkState {
public:
    std::string StateName() const override { return "place rope"; }

protected:
    void OnEntered() override;
    void OnPlayable() override;
    void UpdateSelf() override;
    void OnPlayed(const MainPanelEvent& event) override;
    void Skip() override;

private:
    const PlaceRopeStateConfig& Settings() const { return Config<PlaceRopeStateConfig>(); }
    /// In the colours that are chosen by now.
    void Begin();
    /// The hand shows what comes now: to confirm the choice, then to follow the line.
    void LeadHint() const;

    Engine::Ref<RopeController> rope;
    bool started = false, isMoving = false;
};

class DragRopeStateConfig final : public PaintingMinigames::GameStateConfig {
public:
    float skipSpeed = 30;
    /// Seconds of pulling after which it can be left as it is.
    float dragTimeToApply = 2;
    std::string ropeDragSoundKey = "minigames/painting/RopeDrag";
    PaintingState& AddTo(Engine::SceneObject& place) const override;
    Base::Result<> CheckAfter(Steps before) const override;
    void Describe(Base::Fields& f) override;
};

/// The player pulls the string off the canvas; its colours follow.
class DragRopeState final : public WorkState {
public:
    std::string StateName() const override { return "drag rope"; }

protected:
    void OnEntered() override;
    void OnPlayable() override;
    void UpdateSelf() override;
    void OnPlayed(const MainPanelEvent& event) override;
    void Skip() override;

private:
    const DragRopeStateConfig& Settings() const { return Config<DragRopeStateConfig>(); }
    void Complete();

    Engine::Ref<RopeController> rope;
    bool isHeld = false, isMoving = false;
    bool wasPulledOff = false; // before he came back
    float dragTime = 0;
};

} // namespace QuonMinigames::StringPull
