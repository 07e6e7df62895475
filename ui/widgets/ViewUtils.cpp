/*
 * Gives views shared helpers for filling progress bars over time, sampling ease functions into
 * curves, and handling the direct children of an object. The filling helpers go through one
 * template that reads and writes a bar's value, and the variant with a text builds on it, deriving
 * its number from the bar in each step. The child helpers work by position, so they depend on the
 * order of the children.
 */
#include "ui/widgets/ViewUtils.h"

#include "base/Text.h"
#include "engine/app/Log.h"
#include "engine/motion/Moves.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Text.h"
#include "engine/ui/Ui.h"
#include "ui/widgets/Widgets.h"

#include <algorithm>
#include <utility>

namespace Dodi {

// --- AnimationUtils

static Engine::Tween Fill(auto& bar, float startValue, float endValue, float duration) {
    // Set here and not in the first step of the tween, so the bar shows its start value even if
    // the tween is played later.
    bar.SetValue(startValue);
    // The tween holds the bar by reference, and is therefore tied to the bar's object.
    return Engine::Animate([&bar] { return bar.Value(); }, [&bar](float value) { bar.SetValue(value); }, endValue,
                           duration)
        .TieTo(bar.Object());
}

Engine::Tween AnimationUtils::DOFillPaddingBar(PaddingProgressBar& bar, float startValue, float endValue,
                                               float duration) {
    return Fill(bar, startValue, endValue, duration);
}

Engine::Tween AnimationUtils::DOFillPaddingBar(CirclePaddingProgressBar& bar, float startValue, float endValue,
                                               float duration) {
    return Fill(bar, startValue, endValue, duration);
}

Engine::Tween AnimationUtils::DOFillProgressAndText(PaddingProgressBar& bar, int startAbsoluteValue,
                                                    int endAbsoluteValue, int maxValue, float duration,
                                                    Engine::Text& progressText) {
    constexpr float AlmostThere = 0.001f; // so that 0.3f * 10 counts as 3
    // At least 1, so that a maximum of 0 doesn't divide by zero; the text still shows the real
    // maximum.
    const float maxCount = static_cast<float>(std::max(maxValue, 1));
    const float start = static_cast<float>(startAbsoluteValue) / maxCount,
                end = static_cast<float>(endAbsoluteValue) / maxCount;
    const auto updateText = [&bar, &progressText, maxCount, maxValue] {
        // The number comes from the bar's value, which is clamped to 0..1: a start of 12 with a
        // maximum of 10 shows "10/10". The cast cuts off fractions, so a count appears only once
        // it is reached.
        progressText.SetText(Base::Format("{0}/{1}", static_cast<int>(bar.Value() * maxCount + AlmostThere), maxValue));
    };
    Engine::Sequence filling = Engine::NewSequence();
    filling.Append([&bar, start] { bar.SetValue(start); }); // the bar may have been changed until then
    filling.Append(DOFillPaddingBar(bar, start, end, duration).OnStep(updateText));
    // Building the fill above has already set the bar to its start, so the text is right before
    // the first step. The tween is tied to the bar alone: progressText must live as long as it
    // runs.
    updateText();
    return filling.TieTo(bar.Object());
}

Base::Curve AnimationUtils::GetEaseCurve(const std::function<float(float)>& function, int quality) {
    std::vector<Base::CurveKey> keys;
    for (int i = 0; i < quality; ++i) {
        // With EaseOutQuad and a quality of 4, the keys are 0, 0.4375, 0.75 and 0.9375 at the
        // times 0, 0.25, 0.5 and 0.75. A quality of 0 gives no keys.
        const float time = static_cast<float>(i) / static_cast<float>(quality);
        keys.push_back({time, function(time)});
    }
    return Base::Curve(std::move(keys));
}

// --- SceneObjectUtils

void SceneObjectUtils::DestroyChildren(Engine::SceneObject& parent) {
    for (auto& child : parent.Children()) child->Destroy();
}

void SceneObjectUtils::SetLayerAllChildren(Engine::SceneObject& parent, int layer) {
    parent.SetLayer(layer);
    for (auto& child : parent.Children()) child->SetLayer(layer);
}

void SceneObjectUtils::SetActiveChildren(Engine::SceneObject& parent, bool isActive) {
    for (std::size_t i = 0; i < parent.ChildCount(); ++i) parent.Child(i).SetActive(isActive);
}

Engine::SceneObject* SceneObjectUtils::GetChildBySiblingIndex(Engine::SceneObject& parent, int index) {
    // Negative numbers are ruled out before the cast, which would turn -1 into a huge index.
    return index >= 0 && std::cmp_less(index, parent.ChildCount()) ? &parent.Child(static_cast<std::size_t>(index))
                                                                   : nullptr;
}

Engine::SceneObject* SceneObjectUtils::GetOrCreateChildBySiblingIndex(Engine::SceneObject& parent, int index) {
    // Fills up from the present count: with 2 children and index 4, it adds "2", "3" and "4". For
    // a negative index the loop doesn't run.
    for (int i = static_cast<int>(parent.ChildCount()); i <= index; ++i) {
        Engine::Log::Error(Base::Format("Add empty child #{0} for {1}", i, parent.Name()));
        parent.AddChild(std::to_string(i));
    }
    return GetChildBySiblingIndex(parent, index);
}

// --- LayoutUtils

void LayoutUtils::ForceUpdateLayout(Engine::SceneObject& object) { Engine::Ui::LayOut(object); }

} // namespace Dodi
