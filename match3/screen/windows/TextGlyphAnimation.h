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

/// The letters of the text beside it come one after the other, move while they stand there, and go the same way. They
/// may stand on an arc.
class TextGlyphAnimation final : public Engine::Component {
public:
    /// How a letter differs from itself at rest, over its own seconds.
    struct CharCurve {
        Base::Curve Offset = Base::Curve::Constant(0); // away from the centre
        Base::Curve Rotate = Base::Curve::Constant(0); // degrees
        Base::Curve Scale = Base::Curve::Constant(1), Alpha = Base::Curve::Constant(1);
        Base::Curve Red = Base::Curve::Constant(1), Green = Base::Curve::Constant(1), Blue = Base::Curve::Constant(1);

        /// The same from then on.
        float Duration() const;
        void Describe(Base::Fields& f);
    };
    struct Arc {
        float radius = 0; // none
        float arcDegrees = 90, angularOffset = -90;
        int maxDegreesPerLetter = 360;

        void Describe(Base::Fields& f);
    };

    /// They come anew. When the text changes they do so by themselves.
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

    // --- what the designer sets
    Base::Vector2 center;
    CharCurve show;             // in the first second of each letter
    CharCurve idle;             // from then on
    CharCurve hide;             // on top of these, once they are to go
    float showInterval = 0.04f; // from one letter to the next
    float hideInterval = 0.02f;
    Arc arc;
    /// With the clock. Else somebody else, such as a clip, sets the two times below.
    bool runsByItself = false;
    float time = 0, timeCollapse = 0; // seconds since the first letter began to come, and to go

    std::string shownText;
    std::vector<Base::Color> colors; // of the letters as they were laid out, four of each
    float restsAfter = 0;            // seconds without a change
    bool isHiding = false;
    Base::Connection changes;
};

} // namespace Puzzle::Match3
