#pragma once

#include "base/Curve.h"
#include "base/Fields.h"
#include "engine/scene/Ref.h"

namespace QuonMinigames::Potter {

class MinigameController;

/// How a furnace heats: all curves run over the share of its work that is done.
struct FurnaceSettings {
    /// How strongly the piece and its wheel glow: below 0 towards the first colour, above it towards the last one.
    Base::Curve heatingColorCurve = Base::Curve({{0, -1, 0, 0}, {0.35f, 0.7f, 0, 0}, {0.6f, 1, 0, 0}, {1, -1, 0, 0}});
    Base::Color startingColdHeatingColor{0, 0, 0, 0}, defaultHeatingColor{0.34f, 0.06f, 0.01f, 0};
    Base::Color forcedHeatingColor{0.85f, 0.3f, 0.05f, 0};
    /// Degrees a second.
    Base::Curve rotationCurve = Base::Curve({{0, 50, 0, 0}, {0.45f, 170, 0, 0}, {0.7f, 170, 0, 0}, {1, 40, 0, 0}});
    /// How fast the clock of the kiln runs.
    Base::Curve stateTimeCurve = Base::Curve::Constant(1);
    /// How many flames there are, compared with the usual number.
    Base::Curve particlesEmissionCurve =
        Base::Curve({{0, 0.2f, 0, 0}, {0.3f, 1, 0, 0}, {0.6f, 1.2f, 0, 0}, {1, 0, 0, 0}});

    /// One in which glass gets hot and stays so.
    static FurnaceSettings ForGlass();
    Base::Color GlowAt(float share) const;
    void Describe(Base::Fields& f);
};

/// The fire around what stands on the wheel. It makes both glow and turn.
class Furnace {
public:
    Furnace(MinigameController& workshop, const FurnaceSettings& settings);
    ~Furnace();

    /// Once a frame.
    void Update(float share, float seconds);
    void SetBurning(bool value);

private:
    Engine::Ref<MinigameController> workshop;
    const FurnaceSettings& settings;
    float flames; // as usual
    float burnsFor = 0;
    bool isBurning = false;
};

} // namespace QuonMinigames::Potter
