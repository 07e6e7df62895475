#include "match3/view/elements/FilledBoxViews.h"

#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/scene/SceneObject.h"
#include "match3/rules/mechanisms/ColorBar.h"

#include <algorithm>

namespace Puzzle::Match3 {

void FilledBoxView::Describe(Base::Fields& f) {
    StateBasedCellObjectView::Describe(f);
    FIELDS(f, cover, content, coverFx, pieceFx);
}

void FilledBoxView::OnInit() {
    StateBasedCellObjectView::OnInit();
    const auto& box = static_cast<const IFilledBox&>(Observer());
    if (cover) cover->SetActive(true);
    for (std::size_t i = 0; i < content.size(); ++i) content[i]->SetActive(static_cast<int>(i) < box.GoalYield());
    const auto* health = Observer().GetComponent<IHealthCellObjectComponent>();
    events += health->DamageApplied.Subscribe([this](const auto& hit, auto&) { ShowContent(hit.Health()); });
}

void FilledBoxView::ShowContent(int health) {
    if (cover && cover->IsActive()) {
        if (auto* effect = PlayVFX(coverFx, Object().Parent())) effect->SetPosition(cover->Position());
        cover->SetActive(false);
    }
    for (auto i = static_cast<std::size_t>(std::max(health, 0)); i < content.size(); ++i) {
        if (!content[i]->IsActive()) continue;
        if (auto* effect = PlayVFX(PieceEffect(), Object().Parent())) effect->SetPosition(content[i]->Position());
        content[i]->SetActive(false);
    }
}

Base::Vector3 FilledBoxView::GoalPlace() const {
    const Engine::SceneObject* piece = LastPiece();
    return piece ? piece->Position() - Object().Position() : Base::Vector3();
}

std::shared_ptr<Engine::Sprite> FilledBoxView::GoalLook() const {
    const auto* picture = LastPiece() ? LastPiece()->Get<Engine::SpriteRenderer>() : nullptr;
    return picture ? picture->sprite : nullptr;
}

/// The next to go.
const Engine::SceneObject* FilledBoxView::LastPiece() const {
    const int last = static_cast<const IFilledBox&>(Observer()).Health() - 1;
    const int count = static_cast<int>(content.size());
    return count > 0 ? content[static_cast<std::size_t>(std::clamp(last, 0, count - 1))].Get() : nullptr;
}

void ColorBarView::Describe(Base::Fields& f) {
    FilledBoxView::Describe(f);
    FIELDS(f, glasses, splashes, shiftDelayMs);
}

void ColorBarView::OnInit() {
    FilledBoxView::OnInit();
    ShowColor();
    events += static_cast<const IColorBarCellObject&>(Observer()).ColorChange.Subscribe([this] {
        ActionScheduler.AddAction("color", DeltaTime(shiftDelayMs), [this] {
            ShowColor();
            Play({"change", 0, true});
            PlayOwn("Change");
        });
    });
}

Engine::Ref<Engine::SceneObject> ColorBarView::PieceEffect() const {
    return shown < splashes.size() ? splashes[shown] : FilledBoxView::PieceEffect();
}

void ColorBarView::ShowColor() {
    const Color color = static_cast<const IColorBarCellObject&>(Observer()).Color();
    const auto index = static_cast<std::size_t>(color.IsColorless() ? Color::Count : color.ColorId());
    if (index >= glasses.size()) return;
    shown = index;
    for (const auto& glass : Content()) glass->Get<Engine::SpriteRenderer>()->sprite = glasses[index];
}

} // namespace Puzzle::Match3
