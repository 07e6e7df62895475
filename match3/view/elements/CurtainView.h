#pragma once

#include "match3/view/elements/StateBasedCellObjectView.h"

namespace Puzzle::Match3 {

class IIronChainCellObject;

/// View of an element that hangs over a cell, such as grass. Sways when a piece falls through it. Elements that grow
/// together stay in front of everything else until the last one has grown.
class CurtainView : public StateBasedCellObjectView {
public:
    void Tap() override;
    /// Refused swaps move the element even with `standsFirm`.
    void FailSwap(Direction direction) override { CellObjectView::FailSwap(direction); }

    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnDamaged(const Damage& damage) override;

private:
    bool IsDisturbed() const;
    void GrowInFront();

    bool endsEachMovement = false; // a tap or a piece can't interrupt an animation
    std::vector<Engine::Ref<Engine::SceneObject>> highDeviceLayout, lowDeviceLayout; // for strong or weak devices
};

/// View of an iron chain. Links join it with its neighbours, and the top chains hang from a bar. A chain that has never
/// had a neighbour has neither.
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
