#include "engine/drawing/BlendMode.h"

#include "engine/drawing/Material.h"

#include <algorithm>
#include <array>

namespace Engine {
namespace {

constexpr ShaderName Names[] = {"_BlendSrc", "_BlendDst", "_BlendOp"};

// Blend factors: 1 one, 2 the colour behind, 5 alpha, 6 one minus the colour, 10 one minus alpha. Operations: 0 add, 2
// subtract from the colour behind, 3 the darker and 4 the lighter of both.
using Codes = std::array<int, 3>;
constexpr auto Modes = std::to_array<Codes>(
    {{1, 10, 0}, {1, 1, 0}, {2, 10, 0}, {1, 1, 2}, {1, 1, 4}, {1, 1, 3}, {1, 6, 0}, {5, 1, 0}});

} // namespace

void SetBlendingMode(Material& material, PsBlendMode mode) {
    const Codes& codes = Modes.at(static_cast<std::size_t>(mode));
    for (std::size_t i = 0; i < std::size(Names); ++i) material.SetInt(Names[i], codes[i]);
}

PsBlendMode GetBlendingMode(const Material& material) {
    const Codes codes{material.Int(Names[0]), material.Int(Names[1]), material.Int(Names[2])};
    const auto found = std::ranges::find(Modes, codes);
    return found == Modes.end() ? PsBlendMode::Normal : static_cast<PsBlendMode>(found - Modes.begin());
}

} // namespace Engine
