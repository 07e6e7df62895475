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
enum class PaintKind : std::uint8_t { Burnt, Bands, Prints, Strokes };
constexpr std::size_t PaintKinds = 4;
/// By kind; none where nothing was painted.
using Paintings = std::array<std::shared_ptr<Engine::Texture>, PaintKinds>;

/// What is painted on a pot in one layer, as a picture: once around from left to right, upwards from bottom to top.
/// What goes beyond one side comes in at the other.
class PaintLayer {
public:
    explicit PaintLayer(int width = 1024, int height = 1024);
    /// Goes on with one that was begun before.
    explicit PaintLayer(std::shared_ptr<Engine::Texture> begun) : picture(std::move(begun)), isUsed(true) { Keep(); }

    const std::shared_ptr<Engine::Texture>& Picture() const { return picture; }

    /// A line between two points with a round brush, which is that large to each side. All in shares of the picture.
    /// `run` is how far the brush has come since it was put down, in brush heights; its bristles leave marks along it.
    void DrawStroke(Base::Vector2 from, Base::Vector2 to, Base::Vector2 halfSize, Base::Color color, float run);

    /// How a picture fills a band: what it is multiplied by, how often it goes around, and which part of its height is
    /// shown.
    struct Pattern {
        const Engine::Texture* texture = nullptr; // none: plain
        Base::Color color;
        int repeats = 1;
        float bottom = 0, height = 1;
        /// Only this part of the way around.
        float start = 0, end = 1;
        /// Begins so far beside the seam, in its own widths.
        float shift = 0;
    };
    void DrawBand(float fromV, float toV, const Pattern& pattern);
    /// Makes a band bright, until it is restored.
    void Highlight(float fromV, float toV);

    /// Somebody has painted on it.
    bool IsUsed() const { return isUsed; }
    /// The share of a band that is painted over by now.
    float Coverage(float fromV, float toV) const;

    /// Remembers everything as it is now, and brings it back in a band.
    void Keep();
    void Restore(float fromV = 0, float toV = 1);

private:
    struct Rows {
        int first, count;
    };
    Rows RowsOf(float fromV, float toV) const;

    std::shared_ptr<Engine::Texture> picture;
    std::vector<std::uint8_t> kept;
    bool isUsed = false;
};

} // namespace QuonMinigames::Potter
