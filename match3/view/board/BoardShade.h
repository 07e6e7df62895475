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
    void Show(float opacity);

    Base::Curve curve;
    float time = 0, duration = 0;
};

} // namespace Puzzle::Match3
