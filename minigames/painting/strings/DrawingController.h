#pragma once

#include "base/EnumNames.h"
#include "minigames/painting/Canvas.h"

namespace QuonMinigames::StringPull {

/// How the colour that a string leaves gets weaker the further the string is pulled.
enum class AlphaMode : std::uint8_t { Const, Linear, Hyperbolic };
ENUM_NAMES(AlphaMode, Const, Linear, Hyperbolic);

struct DrawingConfig {
    float startAlpha = 1;
    AlphaMode alphaMode = AlphaMode::Hyperbolic;
    /// Distance in units after which half of the colour is left.
    float halfAlphaDistance = 40;
    /// How fast the colour soaks into the canvas, in tens of units per second.
    float spreadingSpeed = 3;

    float AlphaAfter(float path) const;
    void Describe(Base::Fields& f);
};

/// Draws the colour that a string leaves on a canvas: where it lies, and where it is pulled across.
class DrawingController {
public:
    /// `colors` has one colour for each corner of the string.
    DrawingController(const DrawingConfig& config, PaintingMinigames::Canvas& canvas,
                      const std::vector<Base::Color>& colors, float ropeRadius);

    /// Draws what has changed. `corners` are in the world; `isSegmentLaying` says which parts between them lie on the
    /// canvas.
    void UpdateCorners(const std::vector<Base::Vector3>& corners, const std::vector<bool>& isSegmentLaying);

private:
    /// Last movement of a corner, with the colours on its way.
    struct CornerData {
        std::vector<Base::Vector2> positions; // in the painting
        std::vector<Base::Color> colors;
        Base::Vector2 pivot; // control point of the last bend
        Base::Color color;
        float path = 0;
        bool wasMoved = false;   // before this movement
        bool wasChanged = false; // in this movement

        void SetPositions(int segmentCount, Base::Vector2 start, Base::Vector2 end, Base::Color endColor,
                          Base::Vector2 newPivot);
        void ExtendTo(Base::Vector2 start, Base::Vector2 end, Base::Color endColor, int segmentCount);
    };
    void SetInitialPositions(const std::vector<Base::Vector2>& positions, std::size_t index, std::size_t previous,
                             std::size_t next);
    void Follow(CornerData& corner, Base::Vector2 position) const;
    void Draw(const std::vector<bool>& isSegmentLaying);
    Base::Vector2 InUnits(Base::Vector2 offset) const;

    const DrawingConfig config;
    PaintingMinigames::Canvas& canvas;
    const float ropeRadius;
    std::vector<CornerData> cornersData;
    bool isCompletelyPlaced = false;
};

} // namespace QuonMinigames::StringPull
