#pragma once

#include "base/EnumNames.h"
#include "minigames/painting/Canvas.h"

namespace QuonMinigames::StringPull {

/// How the colour of a string thins out on its way.
enum class AlphaMode : std::uint8_t { Const, Linear, Hyperbolic };
ENUM_NAMES(AlphaMode, Const, Linear, Hyperbolic);

struct DrawingConfig {
    float startAlpha = 1;
    AlphaMode alphaMode = AlphaMode::Hyperbolic;
    /// After so many units half of it is left.
    float halfAlphaDistance = 40;
    /// How fast it soaks into the canvas: ten times as many units a second.
    float spreadingSpeed = 3;

    float AlphaAfter(float path) const;
    void Describe(Base::Fields& f);
};

/// Lets a string leave its colour on a canvas: where it lies, and wherever it is drawn across.
class DrawingController {
public:
    /// One colour for each corner of the string.
    DrawingController(const DrawingConfig& config, PaintingMinigames::Canvas& canvas,
                      const std::vector<Base::Color>& colors, float ropeRadius);

    /// Corners in the world, and which parts between them lie on the canvas.
    void UpdateCorners(const std::vector<Base::Vector3>& corners, const std::vector<bool>& isSegmentLaying);

private:
    /// Where a corner has just come from, with the colours on the way.
    struct CornerData {
        std::vector<Base::Vector2> positions; // in the painting
        std::vector<Base::Color> colors;
        Base::Vector2 pivot; // by which the last bend was drawn
        Base::Color color;
        float path = 0;
        bool wasMoved = false;   // before that
        bool wasChanged = false; // in this movement

        void SetPositions(int segmentCount, Base::Vector2 start, Base::Vector2 end, Base::Color endColor,
                          Base::Vector2 newPivot);
        void GoOn(Base::Vector2 start, Base::Vector2 end, Base::Color endColor, int segmentCount);
    };
    void SetInitialPositions(const std::vector<Base::Vector2>& now, std::size_t index, std::size_t before,
                             std::size_t next);
    void Follow(CornerData& corner, Base::Vector2 now) const;
    void Draw(const std::vector<bool>& isSegmentLaying);
    Base::Vector2 InUnits(Base::Vector2 way) const;

    const DrawingConfig config;
    PaintingMinigames::Canvas& canvas;
    const float ropeRadius;
    std::vector<CornerData> cornersData;
    bool isCompletelyPlaced = false;
};

} // namespace QuonMinigames::StringPull
