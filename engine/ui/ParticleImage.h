#pragma once

#include "engine/particles/ParticleEffect.h"
#include "engine/ui/Graphic.h"

namespace Engine {

/// Shows the particles of its object on a canvas, where no camera sees them: between what lies before and behind it.
class ParticleImage final : public Graphic {
public:
    using Needs = Components<RectTransform, ParticleEffect>;

protected:
    void Attached() override;
    void LateUpdate() override { Redraw(); }
    void Build(std::vector<Part>& parts) const override;
};

} // namespace Engine
