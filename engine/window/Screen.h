#pragma once

#include "base/Math.h"
#include "base/Signal.h"

#include <cstdint>

namespace Engine {

enum class Orientation : std::uint8_t { Portrait, Landscape };

/// What the game knows of the screen it is shown on. The window reports its own; tests set what they like.
class Screen {
public:
    Base::Vector2 Size() const { return size; }
    Orientation GetOrientation() const { return size.x > size.y ? Orientation::Landscape : Orientation::Portrait; }
    float DotsPerInch() const { return dotsPerInch; }
    /// What no notch and no system bar covers, in pixels from the lower left corner.
    Base::Rect SafeArea() const { return safeArea; }

    /// Raised at once when one of them changes.
    Base::Signal<> Changed;

    /// The safe area becomes the whole screen.
    void SetSize(Base::Vector2 value);
    void SetDotsPerInch(float value);
    void SetSafeArea(Base::Rect value);
    /// The game draws so many times fewer pixels, each way, than the display has: all sizes here are those of the game.
    void SetDownScale(float value);
    Base::Vector2 OnDisplay() const { return size * downScale; }
    /// Of so many pixels of the display.
    Base::Vector2 Drawn(Base::Vector2 onDisplay) const;

    /// Frames in a second that the game wants at most; 0 is what the display can show.
    int frameRate = 60;

private:
    void Tell();

    Base::Vector2 size{1125, 2436};
    Base::Rect safeArea{0, 0, 1125, 2436};
    float dotsPerInch = 460, downScale = 1;
};

} // namespace Engine
