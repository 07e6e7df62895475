#include "minigames/pottery/PotterAssets.h"

#include "base/Numbers.h"
#include "minigames/framework/rendering/CutOut.h"

#include <algorithm>

namespace QuonMinigames::Potter {

void FinalPotMaterialAsset::Describe(Base::Fields& f) {
    FIELDS(f, id, icon, color, pattern, patternRepeats, glossiness, transparency, rings, uvs, roughColor, handleColor,
           showCurve, fastSwitchingMask);
}

float FinalPotMaterialAsset::CalculateMinUV(float potHeight, float minHeight, float maxHeight) const {
    std::vector<float> sorted = uvs;
    if (std::ranges::none_of(sorted, [](float uv) { return Base::NearlyEqual(uv, 0); })) sorted.push_back(0);
    std::ranges::sort(sorted);
    if (minHeight >= maxHeight) return sorted.front();
    const float share = Base::Clamp01((maxHeight - potHeight) / (maxHeight - minHeight));
    return sorted[Base::Truncate<std::size_t>(share * float(sorted.size() - 1))];
}

PaintLook DrawingPatternAsset::LookOf(const std::shared_ptr<Engine::Sprite>& texture,
                                      const std::shared_ptr<Engine::Sprite>& mask) const {
    const auto shine = std::ranges::find(additionalTextures, "Shine", &AdditionalTexture::textureName);
    const auto cut = [](const std::shared_ptr<Engine::Sprite>& sprite) { return sprite ? CutOut(*sprite) : nullptr; };
    return {color, cut(texture), cut(mask), shine == additionalTextures.end() ? nullptr : cut(shine->texture)};
}

void PotterBrushAsset::Describe(Base::Fields& f) {
    DrawingPatternAsset::Describe(f);
    FIELDS(f, mainTexture, opacityMask, height, width, brushPhysicalHeight);
}

void PotterColouringAsset::Describe(Base::Fields& f) {
    DrawingPatternAsset::Describe(f);
    FIELDS(f, mainTexture, repeats);
}

void PotterStencilAsset::Describe(Base::Fields& f) {
    DrawingPatternAsset::Describe(f);
    FIELDS(f, stencil, mask, repeatType, roundRepeats, repeatRadius, segmentsHeight, drawOnTop, bottomOffset,
           heightAdditive);
}

int PotterStencilAsset::RepeatsAt(float averageRadius) const {
    if (repeatType == RepeatTypes::Fixed) return std::max(roundRepeats, 1);
    return repeatRadius > 0 ? std::max(Base::Round(averageRadius / repeatRadius), 1) : 1;
}

} // namespace QuonMinigames::Potter
