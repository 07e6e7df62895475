#pragma once

#include "match3/rules/elements/Color.h"
#include "match3/view/elements/StateBasedCellObjectView.h"

namespace Engine {
class ParticleEffect;
}

namespace Puzzle::Match3 {

/// A box that only pieces of its colour open. It is bound with tapes of that colour, one less with each hit.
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

/// A ball that takes hits of one colour, and shows it.
class ColoredElementView final : public StateBasedCellObjectView {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    void OnDamaged(const Damage& damage) override;

private:
    /// Particles around it, in a tone of its colour.
    struct Lights {
        Engine::Ref<Engine::ParticleEffect> effect;
        std::vector<Base::Color> tones; // by colour; white for all others
        Base::Color from;               // before it had another colour

        void Show(std::size_t color, float share) const;
        void Describe(Base::Fields& f) { FIELDS(f, effect, tones); }
    };

    std::size_t Index() const; // of its colour; one past the last for none
    std::shared_ptr<Engine::Sprite> Look() const;
    void Change();

    // --- what the designer sets
    Engine::Ref<Engine::SpriteRenderer> emblem, next;     // the second one spreads over the first with a new colour
    std::vector<std::shared_ptr<Engine::Sprite>> emblems; // by colour
    std::shared_ptr<Engine::Sprite> colorless;
    Lights dots, twirl;
    std::vector<Engine::Ref<Engine::SceneObject>> destroyed; // effects, by colour; the last one for none
    int changeColorMs = 400;

    DeltaTime changing; // since it has had another colour
};

} // namespace Puzzle::Match3
