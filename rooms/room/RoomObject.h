#pragma once

#include "rooms/objects/ClickReactions.h"
#include "rooms/room/ReadyMarker.h"

namespace Dodi {

class AnimationModule;
class RoomObjectSlot;
class VisualComponent;

/// Tells of touches on its object; to hear of them it needs a collider. Its enabled flag switches it off.
class RoomObjectClickableComponent final : public Engine::Component, public Engine::PointerDownHandler {
public:
    Base::Signal<> Clicked;
    void OnPointerDown(Engine::PointerEvent&) override { Clicked.Raise(); }
};

/// One of the things that can stand in a place of the room.
class RoomObject final : public Engine::Component {
public:
    /// Within its slot; 0 is what stands there before the renovation.
    std::int32_t Id = 0;
    /// Where the stars of a new object come from, and how they fly.
    std::vector<Engine::Ref<Engine::SceneObject>> FinalParticlesSpawnPoints, FinalParticlesPathPoints;

    /// It is the one that its slot shows.
    bool Active = false;

    Base::Signal<RoomObject&> Clicked;

    void Initialize(const RoomObject* activeObject, int sortingOrder);
    void Show(bool isNeedAnimation, RoomObject* previous, bool fromTimelapse);
    void Hide(bool isNeedAnimation, const RoomObject* toActive);
    void SetIdleState();

    void SetSortingOrder(int order);
    void SetClickableComponentEnabled(bool value);
    /// All that the designer has listed under this key.
    void PlayReaction(const std::string& key);

    RoomObjectSlot& Slot() const;
    VisualComponent* Visual() const { return visualComponent.Get(); }
    AnimationModule& Animations() const;
    ReadyMarker& Ready() { return readyMarker; }
    /// "ID: 3 | LivingRoom21.Sofa.1"
    std::string ToText() const;

    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<VisualComponent> visualComponent;
    std::vector<ClickReactionConfig> clickReactionConfigs;
    ReadyMarker readyMarker;
};

} // namespace Dodi
