#include "spare/merge/window/BoardParts.h"

#include "engine/drawing/Camera.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/scene/SceneObject.h"

namespace MergeGame {

using Base::Vector2;

void ParticleSystemAutoDestroy::Update() {
    const auto* system = Object().Get<Engine::ParticleEffect>();
    const bool isSeen = system && system->Count() > 0;
    if (system && wasStarted && !isSeen) Object().Destroy();
    wasStarted |= isSeen;
}

void UiRectAnchorSetter::UpdateRect() const {
    Engine::RectTransform* const own = rectListener ? rectListener.Get() : Object().Rectangle();
    if (!own || !rectReference) return;
    const Vector2 half = rectReference->Size() / 2;
    Vector2 low = own->AnchorMin(), high = own->AnchorMax();
    Vector2 lowOffset = own->LowerLeftOffset(), highOffset = lowOffset + own->ExtraSize();
    switch (targetAnchor) {
    case RectAnchor::Left:
        low.x = rectReference->AnchorMin().x;
        lowOffset = {half.x, 0};
        break;
    case RectAnchor::Top:
        high.y = rectReference->AnchorMax().y;
        highOffset = {0, -half.y};
        break;
    case RectAnchor::Right:
        high.x = rectReference->AnchorMax().x;
        highOffset = {-half.x, 0};
        break;
    case RectAnchor::Bottom:
        low.y = rectReference->AnchorMin().y;
        lowOffset = {0, half.y};
        break;
    }
    own->SetAnchors(low, high);
    own->SetOffsets(lowOffset, highOffset);
}

void SetUpBackground(const Engine::Camera& camera, Engine::SpriteRenderer* background) {
    if (!background) return;
    const float height = 2 * camera.orthographicSize;
    background->size = {camera.Aspect() * height, height};
    const Base::Vector3 middle = camera.Object().Position();
    Engine::SceneObject& object = background->Object();
    object.SetPosition({middle.x, middle.y, object.Position().z});
}

} // namespace MergeGame
