#include "meta/screens/EventWidgets.h"

#include "engine/ui/LayoutGroup.h"
#include "engine/ui/RectTransform.h"
#include "ui/widgets/Buttons.h"

#include <algorithm>

namespace Dodi {

void MetaEventWidgetContainer::Describe(Base::Fields& f) { f("left", left)("right", right)("order", order); }

void MetaEventWidgetContainer::Sort(Engine::SceneObject& column) const {
    const auto rank = [this](const Engine::SceneObject* widget) {
        const auto own = std::ranges::find_if(order, [&](auto& name) { return widget->Name().starts_with(name); });
        return std::pair(widget->GetBelow<UnlockIcon>() != nullptr, own - order.begin());
    };
    std::vector<Engine::SceneObject*> widgets;
    for (auto& child : column.Children()) widgets.push_back(child.get());
    if (std::ranges::is_sorted(widgets, {}, rank)) return;
    std::ranges::stable_sort(widgets, {}, rank);
    for (auto* widget : widgets) widget->SetAsLastSibling();
}

float MetaEventWidgetContainer::ScaleOf(const Engine::ColumnLayout& column) {
    float needed = 0;
    for (auto& child : column.Object().Children())
        if (child->IsActive()) needed += child->Rectangle()->OwnRect().height + column.Spacing();
    const float height = column.Object().Rectangle()->OwnRect().height + column.Spacing();
    return needed > height ? height / needed : 1;
}

void MetaEventWidgetContainer::Update() {
    const float scale = std::min(ScaleOf(*left), ScaleOf(*right));
    for (auto& column : {left, right}) {
        Sort(column->Object());
        column->Object().SetLocalScale(Base::Vector3::One * scale);
    }
}

} // namespace Dodi
