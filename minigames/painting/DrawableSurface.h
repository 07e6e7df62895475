#pragma once

#include "engine/drawing/Painter.h"
#include "engine/drawing/ShaderValues.h"

namespace QuonMinigames::ImageCompression {
class Image;
}

namespace QuonMinigames::PaintingMinigames {

/// Painting of one canvas: a texture into which strokes are drawn. Its coordinates go from 0 to 1. Without a graphics
/// device nothing is drawn.
class DrawableSurface {
public:
    DrawableSurface(int width, int height);
    /// Shows an existing painting.
    explicit DrawableSurface(std::shared_ptr<Engine::Texture> existing) : painting(std::move(existing)) {}

    const std::shared_ptr<Engine::Texture>& CurrentRT() const { return painting; }
    int TextureWidth() const;
    int TextureHeight() const;

    /// Limits brushes to the opaque parts of a mask, or with `inverted` to the transparent ones. Null = no limit.
    void SetMask(std::shared_ptr<Engine::Texture> mask, bool inverted = false);

    /// Draws with a brush: a material of the shader "Paint", which also gets the painting as it was before this frame.
    void Draw(const Engine::Vertex (&corners)[4], const Engine::Material& brush);
    /// Draws all over the surface with a brush.
    void DrawEverywhere(const Engine::Material& brush);
    /// Draws triangles in their own colours, with this material or a plain one. The mask has no effect.
    void Draw(std::span<const Engine::Vertex> corners, std::span<const std::uint16_t> triangles,
              const Engine::Material* material = nullptr);
    /// Lets the colours soak in a little, as the material says.
    void ApplySpreading(const Engine::Material& step);
    void Clear();
    /// Frees memory that is only needed while the painting changes. Must be called once a frame.
    void ReleaseUnused();

    std::shared_ptr<Engine::Texture> GetCurrentTextureCopy() const;
    void TakeTexture(const Engine::Texture& texture);
    /// Takes over a texture, changed by a material.
    void TakeTexture(const Engine::Texture& texture, const Engine::Material& material);
    /// Returns the painting in a quarter of its width and height, to be saved. Needs a graphics device.
    ImageCompression::Image GetCompressionImage() const;
    /// For developers: replaces the painting by what would be left of it after saving and loading, and logs how long
    /// that takes.
    void RepackTexture();

private:
    /// Returns `below`, and creates it if necessary.
    const Engine::Texture& Below();

    std::shared_ptr<Engine::Texture> painting;
    /// The painting before this frame, or before the last step of soaking. Null while nothing changes.
    std::shared_ptr<Engine::Texture> below;
    std::int64_t belowFrame = -1;
    double belowUsedAt = 0;
    Engine::ShaderValues shaderValues;
};

} // namespace QuonMinigames::PaintingMinigames
