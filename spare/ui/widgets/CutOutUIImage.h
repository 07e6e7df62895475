#pragma once

#include "engine/drawing/Material.h"
#include "engine/ui/Image.h"

namespace Dodi {

/// Image below a Mask that is drawn outside of the mask instead of inside, for example a dimming with a hole.
class CutOutUIImage final : public Engine::Image {
protected:
    void Created() override { OwnMaterial().SetInt("_StencilComp", Engine::StencilComp::Outside); }
};

} // namespace Dodi
