#pragma once

#include "base/Math.h"
#include "minigames/pottery/SculptingSettings.h"

#include <algorithm>
#include <optional>

namespace QuonMinigames::Potter {

/// The shape of what turns on the wheel: its height, and a radius and a roughness for each row from the foot (1) to the
/// rim. Row 0 does not count.
class TurningObjectParameters {
public:
    /// Slightly bulged and rough all over.
    TurningObjectParameters(const MinigameGameplaySettings& settings, float height);

    float Height() const { return height; }
    const std::vector<float>& Contour() const { return contour; }
    /// 1 is as rough as fresh clay, 0 is smooth.
    const std::vector<float>& Unevenness() const { return unevenness; }
    /// However rough it is.
    bool IsAlike(const TurningObjectParameters& other) const {
        return height == other.height && contour == other.contour;
    }
    int Rows() const { return static_cast<int>(contour.size()) - 1; }
    float HeightOfRow(int row) const { return height * float(row - 1) / float(Rows() - 1); }
    float GetMaxRadius() const;
    float GetMinRadius() const;

    /// The radius at a height. Answers false for a height that it does not have, and puts it to the nearest end.
    bool GetRadiusForY(float& y, float& radius) const;
    float GetUnevennessForY(float y) const { return Between(unevenness, y); }
    /// The nearest row at a height. For tools, as `TurningObjectUtils::GetPointOnCircle`.
    int GetCircleIndex(float y) const;
    /// Where the surface faces there: outwards and upwards.
    Base::Vector2 GetNormal(int row) const;

    void SetRadius(int row, float value);
    void SetUnevenness(int row, float value);
    void SetHeight(float value);

    /// Remembers how it is now, for Reset().
    void CacheCurrentValues();
    /// On the way from there (0) to another shape (1).
    /// The uppermost rows can get smoother towards the rim, or each row has a roughness of its own.
    void Reset(float share, const std::vector<float>& radiuses, float newHeight, float newUnevenness,
               bool needSmoothUpperUnevenness = false, const std::vector<float>& forcedUnevenness = {});

    /// Grows with each change.
    int Version() const { return version; }

private:
    /// Of values that belong to the rows.
    float Between(const std::vector<float>& rows, float y) const;

    float height;
    std::vector<float> contour, unevenness;
    struct Start {
        float height = 0;
        std::vector<float> contour, unevenness;
    } start;
    int version = 1;
};

/// Gives a profile another height at one of its rows: the rows below it take all of the change, those above it keep
/// their distance. For tools in which somebody draws a profile; hands at the wheel change it by `PotModificator`.
namespace DeformationCalculator {
std::vector<float> PerformCalculations(const std::vector<float>& arr, float height, float deltaHeight, int touchIndex);
}

namespace TurningObjectUtils {
/// Of a point around the axis, in degrees from 0 to 360.
float GetAngle(Base::Vector2 point);
Base::Vector2 GetPointOnCircle(float angle);
} // namespace TurningObjectUtils

/// What the player's hands have done in a step so far. For whoever tunes how much clay gives way: the game itself goes
/// by the shape alone.
struct IngameStatistics {
    /// How far the wall has come out at most in a moment.
    float maxDelta = 0;
    /// On the screen, from the end of the last drag back to its start.
    Base::Vector2 lastMoveDelta;

    void SetMaxDelta(float delta) { maxDelta = std::max(maxDelta, delta); }
};

} // namespace QuonMinigames::Potter
