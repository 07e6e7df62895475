#pragma once

#include "match3/view/animation/PathFlight.h"
#include "match3/view/pieces/ChipView.h"

namespace Engine {
class Text;
}

namespace Puzzle::Match3 {

/// View of a dart: a coloured piece that flies to a target when it dies.
class DartView final : public ChipView {
public:
    void WindShake() override;
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    void OnDied() override;

private:
    // --- fields of the template
    Engine::Ref<Engine::SceneObject> hit;
    Base::Curve speed; // covered fraction of the path over time

    PathFlight flight;
};

/// View of a target of darts. Shows its priority in the level editor.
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
