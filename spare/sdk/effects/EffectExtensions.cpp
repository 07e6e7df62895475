/*
 * Changes UI objects at once, or builds tweens that change them over time and returns these to the
 * caller. The immediate functions set related properties together or go through a tree of objects.
 * Most tweens pair a getter with a setter, and the setter decides what is really written, such as
 * a colour without its alpha or a number as formatted text. The calculations for sprites and
 * skeletons only read their arguments.
 */
#include "spare/sdk/effects/EffectExtensions.h"

#include "engine/app/Log.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Shader.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/Texture.h"
#include "engine/motion/Skeleton.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/text/Text.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/UiMoves.h"

#include <cmath>

namespace Dodi {

using Base::Vector2;

void CanvasGroupExtensions::SetState(Engine::CanvasGroup& group, bool isVisible) {
    // These are three separate properties. Changing the alpha alone would leave an invisible group
    // with its old reaction to touches.
    group.SetAlpha(isVisible ? 1 : 0);
    group.SetInteractable(isVisible);
    group.takesTouches = isVisible;
}
void CanvasGroupExtensions::Show(Engine::CanvasGroup& group) { SetState(group, true); }
void CanvasGroupExtensions::Hide(Engine::CanvasGroup& group) { SetState(group, false); }

void TransformExtensions::SetOpacity(Engine::SceneObject& object, float alpha) {
    // Inactive objects are included, so they already have the new alpha when they are activated
    // later.
    for (auto* graphic : object.GetAllBelow<Engine::Graphic>(Engine::Inactive::Too)) graphic->SetAlpha(alpha);
}

Engine::Tween SeparateColorAlphaTweenUI::DOOnlyColor(Engine::Graphic& target, Base::Color endValue, float duration) {
    // The setter reads the current alpha at each step instead of using the one in the tweened
    // colour. A simultaneous DOOnlyAlpha() thus keeps its progress, and the alpha of `endValue`
    // has no effect.
    Engine::Tween tween = Engine::Animate(
        target, &Engine::Graphic::GetColor,
        [](Engine::Graphic& graphic, Base::Color value) { graphic.SetColor(value.WithAlpha(graphic.Alpha())); },
        endValue, duration);
    return tween.SetTag(target);
}
Engine::Tween SeparateColorAlphaTweenUI::DOOnlyAlpha(Engine::Graphic& target, float endValue, float duration) {
    return Engine::FadeTo(target, endValue, duration).SetTag(target);
}

void ParticleSystemExtensions::SetFxScale(Engine::RectTransform& rectangle, float scale) {
    Engine::SceneObject& object = rectangle.Object();
    // The scale replaces the old one instead of multiplying it, so two calls with 2 still leave 2.
    if (object.Get<Engine::ParticleEffect>()) object.SetLocalScale({scale, scale, 1});
    for (auto& child : object.Children())
        if (child->Rectangle()) SetFxScale(*child->Rectangle(), scale);
}

void ParticleSystemExtensions::StopEmission(Engine::SceneObject& object) {
    for (auto* effect : object.GetAllBelow<Engine::ParticleEffect>(Engine::Inactive::Too)) effect->Stop(false);
}

Vector2 SpriteCoordinateCalculator::TextureSpaceUV(const Engine::Sprite& sprite, const Engine::SceneObject& object,
                                                   Base::Vector3 worldPosition) {
    // Local units become pixels relative to the pivot, then pixels relative to the sprite's
    // corner. With 100 pixels per unit, a size of 200 x 100 and a pivot of (0.5, 0.5), the local
    // point (0.5, 0) gives (50, 0) + (100, 50) = (150, 50).
    return sprite.TexturePoint(object.WorldToLocal(worldPosition).XY() * sprite.pixelsPerUnit +
                               sprite.pivot * sprite.pixelSize);
}

Vector2 SpriteCoordinateCalculator::TextureSpaceCoord(const Engine::Sprite& sprite, const Engine::SceneObject& object,
                                                      Base::Vector3 worldPosition) {
    // Without a texture there is no size to multiply by, and the result is (0, 0).
    return sprite.texture ? TextureSpaceUV(sprite, object, worldPosition) * sprite.texture->Size() : Vector2();
}

Engine::Tween ValueTweenExtensions::DOFloat(std::shared_ptr<Engine::Material> target, float endValue,
                                            const char* property, float duration) {
    const Engine::ShaderName name(property);
    if (!target->Has(name)) {
        Engine::Log::Warning(Base::Format("{0}: id{1}", target->GetShader().name, name.Id()));
        return {};
    }
    // Both functions hold the shared pointer, which keeps the material alive for as long as the
    // tween holds them.
    return Engine::Animate([target, name] { return target->Float(name); },
                           [target, name](float value) { target->SetFloat(name, value); }, endValue, duration);
}

Engine::Tween ValueTweenExtensions::DOCounter(Engine::Text& target, int fromValue, int endValue, float duration,
                                              bool addThousandsSeparator, Base::NumberStyle culture) {
    // The tween runs from 0 to 1, and the number is mixed from its two ends as doubles, because a
    // float cannot hold every integer above 16777216. From 100 to 200, a progress of 0.256 gives
    // 125.6, shown as 126.
    Engine::Tween tween = Engine::Animate(
        target, [](const Engine::Text&) { return 0.0f; },
        [=](Engine::Text& text, float progress) {
            const auto value = static_cast<int>(std::lround(Base::Mix(double(fromValue), double(endValue), progress)));
            text.SetText(Base::ToText(value, addThousandsSeparator ? "N0" : "", culture));
        },
        1.0f, duration);
    return tween.SetTag(target);
}

float ValueTweenExtensions::FetchTimeBetweenEvents(const Engine::Skeleton& skeleton, std::string_view animationName,
                                                   std::string_view firstEventName, std::string_view secondEventName) {
    const float first = skeleton.EventTime(animationName, firstEventName),
                second = skeleton.EventTime(animationName, secondEventName);
    // A time below 0 means that the event was not found. Events at 0.5 and 1.25 give 0.75.
    return first < 0 || second < 0 ? 1 : second - first;
}

} // namespace Dodi
