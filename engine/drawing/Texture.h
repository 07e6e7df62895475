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

/// A picture to draw with. Its rows run from the bottom up and its colours are multiplied by alpha. It needs no
/// graphics context: whoever draws it first takes the pixels there.
class Texture {
public:
    /// Alpha keeps one byte a pixel and draws as white. Of a target, which is only drawn into, the device has
    /// all the pixels; at first they may be any. Blocks stay in their file until the device wants them.
    enum class Format : std::uint8_t { Rgba, Alpha, Target, Blocks };

    static constexpr int LargestSide = 8192;

    /// How much the device keeps of a target. Say so before anybody draws into it.
    struct Surface {
        enum class Colors : std::uint8_t { Rgba8, Rgba4, Rgb5A1 };
        friend ENUM_NAMES(Colors, Rgba8, Rgba4, Rgb5A1);
        Colors colors = Colors::Rgba8;
        int depthBits = 24; // with a stencil for masks; 16: without one; 0: nothing that is drawn hides anything
        int steps = 1;      // smaller copies, itself included, for when it is shown small
    } surface;

    /// Transparent.
    Texture(int width, int height, Format format = Format::Rgba);
    Texture(const Texture&) = delete;
    ~Texture();

    /// What the pixels of all textures take in main memory, in bytes.
    static std::size_t Memory();

    const int width, height;
    const Format format;
    std::string name; // of blocks: the path of their file

    /// Between its pixels: blended, or hard-edged. Beyond its edges: again, or the last pixel goes on.
    bool smooth = true, repeats = false;

    Base::Vector2 Size() const { return {float(width), float(height)}; }
    int BytesPerPixel() const { return format == Format::Rgba ? 4 : 1; }

    const std::vector<std::uint8_t>& Pixels() const { return pixels; }
    /// To write to; the change is seen the next time the texture is drawn.
    std::span<std::uint8_t> ChangePixels();
    /// The same when only these rows will be written to.
    std::span<std::uint8_t> ChangeRows(int first, int count);

    /// A colour that is not multiplied by its alpha. Nothing happens outside the picture.
    void SetPixel(int x, int y, Base::Color color);
    Base::Color Pixel(int x, int y) const;

private:
    friend class GraphicsDevice;

    std::vector<std::uint8_t> pixels;
    mutable int changedFrom = 0, changedTo; // rows that the device does not have yet
    mutable std::shared_ptr<void> onDevice; // releases what the device made of it
};

} // namespace Engine

template <>
struct Base::Detail::FieldTypeFor<std::shared_ptr<Engine::Texture>> : Engine::AssetField<Engine::Texture> {};
