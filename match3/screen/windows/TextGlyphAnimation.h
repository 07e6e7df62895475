#pragma once

#include "base/Curve.h"
#include "base/Signal.h"
#include "engine/scene/Component.h"

#include <string>
#include <vector>

namespace Engine {
class Text;
struct LetterPose;
struct TextLetter;
} // namespace Engine

namespace Puzzle::Match3 {

/// Animates the letters of the Text on the same object: they appear one after the other, move while they are visible,
/// and disappear in the same order. They can also stand on an arc.
class TextGlyphAnimation final : public Engine::Component {
public:
    /// Difference of a letter from its state at rest, by seconds since the letter's animation began.
    struct CharCurve {
        Base::Curve Offset = Base::Curve::Constant(0); // distance away from `center`
        Base::Curve Rotate = Base::Curve::Constant(0); // degrees
        Base::Curve Scale = Base::Curve::Constant(1), Alpha = Base::Curve::Constant(1);
        Base::Curve Red = Base::Curve::Constant(1), Green = Base::Curve::Constant(1), Blue = Base::Curve::Constant(1);

        /// Seconds until all curves are constant.
        float Duration() const;
        void Describe(Base::Fields& f);
    };
    struct Arc {
        float radius = 0; // 0 = no arc
        float arcDegrees = 90, angularOffset = -90;
        int maxDegreesPerLetter = 360;

        void Describe(Base::Fields& f);
    };

    /// Starts the animation from the beginning, if it runs by itself. Also happens whenever the text changes.
    void ForceRebuild();
    void Hide();

    void Describe(Base::Fields& f) override;

protected:
    void Enabled() override;
    void LateUpdate() override;
    void Disabled() override;

private:
    void Rebuild(Engine::Text& text);
    Engine::LetterPose PlaceOnArc(Engine::Text& text, const Engine::TextLetter& letter) const;

    // --- set by designers
    Base::Vector2 center;
    CharCurve show;             // first second of a letter
    CharCurve idle;             // after the first second
    CharCurve hide;             // on top of the other two, after Hide()
    float showInterval = 0.04f; // seconds between two letters
    float hideInterval = 0.02f;
    Arc arc;
    /// True: both times below run with the clock. False: others set them, such as an animation clip.
    bool runsByItself = false;
    float time = 0, timeCollapse = 0; // seconds since the first letter began to appear, or to disappear

    std::string shownText;
    std::vector<Base::Color> colors; // of the letters without animation, four for each
    float restsAfter = 0;            // nothing changes once time + timeCollapse is larger
    bool isHiding = false;
    Base::Connection changes;
};

} // namespace Puzzle::Match3
