/*
 * Guides the player with a dimmed screen that has bright holes, a hand, an arrow and a text
 * bubble. Targets are functions that return their present area in pixels, or nothing while they
 * can't be seen. Show() stores a tip and sets up dimming, touches and text; Follow() asks the
 * targets again after each frame's updates and places the parts around them. `isShown` says that a
 * tip is active, `isDark` that the screen is dimmed, and `isResting` that hand and arrow are put
 * away and following is paused.
 */
#include "ui/tutorials/Tips.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/drawing/Camera.h"
#include "engine/input/EventDispatcher.h"
#include "engine/text/Languages.h"
#include "engine/time/Clock.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/window/Screen.h"
#include "match3/screen/guide/FadePresenter.h"
#include "match3/screen/guide/TutorialArrow.h"
#include "match3/screen/guide/TutorialBubble.h"
#include "match3/screen/guide/TutorialHand.h"
#include "ui/frames/UiManager.h"

#include <algorithm>

namespace Dodi {

using Base::Rect;
using Base::Vector2;
using Base::Vector3;
using Puzzle::Match3::FadePresenter;

// --- spots

namespace {

std::optional<Rect> Intersection(const Rect& a, const Rect& b) {
    const Vector2 low(std::max(a.x, b.x), std::max(a.y, b.y));
    const Vector2 high(std::min(a.Max().x, b.Max().x), std::min(a.Max().y, b.Max().y));
    // Areas that only touch, such as 0 to 50 and 50 to 80, have nothing in common.
    if (low.x >= high.x || low.y >= high.y) return {};
    return Rect{low.x, low.y, high.x - low.x, high.y - low.y};
}

Rect ScreenArea(const Engine::SceneObject& part) {
    const auto* canvas = part.GetAbove<Engine::Canvas>();
    const Engine::View view = Engine::ViewOf(canvas ? canvas->GetCamera() : nullptr);
    const auto corners = part.Rectangle()->WorldCorners();
    const Vector2 a = view.WorldToScreen(corners[0]).XY(), b = view.WorldToScreen(corners[2]).XY();
    // The corners are opposite ones; minimum and absolute difference keep the size positive,
    // whichever of them comes out lower on the screen.
    return {std::min(a.x, b.x), std::min(a.y, b.y), std::abs(b.x - a.x), std::abs(b.y - a.y)};
}

} // namespace

Spot SpotOf(const Engine::SceneObject& part) {
    // Keeps a reference that can be tested, since the part may be destroyed before the function is
    // called.
    return [part = Engine::Ref(&part)]() -> std::optional<Rect> {
        if (!part || !part->IsLive()) return {};
        const Vector2 screen = Engine::App().screen.Size();
        const Rect area = ScreenArea(*part);
        std::optional<Rect> visibleArea = Intersection(area, {0, 0, screen.x, screen.y});
        // Each mask above the part cuts its area further; the loop ends early when nothing is
        // left.
        for (const Engine::SceneObject* parent = part->Parent(); visibleArea && parent; parent = parent->Parent())
            if (parent->Get<Engine::Mask>()) visibleArea = Intersection(*visibleArea, ScreenArea(*parent));
        // If only an edge can be seen, the player doesn't find it.
        const bool isFound = visibleArea && visibleArea->width * visibleArea->height > area.width * area.height / 3;
        // Of a button of 90 x 30 = 2700 pixels, more than 900 must be visible. The result is the
        // visible piece, not the whole button.
        return isFound ? visibleArea : std::nullopt;
    };
}

Spot SpotOf(const Engine::Camera& camera, Vector3 middle, float size) {
    return [camera = Engine::Ref(&camera), middle, size]() -> std::optional<Rect> {
        if (!camera) return {};
        const Vector2 center = camera->WorldToScreen(middle).XY();
        // Projects a point half a size further along the world's x axis: if it lands 40 pixels
        // from the center, the square is 80 pixels wide and high.
        const float halfSize = std::abs(camera->WorldToScreen(middle + Vector3(size / 2, 0, 0)).x - center.x);
        return Rect{center.x - halfSize, center.y - halfSize, 2 * halfSize, 2 * halfSize};
    };
}

// --- tips

void Tips::Describe(Base::Fields& f) { FIELDS(f, fade, arrow, hand, bubble, cornerRadius); }

void Tips::Created() {
    connections += fade->FadeOutFinished.Subscribe([this] {
        // A new tip may have been shown while the old dimming faded out, and it still needs the
        // fade.
        if (!isShown) fade->Dispose();
    });
    connections += fade->FadeClick.Subscribe([this](bool isBeside, bool isBlocked) {
        // Blocked touches are ignored until the reading time is over. Touches that pass through to
        // the game count immediately.
        if (!isShown || (isBlocked && !reading.IsOver())) return;
        if (isBlocked && !isResting) Engine::EventDispatcher::CountPressAsClick(); // it may end the lesson
        Touched.Raise(isBeside);
    });
    // Leaves a tip alone that Show() has set up before this ran.
    if (isShown) return;
    fade->Dispose();
    arrow->Hide();
}

void Tips::Show(Tip newTip) {
    Object().SetActive(true);
    tip = std::move(newTip);
    isShown = true;
    isResting = false;
    reading.Begin();
    // Cancels the delayed hiding that Tell() has started, so the new tip takes over without a gap.
    untilHidden = 0;
    const TutorialLook& look = tip.look;
    // Dimming that is on already is kept; it fades in only when the last state was bright.
    const bool wasDark = std::exchange(isDark, look.fadePower > 0);
    if (isDark) fade->SetAlpha(look.fadePower);
    if (isDark && !wasDark) fade->FadeIn(!look.animateFade, look.fadeDuration);
    if (!isDark) {
        fade->Dispose();
        fade->Object().SetActive(true); // reports touches all the same
        fade->SetAlpha(0);
    }
    fade->SetTouches(isDark && look.takesTouches ? FadePresenter::Touches::OnlyInHoles : FadePresenter::Touches::Pass);
    if (tip.text.empty())
        bubble->Hide();
    else
        bubble->Say(Base::Format(Engine::Translate(tip.text), tip.amount), !look.needShowAnimation);
    hand->Carry(tip.cargo);
    if (UiManager* ui = UiManager::Instance(); ui && !look.sound.empty()) ui->SoundManager().Play(look.sound);
    // Places everything now instead of waiting for the next LateUpdate().
    Follow();
}

void Tips::Hide() {
    // A second call does nothing, so a fade out that is running isn't started again.
    if (!std::exchange(isShown, false)) return;
    fade->SetTouches(FadePresenter::Touches::Pass);
    if (std::exchange(isDark, false) && fade->Object().IsLive()) // on a hidden screen the fade would never end
        fade->FadeOut();
    else
        fade->Dispose();
    hand->Hide();
    arrow->Hide();
    bubble->Hide();
}

void Tips::HideHandAndArrow(bool keepsText, bool keepsFade) {
    if (!isShown) return;
    isResting = true;
    hand->Hide();
    arrow->Hide();
    if (!keepsText) bubble->Hide();
    if (keepsFade && isDark) fade->SetTouches(FadePresenter::Touches::None);
    // The order matters: if the fade is kept, the exchange isn't reached and `isDark` stays true,
    // so that a later Show() or Hide() knows about the dimming.
    if (keepsFade || !std::exchange(isDark, false)) return;
    fade->SetTouches(FadePresenter::Touches::Pass);
    fade->FadeOut();
}

void Tips::ShowGesture() { hand->SetGestureVision(true); }
void Tips::HideGesture() { hand->SetGestureVision(false); }
void Tips::SetTouchFilter(std::function<bool()> isTouched) { hand->IsTouched = std::move(isTouched); }

Engine::Routine Tips::Tell(Tip newTip) {
    bool isRead = false;
    Show(std::move(newTip));
    // Replaces the mode that Show() has chosen: while the player reads, no touch reaches the game,
    // not even in the holes.
    fade->SetTouches(FadePresenter::Touches::None);
    const Base::Connection touch = Touched.Subscribe([&](bool) { isRead = true; });
    // Also ends if the tip is hidden by somebody else, or the routine would wait forever.
    co_await Engine::Until([&] { return isRead || !isShown; });
    HideHandAndArrow();
    // The text stays for this moment so that a following Show() can take over; otherwise
    // LateUpdate() hides the tip.
    untilHidden = 0.1f;
}

// --- following the areas of a tip

void Tips::LateUpdate() {
    // Counts down only while it is above 0, so Hide() is called once, in the frame in which the
    // time runs out.
    if (untilHidden > 0 && (untilHidden -= Engine::App().clock.UnscaledDelta()) <= 0) Hide();
    Follow();
}

std::optional<Rect> Tips::ToLocal(const std::optional<Rect>& onScreen) const {
    if (!onScreen) return {};
    const auto* camera = Object().GetAbove<Engine::Canvas>()->GetCamera();
    const Engine::RectTransform& rect = *Object().Rectangle();
    const auto low = rect.ScreenToLocal(onScreen->Min(), camera), high = rect.ScreenToLocal(onScreen->Max(), camera);
    if (!low || !high) return {};
    // The margin is added on both sides: an area of 100 x 40 with a margin of 10 becomes 120 x 60,
    // and starts 10 lower on each axis.
    const Vector2 margin = tip.look.maskMargin, from = *low - margin;
    const Vector2 size = *high - *low + margin * 2;
    return Rect{from.x, from.y, size.x, size.y};
}

void Tips::Follow() {
    if (!isShown || isResting) return;
    using enum TutorialHandAnimationType;
    const TutorialLook& look = tip.look;
    std::vector<std::optional<Rect>> targets;
    // Targets that can't be seen keep their empty place, so index 0 stays the first spot and index
    // 1 the second.
    for (const Spot& spot : tip.spots) targets.push_back(ToLocal(spot()));
    // Guarantees the two entries that are read below, even for a tip without spots.
    targets.resize(std::max<std::size_t>(targets.size(), 2));

    std::vector<FadePresenter::Hole> holes;
    std::vector<Rect> keepVisible;
    Vector2 firstCenter;
    for (const auto& target : targets) {
        if (!target) continue;
        const float side = std::max(target->width, target->height);
        const Vector2 center = target->Center();
        // A round hole takes the longer side: a target of 100 x 60 gets a square of 100 around its
        // center and a radius of 50.
        Rect area = look.IsRound ? Rect{center.x - side / 2, center.y - side / 2, side, side} : *target;
        area.x += look.maskOffset.x;
        area.y += look.maskOffset.y;
        const bool isLarge = std::min(area.width, area.height) > 400; // a panel, not a button
        // The shorter side decides: 500 x 450 gets 60, but 500 x 300 still gets `cornerRadius`.
        holes.push_back({area, look.IsRound ? side / 2 : isLarge ? 60 : cornerRadius});
        if (keepVisible.empty()) firstCenter = center;
        keepVisible.push_back(area);
    }
    fade->SetHoles(std::move(holes), !look.animateFadeMovement);

    const auto &first = targets[0], &second = targets[1];
    // A drag needs both ends on the screen, other gestures only the first target.
    if (look.Hand != None && first && (look.Hand != Move || second)) {
        hand->Show(look.Hand, first->Center(), (look.Hand == Move ? second : first)->Center());
        keepVisible.push_back(hand->Area());
    } else {
        hand->Hide();
    }
    if (look.Arrow && first) {
        const Vector2 corner = first->Min() + look.arrowOffset;
        arrow->Show(*look.Arrow, {corner.x, corner.y, first->width, first->height});
        keepVisible.push_back(arrow->Area());
    } else {
        arrow->Hide();
    }
    // The bubble comes last, because Place() needs the areas of holes, hand and arrow collected
    // above.
    if (tip.text.empty()) return;
    const Rect rect = Object().Rectangle()->OwnRect();
    // The place is a share of this rectangle, counted from its lower end: with a range from -500
    // to 500, 0.8 gives -500 + 1000 * 0.8 = 300.
    if (look.TextPlace)
        bubble->PlaceAtHeight(rect.Min() + rect.Size() * *look.TextPlace, !look.needMoveAnimation);
    else
        bubble->Place({rect.Center().x, firstCenter.y}, keepVisible, !look.needMoveAnimation);
}

} // namespace Dodi
