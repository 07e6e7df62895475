/*
 * Checks the default sampling data: three modules, of which the first in the container's order
 * lists 71 events and the last none.
 */
#include "sdk/abtests/AbTestRecords.h"

#include <gtest/gtest.h>

using namespace Modules;

TEST(SamplingAbTestData, HasDefaultsForThreeModules) {
    const General::ModulesSamplingAbTestData data;
    EXPECT_EQ(data.SamplingTestDataPerModule.size(), 3);
    EXPECT_EQ(data.SamplingTestDataPerModule.begin()->second.SamplingDropEvents.size(), 71);
    EXPECT_TRUE(data.SamplingTestDataPerModule.rbegin()->second.SamplingDropEvents.empty());
}
