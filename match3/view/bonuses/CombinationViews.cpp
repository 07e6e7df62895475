#include "match3/view/bonuses/CombinationViews.h"

#include "engine/scene/SceneObject.h"
#include "match3/rules/pieces/Cargo.h"
#include "match3/rules/pieces/Combos.h"
#include "match3/view/animation/Vectors.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/GameViewBinding.h"

namespace Puzzle::Match3 {

namespace {

template <class Data>
bool IsUpright(const Data& pair) {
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
    bool isUpright = false;
    if (const auto* rockets = dynamic_cast<const IDoubleColorlessRocketCellObject*>(&combination)) {
        isUpright = IsUpright(rockets->Data());
        events += rockets->Started.Subscribe([this] { Show(blast); });
    } else if (const auto* bombs = dynamic_cast<const IDoubleColorlessBombCellObject*>(&combination)) {
        isUpright = IsUpright(bombs->Data());
        events += bombs->Explosed.Subscribe([this] { Show(blast); });
        events += bombs->Damaged.Subscribe([this](Puzzle::CellPosition cell) {
            if (isGlowCells) GlowCell(cell);
        });
    } else if (const auto* both = dynamic_cast<const IBombRocketCellObject*>(&combination)) {
        isUpright = IsUpright(both->Data());
        events += both->HorizontalStarted.Subscribe([this] { Show(blast); });
        events += both->VerticalStarted.Subscribe([this] { Show(secondBlast); });
    }
    if (Engine::SceneObject* effect = PlayBeside(charge, CellViewPosition()))
        effect->SetLocalEuler({0, 0, isUpright ? 90.0f : 0.0f});
    if (!chargeFeedback.empty()) PlayOwn(chargeFeedback);
}

void CombinationView::Show(const Blast& what) {
    PlayBeside(what.effect, CellViewPosition());
    if (!what.feedback.empty()) PlayOwn(what.feedback);
    ShakeBoard(what.boardShake);
    const BoardViewBinding& board = Game().Board();
    if (auto* glass = board.GetBoardComponent<GlassBreakView>(); glass && what.glassBreak)
        glass->Break(*what.glassBreak);
}

// --- cargo

void SeekerCargoView::Describe(Base::Fields& f) {
    CellObjectView::Describe(f);
    FIELDS(f, effect, boardShake);
}

void SeekerCargoView::OnChangedCell() {
    CellObjectView::OnChangedCell();
    const auto* rocket = dynamic_cast<const IColorlessSeekerCargoRocketCellObject*>(&Observer());
    PlayBeside(effect, CellViewPosition() + ToVector(rocket ? rocket->Offset() : CellOffset()));
    PlayOwn("Activate");
    ShakeBoard(boardShake);
}

} // namespace Puzzle::Match3
