/*
 * Small helpers that clean up finished particle effects, align a rectangle's edge with another
 * rectangle, and fit a picture to the camera. The two components do their work anew in each frame,
 * while SetUpBackground() acts once per call and must be repeated when the view changes.
 */
#include "spare/merge/window/BoardParts.h"

#include "engine/drawing/Camera.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/scene/SceneObject.h"

namespace MergeGame {

using Base::Vector2;

void ParticleSystemAutoDestroy::Update() {
    const auto* system = Object().Get<Engine::ParticleEffect>();
    const bool hasParticles = system && system->Count() > 0;
    // Particle counts of 0, 5 and 0 in successive updates destroy the object at the third, because
    // an empty start leaves wasStarted false.
    if (system && wasStarted && !hasParticles) Object().Destroy();
    wasStarted |= hasParticles;
}

void UiRectAnchorSetter::UpdateRect() const {
    Engine::RectTransform* const rect = rectListener ? rectListener.Get() : Object().Rectangle();
    if (!rect || !rectReference) return;
    const Vector2 halfSize = rectReference->Size() / 2;
    Vector2 low = rect->AnchorMin(), high = rect->AnchorMax();
    // The extra size is the upper right offset minus the lower left one, so adding it gives back
    // the upper right.
    Vector2 lowOffset = rect->LowerLeftOffset(), highOffset = lowOffset + rect->ExtraSize();
    switch (targetAnchor) {
    case RectAnchor::Left:
        low.x = rectReference->AnchorMin().x;
        // A reference 100 wide puts the left edge 50 to the right of the shared anchor. The 0 also
        // resets the lower edge to its own anchor.
        lowOffset = {halfSize.x, 0};
        break;
    case RectAnchor::Top:
        high.y = rectReference->AnchorMax().y;
        highOffset = {0, -halfSize.y};
        break;
    case RectAnchor::Right:
        high.x = rectReference->AnchorMax().x;
        highOffset = {-halfSize.x, 0};
        break;
    case RectAnchor::Bottom:
        low.y = rectReference->AnchorMin().y;
        lowOffset = {0, halfSize.y};
        break;
    }
    rect->SetAnchors(low, high);
    rect->SetOffsets(lowOffset, highOffset);
}

void SetUpBackground(const Engine::Camera& camera, Engine::SpriteRenderer* background) {
    if (!background) return;
    const float height = 2 * camera.orthographicSize;
    // orthographicSize is half the height of the view: 5 with an aspect of 0.5 gives a size of 5
    // by 10.
    background->size = {camera.Aspect() * height, height};
    const Base::Vector3 middle = camera.Object().Position();
    Engine::SceneObject& object = background->Object();
    object.SetPosition({middle.x, middle.y, object.Position().z});
}

} // namespace MergeGame
