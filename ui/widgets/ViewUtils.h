#pragma once

#include "base/Curve.h"
#include "engine/motion/Tween.h"

#include <cmath>
#include <functional>

namespace Engine {
class SceneObject;
class Text;
} // namespace Engine

/// What views with many rows and bars have in common.
namespace Dodi {

class CirclePaddingProgressBar;
class PaddingProgressBar;

namespace AnimationUtils {

/// Begins at once. The values go from 0 to 1.
Engine::Tween DOFillPaddingBar(PaddingProgressBar& bar, float startValue, float endValue, float duration);
Engine::Tween DOFillPaddingBar(CirclePaddingProgressBar& bar, float startValue, float endValue, float duration);
/// The text counts along: "3/10".
Engine::Tween DOFillProgressAndText(PaddingProgressBar& bar, int startAbsoluteValue, int endAbsoluteValue, int maxValue,
                                    float duration, Engine::Text& progressText);

constexpr float EaseOutQuad(float x) { return 1 - (1 - x) * (1 - x); }
constexpr float EaseInQuad(float x) { return x * x; }
/// With so many flat keys, of which the last one stands before 1.
Base::Curve GetEaseCurve(const std::function<float(float)>& function, int quality);
inline Base::Curve EaseOutQuadCurve(int quality) { return GetEaseCurve(EaseOutQuad, quality); }
inline Base::Curve EaseInQuadCurve(int quality) { return GetEaseCurve(EaseInQuad, quality); }

} // namespace AnimationUtils

namespace FloatExtensions {
inline bool ApproximatelyEquals(float value1, float value2, float eps) { return std::abs(value1 - value2) <= eps; }
} // namespace FloatExtensions

/// Only of the children themselves, not of what is below them.
namespace SceneObjectUtils {

void DestroyChildren(Engine::SceneObject& parent);
void SetLayerAllChildren(Engine::SceneObject& parent, int layer); // and of the parent
void SetActiveChildren(Engine::SceneObject& parent, bool isActive);
/// Null when there are not so many.
Engine::SceneObject* GetChildBySiblingIndex(Engine::SceneObject& parent, int index);
/// Missing ones are made, and the log says so: a template should have had them. Null below 0.
Engine::SceneObject* GetOrCreateChildBySiblingIndex(Engine::SceneObject& parent, int index);

} // namespace SceneObjectUtils

namespace LayoutUtils {
/// Places and sizes are right on return.
void ForceUpdateLayout(Engine::SceneObject& object);
} // namespace LayoutUtils

} // namespace Dodi
