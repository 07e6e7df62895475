#pragma once

#include "engine/time/OwnRoutine.h"
#include "rooms/boxes/BoxSettings.h"
#include "rooms/room/Room.h"

namespace Dodi {

class RoomObjectDraggable;
class RoomObjectDragSlot;
class TutorialWindow;

/// Lets a box appear in a room. The player unpacks it step by step, or skips all steps. The owner must keep this object
/// until the box has disappeared, which may be after the call of `onFinish`.
class UnpackingAction {
public:
    /// `dragSlotPrefab` is RoomManager::RoomObjectDragSlotPrefab.
    UnpackingAction(Room& room, BoxSettings boxSettings, const Engine::SceneObject* dragSlotPrefab);
    UnpackingAction(const UnpackingAction&) = delete;
    ~UnpackingAction();

    void Start(std::function<void()> onFinish);
    /// Completes all remaining steps at once.
    void OnSkipButtonClicked();

private:
    using Step = BoxSettingsStep;

    Engine::Routine Run();
    void LetPlayerDrag(const Step& step);
    /// Switches the fire (BoxEffect) of the slot from which an object is packed.
    void SetFire(const Step& step, bool isLit) const;
    void DestroyDragSlots();

    void OpenObject(int slotId, bool withoutPresentation = false);
    RoomObject& Box() const;
    void Complete();

    Engine::Ref<Room> room;
    const BoxSettings settings;
    Engine::Ref<const Engine::SceneObject> dragSlotPrefab;
    std::function<void()> onFinishCallback;

    Engine::Ref<RoomObjectSlot> boxSlot;
    Engine::Ref<TutorialWindow> tutorialWindow;
    std::size_t currentStep = 0;
    Engine::Ref<RoomObjectDraggable> draggable;
    Engine::Ref<RoomObjectDragSlot> dragSlot;
    Engine::OwnRoutine running;
    Base::Connections dragConnections;
    Base::Connection disappearing, skipping;
};

} // namespace Dodi
