#include "match3/view/elements/ChargedBoxView.h"

#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/scene/SceneObject.h"
#include "match3/rules/kinds/ChargedBoxes.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/GameViewBinding.h"

#include <algorithm>

namespace Puzzle::Match3 {

void ChargedBoxView::Describe(Base::Fields& f) {
    StateBasedCellObjectView::Describe(f);
    f("content", content)("sprites", sprites)("taken", taken)("blast", blast)("boardShake", boardShake);
}

void ChargedBoxView::OnInit() {
    StateBasedCellObjectView::OnInit();
    const auto& box = static_cast<const IChargedBox&>(Observer());
    events += box.ColorsUpdated.Subscribe([this] { Fill(); });
    events += box.Damaged.Subscribe([this](Color color, int) { TakeOut(color); });
    if (const auto* dynamite = dynamic_cast<const IDynamiteBoxCellObject*>(&box))
        events += dynamite->Explode.Subscribe([this](DeltaTime delay) { Explode(delay); });
    Fill();
}

void ChargedBoxView::Fill() {
    const std::vector<Color>& colors = static_cast<const IChargedBox&>(Observer()).Colors();
    things.clear();
    for (auto* picture : content->GetAllBelow<Engine::SpriteRenderer>(Engine::Inactive::Too)) {
        const std::size_t index = things.size();
        const Color color = index < colors.size() ? colors[index] : Color();
        picture->Object().SetActive(!color.IsColorless());
        if (!color.IsColorless()) picture->sprite = sprites[static_cast<std::size_t>(color.ColorId())];
        things.push_back({picture, color, !color.IsColorless()});
    }
}

void ChargedBoxView::TakeOut(Color color) {
    const auto thing =
        std::ranges::find_if(things, [&](const Thing& each) { return each.IsThere && each.ItsColor == color; });
    if (thing == things.end()) return;
    thing->IsThere = false;
    thing->Picture->Object().SetActive(false);
    if (Engine::SceneObject* effect = PlayVFX(taken, Object().Parent()))
        effect->SetPosition(thing->Picture->Object().Position());
}

void ChargedBoxView::Explode(DeltaTime delay) {
    ActionScheduler.AddAction("explode", delay, [this] {
        const BoardViewBinding& board = Game().Board();
        if (Engine::SceneObject* effect = PlayVFX(blast, Object().Parent())) effect->SetPosition(content->Position());
        if (auto* shake = board.GetBoardComponent<BoardShakeView>()) shake->Shake(boardShake);
        if (auto* flash = board.GetBoardComponent<ScreenLightningView>()) flash->Show();
        PlayOwn("Explode");
    });
}

} // namespace Puzzle::Match3
