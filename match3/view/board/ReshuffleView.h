#pragma once

#include "match3/rules/matching/Reshuffle.h"
#include "match3/view/board/BoardComponentView.h"

namespace Engine {
class ParticleEffect;
}

namespace Puzzle::Match3 {

class IMeshAnimator;

/// Slides pieces to their new cells when the board is shuffled, because no move was left or by a booster.
class ReshuffleBoardComponentView final : public BoardComponentView<IBoardComponent> {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;

private:
    void PlayEffect();
    void PlaceRunner();
    void Show(const PieceShuffle::Plan& plan, DeltaTime duration);
    void Slide(const ICellObject* piece, CellPosition from, CellPosition to, DeltaTime duration);

    Engine::Ref<Engine::ParticleEffect> effect; // over the whole board; may be empty
    Engine::Ref<IMeshAnimator> runner, dice;    // character that runs across the board, and dice; may be empty
    float crossing = 0;                         // seconds that the runner takes from side to side
    Time runStart;
    std::vector<Engine::Ref<CellObjectViewBinding>> sliding;
    Time slideEnd;
};

} // namespace Puzzle::Match3
