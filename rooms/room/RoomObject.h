#pragma once

#include "rooms/objects/ClickReactions.h"
#include "rooms/room/ReadyMarker.h"

namespace Dodi {

class AnimationModule;
class RoomObjectSlot;
class VisualComponent;

/// Raises a signal when its object is touched. The object needs a collider; SetEnabled(false) turns the signal off.
class RoomObjectClickableComponent final : public Engine::Component, public Engine::PointerDownHandler {
public:
    Base::Signal<> Clicked;
    void OnPointerDown(Engine::PointerEvent&) override { Clicked.Raise(); }
};

/// One of the objects that can stand in a slot of the room, such as one of three sofas.
class RoomObject final : public Engine::Component {
public:
    /// Unique within the slot; 0 is the object that stands there before the renovation.
    std::int32_t Id = 0;
    /// Stars fly from a new object to the tasks button: they start at the first points, and pass the second ones.
    std::vector<Engine::Ref<Engine::SceneObject>> FinalParticlesSpawnPoints, FinalParticlesPathPoints;

    /// True for the object that its slot shows.
    bool Active = false;

    Base::Signal<RoomObject&> Clicked;

    void Initialize(const RoomObject* activeObject, int sortingOrder);
    /// Called by the slot when this object replaces `previous`.
    void Show(bool isNeedAnimation, RoomObject* previous, bool fromTimelapse);
    /// Called by the slot when `toActive` replaces this object.
    void Hide(bool isNeedAnimation, const RoomObject* toActive);
    void SetIdleState();

    void SetSortingOrder(int order);
    void SetClickableComponentEnabled(bool value);
    /// Plays all click reactions that the template lists under this key, such as "coin".
    void PlayReaction(const std::string& key);

    RoomObjectSlot& Slot() const;
    VisualComponent* Visual() const { return visualComponent.Get(); }
    AnimationModule& Animations() const;
    ReadyMarker& Ready() { return readyMarker; }
    /// Returns slot and object for the log: "ID: 3 | LivingRoom21.Sofa.1".
    std::string ToText() const;

    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<VisualComponent> visualComponent;
    std::vector<ClickReactionConfig> clickReactionConfigs;
    ReadyMarker readyMarker;
};

} // namespace Dodi
