#pragma once

#include "engine/drawing/Painter.h"
#include "engine/drawing/ShaderValues.h"

namespace QuonMinigames::ImageCompression {
class Image;
}

namespace QuonMinigames::PaintingMinigames {

/// The painting of one canvas, as a texture that strokes are drawn into. Its own space goes from 0 to 1. Without a
/// graphics device nothing is painted, and everything else goes on.
class DrawableSurface {
public:
    DrawableSurface(int width, int height);
    /// Shows one that is finished.
    explicit DrawableSurface(std::shared_ptr<Engine::Texture> existing) : painting(std::move(existing)) {}

    const std::shared_ptr<Engine::Texture>& CurrentRT() const { return painting; }
    int TextureWidth() const;
    int TextureHeight() const;

    /// What is opaque in the mask can be painted on, or, inverted, what is not. None: everything.
    void SetMask(std::shared_ptr<Engine::Texture> mask, bool inverted = false);

    /// With a material of the shader "Paint", which sees what was there before this frame.
    void Draw(const Engine::Vertex (&corners)[4], const Engine::Material& brush);
    /// Triangles in their own colours, in plain ones or as this material shows them.
    void Draw(std::span<const Engine::Vertex> corners, std::span<const std::uint16_t> triangles,
              const Engine::Material* material = nullptr);
    /// Lets the colours soak into the canvas, as this material does it.
    void ApplySpreading(const Engine::Material& step);
    void Clear();

    std::shared_ptr<Engine::Texture> GetCurrentTextureCopy() const;
    void TakeTexture(const Engine::Texture& texture);
    /// What the material makes of it.
    void TakeTexture(const Engine::Texture& texture, const Engine::Material& material);
    /// To be kept, four times smaller. There must be a graphics device.
    ImageCompression::Image GetCompressionImage() const;
    /// For developers: shows it as it comes back when it is kept. The log says how long that took.
    void RepackTexture();

private:
    std::shared_ptr<Engine::Texture> painting;
    std::shared_ptr<Engine::Texture> below; // as it was before this frame, or before it soaked in
    std::int64_t belowFrame = -1;
    Engine::ShaderValues own;
};

} // namespace QuonMinigames::PaintingMinigames
