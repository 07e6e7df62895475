#pragma once

#include "match3/rules/elements/Color.h"

#include <array>
#include <string_view>

namespace Puzzle::Match3 {

/// The word for a colour behind the name of an element, in the tools of the level editor: "Фишка красная".
constexpr std::string_view GetEditorColorName(Color color) {
    constexpr std::array<std::string_view, Color::Count> names{"красная", "оранжевая", "жёлтая",
                                                               "зелёная", "синяя",     "фиолетовая"};
    return color.IsColorless() ? "бесцветная" : names[static_cast<std::size_t>(color.ColorId())];
}

} // namespace Puzzle::Match3
