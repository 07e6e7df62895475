#pragma once

#include "match3/rules/matching/Reshuffle.h"
#include "match3/view/board/BoardComponentView.h"

namespace Engine {
class ParticleEffect;
}

namespace Puzzle::Match3 {

class IMeshAnimator;

/// Lets the pieces slide to their new places when no move was left, or the player wants other ones.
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

    Engine::Ref<Engine::ParticleEffect> effect; // all over the board; may be empty
    Engine::Ref<IMeshAnimator> runner, dice;    // a character that runs across it, and what he throws; may be empty
    float crossing = 0;                         // seconds that he takes from side to side
    Time runsSince;
    std::vector<Engine::Ref<CellObjectViewBinding>> sliding;
    Time end;
};

} // namespace Puzzle::Match3
