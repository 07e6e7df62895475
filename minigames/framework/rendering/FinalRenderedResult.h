#pragma once

#include "base/Math.h"

#include <array>
#include <cstdint>
#include <memory>
#include <optional>

namespace Engine {
class Texture;
}

namespace QuonMinigames {

/// Part of a picture that is not transparent, in pixels. Both ends belong to it.
struct TextureContentBounds {
    int MinX, MinY, MaxX, MaxY;

    int Width() const { return MaxX - MinX + 1; }
    int Height() const { return MaxY - MinY + 1; }
    /// False if the whole picture is transparent.
    bool IsValide() const { return MaxX >= MinX && MaxY >= MinY; }

    /// Searches the pixels of a picture. The result has a small margin.
    static TextureContentBounds FindContentRect(const Engine::Texture& texture);
    /// Like FindContentRect(), for a render target. The graphics device searches it, so that only one row and one
    /// column have to be read back.
    static TextureContentBounds FindDrawnRect(const std::shared_ptr<Engine::Texture>& target);

    /// Returns the bounds of the whole picture if there is nothing in it.
    TextureContentBounds OrWhole(const Engine::Texture& texture) const;

private:
    static TextureContentBounds WithMargin(TextureContentBounds bounds, int width, int height);
};

/// Pictures of a finished object: one of the object, one of its shadow.
struct FinalRenderedResult {
    /// Picture without its empty edges, and the place that it had in the whole picture.
    struct RenderedSprite {
        /// Middle and size of the image in the whole picture, and size of the whole picture, in pixels.
        Base::Vector2 Position, Size, ParentRectSize;
        std::shared_ptr<Engine::Texture> Image;

        /// Scale and offset for texture coordinates: with both, an image that covers the whole frame shows its content
        /// where it was.
        Base::Vector2 TextureScale() const;
        Base::Vector2 TextureOffset() const;
        /// Returns the image with scale and offset in four pixels at its lower left edge, so that a file keeps them.
        /// The pixels are transparent, but would shine if this image were drawn.
        std::shared_ptr<Engine::Texture> ImageForFile() const;

        /// Cuts off the empty edges of a picture.
        static RenderedSprite Cut(const Engine::Texture& texture);
        /// Reads what was drawn into a render target, without its empty edges.
        static RenderedSprite CutFromTarget(const std::shared_ptr<Engine::Texture>& target);
        /// Takes over an image with its edges.
        static RenderedSprite Whole(std::shared_ptr<Engine::Texture> image);
    };

    std::optional<RenderedSprite> Shadow, Subject;

    /// Number in the form of a transparent pixel: one byte for whole numbers up to 127 and the sign, two bytes for the
    /// fraction.
    using Color32 = std::array<std::uint8_t, 4>;
    static Color32 FloatToColor32(float number);
    static float Color32ToFloat(const Color32& color);
    struct TileOffset {
        Base::Vector2 scale, offset;
    };
    /// Reads what ImageForFile() has written. Returns nothing if the image is too small for it.
    static std::optional<TileOffset> ReadTileOffsetFromTexture2D(const Engine::Texture& image);
};

} // namespace QuonMinigames
