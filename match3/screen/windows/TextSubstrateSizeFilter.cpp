/*
 * Sets a text, measures it and resizes the rectangle around it in the dimensions that follow the
 * text; the others keep their size.
 */
#include "match3/screen/windows/TextSubstrateSizeFilter.h"

#include "engine/scene/SceneObject.h"
#include "engine/text/Text.h"

#include <algorithm>

namespace Puzzle::Match3 {

void TextSubstrateSizeFilter::Describe(Base::Fields& f) {
    FIELDS(f, textComponent, controlAxes, padding, smallest, widestText);
}

void TextSubstrateSizeFilter::SetTextAndResize(const std::string& text,
                                               const std::function<void(Base::Vector2)>& resized) {
    textComponent->SetText(text);
    Engine::RectTransform& rect = *Object().Rectangle();
    const bool followsWidth = controlAxes == Mode::Horizontal || controlAxes == Mode::Both;
    const bool followsHeight = controlAxes == Mode::Vertical || controlAxes == Mode::Both;
    // A fixed width limits the text instead: a rectangle of 300 with a padding of 20 leaves 280
    // for a line.
    const float maxTextWidth = followsWidth ? widestText : rect.Width() - padding.x;
    const Base::Vector2 preferredSize = textComponent->PreferredSize(maxTextWidth) + padding;
    // The minimum includes the padding: text 50 + padding 20 with a smallest of 100 gives 100.
    rect.SetSize({followsWidth ? std::max(preferredSize.x, smallest.x) : rect.Width(),
                  followsHeight ? std::max(preferredSize.y, smallest.y) : rect.Height()});
    if (resized) resized(rect.Size());
}

} // namespace Puzzle::Match3
