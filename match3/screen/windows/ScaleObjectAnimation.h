#pragma once

#include "base/Curve.h"
#include "engine/scene/Component.h"

namespace Puzzle::Match3 {

/// Scales its object along curves, once for each Play().
class ScaleObjectAnimation final : public Engine::Component {
public:
    /// Starts from the beginning, even if the animation is running.
    void Play();
    /// Does nothing if the animation is running.
    void TryPlay();

    void Describe(Base::Fields& f) override;

protected:
    void Update() override;

private:
    float durationSeconds = 1;
    bool unifyScaleByX = false; // scaleX is used for all axes
    Base::Curve scaleX = Base::Curve::Constant(1), scaleY = Base::Curve::Constant(1),
                scaleZ = Base::Curve::Constant(1); // x: 0 = start, 1 = end

    float elapsed = 0; // seconds
    bool isPlaying = false;
};

} // namespace Puzzle::Match3
