#pragma once

#include "base/Curve.h"
#include "engine/motion/Tween.h"

#include <cmath>
#include <functional>

namespace Engine {
class SceneObject;
class Text;
} // namespace Engine

// Helpers for views with many rows and bars.
namespace Dodi {

class CirclePaddingProgressBar;
class PaddingProgressBar;

namespace AnimationUtils {

/// Both set the start value at once. The values go from 0 to 1.
Engine::Tween DOFillPaddingBar(PaddingProgressBar& bar, float startValue, float endValue, float duration);
Engine::Tween DOFillPaddingBar(CirclePaddingProgressBar& bar, float startValue, float endValue, float duration);
/// Like DOFillPaddingBar(), with a text that counts along: "3/10".
Engine::Tween DOFillProgressAndText(PaddingProgressBar& bar, int startAbsoluteValue, int endAbsoluteValue, int maxValue,
                                    float duration, Engine::Text& progressText);

constexpr float EaseOutQuad(float x) { return 1 - (1 - x) * (1 - x); }
constexpr float EaseInQuad(float x) { return x * x; }
/// Returns a curve through the values of `function` at `quality` times: 0, 1 / quality and so on, without 1. The curve
/// is flat at each of them.
Base::Curve GetEaseCurve(const std::function<float(float)>& function, int quality);
inline Base::Curve EaseOutQuadCurve(int quality) { return GetEaseCurve(EaseOutQuad, quality); }
inline Base::Curve EaseInQuadCurve(int quality) { return GetEaseCurve(EaseInQuad, quality); }

} // namespace AnimationUtils

namespace FloatExtensions {
inline bool ApproximatelyEquals(float value1, float value2, float eps) { return std::abs(value1 - value2) <= eps; }
} // namespace FloatExtensions

// Functions for the children of an object, but not for what is below them.
namespace SceneObjectUtils {

void DestroyChildren(Engine::SceneObject& parent);
void SetLayerAllChildren(Engine::SceneObject& parent, int layer); // and of the parent
void SetActiveChildren(Engine::SceneObject& parent, bool isActive);
/// Returns null if there are fewer children.
Engine::SceneObject* GetChildBySiblingIndex(Engine::SceneObject& parent, int index);
/// Creates missing children, and logs an error for each: the template should have had them. Returns null for a negative
/// index.
Engine::SceneObject* GetOrCreateChildBySiblingIndex(Engine::SceneObject& parent, int index);

} // namespace SceneObjectUtils

namespace LayoutUtils {
/// Lays the object out at once.
void ForceUpdateLayout(Engine::SceneObject& object);
} // namespace LayoutUtils

} // namespace Dodi
