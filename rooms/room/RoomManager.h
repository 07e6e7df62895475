#pragma once

#include "rooms/room/Room.h"

#include <set>

namespace Dodi {

class RoomObjectCurtains;
class RoomsData;

/// Shows one room at a time and lets quests change it:
///
///     rooms.SetRoomsData(RoomsData::Instance(), host);
///     rooms.Initialize(RoomType::LivingRoom21, {{5, 2}}); // slot 5 shows sofa 2, which was bought earlier
///     rooms.BuyRoomSlot(7, 1);                            // a quest brings table 1 into slot 7
///     rooms.ChangeRoomObject(7, 3);                       // the player prefers table 3
class RoomManager final : public Engine::Component {
public:
    Engine::Ref<Engine::Camera> RoomCamera;
    Engine::Ref<Engine::SceneObject> RoomObjectDragSlotPrefab; // a template
    /// Seconds between the last quest of a room and the tasks window that appears then.
    float RoomFinishFlowQuestWindowShowDelay = 1;

    /// Raised when a new object has appeared in a slot of the current room.
    Base::Signal<RoomObjectSlot&> AppearSequenceFinished;
    Base::Signal<> PreviewTimelapseFinished;

    /// Must be called before the first Initialize(). Both arguments must outlive the manager.
    void SetRoomsData(const RoomsData& data, RoomHost& newHost);

    /// Replaces the current room. `openedSlots` has the objects that were bought for the new one; with `previewMode`
    /// its renovation is replayed as a timelapse. Returns false, and logs why, if the room's template or curtains are
    /// missing. Throws if RoomsData doesn't know the room.
    bool Initialize(RoomType roomType, const Room::OpenedSlots& openedSlots, bool previewMode = false);
    void UnloadCurrentRoom();
    Room* CurrentRoom() const { return currentRoom.Get(); }
    RoomObjectCurtains* Curtains() const { return curtains.Get(); }

    /// Both show another object in a slot of the current room; see the functions of Room. AppearSequenceFinished is
    /// raised when the object has appeared.
    void BuyRoomSlot(int slotId, int objectId);
    void ChangeRoomObject(int slotId, int objectId);

    /// Lets the character on the curtains admire the finished room. Calls `onComplete` at the end, or at once without a
    /// character.
    void PlayCurtains(std::function<void()> onComplete);
    void StartCurrentRoomTimelapse(std::function<void()> onFinished);

    /// Disables touches on all objects of the room until they have been enabled again under each name that disabled
    /// them.
    void DisableRoomClickableComponents(const std::string& name);
    void EnableRoomClickableComponents(const std::string& name);
    /// Returns true while touches are disabled for the end of a room, when its rewards and its timelapse are shown.
    bool IsBlockInput() const { return clickableComponentBlockers.contains("roomFinishFlow"); }
    /// True while the player unpacks a box. Set by the owner of the UnpackingAction.
    bool IsBoxActive = false;

    void Describe(Base::Fields& f) override;

protected:
    void Destroyed() override;

private:
    Room& RequiredRoom() const;
    void Listen(Room& room);
    void FillScreen();
    void SetClickable(bool value);
    void ObjectHasAppeared(RoomObjectSlot& slot);

    const RoomsData* roomsData = nullptr;
    RoomHost* host = nullptr;
    std::shared_ptr<Modules::Sound::InterchangeableSoundConfigsHolder> roomSoundsList; // for all rooms
    Engine::Ref<Room> currentRoom;
    Engine::Ref<RoomObjectCurtains> curtains;
    Base::Connections roomConnections;
    bool roomCompleted = false;
    /// True: new objects appear without a voice-over. Set by each timelapse, also by that of a preview, but only
    /// cleared after the one at the end of a room.
    bool timelapsePlayed = false;
    std::set<std::string> clickableComponentBlockers;
};

} // namespace Dodi
