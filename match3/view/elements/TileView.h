#pragma once

#include "match3/view/elements/StateBasedCellObjectView.h"

namespace Puzzle::Match3 {

/// A tile sparkles when few moves are left, and glows when it is one of the last.
class TileView final : public StateBasedCellObjectView {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    const MeshAnimation& RestingAnimation() const override;
    void OnDamaged(const Damage& damage) override;

private:
    void Glow(bool isOn);

    MeshAnimation glow{"glow"};
    Engine::Ref<Engine::SceneObject> sparkles;

    bool isGlowing = false;
};

} // namespace Puzzle::Match3
