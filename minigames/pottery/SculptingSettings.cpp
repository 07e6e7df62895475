#include "minigames/pottery/SculptingSettings.h"

#include <algorithm>

namespace QuonMinigames::Potter {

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
}

void SculptingGameplaySettings::Describe(Base::Fields& f) {
    f("PotDefaultHeight", PotDefaultHeight)("PotMinHeight", PotMinHeight)("PotMaxHeight", PotMaxHeight);
    f("PotMinRadiusCurve", PotMinRadiusCurve)("PotMaxRadiusCurve", PotMaxRadiusCurve)("Contour", Contour);
    f("forceTargetRadius", forceTargetRadius)("targetRadiusThreshold", targetRadiusThreshold);
    f("DefaultContours", DefaultContours)("handMask", handMask)("resetCurve", resetCurve);
}

float Contour::GetRadius(float y) const {
    if (radiuses.empty()) return 0;
    const int last = static_cast<int>(radiuses.size()) - 1;
    const float place = height > 0 ? std::clamp(y / height, 0.0f, 1.0f) * float(last) : 0;
    const int below = static_cast<int>(place);
    const float t = place - float(below);
    const auto at = [&](int i) { return radiuses[std::size_t(std::clamp(i, 0, last))]; };
    // A curve through all of them.
    const float a = at(below - 1), b = at(below), c = at(below + 1), d = at(below + 2);
    return b + 0.5f * t * (c - a + t * (2 * a - 5 * b + 4 * c - d + t * (3 * (b - c) + d - a)));
}

std::vector<float> Contour::Rows(int precission) const {
    std::vector<float> rows(static_cast<std::size_t>(precission) + 1);
    for (int i = 1; i <= precission; ++i)
        rows[std::size_t(i)] = GetRadius(height * float(i - 1) / float(std::max(precission - 1, 1)));
    return rows;
}

} // namespace QuonMinigames::Potter
