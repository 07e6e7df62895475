/*
 * Manages the buttons of features around the room, from the copy of a template to its removal.
 * Each button carries a WidgetContext; a change of its state raises a signal, on which the
 * container shows or hides the button and lays out all of them again. The container's list drives
 * the order on screen, so a button has to be in it before its first layout. Buttons leave through
 * DisposeWidget, whether they are disposed of properly or their object is destroyed directly.
 */
#include "meta/screens/EventWidgets.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/ui/Button.h"
#include "engine/ui/LayoutGroup.h"
#include "ui/frames/UiManager.h"
#include "widgets/SafeArea.h"

#include <algorithm>

namespace Dodi {

using Base::Vector3;
using Engine::App;

// Listeners are called only on a real change, and find the new state already set.
void WidgetContext::SetState(MetaWidgetState newState) {
    if (std::exchange(state, newState) != newState) StateChanged.Raise(*this);
}

// --- EventWidgetController

void EventWidgetController::Describe(Base::Fields& f) { FIELDS(f, button, fxIdle, animator); }

void EventWidgetController::Created() {
    // The button is optional. The call goes through the virtual OnWidgetClick, so subclasses can
    // react in their own way.
    if (button) connections += button->Clicked.Subscribe([this] { OnWidgetClick(); });
}

void EventWidgetController::OnWidgetClick() {
    if (UiManager::Instance()->TryToLockChannel()) Clicked.Raise(*this); // ignores the second of two quick taps
}

void EventWidgetController::OnPlayDrops() {
    if (fxIdle) fxIdle->SetActive(false);
    if (animator) animator->SetEnabled(false);
}

void EventWidgetController::OnEndDrops() {
    if (fxIdle) fxIdle->SetActive(true);
    if (animator) animator->SetEnabled(true);
}

void EventWidgetController::PlayMiniPunch(float duration) {
    // Scales the child named "Button" if there is one, so that the rest of the widget keeps its
    // size. Growing takes 30% of the time and the way back 70%: for a duration of 0.5, that is
    // 0.15 and 0.35.
    auto* buttonObject = Object().FindChild("Button");
    auto& target = buttonObject ? *buttonObject : Object();
    Engine::Sequence punch = Engine::NewSequence();
    punch.Append(Engine::ScaleTo(target, Vector3::One * 1.1f, 0.3f * duration).SetEase(Engine::Ease::InSine));
    punch.Append(Engine::ScaleTo(target, Vector3::One, 0.7f * duration).SetEase(Engine::Ease::OutBack));
    punch.TieTo(target);
}

void EventWidgetController::Dispose() {
    // The container destroys the object, so nothing happens if the widget stands outside of one.
    if (auto* container = Object().GetAbove<MetaEventWidgetContainer>()) container->DisposeWidget(*this);
}

void EventWidgetController::UpdateVisibleState(bool isVisible, bool isLockedState) {
    // Being invisible outweighs being locked: (false, true) gives Disabled.
    WidgetContext.SetState(!isVisible      ? MetaWidgetState::Disabled
                           : isLockedState ? MetaWidgetState::ActiveAndLocked
                                           : MetaWidgetState::Active);
}

// Catches objects that were destroyed without Dispose(), so that the container forgets them.
// InDestroy is set if DisposeWidget has already run, and then there is nothing left to do. A
// container that is being destroyed itself is left alone.
void EventWidgetController::Destroyed() {
    auto* container = WidgetContext.InDestroy ? nullptr : Object().GetAbove<MetaEventWidgetContainer>();
    if (container && !container->Object().IsDestroyed()) container->DisposeWidget(*this, true);
}

// --- MetaEventWidgetContainer

void MetaEventWidgetContainer::Describe(Base::Fields& f) { FIELDS(f, left, right, top, gap); }

Engine::SceneObject& MetaEventWidgetContainer::SideOf(const FeatureMetaWidgetConfig& config) const {
    const MetaWidgetAlignment side = config.Alignment;
    // Any alignment other than left and right ends up at the top.
    return side == MetaWidgetAlignment::Left ? *left : side == MetaWidgetAlignment::Right ? *right : *top;
}

EventWidgetController* MetaEventWidgetContainer::FindLinked(std::string_view link) const {
    for (const auto& widget : widgets)
        if (widget && widget->WidgetContext.config.Link == link) return widget.Get();
    return nullptr;
}

void MetaEventWidgetContainer::ReportType(std::string_view type) {
    Engine::Log::Error(Base::Format("Incorrect type {0} for MetaWidget ", type));
}

void MetaEventWidgetContainer::ReportDuplicateId(const FeatureMetaWidgetConfig& first,
                                                 const FeatureMetaWidgetConfig& second) {
    Engine::Log::Error(Base::Format("{0} and {1} have the same Id '{2}': only the first one gets a button",
                                    first.Prefab, second.Prefab, first.Id));
}

// Copies the template to its side and connects it with the container. Returns null, after logging
// an error, if the template can't be loaded.
EventWidgetController* MetaEventWidgetContainer::CreateWidget(const FeatureMetaWidgetConfig& config,
                                                              MetaWidgetState state, std::string_view type) {
    const auto original = App().content.Load<Engine::SceneObject>(config.Prefab);
    if (!original) {
        Engine::Log::Error(
            Base::Format("Error with {0} {1} MetaWidget \n {2}", type, config.Id, "no template " + config.Prefab));
        return nullptr;
    }
    auto& object = Engine::Copy(*original, &SideOf(config));
    // The controller may sit on an inactive child. A template without one gets the plain base
    // class, so AddWidgetAsync passes null to callers that want a subclass.
    auto* found = object.GetBelow<EventWidgetController>(Engine::Inactive::Too);
    EventWidgetController& widget = found ? *found : object.Add<EventWidgetController>();
    WidgetContext& context = widget.WidgetContext;
    context.config = config;
    // Set directly, because nobody listens yet; the call of show() below applies the initial
    // state.
    context.state = state;
    if (config.Id.empty()) {
        context.config.Id = object.Name();
        Engine::Log::Error("Empty ID for MetaWidget. Used GO name " + object.Name());
    }
    const auto show = [this, &widget](const WidgetContext& newContext) {
        widget.Object().SetActive(newContext.state != MetaWidgetState::Disabled);
        Engine::Log::Warning(
            Base::Format("OnWidgetChangedState {0} {1}", newContext.config.Id, Base::NameOf(newContext.state)));
        RefreshLayouts();
    };
    context.StateChanged.Subscribe(show).Release();
    // Must come before show(), which refreshes the layout and would otherwise leave out the new
    // button.
    widgets.emplace_back(&widget);
    show(context);
    return &widget;
}

void MetaEventWidgetContainer::RefreshLayouts() {
    // The negative sign puts high priorities first, and the id decides between equal ones, so the
    // order doesn't depend on when buttons were added. As locked features count half, a locked one
    // with 10 ranks like 5, below an active one with 6.
    const auto sortKey = [](auto& widget) {
        return std::pair(-widget->WidgetContext.Priority(), std::string_view(widget->WidgetContext.config.Id));
    };
    // Lost references have to go first, since the sort key dereferences each one.
    std::erase_if(widgets, [](auto& widget) { return !widget; });
    std::ranges::stable_sort(widgets, {}, sortKey);
    // Moving each button to the end in turn leaves the siblings in the sorted order.
    for (const auto& widget : widgets) widget->Object().SetAsLastSibling();
    FitColumns();
}

/// Scales both columns down if one of them doesn't fit above the buttons of the screen. The gap above them is dropped
/// then.
void MetaEventWidgetContainer::FitColumns() const {
    float scale = 1;
    for (const auto& side : {left, right}) {
        auto& column = *Engine::Ref(side->Get<Engine::ColumnLayout>());
        column.MeasureHeight();
        // The gap is left out, as it is dropped when space is short. This also makes the result
        // the same whether or not the last call dropped it. For example, a preferred height of 820
        // with a gap of 20 needs 800; if 600 is available, the scale is 0.75.
        const float neededHeight = column.Wish(Engine::Axis::Vertical).preferred - column.GetPadding().top;
        const float availableHeight = std::max(side->Rectangle()->Height(), 0.0f);
        if (neededHeight > availableHeight) scale = std::min(scale, availableHeight / neededHeight);
    }
    // Both columns get the smaller scale, so their buttons stay equal in size. If everything fits,
    // this restores full size and the gap.
    for (const auto& side : {left, right}) {
        side->SetLocalScale(Vector3::One * scale);
        side->Get<Engine::ColumnLayout>()->SetPadding({.top = scale < 1 ? 0 : gap});
    }
}

void MetaEventWidgetContainer::Created() {
    // A new safe area can change the height available to the columns.
    for (const auto& side : {left, right})
        if (auto* area = side->Get<SafeArea>())
            connections += area->SafeAreaApplied.Subscribe([this] { RequestDelayedRefreshLayouts(); });
}

void MetaEventWidgetContainer::Update() {
    // The request is cleared before the refresh, so one made meanwhile is kept for the next frame.
    if (std::exchange(isRefreshRequested, false)) RefreshLayouts();
}

void MetaEventWidgetContainer::DisposeWidget(EventWidgetController& widget, bool fromOnDestroy) {
    const std::string& id = widget.WidgetContext.config.Id;
    // Set before the object is destroyed, so that Destroyed() doesn't call back into the
    // container.
    if (std::exchange(widget.WidgetContext.InDestroy, true))
        return Engine::Log::Warning("Repeating of call Dispose " + id);
    std::erase_if(widgets, [&](auto& other) { return !other || other.Get() == &widget; });
    if (!fromOnDestroy) {
        widget.Object().Destroy();
        return RefreshLayouts();
    }
    // The object is just being destroyed, so the layout waits for the next Update.
    RequestDelayedRefreshLayouts();
    Engine::Log::Warning("Widget " + id +
                         " has destroyed explicit (by Object.Destroy). Prefer call "
                         "MetaEventWidgetContainer.DisposeWidget for more stable flow");
}

std::optional<MetaWidgetAlignment>
MetaEventWidgetContainer::TryGetWidgetAlignment(const Engine::SceneObject& instance) const {
    for (const auto& widget : widgets)
        if (widget && &widget->Object() == &instance) return widget->WidgetContext.config.Alignment;
    Engine::Log::Error("Can not find widget info about " + instance.Name());
    return std::nullopt;
}

} // namespace Dodi
