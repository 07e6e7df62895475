#pragma once

#include "minigames/painting/PaintingController.h"

namespace QuonMinigames::PaintingMinigames {

/// Config of the last step of a painting craft.
class FinalStateConfig final : public GameStateConfig {
public:
    /// Colours of the signature and of the line behind it, in the finale and (`Final`) in the pictures for the rooms.
    Base::Color autographTextColor, autographTextFinalColor, autographBackColor, autographBackFinalColor;
    bool shouldPlayAutographAnimation = true;
    /// For the pictures for the rooms; see Canvas::SetNormalsOffset().
    Base::Vector3 finalRenderingNormalsOffset;
    /// Direction to the lamp at the end. The light turns there while the work moves to the wall.
    Base::Vector3 finalLight{-0.6f, 1.05f, 0.55f};
    /// Opacity of the wall, which replaces the floor, over the fraction of DisappearTime that has passed.
    Base::Curve DisappearCurve = Base::Curve::EaseInOut();
    float DisappearTime = 0.8f;
    /// How the finished canvases sway: angle in degrees over a position that moves back and forth, and the speed of
    /// this position.
    Base::Curve rotationCurve = Base::Curve::Linear({0, 0}, {15, 15});
    float idleAnimationSpeed = 7;
    Base::Vector3 rotationAxis = Base::Vector3::Forward; // vertical axis of the picture
    /// Name of a step that is reported to analytics before this one; empty = none.
    std::string stepBefore;

    PaintingState& AddTo(Engine::SceneObject& object) const override;
    void Describe(Base::Fields& f) override;
};

/// Last step of a painting craft: the framed work is signed, moves to the wall and is praised. Then the craft is
/// complete.
class FinalState final : public PaintingState {
public:
    std::string StateName() const override { return "final"; }

protected:
    void OnEntered() override;
    void UpdateSelf() override;
    void OnPanelEvent(const MainPanelEvent& event) override;
    void OnClose() override;

private:
    /// Shows the frames, and attaches the work to the object that the finale moves to the wall.
    void HangUp();
    /// Puts the work back to where it was painted, as it was then.
    void TakeFromWall();
    /// 0 = the floor is visible, 1 = the wall is visible instead.
    void ShowWall(float progress);
    void Sign();
    void Praise();
    void Complete();
    void TurnLight(float progress);
    void Sway(float seconds);
    void TurnCanvases(float angle);

    bool isSigned = false;
    float finalProgressTime = 0; // seconds since the step began; once the work is signed, since then
    float disappearProgress = 0; // of the floor; 1 = only the wall is visible
    /// Position in `rotationCurve`, and the direction in which it moves: 1 or -1.
    float rotationCurvePosition = 0, idleAnimationSign = 1;
};

} // namespace QuonMinigames::PaintingMinigames
