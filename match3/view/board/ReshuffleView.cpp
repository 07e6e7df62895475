#include "match3/view/board/ReshuffleView.h"

#include "engine/particles/ParticleEffect.h"
#include "engine/scene/SceneObject.h"
#include "match3/rules/boosters/JesterCap.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/board/BoardEffectViews.h"
#include "puzzle/game/Game.h"

#include <utility>

namespace Puzzle::Match3 {

void ReshuffleBoardComponentView::Describe(Base::Fields& f) { f("effect", effect); }

void ReshuffleBoardComponentView::OnInit() {
    sliding.clear();
    const auto show = [this](const PieceShuffle::Plan& plan) { Show(plan); };
    if (const auto* automatic = dynamic_cast<const PatternBasedReshuffle*>(&Rule()))
        modelEvents += automatic->Shuffled.Subscribe(show);
    else if (const auto* booster = dynamic_cast<const IJesterCapBoosterBoardComponent*>(&Rule()))
        modelEvents += booster->Shuffled.Subscribe([this, show](const PieceShuffle::Plan& plan) {
            show(plan);
            if (auto* glow = Owner().GetBoardComponent<GlowCellView>())
                for (const ShuffleObjectData& pair : plan) glow->GlowCell(pair.From);
        });
}

void ReshuffleBoardComponentView::Show(const PieceShuffle::Plan& plan) {
    if (effect) {
        const auto& bounds = GetBoard().Bounds();
        effect->Object().SetLocalPosition(
            {static_cast<float>(bounds.MinX + bounds.MaxX) / 2, static_cast<float>(bounds.MinY + bounds.MaxY) / 2});
        effect->Play();
    }
    end = GetBoard().Game().CurrentTime() + PieceShuffle::ExchangeDelay;
    for (const ShuffleObjectData& pair : plan) {
        Slide(pair.CellObjectFrom, pair.From, pair.To);
        Slide(pair.CellObjectTo, pair.To, pair.From);
    }
}

void ReshuffleBoardComponentView::Slide(const ICellObject* piece, CellPosition from, CellPosition to) {
    CellObjectViewBinding* view = piece ? Owner().FindCellObject(*piece) : nullptr;
    if (!view) return;
    view->ReshufflePlay(from, to);
    sliding.push_back(view);
}

void ReshuffleBoardComponentView::OnUpdate(DeltaTime dTime) {
    BoardComponentView::OnUpdate(dTime);
    // The rules have just put the pieces where they have slid to.
    if (sliding.empty() || GetBoard().Game().CurrentTime() < end) return;
    for (const auto& view : std::exchange(sliding, {}))
        if (view) view->ReshuffleFinish();
}

} // namespace Puzzle::Match3
