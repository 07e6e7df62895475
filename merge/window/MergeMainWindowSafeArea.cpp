/*
 * Fits the window between the notch and the bar at the lower edge, and scales it down on screens
 * lower than the design.
 */
#include "merge/window/MergeMainWindowSafeArea.h"

#include "engine/app/Application.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/RectTransform.h"
#include "engine/window/Screen.h"

#include <algorithm>
#include <cmath>

namespace MergeGame {

using Base::Vector2;

void MergeMainWindowSafeArea::Describe(Base::Fields& f) {
    FIELDS(f, zeroSafeAreaAnchoredPosition, zeroSafeAreaSizeDelta, ConformYBottom);
}

float MergeMainWindowSafeArea::Apply(Engine::SceneObject& window) {
    constexpr float DesignedHeight = 2436;
    const Vector2 screen = Engine::App().screen.Size();
    const Base::Rect safe = Engine::App().screen.SafeArea();
    const float unitsPerPixel = 1 / window.GetAbove<Engine::Canvas>()->Outermost().PixelsPerUnit();
    const float height = screen.y * unitsPerPixel, scale = std::min(1.0f, height / DesignedHeight);
    // With a position of -20 and a size delta of -100, above is |-20 - 50| = 70 and below is 100 -
    // 70 = 30. These are the smallest margins, kept even without a notch.
    const float above = std::abs(zeroSafeAreaAnchoredPosition.y + zeroSafeAreaSizeDelta.y / 2);
    const float below = std::abs(zeroSafeAreaSizeDelta.y) - above;
    const float notch = (screen.y - safe.Max().y) * unitsPerPixel, bar = safe.y * unitsPerPixel;
    UseSafeAreaUp = notch >= above;
    UseSafeAreaDown = bar >= below;
    const bool reachesDown = !ConformYBottom && UseSafeAreaUp && UseSafeAreaDown;
    const float low = reachesDown ? 0 : std::max(bar, below) / height, high = 1 - std::max(notch, above) / height;
    Engine::RectTransform& rect = *window.Rectangle();
    rect.SetAnchors({safe.x / screen.x, low}, {safe.Max().x / screen.x, high});
    window.SetLocalScale({scale, scale, 1});
    const Vector2 size(safe.width * unitsPerPixel, (high - low) * height);
    // Makes up for the scale: at 0.8, a width of 1000 gets 250 extra, and 1250 * 0.8 fills 1000
    // again. The returned width is the unscaled 1250.
    rect.SetExtraSize(size * (1 / scale - 1));
    return size.x / scale;
}

} // namespace MergeGame
