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

/// What a list has for a colour; null for one that it does not have, and for none.
template <class T>
const T* FindOfColor(const std::vector<T>& byColor, Color color) {
    const auto index = static_cast<std::size_t>(color.IsColorless() ? -1 : color.ColorId());
    return index < byColor.size() ? &byColor[index] : nullptr;
}

/// Changes the colours of a piece for a while.
struct ColorAnimation {
    ColorAnimationSettings settings;
    std::string part; // the name of the objects that it is for; empty: all

    void Describe(Base::Fields& f) {
        settings.Describe(f);
        FIELDS(f, part);
    }
};

/// The colours of a piece's sprites and surfaces, with animations by name. What is over leaves the colours as they
/// were.
class PieceColors {
public:
    /// Takes over a piece with the colours that it has now.
    void Begin(const std::vector<Engine::Renderer*>& renderers);

    void AddAnimation(std::string_view name, std::shared_ptr<const ColorAnimation> animation);
    /// One that knows itself what it colours.
    void AddAnimation(std::string_view name, std::shared_ptr<IShaderAnimation> animation);
    void CancelAnimation(std::string_view name);
    /// Leaves the piece as it was in the beginning.
    void End();
    void Update(DeltaTime dTime);

    /// How much of the whole piece is seen.
    void SetAlpha(float newAlpha);

private:
    struct Part {
        Engine::Ref<Engine::Renderer> renderer;
        Engine::SpriteRenderer* sprite;    // the same; null for a surface, a trail or particles
        std::optional<Base::Color> origin; // of a surface: once that is coloured
        Engine::Ref<AlphaGroup> group;     // in which it fades; may be empty
        bool isColored = true;             // or it only fades, as particles do
    };
    struct Playing {
        std::string name;
        std::shared_ptr<const ColorAnimation> animation; // or the other one
        std::shared_ptr<IShaderAnimation> own;
        Time time;

        Time End() const;
    };
    void Show();
    bool IsPlain() const;
    Base::Color ColorNow(const Part& part) const;

    std::vector<Part> parts;
    std::vector<Engine::Ref<Engine::Canvas>> texts; // which only fade with the piece
    std::vector<Playing> playing;
    Base::Connections fading;
    bool areSurfacesChanged = false;
    float alpha = 1;
};

} // namespace Puzzle::Match3
