#pragma once

#include "match3/view/bonuses/LightningRays.h"
#include "match3/view/elements/StateBasedCellObjectView.h"

namespace Puzzle::Match3 {

/// Gathers power with each hit. In the end it strikes all pieces of a colour, and holds them until they have another.
class TeslaCoilView final : public StateBasedCellObjectView {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnBeforeDestroy() override;
    void FatalDamageReceived() override { Play({"work"}); }

private:
    void Charge(Match3::Color color);
    void Finish();

    // --- what the designer sets
    Engine::Ref<Engine::SceneObject> line, discharge; // effects
    Engine::Ref<Engine::SceneObject> top;             // from which the lines go
    Engine::Ref<Engine::SpriteRenderer> aura;         // shines while it strikes
    std::vector<Base::Color> auraColors;              // by the colour of what it strikes
    int deathDelayMs = 200;

    LightningRays rays;
};

} // namespace Puzzle::Match3
