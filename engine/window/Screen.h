#pragma once

#include "base/Math.h"
#include "base/Signal.h"

#include <cstdint>

namespace Engine {

enum class Orientation : std::uint8_t { Portrait, Landscape };

/// Size and other properties of the screen. The window sets them; tests set what they need.
class Screen {
public:
    Base::Vector2 Size() const { return size; }
    Orientation GetOrientation() const { return size.x > size.y ? Orientation::Landscape : Orientation::Portrait; }
    float DotsPerInch() const { return dotsPerInch; }
    /// Area that no notch and no system bar covers, in pixels from the lower left corner.
    Base::Rect SafeArea() const { return safeArea; }

    /// Raised at once when the size, the dots per inch or the safe area has changed.
    Base::Signal<> Changed;

    /// Also makes the whole screen the safe area.
    void SetSize(Base::Vector2 value);
    void SetDotsPerInch(float value);
    void SetSafeArea(Base::Rect value);
    /// Lets the game draw fewer pixels than the display has: both sides are divided by this. All other sizes here are
    /// in the game's pixels.
    void SetDownScale(float value);
    /// Size in pixels of the display.
    Base::Vector2 DisplaySize() const { return size * downScale; }
    /// Converts a size in pixels of the display to pixels of the game.
    Base::Vector2 ToGamePixels(Base::Vector2 displaySize) const;

    /// Maximum number of frames per second; 0 = as many as the display can show.
    int frameRate = 60;

private:
    void RaiseChanged();

    Base::Vector2 size{1125, 2436};
    Base::Rect safeArea{0, 0, 1125, 2436};
    float dotsPerInch = 460, downScale = 1;
};

} // namespace Engine
