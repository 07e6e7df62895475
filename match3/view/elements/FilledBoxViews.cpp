#include "match3/view/elements/FilledBoxViews.h"

#include "engine/scene/SceneObject.h"
#include "match3/rules/mechanisms/FilledBox.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/GameViewBinding.h"
#include "match3/view/pieces/Collecting.h"

#include <algorithm>

namespace Puzzle::Match3 {

void FilledBoxView::Describe(Base::Fields& f) {
    StateBasedCellObjectView::Describe(f);
    f("cover", cover)("content", content)("coverFx", coverFx)("pieceFx", pieceFx);
}

void FilledBoxView::OnInit() {
    StateBasedCellObjectView::OnInit();
    const auto& box = static_cast<const IFilledBox&>(Observer());
    cover->SetActive(true);
    for (std::size_t i = 0; i < content.size(); ++i) content[i]->SetActive(static_cast<int>(i) < box.GoalYield());
    const auto* health = Observer().GetComponent<IHealthCellObjectComponent>();
    events += health->DamageApplied.Subscribe([this](const auto& hit, auto&) { ShowContent(hit.Health()); });
}

void FilledBoxView::ShowContent(int health) {
    if (cover->IsActive()) {
        PlayVFX(coverFx, Object().Parent())->SetPosition(cover->Position());
        cover->SetActive(false);
    }
    for (auto i = static_cast<std::size_t>(std::max(health, 0)); i < content.size(); ++i) {
        if (!content[i]->IsActive()) continue;
        if (auto* effect = PlayVFX(pieceFx, Object().Parent())) effect->SetPosition(content[i]->Position());
        content[i]->SetActive(false);
    }
}

Base::Vector3 FilledBoxView::PlaceOfLast() const {
    const int last = static_cast<const IFilledBox&>(Observer()).Health() - 1;
    return content[static_cast<std::size_t>(std::clamp(last, 0, static_cast<int>(content.size()) - 1))]->Position();
}

void BoxContentView::Describe(Base::Fields& f) {
    CellObjectView::Describe(f);
    f("piece", piece);
}

void BoxContentView::BuildViewComponents(ViewComponents& components) {
    CellObjectView::BuildViewComponents(components);
    auto collect = std::make_unique<CollectViewComponent>(*this, false);
    collecting = collect.get();
    components.push_back(std::move(collect));
}

void BoxContentView::OnChangedCell() {
    CellObjectView::OnChangedCell();
    const Cell* cell = Observer().Owner();
    const auto* box = cell ? cell->GetFirstObject<IFilledBox>() : nullptr;
    if (auto* view = box ? dynamic_cast<FilledBoxView*>(Game().Board().FindCellObject(*box)) : nullptr)
        piece->SetPosition(view->PlaceOfLast());
}

bool BoxContentView::SmartDestroy() {
    if (collecting->CollectionInProgress()) return false;
    Destroy();
    return true;
}

} // namespace Puzzle::Match3
