/*
 * Plays the character in front of a finished room, creates the cover for the end content, and fits
 * the curtains to the camera. The first template given to InstantiateEndContentGate is kept for
 * the whole application, and curtains that are enabled later copy it by themselves. The callback
 * for the character is stored until the skeleton reports the end of its animation.
 */
#include "rooms/room/RoomObjectCurtains.h"

#include "engine/app/Application.h"
#include "engine/scene/Copy.h"

namespace Dodi {

static constexpr const char* CharacterAnimation = "character_animation";

void CurtainsCharactersAnimator::Describe(Base::Fields& f) { FIELDS(f, character, characterFx, characterAnimation); }

void CurtainsCharactersAnimator::Created() {
    if (characterAnimation)
        connections += characterAnimation->AnimationCompleted.Subscribe([this](const Engine::Skeleton::Entry& entry) {
            // The skeleton reports the end of its other animations here as well; they must not
            // release the callback.
            if (entry.animation != CharacterAnimation) return;
            // The member is emptied before the call, so the callback runs once, and may itself
            // start the animation again with a new callback.
            if (const auto callback = std::exchange(characterAnimationOnComplete, nullptr)) callback();
        });
}

void CurtainsCharactersAnimator::ShowCharacter() {
    if (character) {
        character->SetLocalPosition({});
        character->SetActive(true);
    }
    if (characterFx) characterFx->SetActive(true);
}

void CurtainsCharactersAnimator::PlayCharacterSurprise(std::function<void()> onComplete) {
    if (!characterAnimation || !characterAnimation->Has(CharacterAnimation)) {
        if (onComplete) onComplete();
        return;
    }
    characterAnimationOnComplete = std::move(onComplete);
    characterAnimation->Play(CharacterAnimation);
}

void RoomObjectCurtains::Describe(Base::Fields& f) {
    f("charactersAnimator", CharactersAnimator);
    FIELDS(f, endContainer);
    frame.Describe(f);
}

namespace {
/// Template that the curtains of all rooms share.
struct EndContentGate {
    std::shared_ptr<const Engine::SceneObject> prefab;
};
} // namespace

void RoomObjectCurtains::Enabled() {
    // Enabled can run repeatedly for the same curtains; the second check prevents another copy
    // each time.
    if (const auto known = Engine::App().The<EndContentGate>().prefab; known && !endContentGate)
        InstantiateEndContentGate(known);
}

void RoomObjectCurtains::InstantiateEndContentGate(std::shared_ptr<const Engine::SceneObject> gate) {
    auto& prefab = Engine::App().The<EndContentGate>().prefab;
    // A template that is already known wins over the argument.
    if (!prefab) prefab = std::move(gate);
    endContentGate = &Engine::Copy(*prefab, endContainer.Get());
    endContentGate->SetActive(false);
}

void RoomObjectCurtains::FillBorderPositions(const Engine::Camera& roomCamera) {
    const auto* room = Object().Parent();
    // Dividing by the scale of the parent cancels it out: if the frame needs 1.2 and the room has
    // 1.5, the local scale is 0.8, and 0.8 * 1.5 gives 1.2 on the screen.
    Object().SetLocalScale(Base::Vector3::One * (frame.GetScale(roomCamera) / (room ? room->Scale().x : 1)));
}

} // namespace Dodi
