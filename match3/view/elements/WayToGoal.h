#pragma once

#include "match3/rules/elements/Damage.h"
#include "match3/view/animation/AnimationFactories.h"
#include "match3/view/pieces/MeshAnimators.h"

#include <memory>
#include <optional>

namespace Engine {
class SceneObject;
class Sprite;
} // namespace Engine

namespace Puzzle::Match3 {

class CollectViewComponent;
class StateBasedCellObjectView;

/// The part of a StateBasedCellObjectView that brings the element to its goal: whether and when the view flies there,
/// how it looks and sounds on the way and on arrival, and when the goal counts it. A CollectViewComponent moves the
/// view.
class WayToGoal {
public:
    explicit WayToGoal(StateBasedCellObjectView& view) : view(view) {}

    void Describe(Base::Fields& f); // the template has these fields among those of the view
    /// Creates the component of the view that moves it. Called once, before all other functions.
    std::unique_ptr<CollectViewComponent> MakeFlight();
    CollectViewComponent& Flight() const { return *collecting; }

    /// Returns true if the view flies to a goal that wants the element. Stays true when the goal is complete.
    bool IsWanted() const;
    /// Whether the flight starts when the element dies, whatever the view still shows.
    bool FliesAtOnce() const { return fliesAtOnce; }
    /// Starts the flight. Elements killed by one explosion start one after the other. Returns false if no goal wants
    /// the element.
    bool Start(const std::optional<Damage>& killer = {});

    /// Called by the view when the element dies, when the last hit uncovers what flies to the goal, and at the end of
    /// the view.
    void OnDied();
    void OnUncovered();
    void OnViewEnds();

    /// Show the looks for the flight and for the goal.
    void ShowCollected();
    void ShowArrived();
    /// Lets the goal count the element only when the clip `arrival` is over, and without a sound.
    void CountAfterArrival() { countsAfterArrival = true; }

private:
    void SetOff();
    void Arrive();
    void ShowEffect();

    StateBasedCellObjectView& view;

    // --- fields of the template
    bool fliesToGoal = true; // false: never, even if a goal counts the element
    bool fliesAtOnce = false;
    bool waitsForOthers = true; // elements hit by one explosion start one after the other
    /// The goal counts the element when it dies, not when it arrives.
    bool countsAtOnce = false;
    std::shared_ptr<Engine::Sprite> collected;              // sprite during the flight; empty: that of the last grade
    std::optional<CollectTransformAnimationFactory> flight; // empty: the default one
    bool flightIsSilent = false;                            // no sound at the start of the flight
    /// Clips for the flight: the first one plays once, the second one until the arrival. Clips that the art lacks are
    /// skipped.
    MeshAnimation flightStart{"collectStart"}, flightLoop{"collect"};
    Engine::Ref<Engine::SceneObject> flightFx; // effect during the flight
    MeshAnimation arrival{""};                 // plays at the goal; may be empty
    std::shared_ptr<Engine::Sprite> arrived;   // sprite at the goal

    CollectViewComponent* collecting = nullptr;
    bool countsAfterArrival = false;
    Engine::Ref<Engine::SceneObject> shownEffect;
};

} // namespace Puzzle::Match3
