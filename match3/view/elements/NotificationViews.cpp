#include "match3/view/elements/NotificationViews.h"

#include "engine/drawing/SpriteRenderer.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Text.h"
#include "match3/rules/events/EventNotification.h"
#include "match3/view/binding/IconFactory.h"
#include "match3/view/binding/ViewContext.h"
#include "match3/view/pieces/ObjectIconFactory.h"

#include <algorithm>

namespace Puzzle::Match3 {

void NotificationView::Describe(Base::Fields& f) {
    CellObjectView::Describe(f);
    f("body", body)("icon", icon)("count", count)("height", height)("size", size)("countingTime", countingTime);
}

void NotificationView::OnInit() {
    CellObjectView::OnInit();
    time = 0;
    if (const auto* gain = dynamic_cast<const EventNotificationCellObjectData*>(&Observer().GetData())) {
        auto* icons = Context().GetCustomObject<IObjectIconFactory>();
        if (icon && icons) ShowIcon(*icon, icons->ConstructIcon(*gain->EventObjectData));
        ShowCount(gain->Count);
    }
    Sorter.SetActiveOn();
    Pose();
    PlayOwn("Appear");
}

void NotificationView::ShowCount(int value) {
    if (count) count->SetText("+" + std::to_string(value));
}

void NotificationView::OnUpdate(DeltaTime dTime) {
    CellObjectView::OnUpdate(dTime);
    time += dTime.FloatSeconds();
    if (IsCounting()) time = std::min(time, countingTime);
    Pose();
    if (time >= size.Duration()) Finish();
}

void NotificationView::Pose() {
    body->SetLocalPosition({0, height.At(time), 0});
    body->SetLocalScale(Base::Vector3::One * size.At(time));
}

void PvpNotificationView::OnInit() {
    NotificationView::OnInit();
    counted = DeltaTime::Zero;
    const auto& points = static_cast<const IPvpEventNotificationCellObject&>(Observer());
    ShowCount(points.Data().IsDoubleLighting ? 1 : points.Data().Count);
    updates = points.CountUpdated.Subscribe([this, &points] { ShowCount(points.Data().Count); });
}

void PvpNotificationView::OnBeforeDestroy() {
    updates.Disconnect();
    NotificationView::OnBeforeDestroy();
}

bool PvpNotificationView::IsCounting() const {
    const auto& points = static_cast<const IPvpEventNotificationCellObject&>(Observer());
    return points.Data().IsDoubleLighting ? counted < CountUp : !Observer().IsDead();
}

void PvpNotificationView::OnUpdate(DeltaTime dTime) {
    const auto& points = static_cast<const IPvpEventNotificationCellObject&>(Observer()).Data();
    if (points.IsDoubleLighting && counted < CountUp) {
        counted = std::min(counted + dTime, CountUp);
        ShowCount(std::max(points.Count * counted.Milliseconds() / CountUp.Milliseconds(), 1));
    }
    NotificationView::OnUpdate(dTime);
}

} // namespace Puzzle::Match3
