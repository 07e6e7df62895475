#pragma once

#include "match3/view/pieces/ChipView.h"

namespace Puzzle {
class IPath;
}

namespace Puzzle::Match3 {

/// Looks like a chip until it flies at a target.
class DartView final : public ChipView {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    void OnDied() override;

private:
    // --- what the designer sets
    Engine::Ref<Engine::SceneObject> hit;
    float artAngle = -45; // in which its picture points, in degrees

    std::shared_ptr<const IPath> path; // null: it does not fly
    DeltaTime flown, duration;
};

} // namespace Puzzle::Match3
