#pragma once

#include "match3/rules/boosters/Glove.h"
#include "match3/rules/boosters/Hammers.h"
#include "match3/view/board/BoardComponentView.h"

namespace Engine {
class SortingGroup;
}

namespace Puzzle::Match3 {

class CellObjectView;
class IMeshAnimator;

/// Shows a booster that strikes the cell which the player has tapped, such as a hammer. The hammer starts in front of
/// the panels and then moves down to the board.
class HammerBoardView final : public BoardComponentView<IStrikingBooster> {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;

private:
    void Swing(CellPosition cell);
    void ShowImpact(CellPosition cell);

    Engine::Ref<IMeshAnimator> hammer;
    Engine::Ref<Engine::SortingGroup> group; // of the same object; empty: the layer doesn't change
    Engine::Ref<Engine::SceneObject> impact; // effect on the cell
    /// `impact` appears after vfxDelayMs, and is removed after another vfxTimeMs. Its particles begin as if they had
    /// played for vfxTimeMs already.
    int vfxDelayMs = 1500, vfxTimeMs = 2500;
    int animationTimeMs = 2500, changeLayerDelayMs = 700;
};

/// Shows a booster that moves a piece to a neighbouring cell: a glove carries the piece.
class GloveBoardView final : public BoardComponentView<IGloveBoosterBoardComponent> {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;

private:
    void Take(CellPosition cell, CellPosition to);
    void LetGo();

    Engine::Ref<IMeshAnimator> glove;
    int animationInDelayMs = 200, moveTimeMs = 1000;

    Engine::Ref<CellObjectView> carriedPiece;
    Base::Vector3 from, delta;
    DeltaTime elapsed;
    bool isBusy = false;
};

} // namespace Puzzle::Match3
