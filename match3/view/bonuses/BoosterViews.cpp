#include "match3/view/bonuses/BoosterViews.h"

#include "engine/scene/SceneObject.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/ViewContext.h"
#include "match3/view/board/BoardEffectViews.h"
#include "match3/view/pieces/MeshClipAnimator.h"
#include "match3/view/pool/EffectAwaiter.h"
#include "match3/view/pool/ObjectPool.h"

namespace Puzzle::Match3 {

void HammerBoardView::Describe(Base::Fields& f) {
    f("hammer", hammer)("impact", impact)("animationTimeMs", animationTimeMs);
}

void HammerBoardView::OnInit() {
    hammer->Object().SetActive(false);
    modelEvents += Rule().BoosterActivated.Subscribe([this](CellPosition cell) { Swing(cell); });
    modelEvents += Rule().BeforeDamaged.Subscribe([this](CellPosition cell) { Strike(cell); });
}

void HammerBoardView::Swing(CellPosition cell) {
    Object().SetLocalPosition(Owner().CellPositionToViewPosition(cell));
    hammer->Object().SetActive(true);
    hammer->CleanState();
    hammer->LaunchAnimation(AnimationMode::SetTrack, {"strike", 0, true});
    ActionScheduler.AddAction("hide", DeltaTime(animationTimeMs), [this] { hammer->Object().SetActive(false); });
}

void HammerBoardView::Strike(CellPosition cell) {
    if (auto* glow = Owner().GetBoardComponent<GlowCellView>()) glow->GlowCell(cell);
    if (!impact) return;
    Engine::SceneObject& effect = Context().ObjectPool().GetObject(*impact, Owner().Object());
    effect.SetLocalPosition(Owner().CellPositionToViewPosition(cell));
    Context().FXDestroyAwaiter().PutFx(effect);
}

} // namespace Puzzle::Match3
