#include "minigames/pottery/PotterAssets.h"

#include "base/Numbers.h"

#include <algorithm>

namespace QuonMinigames::Potter {

void FinalPotMaterialAsset::Describe(Base::Fields& f) {
    f("id", id)("icon", icon)("color", color)("pattern", pattern)("patternRepeats", patternRepeats);
    f("glossiness", glossiness)("transparency", transparency)("rings", rings)("uvs", uvs);
    f("roughColor", roughColor);
}

float FinalPotMaterialAsset::CalculateMinUV(float potHeight, float minHeight, float maxHeight) const {
    std::vector<float> sorted = uvs;
    if (std::ranges::none_of(sorted, [](float uv) { return Base::NearlyEqual(uv, 0); })) sorted.push_back(0);
    std::ranges::sort(sorted);
    if (minHeight >= maxHeight) return sorted.front();
    const float share = Base::Clamp01((maxHeight - potHeight) / (maxHeight - minHeight));
    return sorted[Base::Truncate<std::size_t>(share * float(sorted.size() - 1))];
}

void PotterStencilAsset::Describe(Base::Fields& f) {
    f("id", id)("icon", icon)("stencil", stencil)("color", color)("repeatType", repeatType);
    f("roundRepeats", roundRepeats)("repeatRadius", repeatRadius)("segmentsHeight", segmentsHeight);
}

int PotterStencilAsset::RepeatsAt(float averageRadius) const {
    if (repeatType == RepeatTypes::Fixed) return std::max(roundRepeats, 1);
    return repeatRadius > 0 ? std::max(Base::Round(averageRadius / repeatRadius), 1) : 1;
}

} // namespace QuonMinigames::Potter
