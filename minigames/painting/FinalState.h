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
    /// From where the lamp shines when the work comes, and when it is there.
    Base::Vector3 startLight{-1, 0.72f, 0.04f}, finalLight{-1, 0.95f, 0};
    /// How opaque the wall is that comes before the studio, by the share of the time.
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

/// The work comes to the wall, in its frame; the painter signs it, and it is praised. Then the run is complete.
class FinalState final : public PaintingState {
public:
    std::string StateName() const override { return "final"; }

protected:
    void OnEntered() override;
    void UpdateSelf() override;
    void OnUIEvent(const MainPanelEvent& event) override;
    void OnClose() override;
    void Disabled() override;

private:
    enum class Phase : std::uint8_t { Coming, Signing, Hanging };

    void HangUp();
    /// To where it was painted, as it was then.
    void TakeDown();
    void ShowWall(float seconds);
    void Sign();
    void Praise();
    void Complete();
    void TurnLight(float share);
    void Sway(float seconds);
    void TurnCanvases(float angle);

    Phase phase = Phase::Coming;
    float finalProgressTime = 0, disappearProgress = 0;
    float rotationCurvePosition = 0, idleAnimationSign = 1;
    // Where the work lay.
    Base::Vector3 startPosition, startScale;
    Base::Quaternion startRotation;
};

} // namespace QuonMinigames::PaintingMinigames
