#pragma once

#include "match3/view/bonuses/LightningRays.h"
#include "match3/view/elements/StateBasedCellObjectView.h"

#include <optional>

namespace Puzzle::Match3 {

/// Gathers power with each hit. In the end it strikes all pieces of a colour, and holds them until they have another.
class TeslaCoilView final : public StateBasedCellObjectView {
public:
    void Describe(Base::Fields& f) override;

protected:
    bool GoesLater() const override { return Health() < 1 || IsEnding(); }
    void OnInit() override;
    void OnBeforeDestroy() override;
    /// It still has its work to do.
    void LastHitShown() override {}
    void FatalDamageReceived() override;

private:
    void Charge(Match3::Color color);
    void Strike(const ICellObject& piece);
    void Discharge();
    void LetCellsFade();

    // --- what the designer sets
    Engine::Ref<Engine::SceneObject> line, discharge, wreck; // effects
    MeshAnimation charges{"jump"}, breaks{"work"};           // one after the other, with the last of them
    Engine::Ref<Engine::SceneObject> top;                    // from which the lines go
    Engine::Ref<Engine::SpriteRenderer> aura;                // shines while it strikes
    std::vector<Base::Color> auraColors;                     // by the colour of what it strikes

    LightningRays rays;
    std::vector<Engine::Ref<Engine::SceneObject>> glows; // of the cells of what it has struck
    std::optional<Base::Color> shine;
};

} // namespace Puzzle::Match3
