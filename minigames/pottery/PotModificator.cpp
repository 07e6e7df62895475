/*
 * Turns a touch on the screen into changes of the piece's height, radii and roughness. Touch down
 * picks a side of the wall and stores starting values, and a move just stores the new point.
 * UpdateSelf() projects that point once per frame and then runs fixed steps, which smooth the
 * finger, may change the height, and morph the rows of the contour. `side` doubles as the flag for
 * a held touch. MovementTo() goes the other way, from a wanted shape to a finger movement, and
 * changes nothing.
 */
#include "minigames/pottery/PotModificator.h"

#include "base/Numbers.h"
#include "base/Text.h"
#include "engine/app/Log.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace QuonMinigames::Potter {

using Base::Vector3;

// Intersects the ray through the touch with the upright plane that contains the piece's axis and
// faces the camera. On failure, `finger`, `spot` and `lastSpot` keep their previous values.
bool PotModificator::Project() {
    const Engine::Ray ray = camera.ScreenRay(touch);
    const Vector3 foot = pot.Object().Position(), toCamera = camera.Object().Position() - foot;
    const Vector3 right = Base::Cross(toCamera, Vector3::Up).Normalized(), facing = Base::Cross(Vector3::Up, right);
    const float slope = Base::Dot(ray.direction, facing);
    const float distance = slope == 0 ? -1 : Base::Dot(foot - ray.origin, facing) / slope;
    if (distance <= 0) return false;
    const Vector3 hit = ray.At(distance) - foot;
    finger = {Base::Dot(hit, right), hit.y};
    lastSpot = spot;
    spot.y = hit.y;
    pot.Shape().GetRadiusForY(spot.y, radius);
    spot.x = radius * (side != 0 ? side : finger.x < 0 ? -1.0f : 1.0f);
    return true;
}

void PotModificator::OnUserTouchDown(Base::Vector2 point) {
    if (IsValidTouch()) return;
    touch = point;
    if (!Project()) return;
    // `side` was still 0 during Project(), so the finger itself chose the wall. From now on the
    // side is fixed, even if the finger crosses the axis.
    side = finger.x < 0 ? -1 : 1;
    // Without this, the first step would sweep the hand from the height of the previous touch.
    lastSpot = spot;
    startHeight = pot.Shape().Height();
    startFinger = finger.y;
    startOffset = finger.x - spot.x;
    // Negative if the finger is nearer to the axis than the wall, on either side: wall 0.3 and
    // finger 0.2 give 0.3 * -0.1.
    touchedIn = spot.x * startOffset < 0;
    smoothWallX.SetValue(spot.x);
    smoothFingerY.SetValue(finger.y);
}

void PotModificator::UpdateSelf(float seconds) {
    constexpr float step = 1 / 60.0f;
    if (!IsValidTouch()) {
        accumulatedTime = 0;
        return;
    }
    Project();
    // The effect of a step is a fixed fraction, so steps must have a fixed length. A frame of 0.04
    // s runs two steps and leaves about 0.007 s for the next frame.
    for (accumulatedTime += seconds; accumulatedTime >= step; accumulatedTime -= step) Step();
}

HandMovement PotModificator::MovementTo(const Contour& wanted) const {
    const TurningObjectParameters& shape = pot.Shape();
    const Vector3 foot = pot.Object().Position();
    const float heightDifference = wanted.height - shape.Height();
    if (std::abs(heightDifference) > settings.targetContourHeightThreshold) {
        const Vector3 belowRim = foot + Vector3::Up * (shape.Height() * 0.85f);
        return {belowRim, belowRim + Vector3::Up * heightDifference};
    }
    const std::vector<float> rows = wanted.Rows(shape.Rows());
    const auto differenceAt = [&](int row) { return rows[std::size_t(row)] - shape.Contour()[std::size_t(row)]; };
    int worstRow = 1;
    for (int row = 2; row <= shape.Rows(); ++row)
        if (std::abs(differenceAt(row)) > std::abs(differenceAt(worstRow))) worstRow = row;
    constexpr float besideWall = 0.1f; // a finger that begins on the clay would also change its height
    // Row radii are compared from entry 1, as entry 0 is unused. Since a touch keeps its starting
    // offset, moving the finger by the difference asks the wall for the same change.
    const Vector3 beside =
        foot + Vector3(shape.Contour()[std::size_t(worstRow)] + besideWall, shape.HeightOfRow(worstRow), 0);
    return {beside, beside + Vector3(differenceAt(worstRow), 0, 0)};
}

