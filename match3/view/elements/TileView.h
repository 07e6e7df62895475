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
    void ShowSparkles() const;

    Engine::Ref<Engine::SceneObject> fewMoves;              // shown when few are left
    std::vector<Engine::Ref<Engine::SceneObject>> sparkles; // in it, for each grade

    bool isGlowing = false;
};

} // namespace Puzzle::Match3
