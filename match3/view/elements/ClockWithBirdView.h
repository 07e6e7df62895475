#pragma once

#include "match3/view/elements/StateBasedCellObjectView.h"

namespace Puzzle::Match3 {

/// The bird looks out after the first hit, and flies off with the second.
class ClockWithBirdView final : public StateBasedCellObjectView {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    int Health() const override;
    bool CanHideView() const override { return true; }

private:
    Engine::Ref<Engine::SceneObject> dozingFx; // it has gone in again
};

} // namespace Puzzle::Match3
