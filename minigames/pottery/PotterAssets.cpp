/*
 * Prepares paints and materials of the piece for drawing, and lists their fields. A paint's Look()
 * hands its sprites to LookOf(), which cuts out the textures and packs shine and relief into a
 * single one: Render() produces each additional texture, and WithRelief() merges the two. Two
 * further calculations depend on the piece itself, CalculateMinUV() on its height and RepeatsAt()
 * on its average radius.
 */
#include "minigames/pottery/PotterAssets.h"

#include "base/Numbers.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/GraphicsDevice.h"
#include "engine/drawing/ImageEffect.h"
#include "engine/drawing/Material.h"
#include "minigames/framework/rendering/CutOut.h"

#include <algorithm>

namespace QuonMinigames::Potter {

void FinalPotMaterialAsset::Describe(Base::Fields& f) {
    PotSurface::Describe(f);
    FIELDS(f, id, icon, uvs, handleMaterial, renderMaterial, showCurve, hideCurve, fastSwitchingMask);
}

void AdditionalTexture::Describe(Base::Fields& f) { FIELDS(f, textureName, texture, customBlitMaterial); }

// Picks one of the sorted `uvs` in steps, without interpolation. For `uvs` {0.2, 0.4} and heights
// from 0.6 to 1.6, a piece of height 1 has fraction 0.6, so index 1.2 is cut to 1 and the result
// is 0.2.
float FinalPotMaterialAsset::CalculateMinUV(float potHeight, float minHeight, float maxHeight) const {
    std::vector<float> sorted = uvs;
    // 0 is always a candidate, which also keeps the list from being empty below.
    if (std::ranges::none_of(sorted, [](float uv) { return Base::NearlyEqual(uv, 0); })) sorted.push_back(0);
    std::ranges::sort(sorted);
    if (minHeight >= maxHeight) return sorted.front();
    const float fraction = Base::Clamp01((maxHeight - potHeight) / (maxHeight - minHeight));
    return sorted[Base::Truncate<std::size_t>(fraction * float(sorted.size() - 1))];
}

namespace {

using TexturePtr = std::shared_ptr<Engine::Texture>;

TexturePtr TextureOf(const std::shared_ptr<Engine::Sprite>& sprite) { return sprite ? CutOut(*sprite) : nullptr; }

TexturePtr Render(const AdditionalTexture& layer) {
    TexturePtr plain = TextureOf(layer.texture);
    const auto* device = Engine::App().drawing.Device();
    // Without a picture, a material or a graphics device there is nothing to blit, so the cut-out
    // texture is used as it is.
    if (!plain || !layer.customBlitMaterial || !device) return plain;
    const Engine::Texture target(plain->width, plain->height, Engine::Texture::Format::Target);
    Engine::ImageEffect::Blit(*plain, target, *layer.customBlitMaterial);
    // The target ends with this function, and WithRelief() needs pixels that it can read, so the
    // result is read back.
    return device->Read(target);
}

/// Writes the relief into the blue channel of the shine; without a relief, the surface is flat.
TexturePtr WithRelief(TexturePtr shine, const TexturePtr& relief) {
    if (!shine && !relief) return nullptr;
    // With a relief alone, the new texture takes over its size, so that no detail of the relief is
    // lost.
    if (!shine) shine = std::make_shared<Engine::Texture>(relief->width, relief->height);
    shine->repeats = true;
    auto pixels = shine->ChangePixels();
    for (int y = 0; y < shine->height; ++y)
        for (int x = 0; x < shine->width; ++x) {
            std::uint8_t* pixel = &pixels[std::size_t(y * shine->width + x) * 4];
            // Takes the nearest lower pixel, as the sizes may differ: with widths of 256 and 64,
            // column 100 reads column 25.
            const int column = relief ? x * relief->width / shine->width : 0;
            const int row = relief ? y * relief->height / shine->height : 0;
            constexpr std::uint8_t flat = 128;
            pixel[2] = relief ? relief->Pixels()[std::size_t(row * relief->width + column) * 4] : flat;
            pixel[3] = 255;
        }
    return shine;
}

} // namespace

PaintLook DrawingPatternAsset::LookOf(const std::shared_ptr<Engine::Sprite>& texture,
                                      const std::shared_ptr<Engine::Sprite>& mask) const {
    TexturePtr shine, relief;
    // If a name occurs twice, the later entry wins. Other names are logged and skipped, and the
    // paint still gets its look.
    for (const AdditionalTexture& additional : additionalTextures)
        if (additional.textureName == "_MetallicGlossMap")
            shine = Render(additional);
        else if (additional.textureName == "_BumpMap")
            relief = Render(additional);
        else
            Engine::Log::Error("Can't blit into " + additional.textureName + " texture. Material has no " +
                               additional.textureName + " property");
    return {color, TextureOf(texture), TextureOf(mask), WithRelief(shine, relief)};
}

// Describe() isn't virtual and hides the one of the base, so the base must be called explicitly.
// Otherwise `id`, `icon`, `color` and `additionalTextures` would be left out.
void PotterBrushAsset::Describe(Base::Fields& f) {
    DrawingPatternAsset::Describe(f);
    FIELDS(f, mainTexture, opacityMask, height, width, brushPhysicalHeight, brushTouchPosition);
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
    // An average radius of 0.3 with `repeatRadius` 0.05 gives 6 pictures. Small pieces would round
    // to 0, so at least one is kept; the check before it avoids a division by zero.
    return repeatRadius > 0 ? std::max(static_cast<int>(std::lrint(averageRadius / repeatRadius)), 1) : 1;
}

} // namespace QuonMinigames::Potter
