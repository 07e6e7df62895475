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
    Engine::RectTransform& own = *Object().Rectangle();
    const bool followsWidth = controlAxes == Mode::Horizontal || controlAxes == Mode::Both;
    const bool followsHeight = controlAxes == Mode::Vertical || controlAxes == Mode::Both;
    const float widest = followsWidth ? widestText : own.Width() - padding.x;
    const Base::Vector2 wanted = textComponent->PreferredSize(widest) + padding;
    own.SetSize({followsWidth ? std::max(wanted.x, smallest.x) : own.Width(),
                 followsHeight ? std::max(wanted.y, smallest.y) : own.Height()});
    if (resized) resized(own.Size());
}

} // namespace Puzzle::Match3
