/*
 * Measures the painted share of a surface by drawing it through a shader into a small target and
 * summing the pixels. Each update first reads what the previous one drew, then draws anew. A test
 * component draws stains on a surface of its own.
 */
#include "spare/minigames/painting/StainTools.h"

#include "engine/app/Application.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/GraphicsDevice.h"
#include "engine/time/Clock.h"

namespace QuonMinigames::PaintingMinigames {

constexpr int ReadingTextureSize = 16;

// The surface is kept as a reference, so it must outlive this object.
CalculatedFillTexture::CalculatedFillTexture(const std::string& calculationShader,
                                             const DrawableSurface& fillingTexture, float threshold)
    : fillingTexture(fillingTexture), readback(ReadingTextureSize, ReadingTextureSize), material(calculationShader) {
    material.SetFloat("_Threshold", threshold);
}

void CalculatedFillTexture::SetMask(std::shared_ptr<Engine::Texture> mask, Base::Color channels) {
    material.SetTexture("_Mask", std::move(mask));
    // Alpha is forced to 1, so the alpha that the caller passes has no effect.
    material.SetColor("_MaskChannel", channels.WithAlpha(1));
}

void CalculatedFillTexture::UpdateSelf() {
    const auto* device = Engine::App().drawing.Device();
    if (!device) return;
    // The first call has nothing to read yet, and leaves the result at 0.
    if (std::exchange(hasReadback, true)) {
        float filled = 0, fillable = 0;
        const auto pixels = device->Read(*readback.CurrentRT());
        for (int i = 0; i < ReadingTextureSize * ReadingTextureSize; ++i) {
            const Base::Color pixel = pixels->Pixel(i % ReadingTextureSize, i / ReadingTextureSize);
            filled += pixel.r;
            fillable += pixel.g;
        }
        // Sums of 64 red and 128 green give 0.5; if nothing can be painted, the result is 0.
        filling = fillable > 0 ? filled / fillable : 0;
    }
    readback.TakeTexture(*fillingTexture.CurrentRT(), material);
}

void SpreadingBlotsDemo::Created() {
    surface.emplace(512, 512);
    surface->Clear();
}

void SpreadingBlotsDemo::Update() {
    // Resetting the flag here makes each request draw a single stain.
    if (std::exchange(draw, false)) {
        spreadingBlots.SetBlotTexture(blotTexture);
        spreadingBlots.DrawBlotRequest({position.x, position.y, size.x, size.y});
    }
    spreadingBlots.CheckRefresh(*surface, Engine::App().clock.Delta());
    if (visualizationMaterial) visualizationMaterial->SetTexture("_MainTex", surface->CurrentRT());
}

} // namespace QuonMinigames::PaintingMinigames
