#pragma once

#include "base/Curve.h"
#include "engine/ui/Graphic.h"
#include "match3/view/board/TilemapColorAnimation.h"

#include <optional>
#include <vector>

namespace Puzzle::Match3 {

/// Dims the screen except for some holes, and can block touches outside of them.
class FadePresenter final : public Engine::Graphic {
public:
    /// Which touches reach the game. OnlyInHoles: in holes, once the fade has ended. InHolesAtOnce: in holes, even
    /// during the fade.
    enum class Touches { Pass, OnlyInHoles, InHolesAtOnce, None };
    struct Hole {
        Base::Rect area; // in the space of this object
        float cornerRadius = 0;

        friend bool operator==(const Hole&, const Hole&) = default;
    };

    /// Raised for each touch while this object is active, even if it blocks the touch; not for touches of windows over
    /// the game.
    Base::Signal<bool /*isBesideHoles*/, bool /*isBlocked*/> FadeClick;
    Base::Signal<> FadeInFinished, FadeOutFinished;

    /// `seconds` replaces the duration that the template sets.
    void FadeIn(bool atOnce = false, std::optional<float> seconds = {});
    /// Does nothing if the dimming is not visible; FadeOutFinished is not raised then.
    void FadeOut();
    /// Hides the dimming at once, and removes all holes.
    void Dispose();

    void SetTouches(Touches value) { touches = value; }

    /// Holes that share an edge look like one: corners where they meet are not rounded. With a `maskSpeed`, holes open
    /// and move gradually unless `atOnce` is true.
    void SetHoles(std::vector<Hole> value, bool atOnce = false);
    /// True: dims the holes as well. False: makes them bright again. This takes as long as a fade, but happens at once
    /// while the dimming is not visible.
    void SetHolesShut(bool areShut);
    static constexpr float CellCornerRadius = 26; // in units of the canvas
    /// Returns a hole between two opposite corners in the world, which is smaller by `margin` on each side.
    Hole HoleAt(Base::Vector2 low, Base::Vector2 high, float cornerRadius, float margin = 0) const;

    bool IsAt(Base::Vector2 point) const override;
    void Describe(Base::Fields& f) override;

protected:
    void Update() override;
    void Build(std::vector<Part>& parts) const override;

private:
    /// Rounded corner of the bright area.
    struct Corner {
        Base::Vector2 position, inwards; // `inwards` leads into the hole: 1 or -1 on both axes
        float radius;
    };

    void StartFade(bool isIn);
    void ReportTouch(Base::Vector2 screenPoint);
    const std::optional<ColorAnimationSettings>& Colors() const { return isIn ? fadeIn : fadeOut; }
    float Duration() const;
    void ShowFade();
    void MoveHoles(float seconds);
    std::vector<Corner> FindCorners() const;
    static void AddCorner(Engine::Shape& shape, const Corner& corner, Base::Color cornerColor);

    Base::Curve fadeCurve = Base::Curve::Linear();
    float fadeDuration = 0.5f;            // seconds
    std::optional<float> fadeOutDuration; // none: as fadeDuration
    /// If set, these change the colour, in place of the curve and the durations above.
    std::optional<ColorAnimationSettings> fadeIn, fadeOut;

    float maskSpeed = 0;             // fraction of the remaining distance that holes move in a second; 0 = at once
    bool holesBeginInMiddle = false; // true: all open from the middle of this object; false: each from its own

    std::vector<Hole> holes, drawnHoles; // `drawnHoles` move towards `holes`
    bool areShut = false;
    float shutProgress = 0; // of SetHolesShut(), from 0 to 1
    Touches touches = Touches::Pass;
    bool isFading = false, isIn = false;
    float time = 0;                       // seconds since the fade began
    std::optional<float> customDuration;  // of the last FadeIn()
    std::optional<Base::Color> baseColor; // colour between fades
};

} // namespace Puzzle::Match3
