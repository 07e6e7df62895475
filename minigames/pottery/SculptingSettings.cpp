#include "minigames/pottery/SculptingSettings.h"

#include "base/Interpolation.h"
#include "engine/drawing/Material.h"

#include <algorithm>

namespace QuonMinigames::Potter {

void ContourTemplateConfig::Describe(Base::Fields& f) {
    f("showingColor", showingColor)("workingColor", workingColor)("hidingColor", hidingColor);
    f("showAnimationCurve", showAnimationCurve)("hideAnimationCurve", hideAnimationCurve);
    f("width", width)("spawnWaveSpeed", spawnWaveSpeed);
    f("outlineMaterialSteps", outlineMaterialSteps);
}

void MinigameGameplaySettings::Describe(Base::Fields& f) {
    f("targetContourRadiusThreshold", targetContourRadiusThreshold);
    f("targetContourHeightThreshold", targetContourHeightThreshold)("percentsForComplete", percentsForComplete);
    f("magneticStrength", magneticStrength)("magneticRange", magneticRange)("handLength", handLength);
    f("heatingDuration", heatingDuration)("potHeightPrecission", potHeightPrecission);
    f("potRadialPrecission", potRadialPrecission)("potChamferPrecission", potChamferPrecission);
    f("potWallWidth", potWallWidth)("potStartingUnevenness", potStartingUnevenness);
    f("potDefaultRadius", potDefaultRadius)("handsDeformationPower", handsDeformationPower);
    f("handsEvenessPower", handsEvenessPower)("handsHeightScaleDampfer", handsHeightScaleDampfer);
    f("handsHeightScaleSencitivity", handsHeightScaleSencitivity)("ControllingVariant", ControllingVariant);
    f("drawingOnInnerSurfacePottery", drawingOnInnerSurfacePottery);
    f("outline", outline);
}

void SculptingGameplaySettings::Describe(Base::Fields& f) {
    f("PotDefaultHeight", PotDefaultHeight)("PotMinHeight", PotMinHeight)("PotMaxHeight", PotMaxHeight);
    f("PotMinRadiusCurve", PotMinRadiusCurve)("PotMaxRadiusCurve", PotMaxRadiusCurve)("Contour", Contour);
    f("forceTargetRadius", forceTargetRadius)("targetRadiusThreshold", targetRadiusThreshold);
    f("DefaultContours", DefaultContours)("handMask", handMask)("resetCurve", resetCurve);
    f("MustRecalculateRadiuses", MustRecalculateRadiuses)("PotteryWheelMaterial", PotteryWheelMaterial);
}

float Contour::GetRadius(float y) const {
    if (radiuses.empty()) return 0;
    return Base::PointOnLine(radiuses, height > 0 ? Base::Clamp01(y / height) * float(radiuses.size() - 1) : 0);
}

std::vector<float> Contour::Rows(int precission) const {
    std::vector<float> rows(static_cast<std::size_t>(precission) + 1);
    for (int i = 1; i <= precission; ++i)
        rows[std::size_t(i)] = GetRadius(height * float(i - 1) / float(std::max(precission - 1, 1)));
    return rows;
}

} // namespace QuonMinigames::Potter
