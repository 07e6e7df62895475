#pragma once

#include "match3/rules/composition/FeatureTable.h"

namespace Puzzle::Match3 {

// These functions add all elements to the rules. The order is part of the rules, so a new element must come last: see
// AddNewest() in MechanismElements.cpp.
//
// Each function runs once for a rule set. `minsize` saves the compiler from optimising them, which would take long.

[[clang::minsize]] void AddBasicElements(FeatureTable& rules, const RulesSettings& s);
[[clang::minsize]] void AddBonusPieces(FeatureTable& rules, const RulesSettings& s);
[[clang::minsize]] void AddBank(FeatureTable& rules, const RulesSettings& s);
[[clang::minsize]] void AddMechanisms(FeatureTable& rules, const RulesSettings& s);

} // namespace Puzzle::Match3
