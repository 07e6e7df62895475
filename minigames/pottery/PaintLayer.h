#pragma once

#include "base/Math.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace Engine {
class Texture;
}

namespace QuonMinigames::Potter {

/// What is painted on a pot, as a picture: once around from left to right, upwards from bottom to top. What goes beyond
/// one side comes in at the other.
class PaintLayer {
public:
    explicit PaintLayer(int width = 1024, int height = 1024);
    /// Goes on with one that was begun before.
    explicit PaintLayer(std::shared_ptr<Engine::Texture> begun) : picture(std::move(begun)) { Keep(); }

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
    };
    void DrawBand(float fromV, float toV, const Pattern& pattern);
    /// Makes a band bright, until it is restored.
    void Highlight(float fromV, float toV);

    /// The share of a band that is painted over by now.
    float Coverage(float fromV, float toV) const;

    /// Remembers everything as it is now, and brings it back in a band or as a whole.
    void Keep();
    void Keep(std::vector<std::uint8_t> earlier) { kept = std::move(earlier); }
    const std::vector<std::uint8_t>& Kept() const { return kept; }
    void Restore(float fromV = 0, float toV = 1);

private:
    struct Rows {
        int first, count;
    };
    Rows RowsOf(float fromV, float toV) const;

    std::shared_ptr<Engine::Texture> picture;
    std::vector<std::uint8_t> kept;
};

} // namespace QuonMinigames::Potter
