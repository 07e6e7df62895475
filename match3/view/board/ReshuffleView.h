#pragma once

#include "match3/rules/matching/Reshuffle.h"
#include "match3/view/board/BoardComponentView.h"

namespace Engine {
class ParticleEffect;
}

namespace Puzzle::Match3 {

/// Lets the pieces slide to their new places when no move was left, or the player wants other ones.
class ReshuffleBoardComponentView final : public BoardComponentView<IBoardComponent> {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;

private:
    void PlayEffect();
    void PlaceEffect();
    void Show(const PieceShuffle::Plan& plan);
    void Slide(const ICellObject* piece, CellPosition from, CellPosition to);

    Engine::Ref<Engine::ParticleEffect> effect; // all over the board
    float crossing = 0;                         // seconds that it takes from side to side, if it does
    Time effectStart;
    std::vector<Engine::Ref<CellObjectViewBinding>> sliding;
    Time end;
};

} // namespace Puzzle::Match3
