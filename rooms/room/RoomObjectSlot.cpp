/*
 * Keeps track of which object of a slot is shown, and carries out each change. SetActiveObject
 * hides the old object, shows the new one, starts a sequence that raises the later signals after
 * the durations of the animations, and finally tells dependent slots through ActiveObjectChanged.
 * Initialize has to run first, since a change needs an object that is already active.
 * ForceKillChangeObjectSequence cuts the wait for the new object short, also when the slot is
 * disabled.
 */
#include "rooms/room/RoomObjectSlot.h"

#include "base/Text.h"
#include "engine/app/Log.h"
#include "engine/input/Collider2D.h"
#include "rooms/RoomHost.h"
#include "rooms/objects/AnimationModule.h"
#include "rooms/objects/QuonVisualComponent.h"
#include "rooms/objects/RoomEffects.h"
#include "rooms/room/Room.h"
#include "rooms/room/RoomObjectDependence.h"

#include <algorithm>
#include <stdexcept>

namespace Dodi {

void RoomObjectSlot::Describe(Base::Fields& f) {
    f("analyticsId", AnalyticsId)("roomObjectType", Type)("sortingOrder", SortingOrder);
    f("roomObjects", RoomObjects, {.collected = true})("replaceMode", ReplaceMode);
    f("isReplaceModeUseDisappear", IsReplaceModeUseDisappear);
    f("isNeedIdleInsteadAppeared", IsNeedIdleInsteadAppeared);
    f("isNeedAppearInTimelapse", IsNeedAppearInTimelapse);
    FIELDS(f, BoxEffect);
}

Room& RoomObjectSlot::GetRoom() const {
    if (auto* room = Object().GetAbove<Room>()) return *room;
    throw std::logic_error("'" + Object().Name() + "' belongs to no room");
}

RoomObjectDependence* RoomObjectSlot::Dependence() const { return Object().Get<RoomObjectDependence>(); }

std::string RoomObjectSlot::ToText() const {
    return Base::Format("ID: {0} | {1}.{2}", AnalyticsId, GetRoom().Type, Object().Name());
}

void RoomObjectSlot::Initialize(RoomObject* activeObject, bool isPlacementOpened) {
    if (!activeObject) throw std::runtime_error(ToText() + " has nothing to show");
    if (IsObject() && !TryGetObjectById(0))
        Engine::Log::Warning(ToText() + " has no old object (id 0), so the new one is shown before it is bought");
    Base::Vector3 position = Object().LocalPosition();
    // An order of 250 gives z = -0.25. The conversion to float comes before the division, as whole
    // numbers would give 0 for all orders below 1000.
    position.z = -float(SortingOrder) / 1000; // what lies in front is touched first
    Object().SetLocalPosition(position);

    std::vector<ReadyMarker*> markers;
    for (auto& object : RoomObjects) {
        object->Initialize(activeObject, SortingOrder);
        markers.push_back(&object->Ready());
    }
    SetOpen(isPlacementOpened);
    UpdateObjects();
    // Comes after UpdateObjects, which switches the object on, so that the idle animation starts
    // on an active object.
    activeObject->SetIdleState();
    readyMarkerController.WaitWhenAllLoaded(markers, [this] { readyMarker.SetReady(); });
}

// --- objects

RoomObject* RoomObjectSlot::GetActiveObject() const {
    const auto found = std::ranges::find_if(RoomObjects, [](auto& object) { return object && object->Active; });
    return found == RoomObjects.end() ? nullptr : found->Get();
}

RoomObject* RoomObjectSlot::TryGetObjectById(int id) const {
    const auto found = std::ranges::find_if(RoomObjects, [&](auto& object) { return object && object->Id == id; });
    return found == RoomObjects.end() ? nullptr : found->Get();
}

RoomObject& RoomObjectSlot::GetObjectById(int id) const {
    if (RoomObject* found = TryGetObjectById(id)) return *found;
    throw std::runtime_error(Base::Format("{0} has no RoomObject with ID {1}", Object().Name(), id));
}

RoomObject* RoomObjectSlot::TryGetDefaultObject() const {
    // With the ids 1, 2 and 3 there is no old object, and the first in the list takes its place.
    if (RoomObject* old = TryGetObjectById(0)) return old;
    return RoomObjects.empty() ? nullptr : RoomObjects.front().Get();
}

void RoomObjectSlot::UpdateObjects() {
    for (auto& object : RoomObjects) {
        object->Object().SetActive(object->Active);
        auto* craftVisual = dynamic_cast<QuonVisualComponent*>(object->Visual());
        if (!craftVisual || !object->Active) continue;
        // The pictures may arrive when the visual no longer exists, so the callback holds a
        // reference that it can test.
        const auto showResult = [visual = Engine::Ref(craftVisual)](const auto& pictures, const auto& choices) {
            if (visual) visual->SetQuonResult(pictures, choices);
        };
        GetRoom().Host().GetSlotResources(craftVisual->TextureName, craftVisual->GetQuonCountResultRequired(),
                                          craftVisual->MinigameDataResultKey, showResult);
    }
}

void RoomObjectSlot::UnloadTextures() const {
    // Goes through hidden objects as well, unlike UpdateObjects: one that was shown earlier may
    // still have its pictures loaded.
    for (auto& object : RoomObjects) {
        if (!object) continue;
        if (const auto* craftVisual = dynamic_cast<const QuonVisualComponent*>(object->Visual()))
            GetRoom().Host().UnloadTextures(craftVisual->TextureName, craftVisual->GetQuonCountResultRequired());
    }
}

// --- opening

void RoomObjectSlot::SetOpen(bool value) {
    isOpen = value;
    // Uses IsOpen() instead of `value`, so slots that don't depend on quests keep their colliders
    // even if `value` is false.
    SetSelectAreaEnabled(IsOpen());
}

void RoomObjectSlot::SetSelectAreaEnabled(bool value) const {
    for (auto& object : RoomObjects)
        for (auto* collider : object->Object().GetAllBelow<Engine::Collider2D>(Engine::Inactive::Too))
            collider->SetEnabled(value);
}

// --- changing

void RoomObjectSlot::SetActiveObject(RoomObject& toActive, AppearSequenceMode mode, bool isAnimationNeeded,
                                     bool fromTimelapse) {
    RoomObject* previous = GetActiveObject();
    if (!previous || previous == &toActive) return;
    if (IsObject()) {
        // Set before the signal, so that listeners already see the sequence in progress. With the
        // mode None it is in progress as well, but IsPresented() stays false.
        appearSequence = mode;
        if (mode != AppearSequenceMode::None) AppearSequenceStarted.Raise(*this, mode);
    }
    // Hide must come before Show, which may switch the old object on again for ReplaceMode.
    previous->Hide(isAnimationNeeded, &toActive);
    toActive.Show(isAnimationNeeded, previous, fromTimelapse);
    // If the previous change is still waiting for its object to appear, its sequence goes on and
    // serves this change as well, with the times and the mode it was started with.
    if (!changeObjectSequence) StartChangeObjectSequence(*previous, toActive, mode);
    ActiveObjectChanged.Raise(*this, toActive, isAnimationNeeded, mode);
}

void RoomObjectSlot::StartChangeObjectSequence(const RoomObject& from, const RoomObject& to, AppearSequenceMode mode) {
    // Stays 0 if the new object starts with "idle", as it is there at once. In a Cleanup slot the
    // disappearance of the old object is what counts.
    float appearTime = 0;
    if (!IsNeedIdleInsteadAppeared)
        appearTime =
            Type == RoomObjectType::Cleanup ? from.Animations().DisappearDuration() : to.Animations().AppearDuration();
    // If an object appears in 1.2 seconds and its whole animation takes 2, AppearSequenceFinished
    // comes at 1.2 and AppearSequenceFullyCompleted 0.8 later. If both take 1.2, the second signal
    // follows after 0.35.
    const float remainingTime = to.Animations().CompleteDuration() - appearTime;
    changeObjectSequence = Engine::NewSequence();
    // If the animation ends as soon as the object has appeared, a short pause separates the two signals.
    changeObjectSequence.AppendPause(appearTime)
        .Append([this, mode] { Finish(mode); })
        .AppendPause(remainingTime > 0 ? remainingTime : 0.35f)
        .Append([this, mode] {
            if (IsObject() && mode != AppearSequenceMode::None) AppearSequenceFullyCompleted.Raise(*this);
        })
        .TieTo(Object());
}

void RoomObjectSlot::Finish(AppearSequenceMode mode) {
    changeObjectSequence = {}; // the sequence still runs to its end; the next change gets a new one
    if (!IsObject()) return;
    // Cleared before the signal, so that a listener can start the next change without having its
    // state wiped afterwards.
    appearSequence.reset();
    if (mode != AppearSequenceMode::None) AppearSequenceFinished.Raise(*this);
}

void RoomObjectSlot::ForceKillChangeObjectSequence() {
    // Once Finish has run, the handle is empty and nothing is killed here. A sequence that is
    // killed earlier never gets to AppearSequenceFullyCompleted.
    if (!changeObjectSequence) return;
    std::exchange(changeObjectSequence, {}).Kill();
    if (std::exchange(appearSequence, std::nullopt)) AppearSequenceFinished.Raise(*this);
}

} // namespace Dodi