void PotModificator::Step() {
    // Subtracting the offset makes the target equal to the wall's own position at touch down, so
    // the wall doesn't jump to the finger.
    smoothWallX.MoveTo(finger.x - startOffset);
    smoothWallX.UpdateSelf();
    smoothFingerY.MoveTo(finger.y);
    smoothFingerY.UpdateSelf();
    if (settings.ControllingVariant == 1 || (settings.ControllingVariant == 0 && touchedIn)) {
        const float pulled =
            startHeight + (smoothFingerY.CurrentValue() - startFinger) * settings.handsHeightScaleSencitivity;
        const float height = Base::Mix(pot.Shape().Height(), pulled, settings.handsHeightScaleDampfer);
        pot.Shape().SetHeight(std::clamp(height, sculpting.PotMinHeight, sculpting.PotMaxHeight));
    }
    MorphContour(lastSpot.y, spot.y, smoothWallX.CurrentValue() * side);
}

void PotModificator::MorphContour(float fromY, float toY, float wantedRadius) {
    TurningObjectParameters& shape = pot.Shape();
    const float low = std::min(fromY, toY), high = std::max(fromY, toY);
    float strongest = 0;
    const std::vector<float> minRadiuses =
        sculpting.forceTargetRadius && minContour ? minContour->Rows(shape.Rows()) : std::vector<float>();
    for (int row = 1; row <= shape.Rows(); ++row) {
        const float y = shape.HeightOfRow(row), fraction = float(row) / float(shape.Rows());
        // Signed distance to the strip that the finger swept since the last frame: 0 inside,
        // negative below, positive above. With a hand length of 0.7, a row 0.35 above the strip
        // reads the mask at 0.5.
        const float distance = y < low ? y - low : y > high ? y - high : 0;
        const float handStrength = std::max(sculpting.handMask.At(distance / settings.handLength), 0.0f);
        if (handStrength == 0 && minRadiuses.empty()) continue;
        float wanted = std::max(std::min(wantedRadius, sculpting.PotMaxRadiusCurve.At(fraction)),
                                sculpting.PotMinRadiusCurve.At(fraction));
        if (contour) {
            const float difference = contour->GetRadius(y) - wanted;
            // The pull fades linearly to 0 at `magneticRange`. With the defaults, a difference of
            // 0.05 has nearness 0.75 and closes 0.45 of the gap, which is 0.0225.
            const float nearness = 1 - std::min(std::abs(difference / settings.magneticRange), 1.0f);
            wanted += difference * Base::Clamp01(nearness * settings.magneticStrength * 2);
        }
        const float current = shape.Contour()[std::size_t(row)], strength = handStrength * handStrength;
        float next = Base::Mix(current, wanted, strength * settings.handsDeformationPower);
        strongest = std::max(strongest, strength * settings.handsDeformationPower);
        if (statistics) statistics->SetMaxDelta(next - current);
        // Applies also to rows beyond the hand, which is why they aren't skipped above when there
        // are minimum radii.
        if (!minRadiuses.empty())
            next = std::max(next, minRadiuses[std::size_t(row)] - sculpting.targetRadiusThreshold);
        shape.SetRadius(row, next);
        shape.SetUnevenness(row, shape.Unevenness()[std::size_t(row)] *
                                     Base::Clamp01(1 - strength * settings.handsEvenessPower));
    }
    Engine::Log::Message(Base::Format("Maximum deformation effect : {0}", strongest));
}

} // namespace QuonMinigames::Potter
