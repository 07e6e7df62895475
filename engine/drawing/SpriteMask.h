#pragma once

#include "engine/drawing/Renderer.h"

namespace Engine {

class Sprite;

/// Invisible mask. Sprites that use masks are visible only inside, or outside, of all sprite masks together.
class SpriteMask final : public Sorted {
public:
    std::shared_ptr<Sprite> sprite;
    /// Pixels with less alpha do not belong to the mask.
    float alphaCutoff = 0.2f;

    void Draw(Painter& painter) const;

    void Describe(Base::Fields& f) override;
};

} // namespace Engine
