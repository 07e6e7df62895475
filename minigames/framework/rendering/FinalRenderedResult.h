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

/// The part of a picture that shows something, in pixels; both ends belong to it.
struct TextureContentBounds {
    int MinX, MinY, MaxX, MaxY;

    int Width() const { return MaxX - MinX + 1; }
    int Height() const { return MaxY - MinY + 1; }
    /// There is something in it.
    bool IsValide() const { return MaxX >= MinX && MaxY >= MinY; }

    /// With a small margin.
    static TextureContentBounds FindContentRect(const Engine::Texture& picture);
    /// The same of what the graphics device has drawn. It looks itself, and only one row and one column are read.
    static TextureContentBounds FindDrawnRect(const std::shared_ptr<Engine::Texture>& target);

    /// All of it, when there is nothing in it.
    TextureContentBounds OrWhole(const Engine::Texture& picture) const;

private:
    static TextureContentBounds WithMargin(TextureContentBounds found, int width, int height);
};

/// Pictures of a finished object: itself, and the shadow it throws.
struct FinalRenderedResult {
    /// A picture without its empty edges, and where it stood before they were cut off.
    struct RenderedSprite {
        /// The middle and the size of the content in the whole picture, in pixels.
        Base::Vector2 Position, Size, ParentRectSize;
        std::shared_ptr<Engine::Texture> Image;

        /// Lay the image so over the whole frame, and the content stands where it was.
        Base::Vector2 TextureScale() const;
        Base::Vector2 TextureOffset() const;
        /// The image with both in the lowest pixels of its left edge, so that a file of it carries them. They are not
        /// seen there, but would shine if that image were drawn.
        std::shared_ptr<Engine::Texture> ImageForFile() const;

        static RenderedSprite Cut(const Engine::Texture& whole);
        /// What was drawn into a target, read from the device without its empty edges.
        static RenderedSprite Taken(const std::shared_ptr<Engine::Texture>& target);
        /// With its edges.
        static RenderedSprite Whole(std::shared_ptr<Engine::Texture> image);
    };

    std::optional<RenderedSprite> Shadow, Subject;

    /// A number as an invisible pixel: whole ones up to 127, then two more bytes behind the point.
    using Color32 = std::array<std::uint8_t, 4>;
    static Color32 FloatToColor32(float number);
    static float Color32ToFloat(const Color32& color);
    struct TileOffset {
        Base::Vector2 scale, offset;
    };
    /// What ImageForFile() wrote, of an image as its file has it; nothing where it is too small for that.
    static std::optional<TileOffset> ReadTileOffsetFromTexture2D(const Engine::Texture& image);
};

} // namespace QuonMinigames
