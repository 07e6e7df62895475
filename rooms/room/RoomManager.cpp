/*
 * Shows one room at a time and connects it with its host, camera, curtains and touches.
 * SetRoomsData must be called before Initialize, which unloads the previous room, copies the new
 * one from its template and listens to its signals. While objects appear, touches are blocked by
 * name, and they return once no blocker is left. Purchases and changes are looked up by id and
 * passed on to the current room.
 */
#include "rooms/room/RoomManager.h"

#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/drawing/Camera.h"
#include "engine/scene/Copy.h"
#include "engine/window/Screen.h"
#include "online/configs/RemoteFeaturesContainer.h"
#include "rooms/config/RoomsData.h"
#include "rooms/room/RoomObjectCurtains.h"

#include <stdexcept>

namespace Dodi {

namespace {
constexpr const char* AppearSequence = "appearSequence";
}

void RoomManager::Describe(Base::Fields& f) {
    f("roomCamera", RoomCamera)("roomObjectDragSlotPrefab", RoomObjectDragSlotPrefab);
    FIELDS(f, roomSoundsList);
    f("roomFinishFlowQuestWindowShowDelay", RoomFinishFlowQuestWindowShowDelay);
}

// Only the addresses are kept, so `data` and the host must stay alive while rooms are initialized
// and played.
void RoomManager::SetRoomsData(const RoomsData& data, RoomHost& newHost) {
    roomsData = &data;
    host = &newHost;
    if (host->Sounds() && roomSoundsList) host->Sounds()->AddSoundList(roomSoundsList);
}

void RoomManager::Destroyed() {
    if (host && host->Sounds() && roomSoundsList) host->Sounds()->RemoveSoundList(roomSoundsList);
}

bool RoomManager::Initialize(RoomType roomType, const Room::OpenedSlots& openedSlots, bool previewMode) {
    if (roomType == RoomType::None) throw std::invalid_argument("Can not initialize empty room");
    // Comes before loading, so a failure below leaves no room shown. The check for None comes
    // earlier still and leaves the old room in place.
    UnloadCurrentRoom();
    auto& content = Engine::App().content;
    const auto roomTemplate = content.Load<Room>((*roomsData)[roomType].assetReferenceRoom.Address());
    const auto& curtainsRef = roomsData->GetRelatedBranch(roomType).defaultRoomCurtainRef;
    if (!roomTemplate || !curtainsRef) {
        Engine::Log::Error("The room " + Base::NameOf(roomType) + (roomTemplate ? " has no curtains" : " is missing"));
        return false;
    }

    Room& room = Engine::Copy(*roomTemplate, &Object());
    room.Initialize(*host, openedSlots);
    currentRoom = &room;
    roomCompleted = host->IsRoomCompleted();
    // Subscribed after room.Initialize(), so signals raised while the slots are set up do not
    // reach the manager.
    Listen(room);
    room.PlayDesignMusic();

    if (const auto curtainsTemplate = content.Load<RoomObjectCurtains>(curtainsRef.Address())) {
        curtains = &Engine::Copy(*curtainsTemplate, &room.Object());
        curtains->Object().SetLocalPosition({room.Frame.center.x, room.Frame.center.y, 0});
    }
    FillScreen();
    const auto* features = RoomsFeaturesRemoteConfig::Instance();
    // The config name remains as a blocker of its own, so the end of an appear sequence does not
    // bring the touches back.
    if (features && !features->RoomObjectClickableEnabled) DisableRoomClickableComponents(features->GetConfigName());

    if (previewMode) {
        // Set before the start, so ObjectHasAppeared leaves out the voice-over and it is played
        // once at the end. Without a TimelapseController that end comes at once, before Initialize
        // returns.
        timelapsePlayed = true;
        room.StartTimeLapseForOpenedSlots([this] {
            host->PlayVoiceOver(RoomHost::VoiceOver::Setup);
            PreviewTimelapseFinished.Raise();
        });
    }
    return true;
}

void RoomManager::UnloadCurrentRoom() {
    // The connections must go first: FillScreen uses `currentRoom` unchecked, so a change of the
    // screen without a room would dereference null.
    roomConnections.Clear();
    clickableComponentBlockers.clear();
    if (!currentRoom) return;
    currentRoom->StopDesignMusic();
    for (auto& slot : currentRoom->RoomSlots) slot->UnloadTextures();
    currentRoom->Object().SetActive(false); // lets CloudController save the clouds before anything is destroyed
    currentRoom->Object().DestroyNow();
    currentRoom = nullptr;
    // Comes after the room is destroyed, as until then its copy may still use the content.
    Engine::App().content.UnloadUnused();
}

Room& RoomManager::RequiredRoom() const {
    if (!currentRoom) throw std::logic_error("No room is shown");
    return *currentRoom;
}

void RoomManager::Listen(Room& room) {
    roomConnections +=
        room.AppearSequenceStarted.Subscribe([this](auto&&...) { DisableRoomClickableComponents(AppearSequence); });
    roomConnections += room.AppearSequenceFinished.Subscribe([this](RoomObjectSlot& slot) { ObjectHasAppeared(slot); });
    roomConnections += Engine::App().screen.Changed.Subscribe([this] { FillScreen(); });
}

void RoomManager::FillScreen() {
    if (!RoomCamera) return;
    currentRoom->FillBorderPositions(*RoomCamera);
    if (curtains) curtains->FillBorderPositions(*RoomCamera);
}

// `roomCompleted` still holds the state from before this object, so the object that completes the
// room gets its voice-over, and later ones do not. Touches are released before the signal, so a
// subscriber can block them again.
void RoomManager::ObjectHasAppeared(RoomObjectSlot& slot) {
    if (!roomCompleted && !IsBoxActive) {
        roomCompleted = host->IsRoomCompleted();
        if (!timelapsePlayed) host->PlayVoiceOver(RoomHost::VoiceOver::Setup);
    }
    EnableRoomClickableComponents(AppearSequence);
    AppearSequenceFinished.Raise(slot);
}

void RoomManager::BuyRoomSlot(int slotId, int objectId) {
    // RequiredRoom() throws if no room is shown, which makes the plain use of `currentRoom` below
    // valid.
    RoomObjectSlot& slot = RequiredRoom().GetRoomSlot(slotId);
    currentRoom->BuyRoomSlot(slot, slot.GetObjectById(objectId));
}

void RoomManager::ChangeRoomObject(int slotId, int objectId) {
    RoomObjectSlot& slot = RequiredRoom().GetRoomSlot(slotId);
    currentRoom->ChangeRoomObject(slot, slot.GetObjectById(objectId));
}

// --- the end of a room

void RoomManager::PlayCurtains(std::function<void()> onComplete) {
    host->PlayVoiceOver(RoomHost::VoiceOver::RoomFinish);
    if (host->Sounds()) host->Sounds()->Play("CharacterCurtain");
    if (curtains && curtains->CharactersAnimator) {
        curtains->CharactersAnimator->ShowCharacter();
        curtains->CharactersAnimator->PlayCharacterSurprise(std::move(onComplete));
    } else if (onComplete) {
        onComplete();
    }
}

void RoomManager::StartCurrentRoomTimelapse(std::function<void()> onFinished) {
    timelapsePlayed = true;
    RequiredRoom().StartTimeLapseForOpenedSlots([this, onFinished = std::move(onFinished)] {
        // Reset before the callback, so objects that `onFinished` makes appear can have their
        // voice-over again.
        timelapsePlayed = false;
        if (onFinished) onFinished();
    });
}

// --- touches

void RoomManager::SetClickable(bool value) {
    if (!currentRoom) return;
    for (auto& slot : currentRoom->RoomSlots)
        for (auto& object : slot->RoomObjects) object->SetClickableComponentEnabled(value);
}

void RoomManager::DisableRoomClickableComponents(const std::string& name) {
    clickableComponentBlockers.insert(name);
    SetClickable(false);
}

// With "appearSequence" and a config name inserted, erasing the first leaves one blocker and
// touches stay off. Erasing a name once is enough, however often it was inserted.
void RoomManager::EnableRoomClickableComponents(const std::string& name) {
    clickableComponentBlockers.erase(name);
    if (clickableComponentBlockers.empty()) SetClickable(true);
}

} // namespace Dodi
