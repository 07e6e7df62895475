#pragma once

#include "match3/rules/composition/FeatureTable.h"

namespace Puzzle::Match3 {

// The table of all elements. Its order is a part of the rules, so a new one comes last, whatever it is like.
//
// It is read once a rule set, and to make that fast would take the compiler longer than it will ever run.

[[clang::minsize]] void AddBasicElements(FeatureTable& rules, const RulesSettings& s);
[[clang::minsize]] void AddBonusPieces(FeatureTable& rules, const RulesSettings& s);
[[clang::minsize]] void AddBank(FeatureTable& rules, const RulesSettings& s);
[[clang::minsize]] void AddMechanisms(FeatureTable& rules, const RulesSettings& s);

} // namespace Puzzle::Match3
