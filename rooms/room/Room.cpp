/*
 * Runs one room: decides which object each slot shows at the start, opens slots and swaps objects
 * later, and plays the music and sounds that go with it. Initialize has to come first, because it
 * stores the host that the sound and timelapse methods use without a check. It then sets up the
 * slots from the opened ones, and applies the presets last, since these depend on which slots are
 * already open. Signals of slots and objects are passed on as signals of the room, so listeners
 * need to subscribe only once.
 */
#include "rooms/room/Room.h"

#include "base/Text.h"
#include "engine/app/Log.h"
#include "engine/drawing/Camera.h"
#include "rooms/objects/QuonVisualComponent.h"
#include "rooms/room/RoomObjectDependence.h"
#include "rooms/room/TimelapseController.h"

#include <algorithm>
#include <stdexcept>

namespace Dodi {

namespace {
constexpr float DefaultMusicTransitionTime = 2.5f;
}

// The larger of the two ratios wins, so the picture covers the screen in both directions and may
// overlap in one. With the default size, the inner part is 1342 x 2182; on a 1080 x 1920 screen
// the ratios are 0.805 and 0.880. An orthographicSize of 5 then gives 0.880 * 5 / 960 = 0.00458,
// at which the inner height of 2182 becomes 10, twice the orthographicSize.
float RoomFrame::GetScale(const Engine::Camera& camera) const {
    const Base::Vector2 screen = camera.TargetSize(), inner = size - borderSize;
    const float pixelScale = std::max(screen.x / inner.x, screen.y / inner.y);
    return pixelScale * camera.orthographicSize / (screen.y / 2);
}

void Room::Describe(Base::Fields& f) {
    f("roomType", Type)("roomSlots", RoomSlots, {.collected = true});
    FIELDS(f, preSetRoomObjects);
    Frame.Describe(f);
    FIELDS(f, soundSettings, roomSoundsList);
}

void Room::Initialize(RoomHost& newHost, const OpenedSlots& openedSlots) {
    host = &newHost;
    for (auto& slot : RoomSlots) {
        // GetRoomSlot returns the first slot with an id, so getting a different slot here means a
        // duplicate. The room still loads, but lookups by that id reach only the first slot.
        if (const RoomObjectSlot& first = GetRoomSlot(slot->AnalyticsId); &first != slot.Get())
            Engine::Log::Error(Base::Format("The slots '{0}' and '{1}' of {2} have the same analyticsId {3}",
                                            first.Object().Name(), slot->Object().Name(), Type, slot->AnalyticsId));
        bool isOpened = false;
        RoomObject* active = GetActiveObject(openedSlots, *slot, isOpened);
        slot->Initialize(active, isOpened);
        Listen(*slot);
    }
    if (host->Sounds() && roomSoundsList) host->Sounds()->AddSoundList(roomSoundsList);
    PresetObjects();
}

// Without a host the room was never initialized, and there is nothing to undo.
void Room::Destroyed() {
    if (!host) return;
    host->SetInputEnabled(*this, true); // in case a timelapse has blocked the input
    if (host->Sounds() && roomSoundsList) host->Sounds()->RemoveSoundList(roomSoundsList);
}

void Room::Listen(RoomObjectSlot& slot) {
    connections += slot.AppearSequenceStarted.Subscribe(
        [this](RoomObjectSlot& sender, AppearSequenceMode mode) { AppearSequenceStarted.Raise(sender, mode); });
    connections +=
        slot.AppearSequenceFinished.Subscribe([this](RoomObjectSlot& sender) { AppearSequenceFinished.Raise(sender); });
    connections += slot.AppearSequenceFullyCompleted.Subscribe(
        [this](RoomObjectSlot& sender) { AppearSequenceFullyCompleted.Raise(sender); });
    for (auto& object : slot.RoomObjects)
        connections += object->Clicked.Subscribe([this](RoomObject& sender) { RoomObjectClicked.Raise(sender); });
}

// With 12 -> 3 in `openedSlots`, slot 12 shows its object 3. A slot that depends on slot 12 counts
// as opened too, and its dependence picks the object to match object 3 of the master. If slot 12
// is not listed, the master's default object is used for the choice.
RoomObject* Room::GetActiveObject(const OpenedSlots& openedSlots, const RoomObjectSlot& slot, bool& isOpened) const {
    if (const RoomObjectDependence* dependence = slot.Dependence(); dependence && dependence->MasterSlot) {
        const RoomObjectSlot& master = *dependence->MasterSlot;
        const auto opened = openedSlots.find(master.AnalyticsId);
        isOpened = opened != openedSlots.end();
        return dependence->GetActiveRoomObjectSlot(isOpened ? master.TryGetObjectById(opened->second)
                                                            : master.TryGetDefaultObject());
    }
    const auto opened = openedSlots.find(slot.AnalyticsId);
    isOpened = opened != openedSlots.end();
    RoomObject* bought = isOpened ? slot.TryGetObjectById(opened->second) : nullptr;
    // The slot still counts as opened here, although it falls back to its default object.
    if (isOpened && !bought)
        Engine::Log::Error(Base::Format("{0} has no RoomObject with ID {1}", slot.Object().Name(), opened->second));
    return bought ? bought : slot.TryGetDefaultObject(); // a missing object must not keep the player out
}

void Room::FillBorderPositions(const Engine::Camera& roomCamera) {
    const float scale = Frame.GetScale(roomCamera);
    Object().SetLocalScale(Base::Vector3::One * scale);
    // Puts the centre of the frame on the parent's origin: a centre of (100, 50) at scale 0.005
    // gives (-0.5, -0.25).
    Object().SetLocalPosition({-Frame.center.x * scale, -Frame.center.y * scale, 0});
}

// --- slots

RoomObjectSlot* Room::TryGetRoomSlot(int id) const {
    const auto found = std::ranges::find_if(RoomSlots, [&](auto& slot) { return slot && slot->AnalyticsId == id; });
    return found == RoomSlots.end() ? nullptr : found->Get();
}

RoomObjectSlot& Room::GetRoomSlot(int id) const {
    if (RoomObjectSlot* slot = TryGetRoomSlot(id)) return *slot;
    throw std::runtime_error(Base::Format("Room slot with ID {0} not found", id));
}

bool Room::IsPreSetRoomObject(const RoomObjectSlot& slot) const {
    return std::ranges::count(preSetRoomObjects, slot.AnalyticsId, &RoomObjectVariant::slotId) > 0;
}

void Room::PresetObjects() {
    for (const RoomObjectVariant& preset : preSetRoomObjects) {
        RoomObjectSlot& slot = GetRoomSlot(preset.slotId);
        // A negative index turns into a huge unsigned number, so the size check below rejects it
        // as well.
        const auto variant = static_cast<std::size_t>(preset.variant);
        const bool isForSale = slot.Type == RoomObjectType::Cleanup || slot.Type == RoomObjectType::Setup;
        if (!slot.IsOpen() && isForSale && variant < slot.RoomObjects.size())
            SetBoughtObject(slot, *slot.RoomObjects[variant], true); // BuyRoomSlot() would play the sound at each visit
        // Applies to every preset slot, also to one that a quest has opened and that therefore
        // keeps its bought object.
        slot.SetSelectAreaEnabled(false);
    }
    if (preSetRoomObjects.empty()) return;
    for (auto& slot : RoomSlots)
        if (!slot->ReplaceMode) slot->UpdateObjects(); // hides the old objects before the room is visible
}

void Room::BuyRoomSlot(RoomObjectSlot& slot, RoomObject& object, bool withoutPresentation) {
    PlayAppearSound(slot, object);
    SetBoughtObject(slot, object, !withoutPresentation);
}

// Preset slots never get the full presentation, even if `isAnimated` is true; that flag itself is
// still passed on to the slot.
void Room::SetBoughtObject(RoomObjectSlot& slot, RoomObject& object, bool isAnimated) const {
    const bool isPresented = isAnimated && !IsPreSetRoomObject(slot);
    slot.SetOpen(true);
    slot.SetActiveObject(object, isPresented ? AppearSequenceMode::FullPresentation : AppearSequenceMode::None,
                         isAnimated);
    if (dynamic_cast<const QuonVisualComponent*>(object.Visual()) && !slot.ReplaceMode) slot.UpdateObjects();
}

void Room::ChangeRoomObject(RoomObjectSlot& slot, RoomObject& object) {
    if (!slot.IsOpen())
        throw std::runtime_error("Room '" + object.Object().Name() +
                                 "' can not be selected because it's not opened yet");
    slot.SetActiveObject(object, AppearSequenceMode::Ordinary, true);
}

bool Room::IsAppearSequenceInProgress() const {
    return std::ranges::any_of(RoomSlots, [](auto& slot) { return slot->IsAppearSequenceInProgress(); });
}

bool Room::IsTimeLapseActive() const {
    const auto* timelapse = Object().Get<TimelapseController>();
    return timelapse && timelapse->IsTimelapseActive();
}

void Room::StartTimeLapseForOpenedSlots(std::function<void()> onFinished) {
    PlayRoomCompleteMusic();
    auto* timelapse = Object().Get<TimelapseController>();
    if (!timelapse) {
        if (onFinished) onFinished();
        return;
    }
    host->SetInputEnabled(*this, false);
    timelapse->StartTimelaps([this, onFinished = std::move(onFinished)] {
        // Input is released before `onFinished`, so a callback that blocks it again is not
        // overruled. Destroyed() releases it if the room goes away during the timelapse.
        host->SetInputEnabled(*this, true);
        if (onFinished) onFinished();
    });
}

// --- sound

void Room::PlayAppearSound(const RoomObjectSlot& slot, const RoomObject& object) {
    if (host->Sounds() && soundSettings)
        host->Sounds()->Play(soundSettings->GetSound(slot.AnalyticsId, object.Id, RoomSoundType::Appear));
}

void Room::PlayMusic(const std::string& sound) {
    if (host->Sounds()) host->Sounds()->PlayMusic(sound, DefaultMusicTransitionTime);
}

void Room::PlayDesignMusic() {
    if (soundSettings) PlayMusic(soundSettings->mainRoomSound);
}

void Room::StopDesignMusic() { PlayMusic(""); }

void Room::PlayRoomCompleteMusic(std::function<void()> onComplete) {
    // If the fanfare can't be played, the design music keeps running and `onComplete` is called
    // before this method returns.
    if (!host->Sounds() || !soundSettings || soundSettings->roomCompleteSound.empty()) {
        if (onComplete) onComplete();
        return;
    }
    StopDesignMusic();
    // The room may be destroyed while the fanfare plays, so the callback holds a Ref and checks it
    // before using the room. `onComplete` is called in either case.
    host->Sounds()->Play(soundSettings->roomCompleteSound, [self = Engine::Ref(this), onComplete] {
        if (self && self->host->IsDesigning()) self->PlayDesignMusic();
        if (onComplete) onComplete();
    });
}

} // namespace Dodi
