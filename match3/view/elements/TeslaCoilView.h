#pragma once

#include "match3/view/bonuses/LightningRays.h"
#include "match3/view/elements/StateBasedCellObjectView.h"

#include <optional>

namespace Puzzle::Match3 {

/// View of a tesla coil, which is charged by hits. In the end it strikes all pieces of one colour, and holds them until
/// they have another colour.
class TeslaCoilView final : public StateBasedCellObjectView {
public:
    void Describe(Base::Fields& f) override;

protected:
    bool OutlivesObject() const override { return Health() < 1 || IsEnding(); }
    void OnInit() override;
    void OnBeforeDestroy() override;
    /// Does nothing: the coil ends after it has struck.
    void LastHitShown() override {}
    void FatalDamageReceived() override;

private:
    void Charge(Match3::Color color);
    void Strike(const ICellObject& piece);
    void Discharge();
    void FadeGlows();

    // --- fields of the template
    Engine::Ref<Engine::SceneObject> line, discharge, wreck; // effects
    MeshAnimation charges{"jump"}, breaks{"work"};           // clips at the end, one after the other
    Engine::Ref<Engine::SceneObject> top;                    // start of the lines
    Engine::Ref<Engine::SpriteRenderer> aura;                // shown while the coil strikes
    std::vector<Base::Color> auraColors;                     // by the colour of the pieces

    LightningRays rays;
    std::vector<Engine::Ref<Engine::SceneObject>> glows; // effects on the cells of the pieces
    std::optional<Base::Color> coilColor;
};

} // namespace Puzzle::Match3
