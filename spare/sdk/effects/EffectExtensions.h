#pragma once

#include "base/Text.h"
#include "engine/drawing/ShaderValues.h"
#include "engine/motion/Tween.h"

#include <memory>
#include <string_view>

namespace Engine {
class CanvasGroup;
class Graphic;
class Material;
class RectTransform;
class SceneObject;
class Skeleton;
class Sprite;
class Text;
} // namespace Engine

// Effects for screens that are built in code: functions for whole trees of objects, and tweens that are missing in
// `engine/ui/UiMoves.h`.
namespace Dodi {

namespace CanvasGroupExtensions {
/// Makes a group visible and touchable, or neither.
void Show(Engine::CanvasGroup& group);
void Hide(Engine::CanvasGroup& group);
void SetState(Engine::CanvasGroup& group, bool isVisible);
} // namespace CanvasGroupExtensions

namespace TransformExtensions {
/// Sets the alpha of all pictures and texts on the object and below it.
void SetOpacity(Engine::SceneObject& object, float alpha);
} // namespace TransformExtensions

// Tweens only the colour or only the alpha of a graphic, so that both can run at the same time. They have the graphic
// as their tag.
namespace SeparateColorAlphaTweenUI {
Engine::Tween DOOnlyColor(Engine::Graphic& target, Base::Color endValue, float duration);
Engine::Tween DOOnlyAlpha(Engine::Graphic& target, float endValue, float duration);
} // namespace SeparateColorAlphaTweenUI

namespace ParticleSystemExtensions {
/// Scales the particle effects of a UI tree. Skips children without a RectTransform, with all that is below them.
void SetFxScale(Engine::RectTransform& rectangle, float scale);
/// Stops the emission of particles on the object and below it. Existing particles live on.
void StopEmission(Engine::SceneObject& object);
} // namespace ParticleSystemExtensions

namespace SpriteCoordinateCalculator {
/// Returns the point of a sprite's texture that `object` shows at `worldPosition`: Coord in pixels, UV from 0 to 1.
Base::Vector2 TextureSpaceCoord(const Engine::Sprite& sprite, const Engine::SceneObject& object,
                                Base::Vector3 worldPosition);
Base::Vector2 TextureSpaceUV(const Engine::Sprite& sprite, const Engine::SceneObject& object,
                             Base::Vector3 worldPosition);
} // namespace SpriteCoordinateCalculator

namespace ValueTweenExtensions {
/// Returns an empty tween, and logs a warning, if the material has no such property.
Engine::Tween DOFloat(std::shared_ptr<Engine::Material> target, float endValue, const char* property, float duration);
/// Shows a number in the text that counts from `fromValue` to `endValue`. The tween has the text as its tag.
Engine::Tween DOCounter(Engine::Text& target, int fromValue, int endValue, float duration,
                        bool addThousandsSeparator = true, Base::NumberStyle culture = {});
/// Returns the seconds from the first event to the second one; negative if the second comes first. Returns 1 if one of
/// them does not exist.
float FetchTimeBetweenEvents(const Engine::Skeleton& skeleton, std::string_view animationName,
                             std::string_view firstEventName, std::string_view secondEventName);
} // namespace ValueTweenExtensions

} // namespace Dodi
