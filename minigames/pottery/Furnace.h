#pragma once

#include "base/Curve.h"
#include "base/Fields.h"
#include "engine/scene/Ref.h"

namespace QuonMinigames::Potter {

class MinigameController;

/// How a furnace heats. Its curves begin at their first key, which lies before 0, go on by one in a sixtieth of a
/// second, and rest at 0.
struct FurnaceSettings {
    /// How strongly the piece and its wheel glow: below 0 towards the first colour, above it towards the last one.
    Base::Curve heatingColorCurve = Base::Curve::Constant(1);
    Base::Color startingColdHeatingColor{0, 0, 0, 0}, defaultHeatingColor{0.34f, 0.06f, 0.01f, 0};
    Base::Color forcedHeatingColor{0.85f, 0.3f, 0.05f, 0};
    /// Degrees a second.
    Base::Curve rotationCurve = Base::Curve::Constant(170);
    /// How fast the clock of the kiln runs.
    Base::Curve stateTimeCurve = Base::Curve::Constant(1);
    /// How many flames there are, compared with the usual number.
    Base::Curve particlesEmissionCurve = Base::Curve::Constant(1);

    /// From -1, cold, to 1.
    Base::Color GlowAt(float heat) const;
    void Describe(Base::Fields& f);
};

/// The fire around what stands on the wheel. It makes both glow, in the same colour, and turn. It comes and goes under
/// a cover.
class Furnace {
public:
    Furnace(MinigameController& controller, const FurnaceSettings& settings);
    ~Furnace();

    /// Once a frame.
    void Update(float seconds);

private:
    Engine::Ref<MinigameController> controller;
    const FurnaceSettings& settings;
    float flames; // as usual
    float burnsFor = 0;
};

} // namespace QuonMinigames::Potter
