#include "match3/screen/guide/TutorialBubble.h"

#include "base/Numbers.h"
#include "engine/app/Application.h"
#include "engine/motion/Moves.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Text.h"
#include "engine/time/Clock.h"
#include "engine/ui/Canvas.h"
#include "engine/window/Screen.h"

#include <algorithm>
#include <limits>

namespace Puzzle::Match3 {

using Base::Rect;
using Base::Vector2;

Vector2 FindFreePlace(Vector2 size, Vector2 wanted, const std::vector<Rect>& toSee, Rect area, float gap) {
    const Vector2 half = size / 2, low = area.Min() + half, high = area.Max() - half;
    const auto inside = [](float value, float from, float to) {
        return from > to ? (from + to) / 2 : std::clamp(value, from, to);
    };
    std::vector<float> xs{inside(wanted.x, low.x, high.x)}, ys{inside(wanted.y, low.y, high.y)};
    for (const Rect& seen : toSee) {
        for (const float x : {seen.x - half.x - gap, seen.Max().x + half.x + gap})
            xs.push_back(inside(x, low.x, high.x));
        for (const float y : {seen.y - half.y - gap, seen.Max().y + half.y + gap})
            ys.push_back(inside(y, low.y, high.y));
    }
    const auto covered = [&](Vector2 middle) {
        float all = 0;
        for (const Rect& seen : toSee) {
            const float width = std::min(middle.x + half.x, seen.Max().x) - std::max(middle.x - half.x, seen.x);
            const float height = std::min(middle.y + half.y, seen.Max().y) - std::max(middle.y - half.y, seen.y);
            if (width > 0 && height > 0) all += width * height;
        }
        return all;
    };
    Vector2 best;
    std::pair least{std::numeric_limits<float>::max(), 0.0f};
    for (const float y : ys)
        for (const float x : xs) {
            const std::pair cost{covered({x, y}), (Vector2(x, y) - wanted).Length()};
            if (cost >= least) continue;
            least = cost;
            best = {x, y};
        }
    return best;
}

void TutorialBubble::Describe(Base::Fields& f) {
    FIELDS(f, text, showDuration, moveDuration, textFlipDuration, textFlipCurve);
}

void TutorialBubble::Created() {
    if (!isShown) Object().SetActive(false);
}

void TutorialBubble::Say(const std::string& newText, bool atOnce) {
    const bool wasShown = std::exchange(isShown, true);
    if (wasShown && text->GetText() == newText) return;
    Object().Get<TextSubstrateSizeFilter>()->SetTextAndResize(newText);
    if (wasShown) {
        flipped = 0;
        return;
    }
    isPlaced = false;
    Object().SetActive(true);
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

Rect TutorialBubble::Room() const {
    const Engine::RectTransform& parent = *Object().Rectangle()->ParentRectangle();
    const Rect safe = Engine::App().screen.SafeArea();
    const auto* camera = Object().GetAbove<Engine::Canvas>()->GetCamera();
    const auto low = parent.ScreenToLocal(safe.Min(), camera), high = parent.ScreenToLocal(safe.Max(), camera);
    if (!low || !high) return parent.OwnRect();
    const Vector2 margin(16, 60), from = *low + margin, to = *high - margin;
    return {from.x, from.y, to.x - from.x, to.y - from.y};
}

void TutorialBubble::Place(Vector2 wanted, const std::vector<Rect>& toSee, bool atOnce) {
    constexpr float Gap = 24;
    GoTo(FindFreePlace(Object().Rectangle()->Size(), wanted, toSee, Room(), Gap), atOnce);
}

void TutorialBubble::StandAt(Vector2 wanted, bool atOnce) {
    const float half = Object().Rectangle()->Size().x / 2;
    const Rect room = Room();
    GoTo({std::min(std::max(wanted.x, room.x + half), room.Max().x - half), wanted.y}, atOnce);
}

void TutorialBubble::GoTo(Vector2 place, bool atOnce) {
    constexpr float Close = 1;
    if (isPlaced && (place - goal).Length() < Close) return;
    isPlaced &= !atOnce;
    start = isPlaced ? Object().LocalPosition().XY() : place;
    goal = place;
    moved = std::exchange(isPlaced, true) ? 0 : 1;
    Object().SetLocalPosition({start.x, start.y, 0});
}

void TutorialBubble::Update() {
    const float seconds = Engine::App().clock.UnscaledDelta();
    if (moved < 1) {
        moved = std::min(1.0f, moved + seconds / moveDuration);
        const Vector2 at = Base::Mix(start, goal, 1 - (1 - moved) * (1 - moved));
        Object().SetLocalPosition({at.x, at.y, 0});
    }
    if (flipped < 1) {
        flipped = std::min(1.0f, flipped + seconds / textFlipDuration);
        text->Object().SetLocalScale({1, flipped < 1 ? textFlipCurve.At(flipped) : 1, 1});
    }
}

} // namespace Puzzle::Match3
