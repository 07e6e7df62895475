#include "sdk/abtests/AbTestRecords.h"

#include "engine/scene/Scenes.h"
#include "sdk/privacy/PrivacyPopups.h"
#include "sdk/services/EventDispatcher.h"
#include "sdk/services/ServiceRoot.h"
#include "sdk/sound/ChangeSoundStateEvent.h"
#include "sdk/store/Store.h"
#include "tests/TestApplication.h"

#include <gtest/gtest.h>

#include <thread>

using namespace Modules;

TEST(AbTestPopupData, ChoosesTheConsentPopupByVersion) {
    General::AbTestPopupData data;
    EXPECT_TRUE(data.IsShowGdprPopup());
    EXPECT_FALSE(data.IsShowAttPopup());
    for (const char* wrong : {"", "15", "1.x", "1.-2", "1.2.3.4.5"})
        EXPECT_THROW(data.SetAttPopupTargetIosVersion(wrong), std::invalid_argument) << wrong;
    EXPECT_EQ(data.AttPopupTargetIosVersion(), "14.5");
    data.SetAttPopupTargetIosVersion("1.0");
    EXPECT_TRUE(data.IsShowAttPopup());
    data.SetAttPopupTargetIosVersion("1.0.0");
    EXPECT_FALSE(data.IsShowAttPopup());
}

TEST(SamplingAbTestData, DropsNothingOfOneModule) {
    const General::ModulesSamplingAbTestData data;
    EXPECT_EQ(data.SamplingTestDataPerModule.size(), 3);
    EXPECT_EQ(data.SamplingTestDataPerModule.begin()->second.SamplingDropEvents.size(), 71);
    EXPECT_TRUE(data.SamplingTestDataPerModule.rbegin()->second.SamplingDropEvents.empty());
}
