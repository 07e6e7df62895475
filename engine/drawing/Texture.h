#pragma once

#include "base/EnumNames.h"
#include "engine/content/AssetField.h"

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

namespace Engine {

/// Picture to draw with. Its rows go from bottom to top, and its colours are multiplied by alpha. It can be made
/// without a graphics context: its pixels are sent to the graphics device when it is first drawn.
class Texture {
public:
    /// Alpha has one byte for each pixel, and is drawn white. A Target gets its content only by being drawn into: its
    /// pixels are on the graphics device, and undefined at first. Blocks are compressed pixels (see OpenBlocksFile()),
    /// which stay in their file until they are drawn.
    enum class Format : std::uint8_t { Rgba, Alpha, Target, Blocks };

    static constexpr int LargestSide = 8192;

    /// How the device stores a Target. Must be set before anything is drawn into it.
    struct Surface {
        enum class Colors : std::uint8_t { Rgba8, Rgba4, Rgb5A1 };
        friend ENUM_NAMES(Colors, Rgba8, Rgba4, Rgb5A1);
        Colors colors = Colors::Rgba8;
        int depthBits = 24;   // 24: with a stencil for masks; 16: without; 0: meshes do not hide each other
        int mipmapLevels = 1; // above 1 for targets that are shown small
    } surface;

    /// The pixels are transparent at first.
    Texture(int width, int height, Format format = Format::Rgba);
    Texture(const Texture&) = delete;
    ~Texture();

    /// Size of the pixels of all textures in main memory, in bytes.
    static std::size_t Memory();

    const int width, height;
    const Format format;
    std::string name; // of Blocks: path of their file

    /// `smooth`: pixels are blended when they are drawn larger or smaller. `repeats`: the texture starts again beyond
    /// its edges; otherwise its last pixels go on.
    bool smooth = true, repeats = false;

    Base::Vector2 Size() const { return {float(width), float(height)}; }
    int BytesPerPixel() const { return format == Format::Rgba ? 4 : 1; }

    const std::vector<std::uint8_t>& Pixels() const { return pixels; }
    /// Returns the pixels to be changed. The change is visible when the texture is next drawn.
    std::span<std::uint8_t> ChangePixels();
    /// Like ChangePixels(), for some rows only, which is cheaper.
    std::span<std::uint8_t> ChangeRows(int first, int count);

    /// `color` is not multiplied by alpha. Points outside the texture are ignored.
    void SetPixel(int x, int y, Base::Color color);
    Base::Color Pixel(int x, int y) const;

private:
    friend class GraphicsDevice;

    std::vector<std::uint8_t> pixels;
    mutable int changedFrom = 0, changedTo; // rows that must still be sent to the device
    mutable std::shared_ptr<void> onDevice; // counterpart on the graphics chip, which is freed with the texture
};

} // namespace Engine

template <>
struct Base::Detail::FieldTypeFor<std::shared_ptr<Engine::Texture>> : Engine::AssetField<Engine::Texture> {};
