/*
 * Keeps the content of list items active only near the visible part of a scroll view. Created()
 * collects the items below it and subscribes to the scroll view, so that scrolling leads to
 * Refresh(false), which tells each item whether it is near.
 */
#include "ui/widgets/AdaptiveVisibility.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/ScrollView.h"

#include <cmath>

namespace Dodi {

void HiddableScrollItem::OnBecameVisible() { content->SetActive(true); }
void HiddableScrollItem::OnBecameInvisible() { content->SetActive(false); }

void AdaptiveVisibilityScroller::Created() {
    scrollRect = Object().Get<Engine::ScrollView>();
    scrolling = scrollRect->Changed.Subscribe([this](auto) { Refresh(false); });
    for (auto* item : Object().GetAllBelow<IHiddableScrollItem>()) AddItem(*item);
}

void AdaptiveVisibilityScroller::Refresh(bool force) {
    const float position = scrollRect->Content()->Object().LocalPosition().y;
    // `lastPos` starts at infinity, so the first call always gets past this test. Later, small
    // moves add up, as `lastPos` only changes when the items are updated.
    if (!force && std::abs(position - lastPos) < DistanceToRecalcVisibility) return;
    lastPos = position;
    // References to destroyed items are dropped here, because the loop below dereferences each one
    // unchecked.
    std::erase_if(hiddableScrollItems, [](const auto& item) { return !item; });
    const Base::Rect visibleRect = Object().Rectangle()->OwnRect();
    for (const auto& item : hiddableScrollItems) {
        const Engine::RectTransform& root = item->RectTransform();
        const float itemPosition = Object().WorldToLocal(root.Object().Position()).y;
        const Base::Rect itemRect = root.OwnRect();
        const bool isNear = visibleRect.y + visibleRect.height + DistanceMarginForLoad >= itemPosition + itemRect.y &&
                            visibleRect.y - DistanceMarginForLoad <= itemPosition + itemRect.y + itemRect.height;
        if (isNear)
            item->OnBecameVisible();
        else
            item->OnBecameInvisible();
    }
}

void AdaptiveVisibilityScroller::EnableAll_Debug() const {
    for (const auto& item : hiddableScrollItems)
        if (item) item->OnBecameVisible();
}

} // namespace Dodi
