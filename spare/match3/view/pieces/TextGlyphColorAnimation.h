#pragma once

#include "match3/view/board/TilemapColorAnimation.h"

namespace Engine {
class Text;
}

namespace Puzzle::Match3 {

/// Changes the colour of texts for a while. Each step starts from the present colour, so that factors multiply.
/// OnCancel() restores the original colours.
class TextGlyphColorAnimation final : public IShaderAnimation {
public:
    TextGlyphColorAnimation(const ColorAnimationSettings& settings, const std::vector<Engine::Text*>& texts);

    DeltaTime Duration() const override { return DeltaTime(settings.duration); }
    void Execute(Time time) override;
    void OnCancel() override;

private:
    struct Colored {
        Engine::Ref<Engine::Text> text;
        Base::Color initial;
    };

    const ColorAnimationSettings settings;
    std::vector<Colored> controls;
};

} // namespace Puzzle::Match3
