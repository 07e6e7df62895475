#pragma once

#include "match3/rules/elements/Color.h"

#include <array>
#include <string_view>

namespace Puzzle::Match3 {

/// Returns the name of a colour as the tools of the level editor append it to the name of an element: "Фишка красная".
constexpr std::string_view GetEditorColorName(Color color) {
    constexpr std::array<std::string_view, Color::Count> names{"красная", "оранжевая", "жёлтая",
                                                               "зелёная", "синяя",     "фиолетовая"};
    return color.IsColorless() ? "бесцветная" : names[static_cast<std::size_t>(color.ColorId())];
}

} // namespace Puzzle::Match3
