#pragma once

#include "engine/motion/Skeleton.h"
#include "rooms/room/Room.h"

namespace Dodi {

/// Character that pops up in front of a finished room.
class CurtainsCharactersAnimator final : public Engine::Component {
public:
    void ShowCharacter();
    /// Calls `onComplete` at the end of the animation, or at once if there is none.
    void PlayCharacterSurprise(std::function<void()> onComplete);

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    Engine::Ref<Engine::SceneObject> character, characterFx;
    Engine::Ref<Engine::Skeleton> characterAnimation;
    std::function<void()> characterAnimationOnComplete;
};

/// Layer in front of a room, with a character, and a place for the endless rounds that follow the last level ("end
/// content").
class RoomObjectCurtains final : public Engine::Component {
public:
    Engine::Ref<CurtainsCharactersAnimator> CharactersAnimator;

    /// Scales the curtains so that they fill the screen, whatever the scale of the room.
    void FillBorderPositions(const Engine::Camera& roomCamera);

    /// Returns the object that covers the room during the rounds after the last level; null until it was instantiated.
    /// The feature with these rounds shows and hides it.
    Engine::SceneObject* EndContentStartWindowGate() const { return endContentGate.Get(); }
    /// Makes the object for these rounds from a template. The curtains of later rooms make theirs by themselves.
    void InstantiateEndContentGate(std::shared_ptr<const Engine::SceneObject> gate);

    void Describe(Base::Fields& f) override;

protected:
    void Enabled() override;

private:
    RoomFrame frame;
    Engine::Ref<Engine::SceneObject> endContainer, endContentGate;
};

} // namespace Dodi
