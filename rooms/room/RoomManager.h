#pragma once

#include "rooms/room/Room.h"

#include <set>

namespace Dodi {

class RoomObjectCurtains;
class RoomsData;

/// Shows one room at a time and lets quests change it:
///
///     rooms.SetRoomsData(RoomsData::Instance(), host);
///     rooms.Initialize(RoomType::LivingRoom21, {{5, 2}});       // the sofa is new already: the second one
///     rooms.BuyRoomSlot(7, 1);                                  // a quest brings the lamp
///     rooms.ChangeRoomObject(7, 3);                             // the player likes another one better
class RoomManager final : public Engine::Component {
public:
    Engine::Ref<Engine::Camera> RoomCamera;
    Engine::Ref<Engine::SceneObject> RoomObjectDragSlotPrefab; // a template
    /// Seconds after the last thing of a room, until the player sees his tasks once more.
    float RoomFinishFlowQuestWindowShowDelay = 1;

    /// A slot of the room has its new thing.
    Base::Signal<RoomObjectSlot&> AppearSequenceFinished;
    Base::Signal<> PreviewTimelapseFinished;

    /// Before the first room. Both must live longer.
    void SetRoomsData(const RoomsData& data, RoomHost& newHost);

    /// Shows a room in place of the present one, with what was bought for it. Answers false, and says why in the log,
    /// when its content is not there. A preview plays its renovation once more.
    bool Initialize(RoomType roomType, const Room::OpenedSlots& openedSlots, bool previewMode = false);
    void UnloadCurrentRoom();
    Room* CurrentRoom() const { return currentRoom.Get(); }
    RoomObjectCurtains* Curtains() const { return curtains.Get(); }

    /// AppearSequenceFinished tells when what is new is there.
    void BuyRoomSlot(int slotId, int objectId);
    void ChangeRoomObject(int slotId, int objectId);

    /// The character of the curtains is surprised by the finished room.
    void PlayCurtains(std::function<void()> onComplete);
    void StartCurrentRoomTimelapse(std::function<void()> onFinished);

    /// Things of the room take no touches while somebody holds them, by any name.
    void DisableRoomClickableComponents(const std::string& name);
    void EnableRoomClickableComponents(const std::string& name);
    bool IsBlockInput() const { return clickableComponentBlockers.contains("roomFinishFlow"); }
    /// A box is being unpacked.
    bool IsBoxActive = false;

    void Describe(Base::Fields& f) override;

protected:
    void Destroyed() override;

private:
    Room& RequiredRoom() const;
    void Listen(Room& room);
    void FillScreen();
    void SetClickable(bool value);
    void SlotIsThere(RoomObjectSlot& slot);

    const RoomsData* roomsData = nullptr;
    RoomHost* host = nullptr;
    std::shared_ptr<Modules::Sound::InterchangeableSoundConfigsHolder> roomSoundsList; // for all rooms
    Engine::Ref<Room> currentRoom;
    Engine::Ref<RoomObjectCurtains> curtains;
    Base::Connections roomConnections;
    bool roomCompleted = false, timelapsePlayed = false;
    std::set<std::string> clickableComponentBlockers;
};

} // namespace Dodi
