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

/// Strikes where the player has tapped. It comes down from above the panels onto the board.
class HammerBoardView final : public BoardComponentView<IStrikingBooster> {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;

private:
    void Swing(CellPosition cell);
    void ShowImpact(CellPosition cell);

    Engine::Ref<IMeshAnimator> hammer;
    Engine::Ref<Engine::SortingGroup> group; // of the same object; none: it stays above the panels
    Engine::Ref<Engine::SceneObject> impact; // where the player has tapped
    int vfxDelayMs = 1500, vfxTimeMs = 2500; // until it comes; by which it is run ahead, and for which it is shown
    int animationTimeMs = 2500, changeLayerDelayMs = 700;
};

/// Grasps a piece and carries it to its neighbour's place.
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

    Engine::Ref<CellObjectView> taken;
    Base::Vector3 from, way;
    DeltaTime moved;
    bool isBusy = false;
};

} // namespace Puzzle::Match3
