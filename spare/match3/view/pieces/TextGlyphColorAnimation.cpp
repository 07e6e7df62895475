#include "spare/match3/view/pieces/TextGlyphColorAnimation.h"

#include "engine/text/Text.h"

namespace Puzzle::Match3 {

TextGlyphColorAnimation::TextGlyphColorAnimation(const ColorAnimationSettings& settings,
                                                 const std::vector<Engine::Text*>& all)
    : settings(settings) {
    for (Engine::Text* text : all) controls.push_back({text, text->GetColor()});
}

void TextGlyphColorAnimation::Execute(Time time) {
    const float share = static_cast<float>(time.Milliseconds) / static_cast<float>(settings.duration);
    for (const Colored& each : controls)
        if (each.text) each.text->SetColor(settings.At(share, each.text->GetColor()));
}

void TextGlyphColorAnimation::OnCancel() {
    for (const Colored& each : controls)
        if (each.text) each.text->SetColor(each.initial);
}

} // namespace Puzzle::Match3
