#pragma once

#include "minigames/framework/TableController.h"
#include "minigames/pottery/BackgroundAnimation.h"
#include "minigames/pottery/HandTool.h"
#include "minigames/pottery/HandsView.h"
#include "minigames/pottery/MinigameEnvironment.h"
#include "minigames/pottery/Pot.h"

namespace QuonMinigames::Potter {

/// Scene around the piece: wheel, tools, effects and background.
class Workshop final {
public:
    explicit Workshop(TableController& craft) : craft(craft) {}

    // --- piece and tools

    Engine::Ref<Potter::Pot> pot;
    Engine::Ref<Engine::MeshRenderer> wheel;
    Engine::Ref<Engine::SpriteRenderer> shadow;
    Engine::Ref<HandsView> hands;
    Engine::Ref<HandTool> brush, iron, chisel, torch;
    Engine::Ref<Engine::ParticleEffect> fire, burner, coolingVfx, shavings, sawdust, glint;
    /// Glass hangs on the blowpipe until it is shaped.
    Engine::Ref<Engine::SceneObject> blowpipe;
    /// Where the blowpipe moves while the glass cools down: outside the screen.
    Base::Vector3 suspensionOutPos{0, 3.8f, 0};
    /// Where the chisel moves when the wood is shaped: outside the screen.
    Base::Vector3 chiselHidePos;
    /// Where the iron or the torch appears, and where it leaves to: outside the screen.
    Base::Vector3 burnerStartPos;
    /// Movement of a turned piece from the lathe to the wheel: seconds, and progress over time.
    float transitionTime = 1;
    Base::Curve transitionFromTurning = Base::Curve::EaseInOut({0, 0}, {1, 1});
    /// Wheel and lathe start and stop within `startStopTime` seconds. `changeCurve`: fraction of the change of speed
    /// over the fraction of this time.
    float startStopTime = 0.6f;
    Base::Curve changeCurve = Base::Curve::EaseInOut({0, 0}, {1, 1});

    // --- background

    /// Visible behind the piece while it is heated.
    Engine::Ref<Engine::SpriteRenderer> kiln;
    /// Covers the background: the room in the light of a glowing piece. Its alpha follows the glow.
    Engine::Ref<Engine::SpriteRenderer> firelight;
    /// Least alpha of `firelight`, from 0 to 1. Steps set it to darken the room.
    float MinFirelight = 0;
    /// Turns between the corner with the lathe and the one with the wheel.
    Engine::Ref<BackgroundAnimation> background;

    /// Sets up wheel and tools for this environment.
    void SetUp(const MinigameEnvironment& environment);
    /// Called when a finger touches this point of the screen. Lets decorations on the wall swing.
    void Touch(Base::Vector2 point) const;
    /// Must be called once per frame from the first step on.
    void Update(float seconds);

    /// Lets the wheel rise into view if ShowBlowpipe() has hidden it.
    void RaiseWheel();
    void ShowWheel(bool value);
    /// Accelerates the wheel from rest to the speed of the current step, or stops it.
    void StartWheel();
    void StopWheel() { craft.Table.Stop(startStopTime); }
    /// Shows the blowpipe instead of the wheel, for hot glass.
    void ShowBlowpipe();
    /// Moves the end of the blowpipe to the top of the glass.
    void MoveBlowpipeToGlass();

    void Describe(Base::Fields& f);

private:
    void UpdateFirelight(float seconds);
    void UpdateShadow();

    TableController& craft;
};

} // namespace QuonMinigames::Potter
