#pragma once

#include "engine/time/OwnRoutine.h"
#include "rooms/boxes/BoxSettings.h"
#include "rooms/room/Room.h"

namespace Dodi {

class RoomObjectDraggable;
class RoomObjectDragSlot;
class TutorialWindow;

/// A box arrives in the room, and the player unpacks it step by step, or skips that and has everything at once. Its
/// owner keeps it until the box has gone, which may be after it has answered.
class UnpackingAction {
public:
    /// The template of what keeps a place for things on their way comes from the room manager.
    UnpackingAction(Room& room, BoxSettings boxSettings, const Engine::SceneObject* dragSlotPrefab);
    UnpackingAction(const UnpackingAction&) = delete;
    ~UnpackingAction();

    void Start(std::function<void()> onFinish);
    void OnSkipButtonClicked();

private:
    using Step = BoxSettingsStep;

    Engine::Routine Run();
    void OfferToCarry(const Step& step);
    /// Of the place from which something is packed.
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
    Base::Connections carrying;
    Base::Connection disappearing;
};

} // namespace Dodi
