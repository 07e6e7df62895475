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

/// What lies over what on a piece, from the wood outwards. Each step has its own layer, so that the player can change
/// one and keep the others.
enum class PaintKind : std::uint8_t { Burnt, Bands, Strokes, Prints };
constexpr std::size_t PaintKinds = 4;

/// Once around a piece from left to right, upwards from bottom to top: the paint, and how that shines; red is how
/// glossy it is, green how much of a metal. None where nothing was painted, or nothing that shines.
struct Painting {
    std::shared_ptr<Engine::Texture> paint, shine;
};
/// By kind.
using Paintings = std::array<Painting, PaintKinds>;

/// What a brush or a stencil leaves. Any picture may be missing: then it is plain, all there, and dull.
struct PaintLook {
    Base::Color color;
    std::shared_ptr<Engine::Texture> texture, mask, shine;
};

/// What is painted on a pot in one layer. What goes beyond one side comes in at the other.
class PaintLayer {
public:
    explicit PaintLayer(int width = 1024, int height = 1024);
    /// Goes on with one that was begun before.
    explicit PaintLayer(Painting begun) : pictures(std::move(begun)), isUsed(true) { Keep(); }

    const Painting& Pictures() const { return pictures; }

    /// A brush: it is that large to each side, and wears out its paint over so many times its own height beyond the
    /// ends of a stroke. Of its mask the left side is the stroke, the right one its end; without one it is round.
    struct Brush {
        PaintLook look;
        Base::Vector2 halfSize;
        float cap = 1;
    };
    /// It is put down: until the next time each place gets its paint once, however long the brush rests there. Without
    /// that paint gathers.
    void BeginStroke();
    /// A line between two points, in shares of the picture. `run` is how far the brush has come since it was put down,
    /// in brush heights; its bristles leave marks along it.
    void DrawStroke(Base::Vector2 from, Base::Vector2 to, const Brush& brush, float run);

    /// How a look fills a band: how often it goes around, and which part of its height is shown.
    struct Pattern {
        PaintLook look;
        int repeats = 1;
        float bottom = 0, height = 1;
        /// Only this part of the way around.
        float start = 0, end = 1;
        /// Begins so far beside the seam, in its own widths.
        float shift = 0;
    };
    void DrawBand(float fromV, float toV, const Pattern& pattern);
    /// Lays a colour over a band, until that is restored.
    void Highlight(float fromV, float toV, Base::Color color);

    /// Somebody has painted on it.
    bool IsUsed() const { return isUsed; }
    /// The share of a band that is painted over by now.
    float Coverage(float fromV, float toV) const;

    /// Remembers everything as it is now, and brings it back in a band.
    void Keep();
    void Restore(float fromV = 0, float toV = 1);
    /// It will not be asked for again.
    void Forget() { kept = {}, keptShine = {}, covered = {}; }

private:
    struct Rows {
        int first, count;
    };
    Rows RowsOf(float fromV, float toV) const;
    /// What is still to come on a pixel that is to be covered so much.
    float Missing(std::size_t pixel, float cover);
    /// The pixels of both pictures in these rows; the second may be none.
    struct Pixels {
        std::uint8_t *paint, *shine;
    };
    Pixels Change(const Rows& rows, const PaintLook& look);

    Painting pictures;
    std::vector<std::uint8_t> kept, keptShine;
    std::vector<std::uint8_t> covered; // how much this stroke has covered each pixel
    bool isUsed = false;
};

} // namespace QuonMinigames::Potter
