#pragma once

#include "base/Text.h"

#include <initializer_list>
#include <string>

namespace QuonMinigames {

/// Returns the text of a key in the current language, or `term` itself if it is no key.
std::string TextOf(const std::string& term);
/// Replaces the placeholders of a text by `values` in their order, whatever they are called: "Fewer than {COUNT}
/// balls". Without values the text stays as it is.
std::string ChectPastingValues(std::string text, std::initializer_list<Base::TextArgument> values);

} // namespace QuonMinigames
