#pragma once

#include "match3/rules/elements/Color.h"
#include "match3/view/board/BoardEffectViews.h"
#include "match3/view/elements/StateBasedCellObjectView.h"

namespace Puzzle::Match3 {

/// A box with coloured things in it, of which one goes with each hit.
class ChargedBoxView final : public StateBasedCellObjectView {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;

private:
    struct Thing {
        Engine::SpriteRenderer* Picture;
        Color ItsColor;
        bool IsThere;
    };

    void Fill();
    void TakeOut(Color color);
    void Explode(DeltaTime delay);

    // --- what the designer sets
    Engine::Ref<Engine::SceneObject> content;             // a picture for each thing
    std::vector<std::shared_ptr<Engine::Sprite>> sprites; // by colour
    Engine::Ref<Engine::SceneObject> taken, blast;
    BoardShakeData boardShake;

    std::vector<Thing> things;
};

} // namespace Puzzle::Match3
