#pragma once

#include "base/Curve.h"
#include "engine/ui/Graphic.h"
#include "match3/view/board/TilemapColorAnimation.h"

#include <optional>
#include <vector>

namespace Puzzle::Match3 {

/// Darkens the screen but for some holes, and can hold back the touches beside them.
class FadePresenter final : public Engine::Graphic {
public:
    /// Holes open when the fade has ended, or at once.
    enum class Touches { Pass, OnlyInHoles, InHolesAtOnce, None };
    struct Hole {
        Base::Rect area; // in its own space
        float cornerRadius = 0;

        friend bool operator==(const Hole&, const Hole&) = default;
    };

    /// Raised for every touch while it is there, wherever that has gone.
    Base::Signal<bool /*isBesideHoles*/> FadeClick;
    Base::Signal<> FadeInFinished, FadeOutFinished;

    void FadeIn(bool atOnce = false);
    /// When it has already gone, nobody is told.
    void FadeOut();
    /// At once.
    void Dispose();

    void SetTouches(Touches value) { touches = value; }

    /// Corners where two of them meet at an edge are not rounded, so that together they look like one. With a
    /// `maskSpeed` they open, and glide to their new places, unless they are to be there at once.
    void SetHoles(std::vector<Hole> value, bool atOnce = false);
    /// They become as dark as all else, or bright again, in the time of a fade; at once while nothing is dark.
    void ShutHoles(bool areShut);
    static constexpr float CellCornerRadius = 26; // in units of the canvas
    /// From one corner to the opposite one, in the world; smaller by a margin.
    Hole HoleAt(Base::Vector2 low, Base::Vector2 high, float cornerRadius, float margin = 0) const;

    bool IsAt(Base::Vector2 point) const override;
    void Describe(Base::Fields& f) override;

protected:
    void Update() override;
    void Build(std::vector<Part>& parts) const override;

private:
    void Start(bool isIn);
    const std::optional<ColorAnimationSettings>& Colors() const { return isIn ? fadeIn : fadeOut; }
    float Duration() const;
    void ShowFade();
    void MoveHoles(float seconds);
    void AddCorner(Engine::Shape& shape, Base::Vector2 corner, Base::Vector2 inwards, float radius,
                   Base::Color dark) const;

    Base::Curve fadeCurve = Base::Curve::Linear();
    float fadeDuration = 0.5f;            // in seconds
    std::optional<float> fadeOutDuration; // when it goes in another time than it comes
    /// Changes its colour in place of that.
    std::optional<ColorAnimationSettings> fadeIn, fadeOut;

    float maskSpeed = 0; // which part of the way that is left it goes in a second; 0: all of it at once
    bool holesBeginInMiddle = false; // of the whole; else each opens from its own

    std::vector<Hole> holes, drawn; // drawn ones may still be on their way
    bool areShut = false;
    float shut = 0; // how much of that is seen
    Touches touches = Touches::Pass;
    bool isFading = false, isIn = false;
    float time = 0;                        // since the fade began
    std::optional<Base::Color> wholeColor; // that it has between fades
};

} // namespace Puzzle::Match3
