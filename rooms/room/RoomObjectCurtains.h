#pragma once

#include "engine/motion/Skeleton.h"
#include "rooms/room/Room.h"

namespace Dodi {

/// Someone who pops up in front of a finished room.
class CurtainsCharactersAnimator final : public Engine::Component {
public:
    void ShowCharacter();
    /// The callback comes when the character has finished, or at once when it can't move.
    void PlayCharacterSurprise(std::function<void()> onComplete);

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    Engine::Ref<Engine::SceneObject> character, characterFx;
    Engine::Ref<Engine::Skeleton> characterAnimation;
    std::function<void()> characterAnimationOnComplete;
};

/// What hangs in front of a room.
class RoomObjectCurtains final : public Engine::Component {
public:
    Engine::Ref<CurtainsCharactersAnimator> CharactersAnimator;

    /// They cover all that the camera sees, however large the room is in front of which they hang.
    void FillBorderPositions(const Engine::Camera& roomCamera);

    /// The place of the rounds after the last level, which lies over the room. Who has them shows it.
    Engine::SceneObject* EndContentStartWindowGate() const { return endContentGate.Get(); }
    /// All later curtains bring their own one, made from the same template.
    void InstantiateEndContentGate(std::shared_ptr<const Engine::SceneObject> gate);

    void Describe(Base::Fields& f) override;

protected:
    void Enabled() override;

private:
    RoomFrame frame;
    Engine::Ref<Engine::SceneObject> endContainer, endContentGate;
};

} // namespace Dodi
