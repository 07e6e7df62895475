#pragma once

#include "base/Curve.h"
#include "match3/view/board/BoardComponentView.h"

namespace Puzzle::Match3 {

/// Darkens the whole screen behind what is to be noticed.
class BoardShadeComponentView final : public BoardComponentView<IBoardComponent> {
public:
    /// The curve gives the opacity for shares of the duration.
    void Play(Base::Curve opacity, float seconds);

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;

private:
    Base::Curve curve;
    float time = 0, duration = 0;
};

/// Darkens the screen for as long as it is wanted. The order of its sprite decides what stays bright.
class ScreenShade final : public Engine::Component {
public:
    void SetShown(bool value) { isShown = value; }
    void Describe(Base::Fields& f) override { f("opacity", opacity)("fadeTime", fadeTime); }

protected:
    void Update() override;

private:
    float opacity = 0.55f, fadeTime = 0.2f; // seconds
    float current = 0;
    bool isShown = false;
};

} // namespace Puzzle::Match3
