#pragma once

#include "engine/motion/Tween.h"
#include "rooms/room/ReadyMarker.h"
#include "rooms/room/RoomObject.h"

#include <optional>

namespace Dodi {

class Room;
class RoomObjectDependence;
class RoomObjectEffectFireplace;

enum class RoomObjectType : std::int32_t {
    None = 0,
    Cleanup = 20,    // an old object disappears
    Setup = 30,      // a new object appears
    Dependence = 40, // follows another slot
    Static = 50,     // always open
};
ENUM_NAMES(RoomObjectType, None, Cleanup, Setup, Dependence, Static);

/// What listeners are told about a new object in a slot.
enum class AppearSequenceMode : std::int32_t {
    None,             // nothing: the AppearSequence signals are not raised
    FullPresentation, // a quest has brought it
    Ordinary,         // the player has chosen it
};

/// Place in a room with the objects that can stand there, one of which is shown. Quests open a slot by buying an
/// object.
class RoomObjectSlot final : public Engine::Component {
public:
    /// Id of the slot in quests, saves and sound settings.
    std::int32_t AnalyticsId = -1;
    RoomObjectType Type = RoomObjectType::None;
    int SortingOrder = 0;
    std::vector<Engine::Ref<RoomObject>> RoomObjects;
    /// ReplaceMode: the old object stays visible while the new one appears. Meanwhile it plays "idle", or "disappear"
    /// if IsReplaceModeUseDisappear is set. In slots of type Cleanup, Setup or Dependence it always plays "disappear".
    bool ReplaceMode = false, IsReplaceModeUseDisappear = false;
    /// New objects play "idle" instead of "appear". If the second flag is set, they still play "appear" in a timelapse.
    bool IsNeedIdleInsteadAppeared = false, IsNeedAppearInTimelapse = false;
    /// Fire that is lit when the player packs the object of this slot into a box; may be null.
    Engine::Ref<RoomObjectEffectFireplace> BoxEffect;

    // Raised only by slots that quests open.
    Base::Signal<RoomObjectSlot&, AppearSequenceMode> AppearSequenceStarted;
    /// The new object has appeared.
    Base::Signal<RoomObjectSlot&> AppearSequenceFinished;
    /// The new object has also ended its animation.
    Base::Signal<RoomObjectSlot&> AppearSequenceFullyCompleted;
    // Raised by all slots.
    Base::Signal<RoomObjectSlot&, RoomObject&, bool /*isAnimationNeeded*/, AppearSequenceMode> ActiveObjectChanged;
    Base::Signal<> Switched; // the "appear" animation has reached its event "switch"

    void Initialize(RoomObject* activeObject, bool isPlacementOpened);

    /// Replaces the object that is shown. Does nothing if `toActive` is shown already.
    void SetActiveObject(RoomObject& toActive, AppearSequenceMode mode, bool isAnimationNeeded,
                         bool fromTimelapse = false);
    RoomObject* GetActiveObject() const;
    /// Returns null if the slot doesn't have the object.
    RoomObject* TryGetObjectById(int id) const;
    /// Throws if the slot doesn't have the object.
    RoomObject& GetObjectById(int id) const;
    /// Returns the object that the slot shows before the renovation; null if the slot has no objects.
    RoomObject* TryGetDefaultObject() const;

    /// Returns true for slots that quests open, and that are closed until then. All other slots are always open.
    bool IsObject() const { return Type == RoomObjectType::Cleanup || Type == RoomObjectType::Setup; }
    bool IsOpen() const { return isOpen || !IsObject(); }
    void SetOpen(bool value);
    /// Enables or disables the colliders of all objects. Without them, touches reach what lies behind.
    void SetSelectAreaEnabled(bool value) const;

    bool IsAppearSequenceInProgress() const { return appearSequence.has_value(); }
    /// Returns true while an object appears, if AppearSequenceFinished will be raised for it.
    bool IsPresented() const { return appearSequence.value_or(AppearSequenceMode::None) != AppearSequenceMode::None; }
    /// Ends a running appear sequence at once, and raises AppearSequenceFinished.
    void ForceKillChangeObjectSequence();

    /// Activates only the object that is shown. If the player has made it in a craft, loads its pictures.
    void UpdateObjects();
    /// Unloads the pictures of things that the player has made in crafts. Called before the room is destroyed.
    void UnloadTextures() const;

    Room& GetRoom() const;
    /// Returns null unless the slot follows another one.
    RoomObjectDependence* Dependence() const;
    ReadyMarker& Ready() { return readyMarker; }
    std::string ToText() const;

    void Describe(Base::Fields& f) override;

protected:
    void Disabled() override { ForceKillChangeObjectSequence(); }

private:
    void StartChangeObjectSequence(const RoomObject& from, const RoomObject& to, AppearSequenceMode mode);
    void Finish(AppearSequenceMode mode);

    bool isOpen = false;
    std::optional<AppearSequenceMode> appearSequence; // set while an object appears
    Engine::Sequence changeObjectSequence;
    ReadyMarker readyMarker;
    ReadyMarkerController readyMarkerController;
};

} // namespace Dodi
