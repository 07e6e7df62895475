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
    Cleanup = 20,    // something goes
    Setup = 30,      // something new comes
    Dependence = 40, // follows another slot
    Static = 50,
};
ENUM_NAMES(RoomObjectType, None, Cleanup, Setup, Dependence, Static);

enum class AppearSequenceMode : std::int32_t {
    None,             // nobody is told
    FullPresentation, // a quest has bought it
    Ordinary,         // the player tries another one
};

/// A place of the room and the things that can stand there, of which one is shown. Quests open it by buying one.
class RoomObjectSlot final : public Engine::Component {
public:
    /// Quests, saves and sounds know the slot by it.
    std::int32_t AnalyticsId = -1;
    RoomObjectType Type = RoomObjectType::None;
    int SortingOrder = 0;
    std::vector<Engine::Ref<RoomObject>> RoomObjects;
    /// The old thing stays until the new one is there, and lives on then or goes with its own animation.
    bool ReplaceMode = false, IsReplaceModeUseDisappear = false;
    bool IsNeedIdleInsteadAppeared = false, IsNeedAppearInTimelapse = false;
    /// Burns where something is packed; may be missing.
    Engine::Ref<RoomObjectEffectFireplace> BoxEffect;

    // Only of slots that quests open.
    Base::Signal<RoomObjectSlot&, AppearSequenceMode> AppearSequenceStarted;
    /// The new thing stands there.
    Base::Signal<RoomObjectSlot&> AppearSequenceFinished;
    /// It has also come to rest.
    Base::Signal<RoomObjectSlot&> AppearSequenceFullyCompleted;
    // Of all.
    Base::Signal<RoomObjectSlot&, RoomObject&, bool /*isAnimationNeeded*/, AppearSequenceMode> ActiveObjectChanged;
    Base::Signal<> Switched;

    void Initialize(RoomObject* activeObject, bool isPlacementOpened);

    void SetActiveObject(RoomObject& toActive, AppearSequenceMode mode, bool isAnimationNeeded,
                         bool fromTimelapse = false);
    RoomObject* GetActiveObject() const;
    /// None when the slot doesn't have it.
    RoomObject* TryGetObjectById(int id) const;
    /// It must be there.
    RoomObject& GetObjectById(int id) const;
    /// What stands there before the renovation; none in an empty slot.
    RoomObject* TryGetDefaultObject() const;

    /// Quests open it: it is closed until then. All others are open.
    bool IsObject() const { return Type == RoomObjectType::Cleanup || Type == RoomObjectType::Setup; }
    bool IsOpen() const { return isOpen || !IsObject(); }
    void SetOpen(bool value);
    /// Whether the player may touch what stands there; else he touches what lies behind it.
    void SetSelectAreaEnabled(bool value) const;

    bool IsAppearSequenceInProgress() const { return appearSequence.has_value(); }
    /// Somebody hears of its end.
    bool IsPresented() const { return appearSequence.value_or(AppearSequenceMode::None) != AppearSequenceMode::None; }
    /// Ends it now. Who waits for the new thing is told that it is there.
    void ForceKillChangeObjectSequence();

    /// Objects that are not shown rest.
    void UpdateObjects();
    /// Those of what the player has made himself: the room goes.
    void UnloadTextures() const;

    Room& GetRoom() const;
    /// None unless the slot follows another one.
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
    std::optional<AppearSequenceMode> appearSequence; // while something comes
    Engine::Sequence changeObjectSequence;
    ReadyMarker readyMarker;
    ReadyMarkerController readyMarkerController;
};

} // namespace Dodi
