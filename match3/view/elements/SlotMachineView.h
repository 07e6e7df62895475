#pragma once

#include "match3/view/elements/StateBasedCellObjectView.h"

namespace Puzzle::Match3 {

class ISlotMachineCellObject;

/// View of a slot machine. The first step opens its shutters. Each further one spins a reel, which stops at the prize.
/// When all reels have stopped, the prizes light up and the machine breaks.
class SlotMachineView final : public StateBasedCellObjectView {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    /// Decreases with each step of the machine, so that each step can have its own look.
    int Health() const override;
    /// Does nothing: hits are shown by the machine's own DamageApplied, which comes later while the machine opens.
    void OnDamaged(const Damage&) override {}
    void DamageApplyFinished() override;
    void FatalDamageReceived() override;

private:
    struct Symbol {
        std::string prize; // type of the element
        std::shared_ptr<Engine::Sprite> sprite;
        void Describe(Base::Fields& f);
    };
    struct Reel {
        float turned = 0, goal = 0; // in symbols
        std::shared_ptr<Engine::Sprite> initialSymbol, finalSymbol;
        float highlightTime = -1; // seconds since the prizes lit up; below 0: not yet
    };

    const ISlotMachineCellObject& Machine() const;
    std::shared_ptr<Engine::Sprite> SymbolOf(const ICellObjectData* prize) const;
    void OnGradeUpdated();
    void HighlightPrizes();
    void Spin(std::size_t reel, std::shared_ptr<Engine::Sprite> finalSymbol, float turns);
    void Show(std::size_t reel);
    Engine::SpriteRenderer& RendererOf(std::size_t reel) const;

    // --- fields of the template
    std::vector<Engine::Ref<Engine::SceneObject>> reels; // each with a renderer for its symbol
    std::vector<Symbol> symbols;
    std::shared_ptr<Engine::Sprite> idleSymbol;
    int preSpinDelayMs = 200;
    std::vector<Engine::Ref<Engine::SceneObject>> lights; // behind the prizes
    Engine::Ref<Engine::SceneObject> damageVfx; // effect of the wreck; particles without a sprite show the prize

    std::vector<Reel> states;
};

} // namespace Puzzle::Match3
