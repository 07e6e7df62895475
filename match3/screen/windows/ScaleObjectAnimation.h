#pragma once

#include "base/Curve.h"
#include "engine/scene/Component.h"

namespace Puzzle::Match3 {

/// Scales its object along curves whenever it is asked to.
class ScaleObjectAnimation final : public Engine::Component {
public:
    /// From the beginning.
    void Play();
    /// Unless it plays already.
    void TryPlay();

    void Describe(Base::Fields& f) override;

protected:
    void Update() override;

private:
    float durationSeconds = 1;
    bool unifyScaleByX = false; // one curve for all sides
    Base::Curve scaleX = Base::Curve::Constant(1), scaleY = Base::Curve::Constant(1),
                scaleZ = Base::Curve::Constant(1); // over the whole, from 0 to 1

    float played = 0; // seconds
    bool isPlaying = false;
};

} // namespace Puzzle::Match3
