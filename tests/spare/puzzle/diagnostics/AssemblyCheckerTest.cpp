/*
 * Checks the search for types of a component whose namespace matches none of the given patterns;
 * an empty result means that no type is misplaced.
 */
#include "spare/puzzle/diagnostics/AssemblyChecker.h"

#include <gmock/gmock.h>

using Puzzle::AssemblyChecker;
using testing::Contains;
using testing::IsEmpty;
using testing::Not;

TEST(AssemblyChecker, FindsTypesOutsideTheirNamespaces) {
    const std::string shared = "^(Base|nlohmann)(::|$)";
    EXPECT_THAT(AssemblyChecker::CheckNamespaces("base", {".*"}), IsEmpty());
    EXPECT_THAT(AssemblyChecker::CheckNamespaces("serializer", {"OrderedSerializer$", shared}), IsEmpty());
    EXPECT_THAT(
        AssemblyChecker::CheckNamespaces("puzzle", {"Puzzle$", "Puzzle::AbstractData$", "Puzzle::HierarchicalDB$",
                                                    "Puzzle::EventBus$", "OrderedSerializer$", shared}),
        IsEmpty());
    // Anchored at both ends, this pattern accepts Puzzle but not the nested Puzzle::AbstractData,
    // whose types are therefore reported.
    const auto strangers = AssemblyChecker::CheckNamespaces("puzzle", {"^Puzzle$"});
    EXPECT_THAT(strangers, Contains("Puzzle::AbstractData::IntType"));
    EXPECT_THAT(strangers, Not(Contains("Puzzle::Board")));
}
