#pragma once

#include "base/Math.h"
#include "minigames/pottery/SculptingSettings.h"

#include <algorithm>

namespace QuonMinigames::Potter {

/// Shape of the piece on the wheel: its height, and a radius and a roughness for each row. Rows are evenly spaced from
/// the foot (1) to the rim; entry 0 is unused.
class TurningObjectParameters {
public:
    /// Creates a slightly bulged shape that is rough all over.
    TurningObjectParameters(const MinigameGameplaySettings& settings, float height);

    float Height() const { return height; }
    const std::vector<float>& Contour() const { return contour; }
    /// 1 is as rough as fresh clay, 0 is smooth.
    const std::vector<float>& Unevenness() const { return unevenness; }
    /// Compares height and radii, but not the roughness.
    bool IsAlike(const TurningObjectParameters& other) const {
        return height == other.height && contour == other.contour;
    }
    int Rows() const { return static_cast<int>(contour.size()) - 1; }
    float HeightOfRow(int row) const { return height * float(row - 1) / float(Rows() - 1); }
    float GetMaxRadius() const;
    float GetMinRadius() const;

    /// Sets `radius` to the one at height `y`. If `y` is beyond the foot or the rim, moves it there and returns false.
    bool GetRadiusForY(float& y, float& radius) const;
    float GetUnevennessForY(float y) const { return ValueAt(unevenness, y); }
    /// Returns the row that is nearest to a height. For tools; the game itself doesn't need it.
    int GetCircleIndex(float y) const;
    /// Returns the normal of the surface at a row: x points away from the axis, y up.
    Base::Vector2 GetNormal(int row) const;

    void SetRadius(int row, float value);
    void SetUnevenness(int row, float value);
    void SetHeight(float value);

    /// Remembers the current shape as the starting point of Reset().
    void CacheCurrentValues();
    /// Sets a shape between the one of CacheCurrentValues() (`progress` = 0) and the given one (1).
    /// `needSmoothUpperUnevenness`: the uppermost rows are smoother towards the rim. `forcedUnevenness`: roughness of
    /// each row.
    void Reset(float progress, const std::vector<float>& radiuses, float newHeight, float newUnevenness,
               bool needSmoothUpperUnevenness = false, const std::vector<float>& forcedUnevenness = {});

    /// Increases with each change.
    int Version() const { return version; }

private:
    /// Interpolates between the values of two rows.
    float ValueAt(const std::vector<float>& rows, float y) const;

    float height;
    std::vector<float> contour, unevenness;
    struct Start {
        float height = 0;
        std::vector<float> contour, unevenness;
    } start;
    int version = 1;
};

// Returns a profile whose height has changed by `deltaHeight`: the part below `touchIndex` is stretched, the part
// above keeps its form. For tools that edit profiles; in the game, PotModificator changes the shape.
namespace DeformationCalculator {
std::vector<float> PerformCalculations(const std::vector<float>& arr, float height, float deltaHeight, int touchIndex);
}

namespace TurningObjectUtils {
/// Returns the direction of a point as seen from the origin, from 0 to 360 degrees.
float GetAngle(Base::Vector2 point);
Base::Vector2 GetPointOnCircle(float angle);
} // namespace TurningObjectUtils

/// Measures the player's movements in a step, as a help for tuning the clay. The game itself doesn't read them.
struct IngameStatistics {
    /// Largest distance by which the wall has moved outwards in one fixed step.
    float maxDelta = 0;
    /// Vector from the end of the last drag to its start, on the screen.
    Base::Vector2 lastMoveDelta;

    void SetMaxDelta(float delta) { maxDelta = std::max(maxDelta, delta); }
};

} // namespace QuonMinigames::Potter
