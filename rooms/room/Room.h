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

/// The picture of a room, in its own units around its middle: the part that always fills the screen has no border.
struct RoomFrame {
    Base::Vector2 center, size{1348, 2190}, borderSize{6, 8};

    /// How large the room has to be to cover all that the camera sees.
    float GetScale(const Engine::Camera& camera) const;
    void Describe(Base::Fields& f) { f("roomCenter", center)("roomSize", size)("roomBorderSize", borderSize); }
};

/// A room that is being renovated: its slots, and what is to be heard in it.
class Room final : public Engine::Component {
public:
    /// By slot, the object that stands there.
    using OpenedSlots = std::map<std::int32_t, std::int32_t>;

    RoomType Type = RoomType::None;
    std::vector<Engine::Ref<RoomObjectSlot>> RoomSlots; // in the order in which they were made
    RoomFrame Frame;

    // Of all its slots.
    Base::Signal<RoomObjectSlot&, AppearSequenceMode> AppearSequenceStarted;
    Base::Signal<RoomObjectSlot&> AppearSequenceFinished, AppearSequenceFullyCompleted;
    Base::Signal<RoomObject&> RoomObjectClicked;

    /// Once, before it is seen. The host must live longer.
    void Initialize(RoomHost& host, const OpenedSlots& openedSlots);
    void FillBorderPositions(const Engine::Camera& roomCamera);
    RoomHost& Host() const { return *host; }

    /// Null when there is none.
    RoomObjectSlot* TryGetRoomSlot(int id) const;
    /// It must be there.
    RoomObjectSlot& GetRoomSlot(int id) const;

    /// A quest has brought a new thing: the slot opens and shows it.
    void BuyRoomSlot(RoomObjectSlot& slot, RoomObject& object, bool withoutPresentation = false);
    /// The player wants another look. The slot must be open.
    void ChangeRoomObject(RoomObjectSlot& slot, RoomObject& object);

    /// It has its thing from the start, and no quest for it.
    bool IsPreSetRoomObject(const RoomObjectSlot& slot) const;

    bool IsAppearSequenceInProgress() const;
    bool IsTimeLapseActive() const;
    /// Shows the whole renovation once more, in a hurry.
    void StartTimeLapseForOpenedSlots(std::function<void()> onFinished);

    const RoomSoundSettings* SoundSettings() const { return soundSettings.get(); }
    void PlayAppearSound(const RoomObjectSlot& slot, const RoomObject& object);
    void PlayDesignMusic();
    void StopDesignMusic();
    void PlayRoomCompleteMusic(std::function<void()> onComplete = {});

    void Describe(Base::Fields& f) override;

protected:
    void Destroyed() override;

private:
    struct RoomObjectVariant {
        std::int32_t slotId = 0, variant = 0; // the place of the object in its slot
        void Describe(Base::Fields& f) { FIELDS(f, slotId, variant); }
    };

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
