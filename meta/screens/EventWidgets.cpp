#include "meta/screens/EventWidgets.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/scene/Copy.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/RectTransform.h"
#include "ui/widgets/Buttons.h"

#include <algorithm>

namespace Dodi {

using Engine::App;

void MetaEventWidgetContainer::Describe(Base::Fields& f) { FIELDS(f, left, right, top); }

Engine::SceneObject* MetaEventWidgetContainer::FindWidget(std::string_view id) const {
    const auto found = std::ranges::find_if(placed, [id](auto& one) { return one.widget && one.id == id; });
    return found == placed.end() ? nullptr : found->widget.Get();
}

Engine::SceneObject* MetaEventWidgetContainer::FindLinked(std::string_view link) const {
    const auto found = std::ranges::find_if(
        placed, [link](auto& one) { return one.link == link && one.widget && one.widget->IsActive(); });
    return found == placed.end() ? nullptr : found->widget.Get();
}

Engine::SceneObject* MetaEventWidgetContainer::AddWidget(const FeatureMetaWidgetConfig& config) {
    if (auto* widget = FindWidget(config.Id)) {
        const auto same = std::ranges::find(placed, config.Id, &Placed::id);
        if (same->prefab != config.Prefab)
            Engine::Log::Error(Base::Format("{0} and {1} are both known as '{2}': only the first has a button", same->prefab,
                                    config.Prefab, config.Id));
        return widget;
    }
    const auto original = App().content.Load<Engine::SceneObject>(config.Prefab);
    if (!original) {
        Engine::Log::Error(Base::Format("The button '{0}' has no template: '{1}'", config.Id, config.Prefab));
        return nullptr;
    }
    const bool isLeft = config.Alignment == MetaWidgetAlignment::Left;
    auto& widget = Engine::Copy(*original, config.Alignment == MetaWidgetAlignment::Top ? top.Get()
                                           : isLeft                                     ? &left->Object()
                                                                                        : &right->Object());
    std::erase_if(placed, [](auto& one) { return !one.widget; });
    placed.push_back({&widget, config.Prefab, config.Id, config.Link, config.Priority});
    return &widget;
}

void MetaEventWidgetContainer::Sort(Engine::SceneObject& column) const {
    const auto rank = [this](const Engine::SceneObject* widget) {
        const auto own = std::ranges::find_if(placed, [widget](auto& one) { return one.widget.Get() == widget; });
        const int weight = widget->GetBelow<UnlockIcon>() ? 1 : 2; // locked ones count half
        return own == placed.end() ? std::pair(0, std::string()) : std::pair(-weight * own->priority, own->id);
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
