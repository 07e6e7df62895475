#pragma once

#include "minigames/painting/PaintingController.h"

namespace QuonMinigames::PaintingMinigames {

class FinalStateConfig final : public GameStateConfig {
public:
    /// The painter's name, in front of the player and in the pictures for the rooms.
    Base::Color autographTextColor, autographTextFinalColor, autographBackColor, autographBackFinalColor;
    bool shouldPlayAutographAnimation = true;
    /// In the pictures for the rooms: to where the light on the paint leans.
    Base::Vector3 finalRenderingNormalsOffset;
    /// From where the lamp shines in the end. It turns there while the work moves.
    Base::Vector3 finalLight{-0.6f, 1.05f, 0.55f};
    /// When the work leaves it: how much of the floor has gone, by the share of the time. The wall comes in its place.
    Base::Curve DisappearCurve = Base::Curve::EaseInOut();
    float DisappearTime = 0.8f;
    /// How the finished canvases sway: degrees, and how fast.
    Base::Curve rotationCurve = Base::Curve::Linear({0, 0}, {15, 15});
    float idleAnimationSpeed = 7;
    Base::Vector3 rotationAxis = Base::Vector3::Forward; // the upright of the picture
    /// Reported as a step of its own, if there is such a one.
    std::string stepBefore;

    PaintingState& AddTo(Engine::SceneObject& place) const override;
    void Describe(Base::Fields& f) override;
};

/// The painter signs the work, in its frame; it is hung on the wall, and praised. Then the run is complete.
class FinalState final : public PaintingState {
public:
    std::string StateName() const override { return "final"; }

protected:
    void OnEntered() override;
    void UpdateSelf() override;
    void OnPlayed(const MainPanelEvent& event) override;
    void OnClose() override;

private:
    void Frame();
    /// To where it was painted, as it was then.
    void TakeDown();
    /// 0: everything is there; 1: only the wall is.
    void LetFloorDisappear(float share);
    void Sign();
    void Praise();
    void Complete();
    void TurnLight(float share);
    void Sway(float seconds);
    void TurnCanvases(float angle);

    bool isSigned = false;
    float finalProgressTime = 0, disappearProgress = 0;
    float rotationCurvePosition = 0, idleAnimationSign = 1;
};

} // namespace QuonMinigames::PaintingMinigames
