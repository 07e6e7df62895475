#include "rooms/room/RoomObjectCurtains.h"

#include "engine/app/Application.h"
#include "engine/scene/Copy.h"

namespace Dodi {

namespace {

constexpr const char* CharacterAnimation = "character_animation";

/// The template of the gate, for all curtains of the application.
struct SharedGate {
    std::shared_ptr<Engine::SceneObject> gate;
};

} // namespace

void CurtainsCharactersAnimator::Describe(Base::Fields& f) { FIELDS(f, character, characterFx, characterAnimation); }

void CurtainsCharactersAnimator::Created() {
    if (characterAnimation)
        connections += characterAnimation->AnimationCompleted.Subscribe([this](const Engine::Skeleton::Entry& entry) {
            if (entry.animation != CharacterAnimation) return;
            if (const auto call = std::exchange(characterAnimationOnComplete, nullptr)) call();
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

void RoomObjectCurtains::FillBorderPositions(const Engine::Camera& roomCamera) {
    Object().SetLocalScale(Base::Vector3::One * frame.GetScale(roomCamera));
}

void RoomObjectCurtains::InstantiateEndContentGate(std::shared_ptr<Engine::SceneObject> gate) {
    auto& shared = Engine::App().The<SharedGate>().gate;
    if (!shared) shared = std::move(gate);
    if (shared) endContentGate = &Engine::Copy(*shared, endContainer ? endContainer.Get() : &Object());
}

void RoomObjectCurtains::Enabled() {
    if (!endContentGate) InstantiateEndContentGate(nullptr);
}

} // namespace Dodi
