/*
 * Checks that the stub finishes a download by labels at once and does not record it as started.
 */
#include "spare/app/downloads/AssetBundleManagerStub.h"

#include <gtest/gtest.h>

using namespace Dodi;

TEST(AssetBundleManagerStubTest, EverythingIsAvailable) {
    AssetBundleManagerStub stub;
    EXPECT_TRUE(stub.DownloadAssetsByLabels("prewarm", {"board"})->Finished);
    EXPECT_FALSE(stub.WasDownloadStartedOnce("prewarm"));
}
