#pragma once

#include "match3/view/elements/StateBasedCellObjectView.h"

namespace Puzzle::Match3 {

class ISlotMachineCellObject;

/// Each step of the machine lets a reel run, which stops at the prize. When all have stopped, the prizes light up. The
/// machine breaks, and its wreck shows them once more before the pieces come.
class SlotMachineView final : public StateBasedCellObjectView {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    /// It grows less with each step of the machine, so that each has a look of its own.
    int Health() const override;
    /// Hits count a little later while it opens.
    void OnDamaged(const Damage&) override {}
    void DamageApplyFinished() override;
    void FatalDamageReceived() override;

private:
    struct Symbol {
        std::string prize; // the name of the element
        std::shared_ptr<Engine::Sprite> sprite;
        void Describe(Base::Fields& f);
    };
    struct Reel {
        float turned = 0, goal = 0; // in symbols that have passed
        std::shared_ptr<Engine::Sprite> first, last;
        float cheered = -1; // seconds; below 0: it does not
    };

    const ISlotMachineCellObject& Machine() const;
    std::shared_ptr<Engine::Sprite> SymbolOf(const ICellObjectData* prize) const;
    void OnGradeUpdated();
    void Cheer();
    void Turn(std::size_t reel, std::shared_ptr<Engine::Sprite> last, float turns);
    void Show(std::size_t reel);
    Engine::SpriteRenderer& PictureOf(std::size_t reel) const;

    // --- what the designer sets
    std::vector<Engine::Ref<Engine::SceneObject>> reels; // with the picture of a symbol each
    std::vector<Symbol> symbols;
    std::shared_ptr<Engine::Sprite> idleSymbol;
    int preSpinDelayMs = 200;
    std::vector<Engine::Ref<Engine::SceneObject>> lights; // behind what has come up
    Engine::Ref<Engine::SceneObject> damageVfx; // its wreck; particles without a picture get that of the prize

    std::vector<Reel> states;
};

} // namespace Puzzle::Match3
