#pragma once

#include "match3/view/animation/PathFlight.h"
#include "match3/view/pieces/ChipView.h"

namespace Engine {
class Text;
}

namespace Puzzle::Match3 {

/// Looks like a chip until it flies at a target.
class DartView final : public ChipView {
public:
    void WindShake() override;
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    void OnDied() override;

private:
    // --- what the designer sets
    Engine::Ref<Engine::SceneObject> hit;
    Base::Curve speed; // how much of its way lies behind it, over the time

    PathFlight flight;
};

/// What darts fly at. The level editor says which one's turn it is when.
class ShootingRangeView final : public CellObjectView {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnChangedCell() override;

private:
    void ShowPriority();

    Engine::Ref<Engine::Text> priority;
};

} // namespace Puzzle::Match3
