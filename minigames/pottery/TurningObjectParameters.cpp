/*
 * Keeps the profile of a turned piece and changes it row by row or as a whole. Radii and roughness
 * share the same row numbers, and reads by height go through ValueAt(), which interpolates between
 * two rows. Setters and Reset() raise `version`, so a holder of an older number can tell that the
 * shape has changed. Reset() starts from the shape saved by CacheCurrentValues(), not from the
 * current one. The helpers at the end need no such object.
 */
#include "minigames/pottery/TurningObjectParameters.h"

#include <algorithm>

namespace QuonMinigames::Potter {

TurningObjectParameters::TurningObjectParameters(const MinigameGameplaySettings& settings, float height)
    : height(height) {
    // At least three rows keep Rows() - 1 above zero, which HeightOfRow() and ValueAt() divide by.
    const int rows = std::max(settings.potHeightPrecission, 3);
    contour.resize(std::size_t(rows) + 1);
    unevenness.assign(contour.size(), 1);
    unevenness[0] = 0;
    // The bulge is a half sine wave that reaches zero at the rim. With 4 rows and a starting
    // unevenness of 0.1, row 2 gets the default radius + 0.3, and row 4 the default radius.
    for (int i = 1; i <= rows; ++i)
        contour[std::size_t(i)] = settings.potDefaultRadius +
                                  3 * settings.potStartingUnevenness * std::sin(float(i) * Base::Pi / float(rows));
    // Makes Reset() usable from the start.
    CacheCurrentValues();
}

float TurningObjectParameters::GetMaxRadius() const { return *std::ranges::max_element(contour); }

// Radii up to 0.01 count as closed ends and are skipped, as is the unused entry 0. If no radius is
// larger, the result is the maximum.
float TurningObjectParameters::GetMinRadius() const {
    float minRadius = GetMaxRadius();
    for (const float radius : contour)
        if (radius > 0.01f) minRadius = std::min(minRadius, radius);
    return minRadius;
}

bool TurningObjectParameters::GetRadiusForY(float& y, float& radius) const {
    const float originalY = y;
    y = std::clamp(y, 0.0f, height);
    radius = ValueAt(contour, y);
    return originalY == y;
}

float TurningObjectParameters::ValueAt(const std::vector<float>& rows, float y) const {
    // Maps 0..height to rows 1..Rows(). With 5 rows and a height of 2, y = 0.75 gives 2.5, halfway
    // between rows 2 and 3. A piece without height yields the value of its foot.
    const float row = height > 0 ? std::clamp(y, 0.0f, height) * float(Rows() - 1) / height + 1 : 1;
    // At the rim `below` is already the last row, so `above` must be limited to stay inside the
    // vector.
    const auto below = static_cast<std::size_t>(row), above = std::min(below + 1, rows.size() - 1);
    return Base::Mix(rows[below], rows[above], row - static_cast<float>(below));
}

int TurningObjectParameters::GetCircleIndex(float y) const {
    return height > 0 ? std::clamp(static_cast<int>(std::nearbyint(float(Rows()) * y / height)), 1, Rows()) : 1;
}

// Turns the line between the two neighbouring rows by 90 degrees; the foot and the rim use
// themselves as one neighbour. A rise of 0.2 with a radius shrinking by 0.2 gives a normal that
// points 45 degrees upwards.
Base::Vector2 TurningObjectParameters::GetNormal(int row) const {
    const int below = std::clamp(row - 1, 1, Rows()), above = std::clamp(row + 1, 1, Rows());
    const float rise = HeightOfRow(above) - HeightOfRow(below);
    return Base::Vector2(rise, contour[std::size_t(below)] - contour[std::size_t(above)]).Normalized();
}

void TurningObjectParameters::SetRadius(int row, float value) {
    // A row out of range throws before the version changes.
    contour.at(std::size_t(row)) = value;
    ++version;
}

void TurningObjectParameters::SetUnevenness(int row, float value) {
    unevenness.at(std::size_t(row)) = value;
    ++version;
}

void TurningObjectParameters::SetHeight(float value) {
    height = value;
    ++version;
}

void TurningObjectParameters::CacheCurrentValues() { start = {height, contour, unevenness}; }

void TurningObjectParameters::Reset(float progress, const std::vector<float>& radiuses, float newHeight,
                                    float newUnevenness, bool needSmoothUpperUnevenness,
                                    const std::vector<float>& forcedUnevenness) {
    constexpr float smoothRows = 15;
    for (std::size_t i = 1; i < contour.size(); ++i) {
        // Mixing from `start` lets callers pass a growing `progress` each frame without adding up
        // earlier changes. `radiuses` needs an entry for each row, or at() throws.
        contour[i] = Base::Mix(start.contour[i], radiuses.at(i), progress);
        // The rim gets 0, and the row 15 below it is the first with full roughness; 3 rows below
        // the rim it is 3 / 15 = 0.2.
        const float rough = needSmoothUpperUnevenness ? std::min(float(contour.size() - 1 - i) / smoothRows, 1.0f) : 1;
        const float wanted = forcedUnevenness.empty() ? newUnevenness * rough : forcedUnevenness.at(i);
        unevenness[i] = Base::Mix(start.unevenness[i], wanted, progress);
    }
    height = Base::Mix(start.height, newHeight, progress);
    ++version;
}

std::vector<float> DeformationCalculator::PerformCalculations(const std::vector<float>& arr, float height,
                                                              float deltaHeight, int touchIndex) {
    const int count = static_cast<int>(arr.size()) - 1; // entry 0 is unused
    if (count < 2) return arr;
    const int touched = std::clamp(touchIndex + 1, 1, count);
    const float rowDistance = height / float(count - 1), newHeight = height + deltaHeight;
    // Rows from the touched one upwards keep their old distance, so their part is measured down
    // from the new top. With 5 rows, height 4, `deltaHeight` 2 and `touchIndex` 2, the rows move
    // to 0, 2, 4, 5 and 6.
    const float heightOfTouch = newHeight - rowDistance * float(count - touched);
    const auto heightOf = [&](int row) {
        return row < touched ? heightOfTouch * float(row) / float(std::max(touched - 1, 1))
                             : heightOfTouch + rowDistance * float(row - touched + 1);
    };
    const auto radiusOf = [&arr](int row) { return arr[std::size_t(row) + 1]; };
    std::vector<float> result = arr;
    // Samples the moved rows at even distances again. `higher` only moves forward because y grows
    // with each row. The foot and the rim keep their radii.
    for (int row = 1, higher = 1; row < count - 1; ++row) {
        const float y = newHeight * float(row) / float(count - 1);
        while (higher < count - 1 && heightOf(higher) <= y) ++higher;
        const float low = heightOf(higher - 1), high = heightOf(higher);
        result[std::size_t(row) + 1] = Base::Mix(radiusOf(higher - 1), radiusOf(higher), (y - low) / (high - low));
    }
    return result;
}

float TurningObjectUtils::GetAngle(Base::Vector2 point) {
    const float degrees = std::atan2(point.y, point.x) * Base::RadiansToDegrees;
    // atan2 returns negative angles below the x axis: (0, -1) gives -90, which becomes 270.
    return degrees < 0 ? degrees + 360 : degrees;
}

Base::Vector2 TurningObjectUtils::GetPointOnCircle(float angle) {
    const float radians = angle / Base::RadiansToDegrees;
    return {std::cos(radians), std::sin(radians)};
}

} // namespace QuonMinigames::Potter
