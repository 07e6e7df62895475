#pragma once

#include "match3/rules/elements/Color.h"
#include "match3/view/elements/StateBasedCellObjectView.h"

namespace Engine {
class ParticleEffect;
}

namespace Puzzle::Match3 {

/// View of a box that only pieces of its colour can open. Each hit removes one of its coloured tapes.
class ColorBoxView final : public StateBasedCellObjectView {
public:
    void Describe(Base::Fields& f) override {
        StateBasedCellObjectView::Describe(f);
        FIELDS(f, skins);
    }

protected:
    const std::vector<GradeData>& Grades() const override;

private:
    std::vector<std::vector<GradeData>> skins; // by colour
};

/// View of a ball that takes hits of one colour only. That colour can change.
class ColoredElementView final : public StateBasedCellObjectView {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    void OnDamaged(const Damage& damage) override;

private:
    /// Particles around the ball, in its colour.
    struct Lights {
        Engine::Ref<Engine::ParticleEffect> effect;
        std::vector<Base::Color> tones; // by colour; white if missing
        Base::Color oldTone;            // tone after the last completed change

        void Show(std::size_t color, float progress);
        void Describe(Base::Fields& f) { FIELDS(f, effect, tones); }
    };

    std::size_t ColorIndex() const; // index in `emblems`; their number if colourless
    std::shared_ptr<Engine::Sprite> EmblemSprite() const;
    void Change();

    // --- fields of the template
    Engine::Ref<Engine::SpriteRenderer> emblem, next;     // `next` covers `emblem` when the colour changes
    std::vector<std::shared_ptr<Engine::Sprite>> emblems; // by colour
    std::shared_ptr<Engine::Sprite> colorless;
    Lights dots, twirl;
    std::vector<Engine::Ref<Engine::SceneObject>> destroyed; // effects by colour; the last one is for colourless
    int changeColorMs = 400;

    DeltaTime changeTime; // time since the last change of colour
};

} // namespace Puzzle::Match3
