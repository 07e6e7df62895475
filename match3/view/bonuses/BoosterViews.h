#pragma once

#include "match3/rules/boosters/Hammers.h"
#include "match3/view/board/BoardComponentView.h"

namespace Puzzle::Match3 {

class MeshClipAnimator;

/// Strikes the cell that the player has tapped.
class HammerBoardView final : public BoardComponentView<IStrikingBooster> {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;

private:
    void Swing(CellPosition cell);
    void Strike(CellPosition cell);

    Engine::Ref<MeshClipAnimator> hammer;
    Engine::Ref<Engine::SceneObject> impact;
    int animationTimeMs = 600;
};

} // namespace Puzzle::Match3
