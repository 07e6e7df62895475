/*
 * Offers the filter two controls that differ only in their name and expects it to keep Chip and
 * reject Box.
 */
#include "spare/match3/editor/FeatureFilter.h"

#include "puzzle/game/EntityFeature.h"

#include <gtest/gtest.h>

using namespace Puzzle;

TEST(FeatureFilter, KeepsOnlyChips) {
    const Match3::HardcodedFeatureFilter filter;
    const auto tool = [](const char* name) {
        FeatureControl control;
        // Both have the CellObject type, so only the name can decide.
        control.Id = {{FeatureType::CellObject, name}, 0};
        return control;
    };
    EXPECT_TRUE(filter.Filter(tool("Chip")));
    EXPECT_FALSE(filter.Filter(tool("Box")));
}
