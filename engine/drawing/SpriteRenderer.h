#pragma once

#include "engine/drawing/Painter.h"
#include "engine/drawing/Renderer.h"

namespace Engine {

class Sprite;

/// Shows a sprite at the object's position.
class SpriteRenderer : public Renderer {
public:
    std::shared_ptr<Sprite> sprite;
    Base::Color color;
    bool flipX = false, flipY = false;
    /// Draws the sprite at `size`, in units, while its border keeps its own size.
    bool sliced = false;
    Base::Vector2 size{1, 1};
    SpriteMasks masks = SpriteMasks::Ignored;

    void Draw(Painter& painter) override;

    void Describe(Base::Fields& f) override;
};

} // namespace Engine
