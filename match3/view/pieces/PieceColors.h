#pragma once

#include "base/Fields.h"
#include "base/Signal.h"
#include "engine/scene/Ref.h"
#include "match3/rules/elements/Color.h"
#include "match3/view/board/TilemapColorAnimation.h"

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {
class Canvas;
class Renderer;
class SpriteRenderer;
} // namespace Engine

namespace Puzzle::Match3 {

class AlphaGroup;

/// Returns the element for a colour. Returns null for a colour that the list doesn't have, and for colourless.
template <class T>
const T* FindOfColor(const std::vector<T>& byColor, Color color) {
    const auto index = static_cast<std::size_t>(color.IsColorless() ? -1 : color.ColorId());
    return index < byColor.size() ? &byColor[index] : nullptr;
}

/// Animation of the colours of a piece.
struct ColorAnimation {
    ColorAnimationSettings settings;
    std::string part; // name of the animated objects; empty: all

    void Describe(Base::Fields& f) {
        settings.Describe(f);
        FIELDS(f, part);
    }
};

/// Colours of all renderers of a piece. Plays colour animations by name, and restores the original colours after them.
class PieceColors {
public:
    /// Must be called first. The current colours of the renderers become the original ones.
    void Begin(const std::vector<Engine::Renderer*>& renderers);

    void AddAnimation(std::string_view name, std::shared_ptr<const ColorAnimation> animation);
    /// Plays an animation that changes its renderers itself.
    void AddAnimation(std::string_view name, std::shared_ptr<IShaderAnimation> animation);
    void CancelAnimation(std::string_view name);
    /// Ends all animations and restores the original colours.
    void End();
    void Update(DeltaTime dTime);

    /// Sets the opacity of the whole piece.
    void SetAlpha(float newAlpha);

private:
    struct Part {
        Engine::Ref<Engine::Renderer> renderer;
        Engine::SpriteRenderer* sprite;           // same object; null if it is no sprite
        std::optional<Base::Color> originalColor; // if no sprite: empty until it is first changed
        Engine::Ref<AlphaGroup> group;            // may be empty
        bool isColored = true;                    // false: only fades, such as particles
    };
    struct Playing {
        std::string name;
        std::shared_ptr<const ColorAnimation> animation; // or `shaderAnimation`
        std::shared_ptr<IShaderAnimation> shaderAnimation;
        Time time;

        Time End() const;
    };
    void ApplyColors();
    bool IsPlain() const;
    Base::Color ColorNow(const Part& part) const;

    std::vector<Part> parts;
    std::vector<Engine::Ref<Engine::Canvas>> texts; // only fade, and don't change their colours
    std::vector<Playing> playing;
    Base::Connections groupEvents;
    bool hasMaterialColors = false; // true: renderers that are no sprites have colours other than the original ones
    float alpha = 1;
};

} // namespace Puzzle::Match3
