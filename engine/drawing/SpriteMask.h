#pragma once

#include "engine/drawing/Renderer.h"

namespace Engine {

class Sprite;

/// Does not show itself: sprites that heed masks show only inside, or outside, of all masks together.
class SpriteMask final : public Sorted {
public:
    std::shared_ptr<Sprite> sprite;
    /// What is less opaque does not belong to the mask.
    float alphaCutoff = 0.2f;

    void Draw(Painter& painter) const;

    void Describe(Base::Fields& f) override;
};

} // namespace Engine
