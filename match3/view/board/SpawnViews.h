#pragma once

#include "base/Function.h"
#include "match3/view/animation/TransformAnimator.h"
#include "match3/view/binding/CellObjectViewBinding.h"
#include "puzzle/events/ActionScheduler.h"

namespace Puzzle::Match3 {

/// Lets a piece fly to its cell from another one, where it was made.
class MoveSpawnViewComponent final : public ViewComponent {
public:
    using Flight = std::function<TransformAnimator::Animation(Base::Vector2 from)>;

    /// Around the flight.
    std::function<void()> BeforeSpawn, AfterSpawn;
    /// Takes the place of the flight, and calls the two by itself.
    std::function<void(CellPosition from)> Override;

    /// The flight ends at the piece's own place, which is the origin.
    MoveSpawnViewComponent(CellObjectViewBinding& view, TransformAnimator& animator, Flight flight,
                           TransformAnimator::Animation landing)
        : ViewComponent(view), piece(view), animator(animator), flight(std::move(flight)), landing(std::move(landing)) {
    }

    void SpawnFromPosition(CellPosition from);

protected:
    bool Updatable() const override { return true; }
    void OnUpdate(DeltaTime dTime) override;
    void OnBeforeDestroy() override;

private:
    void Land();
    void ReleaseTrail();

    CellObjectViewBinding& piece;
    TransformAnimator& animator;
    const Flight flight;
    const TransformAnimator::Animation landing;
    ActionScheduler actions;
    Engine::Ref<Engine::SceneObject> trail; // flies along
};

/// Hides a piece until it grows out of its cell at the start of the level.
class GrowingAnimationViewComponent final : public ViewComponent {
public:
    GrowingAnimationViewComponent(CellObjectViewBinding& view, TransformAnimator& animator,
                                  TransformAnimator::Animation growth)
        : ViewComponent(view), piece(view), animator(animator), growth(std::move(growth)) {}

protected:
    void OnInit() override;
    void OnBeforeDestroy() override { start.Disconnect(); }

private:
    CellObjectViewBinding& piece;
    TransformAnimator& animator;
    const TransformAnimator::Animation growth;
    Base::Connection start;
};

} // namespace Puzzle::Match3
