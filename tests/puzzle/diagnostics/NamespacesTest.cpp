/*
 * Checks type names against namespace patterns through CheckNamespaces: the result is empty if the
 * patterns cover each namespace found, while a pattern as narrow as "^Puzzle$" gets the types of
 * nested namespaces reported by their full names.
 */
#include "tests/puzzle/diagnostics/Namespaces.h"

#include <gmock/gmock.h>

using Puzzle::CheckNamespaces;
using testing::Contains;
using testing::IsEmpty;

TEST(Namespaces, TellWhereATypeBelongs) {
    const std::string shared = "^(std|__gnu_cxx|__cxxabiv1|Base|nlohmann)(::|$)";
    EXPECT_THAT(CheckNamespaces("base", {".*"}), IsEmpty());
    EXPECT_THAT(CheckNamespaces("serializer", {"OrderedSerializer$", shared}), IsEmpty());
    EXPECT_THAT(CheckNamespaces("puzzle", {"Puzzle$", "Puzzle::AbstractData$", "Puzzle::HierarchicalDB$",
                                           "Puzzle::EventBus$", "OrderedSerializer$", shared}),
                IsEmpty());
    EXPECT_THAT(CheckNamespaces("puzzle", {"^Puzzle$"}), Contains("Puzzle::AbstractData::IntType"));
}
