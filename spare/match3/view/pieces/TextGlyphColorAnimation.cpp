/*
 * Recolours a set of texts step by step from the elapsed time, and can put their first colours
 * back.
 */
#include "spare/match3/view/pieces/TextGlyphColorAnimation.h"

#include "engine/text/Text.h"

namespace Puzzle::Match3 {

TextGlyphColorAnimation::TextGlyphColorAnimation(const ColorAnimationSettings& settings,
                                                 const std::vector<Engine::Text*>& texts)
    : settings(settings) {
    // The texts must not be null here. Their colours are read now, before the first step changes
    // them.
    for (Engine::Text* text : texts) controls.push_back({text, text->GetColor()});
}

void TextGlyphColorAnimation::Execute(Time time) {
    // 50 ms of a duration of 200 give 0.25.
    const float progress = static_cast<float>(time.Milliseconds) / static_cast<float>(settings.duration);
    for (const Colored& control : controls)
        if (control.text) control.text->SetColor(settings.At(progress, control.text->GetColor()));
}

void TextGlyphColorAnimation::OnCancel() {
    for (const Colored& control : controls)
        if (control.text) control.text->SetColor(control.initial);
}

} // namespace Puzzle::Match3
