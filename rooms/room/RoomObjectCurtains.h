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

    void FillBorderPositions(const Engine::Camera& roomCamera);

    /// What closes the game's last room until there is more. Once given, later curtains have it, too.
    void InstantiateEndContentGate(std::shared_ptr<Engine::SceneObject> gate);

    void Describe(Base::Fields& f) override;

protected:
    void Enabled() override;

private:
    Engine::Ref<Engine::SceneObject> endContainer, endContentGate;
    RoomFrame frame;
};

} // namespace Dodi
