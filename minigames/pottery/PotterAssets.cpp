#include "minigames/pottery/PotterAssets.h"

#include "base/Numbers.h"
#include "minigames/framework/rendering/CutOut.h"

#include <algorithm>

namespace QuonMinigames::Potter {

void FinalPotMaterialAsset::Describe(Base::Fields& f) {
    f("id", id)("icon", icon)("color", color)("pattern", pattern)("patternRepeats", patternRepeats);
    f("glossiness", glossiness)("transparency", transparency)("rings", rings)("uvs", uvs);
    f("roughColor", roughColor)("handleColor", handleColor)("showCurve", showCurve);
    f("fastSwitchingMask", fastSwitchingMask);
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
    f("mainTexture", mainTexture)("opacityMask", opacityMask)("height", height)("width", width);
    f("brushPhysicalHeight", brushPhysicalHeight);
}

void PotterColouringAsset::Describe(Base::Fields& f) {
    DrawingPatternAsset::Describe(f);
    f("mainTexture", mainTexture)("repeats", repeats);
}

void PotterStencilAsset::Describe(Base::Fields& f) {
    DrawingPatternAsset::Describe(f);
    f("stencil", stencil)("mask", mask)("repeatType", repeatType)("roundRepeats", roundRepeats);
    f("repeatRadius", repeatRadius)("segmentsHeight", segmentsHeight)("drawOnTop", drawOnTop);
    f("bottomOffset", bottomOffset)("heightAdditive", heightAdditive);
}

int PotterStencilAsset::RepeatsAt(float averageRadius) const {
    if (repeatType == RepeatTypes::Fixed) return std::max(roundRepeats, 1);
    return repeatRadius > 0 ? std::max(Base::Round(averageRadius / repeatRadius), 1) : 1;
}

} // namespace QuonMinigames::Potter
