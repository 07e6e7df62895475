#pragma once

#include "base/EnumNames.h"
#include "base/Function.h"
#include "engine/scene/Component.h"
#include "engine/ui/RectTransform.h"

#include <string>

namespace Engine {
class Text;
}

namespace Puzzle::Match3 {

/// Background that adapts its size to a text.
class TextSubstrateSizeFilter final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::RectTransform>;

    /// Dimensions that follow the text.
    enum class Mode : std::int32_t { None = 0, Horizontal = 1, Vertical = 2, Both = 3 };
    friend ENUM_NAMES(Mode, None, Horizontal, Vertical, Both);

    Engine::Ref<Engine::Text> textComponent;
    Mode controlAxes = Mode::Both;
    Base::Vector2 padding, smallest;
    float widestText = 0; // width at which the text breaks into lines; 0 = no limit

    /// Calls `resized` with the new size.
    void SetTextAndResize(const std::string& text, const std::function<void(Base::Vector2)>& resized = nullptr);

    void Describe(Base::Fields& f) override;
};

} // namespace Puzzle::Match3
