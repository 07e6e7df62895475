#pragma once

#include "engine/drawing/Material.h"
#include "engine/ui/Image.h"

namespace Dodi {

/// Below a Mask it shows only outside of that: a veil with a hole in it.
class CutOutUIImage final : public Engine::Image {
protected:
    void Created() override {
        constexpr int outside = 6;
        OwnMaterial().SetInt("_StencilComp", outside);
    }
};

} // namespace Dodi
