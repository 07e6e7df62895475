/*
 * Replays the renovation of a room. CreateOrderedSequence lists the slots to replay, each with a
 * pause that fits its animation. StartTimelaps first walks through that list in one go, putting
 * the slots back to their default objects and queueing the return of the current ones, and only
 * then does the queue play. Its last step sets all animation speeds back to 1.
 */
#include "rooms/room/TimelapseController.h"

#include "engine/app/Log.h"
#include "rooms/objects/AnimationModule.h"
#include "rooms/room/Room.h"
#include "rooms/room/RoomObjectDependence.h"

#include <algorithm>

namespace Dodi {

void TimelapseController::TimelapsObjectData::Describe(Base::Fields& f) {
    FIELDS(f, roomObjectSlot, delay, isOverrideTimeScale, overrideTimeScale);
}

void TimelapseController::Describe(Base::Fields& f) {
    f("timeScale", timeScale, {.atLeast = 0.01}); // at 0, the timelapse would never end
    FIELDS(f, roomObjectSlotsSequence);
}

/// Sets the speed of the object that moves when the slot changes: the old one if that disappears, else the new one.
static void SetTimeScale(const RoomObjectSlot& slot, float scale) {
    const bool isCleanup = slot.Type == RoomObjectType::Cleanup;
    if (RoomObject* object = isCleanup ? slot.TryGetDefaultObject() : slot.GetActiveObject())
        object->Animations().SetTimeScale(scale);
}

void TimelapseController::CreateOrderedSequence() {
    const Room& room = *Object().Get<Room>();
    roomObjectSlotsSequence.clear();
    for (auto& slot : room.RoomSlots) {
        // Slots that no quest opens, and those whose object was set in advance, have no step of
        // their own.
        if (!slot->IsObject() || room.IsPreSetRoomObject(*slot)) continue;
        float delay = 0;
        if (slot->Type == RoomObjectType::Setup)
            for (auto& object : slot->RoomObjects)
                delay = std::max(delay, object->Animations().GetAnimationDuration(AnimationModule::AppearAnimation));
        else if (!slot->RoomObjects.empty())
            delay = slot->RoomObjects.front()->Animations().GetAnimationDuration(AnimationModule::DisappearAnimation);
        // A negative duration becomes 0, so that it can't end up as a pause.
        roomObjectSlotsSequence.push_back({.roomObjectSlot = slot, .delay = std::max(delay, 0.0f)});
    }
}

void TimelapseController::StartTimelaps(std::function<void()> onFinished) {
    isTimelapseActive = true;
    const auto& slots = Object().Get<Room>()->RoomSlots;
    Engine::Sequence sequence = Engine::NewSequence();
    for (const TimelapsObjectData& step : roomObjectSlotsSequence) {
        if (!step.roomObjectSlot) {
            Engine::Log::Error("TimelapsObjectData or RoomObjectSlot is null");
            continue;
        }
        RoomObjectSlot& slot = *step.roomObjectSlot;
        const float scale = step.isOverrideTimeScale ? step.overrideTimeScale : timeScale;
        // Must happen before the slot is put back below: outside Cleanup slots the speed goes to
        // the active object, which is still the new one here.
        SetTimeScale(slot, scale);
        // Slots that follow this one change along with it, so they get the same speed.
        for (auto& otherSlot : slots)
            if (const auto* dependence = otherSlot->Dependence(); dependence && dependence->MasterSlot == &slot)
                SetTimeScale(*otherSlot, scale);

        // Remembered now, because the slot forgets it as soon as the default object is shown.
        RoomObject* newObject = slot.GetActiveObject();
        // A slot that is still closed has nothing to replay, and adds no pause either.
        if (!newObject || !slot.IsOpen()) continue;
        // Takes effect at once and without animation, so all listed slots look unrenovated before
        // the first step plays.
        if (RoomObject* oldObject = slot.TryGetDefaultObject())
            slot.SetActiveObject(*oldObject, AppearSequenceMode::Ordinary, false, true);
        sequence.Append([slot = &slot, newObject = Engine::Ref(newObject)] {
            if (newObject && slot->Type != RoomObjectType::Static)
                slot->SetActiveObject(*newObject, AppearSequenceMode::FullPresentation, true, true);
        });
        sequence.AppendPause(step.delay);
    }
    sequence.Append([this, onFinished = std::move(onFinished)] {
        isTimelapseActive = false;
        // Covers all objects of the room, including those of dependent slots, which have no entry
        // in the list.
        for (auto& slot : Object().Get<Room>()->RoomSlots)
            for (auto& object : slot->RoomObjects) object->Animations().SetTimeScale(1);
        if (onFinished) onFinished();
    });
    // The pauses are shortened by the common scale: at 2, a delay of 1.5 lasts 0.75 seconds. An
    // override in a step changes only the speed of its animations, not its pause.
    sequence.SetTimeScale(timeScale).TieTo(Object());
}

} // namespace Dodi
