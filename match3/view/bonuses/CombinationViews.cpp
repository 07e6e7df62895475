/*
 * Plays the effects of two merged special pieces and of the cargo that a seeker drops. A
 * combination view finds out which kind it observes when it is initialised, subscribes to the
 * events of that kind and plays the effect of the merge at once. The blasts follow through Show()
 * when the rules fire those events. A cargo view plays its blast when its cell changes, and a bomb
 * also lights up the cells that it damages.
 */
#include "match3/view/bonuses/CombinationViews.h"

#include "engine/scene/SceneObject.h"
#include "match3/rules/elements/Explosion.h"
#include "match3/rules/pieces/Cargo.h"
#include "match3/rules/pieces/Combos.h"
#include "match3/view/animation/Vectors.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/GameViewBinding.h"

#include <utility>

namespace Puzzle::Match3 {

namespace {

template <class Data>
bool IsVertical(const Data& pair) {
    // Cells (3, 4) and (3, 5) share X and form a column; (3, 4) and (4, 4) form a row.
    return pair.ActiveCellPos.X == pair.PassiveCellPos.X;
}

} // namespace

void CombinationView::Describe(Base::Fields& f) {
    CellObjectView::Describe(f);
    FIELDS(f, charge, chargeFeedback, blast, secondBlast, isGlowCells);
}

void CombinationView::OnInit() {
    CellObjectView::OnInit();
    const ICellObject& combination = Observer();
    bool isVertical = false;
    // The kinds are tried in turn. A combination of none of them gets just the effect of the
    // merge, unrotated.
    if (const auto* rockets = dynamic_cast<const IDoubleColorlessRocketCellObject*>(&combination)) {
        isVertical = IsVertical(rockets->Data());
        events += rockets->Started.Subscribe([this] { Show(blast); });
    } else if (const auto* bombs = dynamic_cast<const IDoubleColorlessBombCellObject*>(&combination)) {
        isVertical = IsVertical(bombs->Data());
        events += bombs->Explosed.Subscribe([this] { Show(blast); });
        haveBombsGlowed = false;
        events += bombs->Damaged.Subscribe([this, bombs](Puzzle::CellPosition cell) {
            if (!isGlowCells) return;
            if (!std::exchange(haveBombsGlowed, true)) // in their cells, nothing is left to be damaged
                for (const auto bomb : {bombs->Data().ActiveCellPos, bombs->Data().PassiveCellPos}) GlowCell(bomb);
            GlowCell(cell);
        });
    } else if (const auto* bombRocket = dynamic_cast<const IBombRocketCellObject*>(&combination)) {
        isVertical = IsVertical(bombRocket->Data());
        // The two halves start separately, so one combination can show both blasts, each at its
        // own moment.
        events += bombRocket->HorizontalStarted.Subscribe([this] { Show(blast); });
        events += bombRocket->VerticalStarted.Subscribe([this] { Show(secondBlast); });
    }
    if (Engine::SceneObject* effect = PlayBeside(charge, CellViewPosition()))
        effect->SetLocalEuler({0, 0, isVertical ? 90.0f : 0.0f});
    if (!chargeFeedback.empty()) PlayOwn(chargeFeedback);
}

void CombinationView::Show(const Blast& played) {
    PlayBeside(played.effect, CellViewPosition());
    if (!played.feedback.empty()) PlayOwn(played.feedback);
    ShakeBoard(played.boardShake);
    const BoardViewBinding& board = Game().Board();
    // The glass breaks only if the board has the component for it and this blast has data for it.
    if (auto* glass = board.GetBoardComponent<GlassBreakView>(); glass && played.glassBreak)
        glass->Break(*played.glassBreak);
}

// --- cargo

void SeekerCargoView::Describe(Base::Fields& f) {
    CellObjectView::Describe(f);
    FIELDS(f, effect, boardShake);
}

void SeekerCargoView::OnInit() {
    CellObjectView::OnInit();
    if (const auto* bomb = Observer().GetComponent<IExplosionComponent>()) // rockets light their cells themselves
        events += bomb->Damaged.Subscribe([this](Puzzle::CellPosition cell) { GlowCell(cell); });
}

// No flag guards the blast: each change of cell plays it anew.
void SeekerCargoView::OnChangedCell() {
    CellObjectView::OnChangedCell();
    const auto* rocket = dynamic_cast<const IColorlessSeekerCargoRocketCellObject*>(&Observer());
    // The effect of a rocket is shifted by the offset that the rules give it. A bomb has no such
    // offset and explodes in the middle of its cell.
    PlayBeside(effect, CellViewPosition() + ToVector(rocket ? rocket->Offset() : CellOffset()));
    PlayOwn("Activate");
    ShakeBoard(boardShake);
}

} // namespace Puzzle::Match3
