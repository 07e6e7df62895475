/*
 * Turns the animations of a room object into sounds. While the module is enabled, a subscription
 * maps the name of a played animation to a sound type, and PlaySound looks up the sound for the
 * slot, object and type.
 */
#include "rooms/objects/SoundModule.h"

#include "rooms/objects/VisualComponent.h"
#include "rooms/room/Room.h"

namespace Dodi {

namespace {

// Other names give None, which PlaySound ignores, so those animations stay silent.
RoomSoundType SoundOf(std::string_view animation) {
    if (animation == AnimationModule::DisappearAnimation) return RoomSoundType::Disappear;
    if (animation == AnimationModule::TapAnimation) return RoomSoundType::Tap;
    if (animation == AnimationModule::OpenAnimation) return RoomSoundType::Open;
    return RoomSoundType::None;
}

} // namespace

void SoundModule::Enabled() {
    playing = Owner().Animations().OnPlayAnimation.Subscribe([this](const std::string& name, int) {
        // During a timelapse only objects with a skeleton are heard.
        const bool hasSkeleton = Owner().Visual() && Owner().Visual()->GetSkeleton();
        if (hasSkeleton || !Owner().Slot().GetRoom().IsTimeLapseActive()) PlaySound(SoundOf(name));
    });
}

void SoundModule::PlaySound(RoomSoundType type) {
    const RoomObjectSlot& slot = Owner().Slot();
    const Room& room = slot.GetRoom();
    // Missing settings or a host without sounds mean silence, not an error.
    if (type == RoomSoundType::None || !room.SoundSettings() || !room.Host().Sounds()) return;
    room.Host().Sounds()->Play(room.SoundSettings()->GetSound(slot.AnalyticsId, Owner().Id, type));
}

} // namespace Dodi
