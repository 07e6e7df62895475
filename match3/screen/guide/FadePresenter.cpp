/*
 * Draws a dimming layer with rounded holes, fades it in and out, and decides which touches it
 * blocks. FadeIn() and FadeOut() start a fade; Update() advances it, reports touches, moves
 * `drawnHoles` towards `holes` and raises the signal at the end. Drawing uses `drawnHoles`, while
 * touches are tested against `holes`. Build() cuts the area into rectangles along the edges of the
 * holes, then adds a small piece in each corner that has to look round.
 */
#include "match3/screen/guide/FadePresenter.h"

#include "base/Numbers.h"
#include "engine/app/Application.h"
#include "engine/drawing/Camera.h"
#include "engine/input/EventDispatcher.h"
#include "engine/input/Input.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "engine/time/Clock.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasRaycastIgnore.h"
#include "match3/view/animation/Vectors.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

namespace Puzzle::Match3 {

using Base::Rect;
using Base::Vector2;

void FadePresenter::Describe(Base::Fields& f) {
    Graphic::Describe(f);
    FIELDS(f, fadeCurve, fadeDuration, fadeOutDuration, fadeIn, fadeOut, maskSpeed, holesBeginInMiddle);
}

static bool IsInHole(const std::vector<FadePresenter::Hole>& holes, Vector2 point) {
    return std::ranges::any_of(holes, [&](const auto& hole) { return hole.area.Contains(point); });
}

// --- fading

void FadePresenter::StartFade(bool newIsIn) {
    Object().SetActive(true);
    isFading = true;
    isIn = newIsIn;
    time = 0;
    // Taken only once, because a later fade may begin while the colour is still an animated one.
    if (!baseColor) baseColor = color;
    ShowFade();
}

void FadePresenter::FadeIn(bool atOnce, std::optional<float> seconds) {
    customDuration = seconds;
    StartFade(true);
    if (!atOnce) return;
    // isFading stays true, so FadeInFinished is still raised, by a later Update() that finds the
    // time beyond the duration.
    time = Duration();
    ShowFade();
}

void FadePresenter::FadeOut() {
    if (Object().IsLive()) StartFade(false);
}

void FadePresenter::Dispose() {
    // Ends a running fade without raising its signal.
    isFading = false;
    SetHoles({});
    Object().SetActive(false);
}

// A custom duration counts only for fading in. The colour settings hold milliseconds: 250 gives
// 0.25 seconds. Shutting the holes is paced by this value too.
float FadePresenter::Duration() const {
    if (isIn && customDuration) return *customDuration;
    if (Colors()) return static_cast<float>(Colors()->duration) / 1000;
    return isIn ? fadeDuration : fadeOutDuration.value_or(fadeDuration);
}

void FadePresenter::ShowFade() {
    if (Colors()) {
        stateColor.a = 1;
        return SetColor(time > Duration() ? *baseColor : Colors()->At(time / Duration(), *baseColor));
    }
    // Testing the time first keeps a duration of 0 out of the division and shows the end state at
    // once. Fading out mirrors the curve: a progress of 0.25 gives an alpha of 0.75.
    const float progress = time >= Duration() ? 1 : fadeCurve.At(time / Duration());
    stateColor.a = isIn ? progress : 1 - progress;
}

void FadePresenter::Update() {
    const auto& input = Engine::App().input;
    // Comes before the fade moves on, so a touch in the last frame of a fade still counts as one
    // during the fade.
    if (input.WentDown()) ReportTouch(input.PointerPosition());
    MoveHoles(Engine::App().clock.Delta());
    if (const float target = areShut ? 1 : 0; shutProgress != target) {
        shutProgress = MoveTowards(shutProgress, target, Engine::App().clock.Delta() / Duration());
        Redraw();
    }
    if (!isFading) return;
    time += Engine::App().clock.Delta();
    ShowFade();
    if (time <= Duration()) return;
    // Cleared before the signal, since a handler may start the next fade, which must not be
    // stopped here.
    isFading = false;
    (isIn ? FadeInFinished : FadeOutFinished).Raise();
}

// --- touches

void FadePresenter::ReportTouch(Vector2 screenPoint) {
    const auto* const events = Engine::App().scenes.Find<Engine::EventDispatcher>();
    const Engine::SceneObject* const hit = events ? events->HitAt(screenPoint).object.Get() : nullptr;
    if (hit && hit->GetAbove<Engine::CanvasRaycastIgnore>()) return;
    const auto point = Rectangle().ScreenToLocal(screenPoint, Object().GetAbove<Engine::Canvas>()->GetCamera());
    if (!point) return;
    // The target holes count, not the drawn ones, so a hole accepts touches over its full size
    // while it is still opening.
    FadeClick.Raise(!IsInHole(holes, *point), IsAt(*point));
}

// True means that the dimming takes the touch. With OnlyInHoles, that includes touches in holes as
// long as a fade runs.
bool FadePresenter::IsAt(Vector2 point) const {
    const bool areOpen = touches == Touches::InHolesAtOnce || (touches == Touches::OnlyInHoles && !isFading);
    return touches != Touches::Pass && !(areOpen && IsInHole(holes, point));
}

// --- holes

void FadePresenter::SetHoles(std::vector<Hole> value, bool atOnce) {
    // GuideBoardComponentView passes its holes in every frame of an open step; equal ones must not
    // cause a redraw.
    if (value == holes) return;
    holes = std::move(value);
    if (maskSpeed <= 0 || atOnce)
        drawnHoles = holes;
    else
        drawnHoles.resize(holes.size());
    // resize() keeps the drawn holes by index and appends empty ones. These begin as a point in
    // the middle of their target: {100, 40, 80, 60} begins as {140, 70, 0, 0}.
    for (std::size_t i = 0; i < drawnHoles.size(); ++i)
        if (!holesBeginInMiddle && drawnHoles[i].area == Rect())
            drawnHoles[i].area = {holes[i].area.Center().x, holes[i].area.Center().y, 0, 0};
    Redraw();
}

void FadePresenter::SetHolesShut(bool newAreShut) {
    areShut = newAreShut;
    if (Object().IsLive()) return;
    shutProgress = areShut ? 1 : 0;
    Redraw();
}

FadePresenter::Hole FadePresenter::HoleAt(Vector2 low, Vector2 high, float cornerRadius, float margin) const {
    const auto local = [this](Vector2 point) { return Object().WorldToLocal(Base::Vector3(point)).XY(); };
    // Rounded, so that neighbouring holes share an edge.
    const Vector2 from = local(low), to = local(high);
    // Rounds both edges instead of the size. Without a margin, 10.4 to 50.6 becomes 10 to 51, and
    // a neighbour that begins at 50.6 begins at 51 too. A rounded width of 40 would leave a dimmed
    // gap.
    const float x = std::round(from.x + margin), y = std::round(from.y + margin);
    return {{x, y, std::round(to.x - margin) - x, std::round(to.y - margin) - y}, cornerRadius};
}

void FadePresenter::MoveHoles(float seconds) {
    // Both lists have the same length here, since SetHoles() sizes them together.
    if (drawnHoles == holes) return;
    const float fraction = Base::Clamp01(seconds * maskSpeed);
    for (std::size_t i = 0; i < drawnHoles.size(); ++i) {
        const Rect &from = drawnHoles[i].area, &to = holes[i].area;
        const Vector2 low = Base::Mix(from.Min(), to.Min(), fraction), high = Base::Mix(from.Max(), to.Max(), fraction);
        // The steps shrink with the distance: at a maskSpeed of 5 and 0.02 seconds a frame, 100
        // units become 90, then 81. Snapping to the target when near ends this, and with it the
        // redraw in each frame.
        constexpr float tolerance = 0.5f;
        const bool hasArrived = (to.Min() - low).Length() < tolerance && (to.Max() - high).Length() < tolerance;
        drawnHoles[i] = {hasArrived ? to : Rect{low.x, low.y, high.x - low.x, high.y - low.y}, holes[i].cornerRadius};
    }
    Redraw();
}

/// Returns how far a corner can be rounded, up to `radius`, without dimming a part of another hole.
static float MaxRadiusAt(Vector2 corner, Vector2 inwards, float radius, const std::vector<FadePresenter::Hole>& holes) {
    constexpr float tolerance = 0.5f; // nearer holes touch the corner, as its own does
    for (const auto& [hole, unused] : holes) {
        // Measured from the corner, with both axes leading into its hole. For a corner at (0, 0)
        // and a hole from (20, -10) to (60, 30), `distance` is 20, so a radius of 26 becomes 20.
        // Holes that do not reach into this quadrant are skipped.
        const Vector2 a = (hole.Min() - corner) * inwards, b = (hole.Max() - corner) * inwards;
        const Vector2 low(std::min(a.x, b.x), std::min(a.y, b.y)), high(std::max(a.x, b.x), std::max(a.y, b.y));
        const float distance = std::max(low.x, low.y);
        if (distance > tolerance && high.x > 0 && high.y > 0) radius = std::min(radius, distance);
    }
    return radius;
}

void FadePresenter::Build(std::vector<Part>& parts) const {
    Engine::Shape& shape = parts.emplace_back().shape;
    const Rect area = Rectangle().OwnRect();

    // The edges of all holes cut the area into a grid. Parts outside of holes are dimmed; parts in holes are filled if
    // the holes are shut.
    const Base::Color holeColor = color.WithAlpha(color.a * shutProgress),
                      cornerColor = color.WithAlpha(color.a * (1 - shutProgress));
    std::vector<float> xs{area.x, area.x + area.width}, ys{area.y, area.y + area.height};
    for (const auto& [hole, radius] : drawnHoles) {
        xs.insert(xs.end(), {hole.x, hole.x + hole.width});
        ys.insert(ys.end(), {hole.y, hole.y + hole.height});
    }
    // Holes often share edges; duplicates would give parts without width or height. One hole
    // inside the area leaves four values on each axis, so nine parts.
    for (auto* edges : {&xs, &ys}) {
        std::ranges::sort(*edges);
        edges->erase(std::ranges::unique(*edges).begin(), edges->end());
    }
    for (std::size_t y = 1; y < ys.size(); ++y)
        for (std::size_t x = 1; x < xs.size(); ++x) {
            const Rect part{xs[x - 1], ys[y - 1], xs[x] - xs[x - 1], ys[y] - ys[y - 1]};
            // Testing the centre is enough, because no edge of a hole runs through a part.
            const bool isInHole = IsInHole(drawnHoles, part.Center());
            if (area.Contains(part.Center()) && (!isInHole || shutProgress > 0))
                shape.AddRect(part, {0, 0, 1, 1}, isInHole ? holeColor : color);
        }

    // The pieces lie inside the holes, on top of their filling, so they fade as the filling
    // appears. With an alpha of 0.8 and a shutProgress of 0.25, the holes have 0.2 and the corners
    // 0.6.
    for (const Corner& corner : FindCorners()) AddCorner(shape, corner, cornerColor);
}

/// Returns the corners at which the holes meet the dimming.
auto FadePresenter::FindCorners() const -> std::vector<Corner> {
    std::vector<Corner> corners;
    for (const auto& [hole, wantedRadius] : drawnHoles)
        for (const Vector2 side : {Vector2(-1, -1), Vector2(-1, 1), Vector2(1, 1), Vector2(1, -1)}) {
            const Vector2 position = hole.Center() + hole.Size() * side / 2, inwards = side * -1;
            // Points one unit across each of the two edges that meet here. If one is in a hole,
            // the bright area goes on there: for {0, 0, 100, 100} and {100, 0, 100, 100}, the
            // corner (100, 100) has (101, 99) beside it and stays square.
            const Vector2 beside = position + Vector2(side.x, -side.y), above = position + Vector2(-side.x, side.y);
            if (IsInHole(drawnHoles, beside) || IsInHole(drawnHoles, above)) continue;
            // At most half of the hole's size, so that the circles of opposite corners do not
            // overlap while a hole is small.
            const float radius =
                MaxRadiusAt(position, inwards, std::min({wantedRadius, hole.width / 2, hole.height / 2}), drawnHoles);
            // A translucent piece drawn twice would be too dark, so corners that nearly coincide
            // become one, with the smaller radius.
            const auto shared = std::ranges::find_if(corners, [&](const Corner& corner) { // by several holes
                return corner.inwards == inwards && (corner.position - position).Length() < 2;
            });
            if (shared == corners.end())
                corners.push_back({position, inwards, radius});
            else
                shared->radius = std::min(shared->radius, radius);
        }
    return corners;
}

/// Fills the space between a corner and the quarter of a circle in it. The circle has a soft edge.
void FadePresenter::AddCorner(Engine::Shape& shape, const Corner& corner, Base::Color cornerColor) {
    constexpr int steps = 8;
    constexpr float maxSoftness = 2;
    const auto& [position, inwards, radius] = corner;
    const Vector2 center = position + inwards * radius;
    const auto add = [&](Vector2 point, float alpha) {
        shape.vertices.push_back({{point.x, point.y}, {0.5f, 0.5f}, cornerColor.WithAlpha(cornerColor.a * alpha)});
    };
    const auto first = static_cast<std::uint16_t>(shape.vertices.size());
    add(position, 1);
    // Adds a pair for each angle: a vertex with full alpha on the circle and a transparent one up
    // to 2 units further in. With the corner itself, that makes 1 + 9 * 2 = 19 vertices.
    for (int i = 0; i <= steps; ++i) {
        const float angle = std::numbers::pi_v<float> / 2 * static_cast<float>(i) / steps;
        const Vector2 outwards = inwards * -1 * Vector2(std::cos(angle), std::sin(angle));
        add(center + outwards * radius, 1);
        const float softness = maxSoftness * std::sin(2 * angle); // none where the curve meets the straight edges
        add(center + outwards * (radius - softness), 0);
    }
    for (int i = 0; i < steps; ++i) {
        // 0 and 1 are the outer and inner vertex of this angle, 2 and 3 those of the next. The
        // first triangle fills the space up to the corner; the other two form the soft edge.
        const auto at = [&](int vertex) { return static_cast<std::uint16_t>(first + 1 + 2 * i + vertex); };
        shape.triangles.insert(shape.triangles.end(), {first, at(0), at(2), at(0), at(1), at(2), at(2), at(1), at(3)});
    }
}

} // namespace Puzzle::Match3
