/*
 * Lists the fields of the settings, and samples contours. Contour::Rows() calls GetRadius() at
 * evenly spaced heights, so a contour with any number of rings can be compared row by row with a
 * piece.
 */
#include "minigames/pottery/SculptingSettings.h"

#include "engine/drawing/Material.h"
#include "engine/motion/Clip.h"

#include <algorithm>

namespace QuonMinigames::Potter {

void ContourTemplateConfig::Describe(Base::Fields& f) {
    FIELDS(f, showingColor, workingColor, hidingColor, showAnimationCurve, hideAnimationCurve, width, spawnWaveSpeed,
           outlineMaterialSteps);
}

void MinigameGameplaySettings::Describe(Base::Fields& f) {
    FIELDS(f, targetContourRadiusThreshold, targetContourHeightThreshold, percentsForComplete, magneticStrength,
           magneticRange, handLength, heatingDuration, potHeightPrecission, potRadialPrecission, potChamferPrecission,
           potContourRadialPrecission, potWallWidth, potStartingUnevenness, potDefaultRadius, handsDeformationPower,
           handsEvenessPower, handsHeightScaleDampfer, handsHeightScaleSencitivity, ControllingVariant,
           drawingOnInnerSurfacePottery, generateMeshForWoodTurningOldWay, finalAnimationClip,
           targetObjectRotationAngleCurve);
}

void SculptingGameplaySettings::Describe(Base::Fields& f) {
    FIELDS(f, PotDefaultHeight, PotMinHeight, PotMaxHeight, PotMinRadiusCurve, PotMaxRadiusCurve, Contour,
           IsSculptingCountourAvailable, TargetComparingValue, forceTargetRadius, targetRadiusThreshold,
           TurningRadiusSmoothThreshold, DefaultContours, handMask, resetAnimationCurve, MustRecalculateRadiuses,
           needHandsView, PotteryWheelMaterial, rotateLoopSound, sculptingLoopSound);
}

float Contour::GetRadius(float y) const {
    if (radiuses.size() < 2) return 0;
    const std::size_t last = radiuses.size() - 1;
    // Rings count from 1. With three rings and height 1, y = 0.25 gives ring 1.5, half-way between
    // the first two. A contour without height yields its foot radius.
    const float ring = 1 + (height > 0 ? Base::Clamp01(y / height) * float(last - 1) : 0);
    const auto below = static_cast<std::size_t>(ring);
    // At the rim, `below` is already the last ring, so the upper index is limited to stay inside
    // the vector.
    return Base::Mix(radiuses[below], radiuses[std::min(below + 1, last)], ring - float(below));
}

std::vector<float> Contour::Rows(int precission) const {
    std::vector<float> rows(static_cast<std::size_t>(precission) + 1);
    for (int i = 1; i <= precission; ++i)
        rows[std::size_t(i)] = GetRadius(height * float(i - 1) / float(std::max(precission - 1, 1)));
    return rows;
}

} // namespace QuonMinigames::Potter
