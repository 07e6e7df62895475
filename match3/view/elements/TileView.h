#pragma once

#include "match3/view/elements/StateBasedCellObjectView.h"

namespace Puzzle::Match3 {

/// View of a tile below the pieces. Sparkles when few moves are left, and glows when it is one of the last tiles.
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

    Engine::Ref<Engine::SceneObject> fewMoves;              // shown when few moves are left
    std::vector<Engine::Ref<Engine::SceneObject>> sparkles; // effects by health, from 1

    bool isGlowing = false;
};

} // namespace Puzzle::Match3
