#include "sdk/abtests/AbTestRecords.h"
#include "spare/sdk/abtests/RequiredAbDataStorage.h"
#include "tests/sdk/TestApplication.h"

#include <gtest/gtest.h>

using namespace Modules;

TEST(RequiredAbDataStorage, ListsEachRecordOnce) {
    General::RequiredAbDataStorage required;
    for (int i = 0; i < 2; ++i) required.AddTestData<General::SamplingAbTestData>();
    required.AddTestData<General::RemoteAvailabilityAbTestData>();
    EXPECT_EQ(required.GetAllTestDataTypes().size(), 2);
    required.RemoveTestData<General::SamplingAbTestData>();
    EXPECT_EQ(required.GetAllTestDataTypes().front(), "Modules::General::RemoteAvailabilityAbTestData");
}
