#pragma once

#include "base/EnumNames.h"
#include "rooms/RoomHost.h"
#include "rooms/config/RoomSoundSettings.h"
#include "rooms/config/RoomType.h"
#include "rooms/room/RoomObjectSlot.h"

namespace Engine {
class Camera;
}

namespace Dodi {

class TimelapseController;

/// Size of a room's picture, in units of the room. The picture without its border always fills the screen; `borderSize`
/// is the border of both sides together.
struct RoomFrame {
    Base::Vector2 center, size{1348, 2190}, borderSize{6, 8};

    /// Returns the scale at which the room covers everything that the camera sees.
    float GetScale(const Engine::Camera& camera) const;
    void Describe(Base::Fields& f) { f("roomCenter", center)("roomSize", size)("roomBorderSize", borderSize); }
};

/// Room that the player renovates: slots, each of which shows one of its objects, with music and sounds.
class Room final : public Engine::Component {
public:
    /// Slots that quests have opened: slot id -> id of the object that was bought.
    using OpenedSlots = std::map<std::int32_t, std::int32_t>;

    RoomType Type = RoomType::None;
    std::vector<Engine::Ref<RoomObjectSlot>> RoomSlots; // in the order of the template
    RoomFrame Frame;

    // Signals of all slots and objects of the room, passed on.
    Base::Signal<RoomObjectSlot&, AppearSequenceMode> AppearSequenceStarted;
    Base::Signal<RoomObjectSlot&> AppearSequenceFinished, AppearSequenceFullyCompleted;
    Base::Signal<RoomObject&> RoomObjectClicked;

    /// Sets up all slots. Must be called once, before the room is visible. The host must outlive the room.
    void Initialize(RoomHost& host, const OpenedSlots& openedSlots);
    /// Scales and moves the room so that it fills the screen.
    void FillBorderPositions(const Engine::Camera& roomCamera);
    RoomHost& Host() const { return *host; }

    /// Returns null if there is no such slot.
    RoomObjectSlot* TryGetRoomSlot(int id) const;
    /// Throws if there is no such slot.
    RoomObjectSlot& GetRoomSlot(int id) const;

    /// Opens a slot and shows the object that a quest has brought. `withoutPresentation` skips the animation.
    void BuyRoomSlot(RoomObjectSlot& slot, RoomObject& object, bool withoutPresentation = false);
    /// Replaces the object of an open slot with another one that the player has chosen. Throws if the slot is closed.
    void ChangeRoomObject(RoomObjectSlot& slot, RoomObject& object);

    /// Returns true if the slot shows its object from the start, without a quest.
    bool IsPreSetRoomObject(const RoomObjectSlot& slot) const;

    bool IsAppearSequenceInProgress() const;
    bool IsTimeLapseActive() const;
    /// Replays the whole renovation as a timelapse. The player's input is blocked until it ends.
    void StartTimeLapseForOpenedSlots(std::function<void()> onFinished);

    const RoomSoundSettings* SoundSettings() const { return soundSettings.get(); }
    void PlayAppearSound(const RoomObjectSlot& slot, const RoomObject& object);
    void PlayDesignMusic();
    void StopDesignMusic();
    /// Stops the room's music and plays the fanfare for the finished room. Afterwards the music starts again, unless
    /// the player has left the room.
    void PlayRoomCompleteMusic(std::function<void()> onComplete = {});

    void Describe(Base::Fields& f) override;

protected:
    void Destroyed() override;

private:
    struct RoomObjectVariant {
        std::int32_t slotId = 0, variant = 0; // `variant` is an index into the slot's RoomObjects, not an id
        void Describe(Base::Fields& f) { FIELDS(f, slotId, variant); }
    };

    /// Returns the object that a slot shows when the room is loaded. `isOpened` is set to whether a quest has opened
    /// the slot, or the one that it depends on.
    RoomObject* GetActiveObject(const OpenedSlots& openedSlots, const RoomObjectSlot& slot, bool& isOpened) const;
    void Listen(RoomObjectSlot& slot);
    void PresetObjects();
    void SetBoughtObject(RoomObjectSlot& slot, RoomObject& object, bool isAnimated) const;
    void PlayMusic(const std::string& sound);

    std::vector<RoomObjectVariant> preSetRoomObjects;
    std::shared_ptr<RoomSoundSettings> soundSettings;
    std::shared_ptr<Modules::Sound::InterchangeableSoundConfigsHolder> roomSoundsList;
    RoomHost* host = nullptr;
};

} // namespace Dodi
