/*
 * Shows a speech bubble, and finds a place for it that leaves the explained things visible. Say()
 * sets the text and with it the size, so it belongs before Place(), which reads that size. Place()
 * and PlaceAtHeight() choose a position within SafeRect() and hand it to GoTo(), which only sets
 * up a move. Update() then advances the move and the flip of the text, while popping in and
 * shrinking are left to tweens.
 */
#include "match3/screen/guide/TutorialBubble.h"

#include "engine/app/Application.h"
#include "engine/motion/Moves.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Text.h"
#include "engine/time/Clock.h"
#include "engine/ui/Canvas.h"
#include "engine/window/Screen.h"

#include <algorithm>
#include <limits>
#include <utility>

namespace Puzzle::Match3 {

using Base::Rect;
using Base::Vector2;

// Tries each pair of a candidate x and a candidate y, and keeps the cheapest. Candidates are the
// wanted position and those that put the bubble right beside a rectangle, all moved into the area.
Vector2 FindFreePlace(Vector2 size, Vector2 wanted, const std::vector<Rect>& keepVisible, Rect area, float gap) {
    const Vector2 halfSize = size / 2, minCenter = area.Min() + halfSize, maxCenter = area.Max() - halfSize;
    // If the bubble is larger than the area, the limits cross, which std::clamp does not allow;
    // the bubble is then centred.
    const auto clampOrCenter = [](float value, float from, float to) {
        return from > to ? (from + to) / 2 : std::clamp(value, from, to);
    };
    std::vector<float> xs{clampOrCenter(wanted.x, minCenter.x, maxCenter.x)},
        ys{clampOrCenter(wanted.y, minCenter.y, maxCenter.y)};
    for (const Rect& rect : keepVisible) {
        // For a bubble 200 wide, a gap of 24 and a rectangle from x = 300 to 400, the candidates
        // are 176 and 524.
        for (const float x : {rect.x - halfSize.x - gap, rect.Max().x + halfSize.x + gap})
            xs.push_back(clampOrCenter(x, minCenter.x, maxCenter.x));
        for (const float y : {rect.y - halfSize.y - gap, rect.Max().y + halfSize.y + gap})
            ys.push_back(clampOrCenter(y, minCenter.y, maxCenter.y));
    }
    const auto coveredArea = [&](Vector2 center) {
        float total = 0;
        // Where rectangles overlap each other, the common part counts once for each of them.
        for (const Rect& rect : keepVisible) {
            const float width = std::min(center.x + halfSize.x, rect.Max().x) - std::max(center.x - halfSize.x, rect.x);
            const float height =
                std::min(center.y + halfSize.y, rect.Max().y) - std::max(center.y - halfSize.y, rect.y);
            if (width > 0 && height > 0) total += width * height;
        }
        return total;
    };
    Vector2 best;
    std::pair minCost{std::numeric_limits<float>::max(), 0.0f};
    for (const float y : ys)
        for (const float x : xs) {
            // Pairs compare their first members first, so distance decides only between places
            // that cover equally much. On a full tie the earlier candidate stays.
            const std::pair cost{coveredArea({x, y}), (Vector2(x, y) - wanted).Length()};
            if (cost >= minCost) continue;
            minCost = cost;
            best = {x, y};
        }
    return best;
}

void TutorialBubble::Describe(Base::Fields& f) {
    FIELDS(f, text, showDuration, moveDuration, textFlipDuration, textFlipCurve);
}

void TutorialBubble::Created() {
    // Say() may have come first, and its bubble must stay visible.
    if (!isShown) Object().SetActive(false);
}

void TutorialBubble::Say(const std::string& newText, bool atOnce) {
    const bool wasShown = std::exchange(isShown, true);
    // Repeating the same text does not restart the flip, so this may be called in each frame.
    if (wasShown && text->GetText() == newText) return;
    Object().Get<TextSubstrateSizeFilter>()->SetTextAndResize(newText);
    if (wasShown) {
        flipProgress = 0;
        return;
    }
    // The next GoTo() then jumps to its position instead of gliding there from where the bubble
    // was last shown.
    isPlaced = false;
    Object().SetActive(true);
    // A shrinking tween from Hide() may still be running, and would end by deactivating the bubble
    // that is shown again.
    Engine::App().tweens.KillAll(Object());
    if (atOnce) return Object().SetLocalScale(Base::Vector3::One);
    Engine::PopIn(Object(), showDuration).SetTag(Object());
}

void TutorialBubble::Hide() {
    if (!std::exchange(isShown, false)) return;
    Engine::App().tweens.KillAll(Object());
    Engine::ScaleTo(Object(), {0, 0, 1}, showDuration).SetTag(Object()).OnComplete([this] {
        Object().SetActive(false);
    });
}

Rect TutorialBubble::SafeRect() const {
    const Engine::RectTransform& parent = *Object().Rectangle()->ParentRectangle();
    const Rect safe = Engine::App().screen.SafeArea();
    const auto* camera = Object().GetAbove<Engine::Canvas>()->GetCamera();
    const auto low = parent.ScreenToLocal(safe.Min(), camera), high = parent.ScreenToLocal(safe.Max(), camera);
    // Without a conversion to the parent's space, its whole rectangle serves, without margins.
    if (!low || !high) return parent.OwnRect();
    const Vector2 margin(16, 60), from = *low + margin, to = *high - margin;
    return {from.x, from.y, to.x - from.x, to.y - from.y};
}

void TutorialBubble::Place(Vector2 wanted, const std::vector<Rect>& keepVisible, bool atOnce) {
    constexpr float Gap = 24;
    GoTo(FindFreePlace(Object().Rectangle()->Size(), wanted, keepVisible, SafeRect(), Gap), atOnce);
}

void TutorialBubble::PlaceAtHeight(Vector2 wanted, bool atOnce) {
    const float halfWidth = Object().Rectangle()->Size().x / 2;
    const Rect area = SafeRect();
    // If the bubble is wider than the area, the limit on the right wins.
    GoTo({std::min(std::max(wanted.x, area.x + halfWidth), area.Max().x - halfWidth), wanted.y}, atOnce);
}

void TutorialBubble::GoTo(Vector2 position, bool atOnce) {
    constexpr float MinDistance = 1;
    // Compares with the target, not with the current position, so a repeated call during a move
    // does not restart it.
    if (isPlaced && (position - target).Length() < MinDistance) return;
    const bool isAnimated = isPlaced && !atOnce;
    isPlaced = true;
    start = isAnimated ? Object().LocalPosition().XY() : position;
    target = position;
    moveProgress = isAnimated ? 0 : 1;
    Object().SetLocalPosition({start.x, start.y, 0});
}

void TutorialBubble::Update() {
    const float seconds = Engine::App().clock.UnscaledDelta();
    if (moveProgress < 1) {
        moveProgress = std::min(1.0f, moveProgress + seconds / moveDuration);
        // Fast at first, then slower: at half the time, 0.75 of the way is done.
        const Vector2 position = Base::Mix(start, target, 1 - (1 - moveProgress) * (1 - moveProgress));
        Object().SetLocalPosition({position.x, position.y, 0});
    }
    if (flipProgress < 1) {
        flipProgress = std::min(1.0f, flipProgress + seconds / textFlipDuration);
        // Ends at exactly full height, whatever the last value of the curve is.
        text->Object().SetLocalScale({1, flipProgress < 1 ? textFlipCurve.At(flipProgress) : 1, 1});
    }
}

} // namespace Puzzle::Match3
