#pragma once

#include "match3/view/elements/StateBasedCellObjectView.h"

namespace Puzzle::Match3 {

class IIronChainCellObject;

/// What hangs over a cell sways when a piece falls through. Where it grows in a wave, all of that wave stays above
/// everything else until the last has grown.
class CurtainView : public StateBasedCellObjectView {
public:
    void Tap() override;
    /// Only strikes leave it hanging still.
    void FailSwap(Direction direction) override { CellObjectView::FailSwap(direction); }

    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnDamaged(const Damage& damage) override;

private:
    bool IsDisturbed() const;
    void GrowInFront();

    bool endsEachMovement = false; // before a touch or a piece can move it again
    std::vector<Engine::Ref<Engine::SceneObject>> highDeviceLayout, lowDeviceLayout; // parts for strong or weak ones
};

/// Iron chains are joined with their neighbours by links, and the uppermost hang from a bar. One that has always been
/// alone has neither.
class IronChainView final : public CurtainView {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;

private:
    void ShowLinks(const IIronChainCellObject& chain);

    Engine::Ref<Engine::SceneObject> bar, barToRight, right, downRight, down;
};

} // namespace Puzzle::Match3
