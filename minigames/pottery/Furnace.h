#pragma once

#include "base/Curve.h"
#include "base/Fields.h"
#include "engine/scene/Ref.h"

namespace QuonMinigames::Potter {

class MinigameController;

/// Settings of a furnace. The time of its curves is in sixtieths of a second and ends at 0. A curve whose first key is
/// at -120 runs for two seconds, and keeps its value at 0 from then on.
struct FurnaceSettings {
    /// Heat of the piece and the wheel, for GlowAt().
    Base::Curve heatingColorCurve = Base::Curve::Constant(1);
    Base::Color startingColdHeatingColor{0, 0, 0, 0}, defaultHeatingColor{0.34f, 0.06f, 0.01f, 0};
    Base::Color forcedHeatingColor{0.85f, 0.3f, 0.05f, 0};
    /// Degrees per second.
    Base::Curve rotationCurve = Base::Curve::Constant(170);
    /// Speed at which the firing of clay proceeds. Only the value at 0 counts.
    Base::Curve stateTimeCurve = Base::Curve::Constant(1);
    /// Number of flames; 1 = as in the scene.
    Base::Curve particlesEmissionCurve = Base::Curve::Constant(1);

    /// Returns the colour of the glow for a heat from -1 (cold) over 0 (default) to 1.
    Base::Color GlowAt(float heat) const;
    void Describe(Base::Fields& f);
};

/// Fire around the piece, for as long as this object exists. Piece and wheel glow in the same colour, and turn. Fire
/// and kiln appear and disappear at once, so the screen should be covered then.
class Furnace {
public:
    Furnace(MinigameController& controller, const FurnaceSettings& settings);
    ~Furnace();

    /// Must be called once per frame.
    void Update(float seconds);

private:
    Engine::Ref<MinigameController> controller;
    const FurnaceSettings& settings;
    float fireRate; // rate of the effect in the scene
    float burningTime = 0;
};

} // namespace QuonMinigames::Potter
