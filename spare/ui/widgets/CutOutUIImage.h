#pragma once

#include "engine/drawing/Material.h"
#include "engine/ui/Image.h"

namespace Dodi {

/// For screens with a veil that has a hole in it: below a Mask it shows only outside of that.
class CutOutUIImage final : public Engine::Image {
protected:
    void Created() override {
        constexpr int outside = 6;
        OwnMaterial().SetInt("_StencilComp", outside);
    }
};

} // namespace Dodi
