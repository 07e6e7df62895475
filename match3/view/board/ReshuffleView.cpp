#include "match3/view/board/ReshuffleView.h"

#include "engine/particles/ParticleEffect.h"
#include "engine/scene/SceneObject.h"
#include "match3/rules/boosters/JesterCap.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/board/BoardEffectViews.h"
#include "puzzle/game/Game.h"

#include <utility>

namespace Puzzle::Match3 {

void ReshuffleBoardComponentView::Describe(Base::Fields& f) { FIELDS(f, effect, crossing); }

void ReshuffleBoardComponentView::OnInit() {
    sliding.clear();
    if (const auto* automatic = dynamic_cast<const PatternBasedReshuffle*>(&Rule()))
        modelEvents += automatic->Shuffled.Subscribe([this](const PieceShuffle::Plan& plan) {
            PlayEffect();
            Show(plan);
        });
    else if (const auto* booster = dynamic_cast<const IJesterCapBoosterBoardComponent*>(&Rule())) {
        modelEvents += booster->Activated.Subscribe([this] { PlayEffect(); });
        modelEvents += booster->Shuffled.Subscribe([this](const PieceShuffle::Plan& plan) {
            Show(plan);
            if (auto* glow = Owner().GetBoardComponent<GlowCellView>())
                for (const ShuffleObjectData& pair : plan) glow->GlowCell(pair.From);
        });
    }
}

void ReshuffleBoardComponentView::PlayEffect() {
    if (!effect) return;
    effectStart = GetBoard().Game().CurrentTime();
    PlaceEffect();
    effect->Play();
}

void ReshuffleBoardComponentView::PlaceEffect() {
    const auto& bounds = GetBoard().Bounds();
    const auto minX = static_cast<float>(bounds.MinX), maxX = static_cast<float>(bounds.MaxX);
    const float passed = (GetBoard().Game().CurrentTime() - effectStart).FloatSeconds();
    const float share = crossing > 0 ? passed / crossing : 0.5f;
    effect->Object().SetLocalPosition(
        {Base::Mix(minX, maxX, share), static_cast<float>(bounds.MinY + bounds.MaxY) / 2});
}

void ReshuffleBoardComponentView::Show(const PieceShuffle::Plan& plan) {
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
    if (crossing > 0 && effect && effect->IsAlive()) PlaceEffect();
    // The rules have just put the pieces where they have slid to.
    if (sliding.empty() || GetBoard().Game().CurrentTime() < end) return;
    for (const auto& view : std::exchange(sliding, {}))
        if (view) view->ReshuffleFinish();
}

} // namespace Puzzle::Match3
