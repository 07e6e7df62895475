#pragma once

#include "base/Math.h"

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

namespace Engine {
class Texture;
}

namespace QuonMinigames::Potter {

/// Layers of paint, from the lowest to the topmost. Each painting step has its own, so that the player can change one
/// and keep the others.
enum class PaintKind : std::uint8_t { Burnt, Bands, Strokes, Prints };
constexpr std::size_t PaintKinds = 4;

/// Textures of a layer; x goes once around the piece, y from its foot upwards. In `shine`, red is glossiness, green
/// metal and blue relief. Null if nothing was painted, or nothing that shines.
struct Painting {
    std::shared_ptr<Engine::Texture> paint, shine;
};
/// Indexed by PaintKind.
using Paintings = std::array<Painting, PaintKinds>;

/// Look of a stroke or a print. Without `texture` the paint is plain, without `mask` fully opaque, and without `shine`
/// dull and flat.
struct PaintLook {
    Base::Color color;
    std::shared_ptr<Engine::Texture> texture, mask, shine;
};

/// One layer of paint. Strokes that leave the texture at its left or right side continue at the other one.
class PaintLayer {
public:
    PaintLayer(int width, int height);
    /// Continues a layer that was painted earlier.
    explicit PaintLayer(Painting begun) : textures(std::move(begun)), isUsed(true) { Keep(); }

    const Painting& Textures() const { return textures; }

    /// Brush of a stroke. `halfSize` is in fractions of the texture. If the look has a mask, the ends of a stroke are
    /// `cap` times as long as `halfSize`, and shaped by the mask (see PotterBrushAsset). Otherwise the brush is round.
    struct Brush {
        PaintLook look;
        Base::Vector2 halfSize;
        float cap = 1;
    };
    /// Begins a stroke, which covers each place only once, however long the brush stays there. If this is never called,
    /// the paint accumulates.
    void BeginStroke();
    /// Draws a line between two points, in fractions of the texture. `strokeLength` is how far the brush has
    /// moved since the stroke began, in halves of its height: texture and bristle marks continue from there.
    void DrawStroke(Base::Vector2 from, Base::Vector2 to, const Brush& brush, float strokeLength);

    /// How a look fills a band. `repeats`: how often it goes around. `bottom` and `height`: visible part of the
    /// texture.
    struct Pattern {
        PaintLook look;
        int repeats = 1;
        float bottom = 0, height = 1;
        /// Part of the way around that is painted, from 0 to 1.
        float start = 0, end = 1;
        /// Offset of the texture from the seam, in widths of one repeat.
        float shift = 0;
    };
    void DrawBand(float fromV, float toV, const Pattern& pattern);
    /// Lays a colour over a band, until Restore() is called for it.
    void Highlight(float fromV, float toV, Base::Color color);

    /// Returns true if anything was ever painted on this layer.
    bool IsUsed() const { return isUsed; }
    /// Returns the fraction of a band that is covered with paint.
    float Coverage(float fromV, float toV) const;

    /// Keep() remembers the current paint; Restore() brings it back in one band.
    void Keep();
    void Restore(float fromV = 0, float toV = 1);
    /// Frees the memory of Keep() and BeginStroke().
    void Forget() { kept = {}, keptShine = {}, covered = {}; }

private:
    struct Rows {
        int first, count;
    };
    Rows RowsOf(float fromV, float toV) const;
    /// Marks a pixel as covered by the current stroke, from 0 to 1. Returns the alpha of the paint that it still needs.
    float AddCover(std::size_t pixel, float cover);
    /// Pixels of both textures in some rows, to be changed; `shine` may be null.
    struct Pixels {
        std::uint8_t *paint, *shine;
    };
    Pixels ChangePixels(const Rows& rows, const PaintLook& look);

    Painting textures;
    std::vector<std::uint8_t> kept, keptShine;
    std::vector<std::uint8_t> covered; // by the current stroke, for each pixel
    bool isUsed = false;
};

} // namespace QuonMinigames::Potter
