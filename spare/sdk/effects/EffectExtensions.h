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

/// What screens that build their effects in code do with whole trees of objects, and with values that have no movement
/// of their own in `engine/ui/UiMoves.h`.
namespace Dodi {

namespace CanvasGroupExtensions {
/// Seen or not, and to be touched or not.
void Show(Engine::CanvasGroup& group);
void Hide(Engine::CanvasGroup& group);
void SetState(Engine::CanvasGroup& group, bool isVisible);
} // namespace CanvasGroupExtensions

namespace TransformExtensions {
/// Of all pictures and texts on the object and below it.
void SetOpacity(Engine::SceneObject& object, float alpha);
} // namespace TransformExtensions

/// Colour and alpha may move at the same time, each by a tween of its own.
namespace SeparateColorAlphaTweenUI {
Engine::Tween DOOnlyColor(Engine::Graphic& target, Base::Color endValue, float duration);
Engine::Tween DOOnlyAlpha(Engine::Graphic& target, float endValue, float duration);
} // namespace SeparateColorAlphaTweenUI

namespace ParticleSystemExtensions {
/// Of the effects in rectangles; what stands below anything else keeps its size.
void SetFxScale(Engine::RectTransform& rectangle, float scale);
/// On the object and below it. Living particles go on.
void StopEmission(Engine::SceneObject& object);
} // namespace ParticleSystemExtensions

namespace SpriteCoordinateCalculator {
/// The point of a sprite's texture that an object shows at a point of the world: in pixels, and in shares of its size.
Base::Vector2 TextureSpaceCoord(const Engine::Sprite& sprite, const Engine::SceneObject& object,
                                Base::Vector3 worldPosition);
Base::Vector2 TextureSpaceUV(const Engine::Sprite& sprite, const Engine::SceneObject& object,
                             Base::Vector3 worldPosition);
} // namespace SpriteCoordinateCalculator

namespace ValueTweenExtensions {
/// None, and a line in the log, when the material has no such value.
Engine::Tween DOFloat(std::shared_ptr<Engine::Material> target, float endValue, const char* property, float duration);
/// The text counts from one number to the other.
Engine::Tween DOCounter(Engine::Text& target, int fromValue, int endValue, float duration,
                        bool addThousandsSeparator = true, Base::NumberStyle culture = {});
/// Seconds from the first event to the second one, below 0 when that comes earlier; 1 where there are no such events.
float FetchTimeBetweenEvents(const Engine::Skeleton& skeleton, std::string_view animationName,
                             std::string_view firstEventName, std::string_view secondEventName);
} // namespace ValueTweenExtensions

} // namespace Dodi
