/*
 * Switches one object of a slot between shown and hidden, and picks the animation for each change.
 * During a change the slot first calls Hide on the old object and then Show on the new one.
 * `Active` flips at once in both, while the scene object may stay switched on until an animation
 * ends. The callbacks of those animations therefore look at `Active` again before they switch
 * anything off.
 */
#include "rooms/room/RoomObject.h"

#include "base/Text.h"
#include "engine/app/Log.h"
#include "rooms/objects/AnimationModule.h"
#include "rooms/objects/QuonVisualComponent.h"
#include "rooms/objects/RoomEffects.h"
#include "rooms/objects/VisualComponent.h"
#include "rooms/room/RoomObjectSlot.h"

#include <algorithm>
#include <stdexcept>

namespace Dodi {

void RoomObject::Describe(Base::Fields& f) {
    f("id", Id)("visualComponent", visualComponent, {.child = "Visual"});
    FIELDS(f, clickReactionConfigs);
    f("finalParticlesSpawnPoints", FinalParticlesSpawnPoints)("finalParticlesPathPoints", FinalParticlesPathPoints);
}

RoomObjectSlot& RoomObject::Slot() const {
    if (auto* slot = Object().GetAbove<RoomObjectSlot>()) return *slot;
    throw std::logic_error("'" + Object().Name() + "' stands in no slot");
}

AnimationModule& RoomObject::Animations() const { return Object().GetOrAdd<AnimationModule>(); }

std::string RoomObject::ToText() const { return Base::Format("{0}.{1}", Slot().ToText(), Id); }

// An object with a QuonVisualComponent becomes ready only when that visual has loaded. Any other
// object is ready at once, so the slot doesn't wait for it.
void RoomObject::Initialize(const RoomObject* activeObject, int sortingOrder) {
    Active = this == activeObject;
    SetSortingOrder(sortingOrder);
    auto* craftVisual = dynamic_cast<QuonVisualComponent*>(Visual());
    if (craftVisual)
        connections += craftVisual->Ready().WhenLoaded([this] { readyMarker.SetReady(); });
    else
        readyMarker.SetReady();
    if (auto* clickable = Object().Get<RoomObjectClickableComponent>())
        connections += clickable->Clicked.Subscribe([this] { Clicked.Raise(*this); });
}

void RoomObject::SetSortingOrder(int order) {
    if (VisualComponent* visual = Visual()) visual->SetSortingOrder(order);
    // Inactive effects are included, since they would otherwise come up with an outdated order
    // when they are switched on later.
    for (auto* effect : Object().GetAllBelow<RoomEffect>(Engine::Inactive::Too)) effect->SetSortingOrder(order);
}

void RoomObject::SetClickableComponentEnabled(bool value) {
    if (auto* clickable = Object().Get<RoomObjectClickableComponent>()) clickable->SetEnabled(value);
}

void RoomObject::PlayReaction(const std::string& key) {
    const auto config = std::ranges::find(clickReactionConfigs, key, &ClickReactionConfig::Key);
    if (config == clickReactionConfigs.end())
        return Engine::Log::Warning(
            Base::Format("Can't find reaction with key={0} on object={1}", key, Slot().AnalyticsId));
    for (auto& reaction : config->Reactions)
        if (reaction) reaction->ClickReaction();
}

void RoomObject::SetIdleState() { Animations().PlayIdleAnimation(); }

void RoomObject::Show(bool isNeedAnimation, RoomObject* previous, bool fromTimelapse) {
    Active = true;
    Object().SetActive(true);
    if (!isNeedAnimation) return SetIdleState();

    RoomObjectSlot& slot = Slot();
    // In ReplaceMode both objects are visible for a while. Hide has already run on the old one and
    // may have switched it off, so it is switched on again below.
    const Engine::Ref<RoomObject> replaced = slot.ReplaceMode ? previous : nullptr;
    if (replaced) {
        Animations().CompleteCurrentAnimation();
        replaced->Object().SetActive(true);
    }
    const auto finish = [this, replaced] {
        // The old object may have been chosen again before this animation ended. It is active
        // then, and must stay visible.
        if (replaced && !replaced->Active) replaced->Object().SetActive(false);
        SetIdleState();
    };
    // Only the last branch raises Switched. A timelapse takes that branch, too, unless one of the
    // two flags of the slot applies.
    if (fromTimelapse && slot.IsNeedAppearInTimelapse)
        Animations().PlayAppearAnimation(finish, {}, {}); // cut short as soon as the object has appeared
    else if (slot.IsNeedIdleInsteadAppeared)
        Animations().PlayIdleAnimation(finish);
    else
        Animations().PlayAppearAnimation(
            {}, [&slot] { slot.Switched.Raise(); }, finish);
}

void RoomObject::Hide(bool isNeedAnimation, const RoomObject* toActive) {
    Active = false;
    const RoomObjectSlot& slot = Slot();
    // Without a successor or an animation there is nothing to wait for, so the object vanishes at
    // once.
    if (!toActive || !isNeedAnimation) return Object().SetActive(false);
    if (slot.IsObject() || slot.Type == RoomObjectType::Dependence) {
        Animations().TryPlayDisappearAnimation([this] {
            // If the object has been shown again while it was disappearing, `Active` is true, and
            // switching it off would leave the slot empty.
            if (!Active) Object().SetActive(false);
        });
    } else if (!slot.ReplaceMode) {
        Object().SetActive(false);
    } else if (slot.IsReplaceModeUseDisappear) {
        // The object isn't switched off here or in the last branch: the new object does that at
        // the end of its own animation, in Show.
        Animations().CompleteCurrentAnimation();
        Animations().TryPlayDisappearAnimation({});
    } else {
        SetIdleState();
    }
}

} // namespace Dodi
