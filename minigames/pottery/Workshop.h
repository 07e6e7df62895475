#pragma once

#include "minigames/framework/TableController.h"
#include "minigames/pottery/BackgroundAnimation.h"
#include "minigames/pottery/HandTool.h"
#include "minigames/pottery/HandsView.h"
#include "minigames/pottery/MinigameEnvironment.h"
#include "minigames/pottery/Pot.h"

namespace QuonMinigames::Potter {

/// The room in which a piece is made: what stands there, and how light it is.
class Workshop final {
public:
    explicit Workshop(TableController& craft) : craft(craft) {}

    // --- around the piece

    Engine::Ref<Potter::Pot> pot;
    Engine::Ref<Engine::MeshRenderer> wheel;
    Engine::Ref<Engine::SpriteRenderer> shadow;
    Engine::Ref<HandsView> hands;
    Engine::Ref<HandTool> brush, iron, chisel, torch;
    Engine::Ref<Engine::ParticleEffect> fire, burner, coolingVfx, shavings, sawdust, glint;
    /// Glass hangs on it until it has its shape.
    Engine::Ref<Engine::SceneObject> blowpipe;
    /// Where that goes while the glass cools down: out of sight.
    Base::Vector3 suspensionOutPos{0, 3.8f, 0};
    /// Out of sight, where it goes when the wood has its shape.
    Base::Vector3 chiselHidePos;
    /// From where the iron comes, and to which side it leaves.
    Base::Vector3 burnerStartPos;
    /// The way of a turned piece from the lathe to the wheel.
    float transitionTime = 1;
    Base::Curve transitionFromTurning = Base::Curve::EaseInOut({0, 0}, {1, 1});
    /// How the lathe gets going and runs down: in seconds, and the share of its speed by that of the time.
    float startStopTime = 0.6f;
    Base::Curve changeCurve = Base::Curve::EaseInOut({0, 0}, {1, 1});

    // --- behind it

    /// Stands behind a piece that is in the fire.
    Engine::Ref<Engine::SpriteRenderer> kiln;
    /// Lies over the background: how the room looks by the light of a piece that glows.
    Engine::Ref<Engine::SpriteRenderer> firelight;
    /// A step may want it at least so dark, from 0 to 1.
    float Twilight = 0;
    /// The lathe stands in another corner than the wheel.
    Engine::Ref<BackgroundAnimation> background;

    /// Brings what this environment needs.
    void Furnish(const MinigameEnvironment& environment);
    /// A finger comes down there: things on the wall swing.
    void Touch(Base::Vector2 point) const;
    /// Once a frame, from the first step on.
    void Update(float seconds);

    /// It was not needed for a while, and comes up again.
    void RaiseWheel();
    void ShowWheel(bool value);
    /// From rest to the speed of this step, and back.
    void StartWheel();
    void StopWheel() { craft.Table.Stop(startStopTime); }
    /// Glass does, as long as it is hot.
    void HangOnBlowpipe();

    void Describe(Base::Fields& f);

private:
    void ShowFirelight(float seconds);
    void ShowShadow();

    TableController& craft;
};

} // namespace QuonMinigames::Potter
