#include "engine/app/Device.h"

#include "engine/input/Input.h"
#include "sdk/device/AdvertisingIdentifierService.h"
#include "sdk/device/SystemPopupService.h"
#include "sdk/native/FeskActivity.h"
#include "spare/sdk/native/SystemManagers.h"
#include "spare/sdk/utilities/ReflectionHelper.h"
#include "tests/sdk/TestApplication.h"

#include <gtest/gtest.h>

using namespace Modules::General;

namespace {} // namespace

TEST(SystemManagers, AnswerAlsoWhereThePhoneHasNothing) {
    TestApplication application;
    int warnings = 0, loads = 0;
    {
        const auto warning = FeskMemoryWarningManager::RegisterMemoryWarning([&] { ++warnings; });
        application.LowMemory.Raise();
    }
    application.LowMemory.Raise();
    EXPECT_EQ(warnings, 1);
    FeskTextureLoader pictures;
    pictures.Init([&](void*, void*) { ++loads; }, nullptr);
    EXPECT_FALSE(pictures.GetInfo("picture.png").exist);
    EXPECT_FALSE(pictures.LoadTexture("picture.png", false));
    pictures.OnTextureFail(nullptr, nullptr);
    pictures.OnTextureLoad(nullptr, nullptr);
    pictures.Deinit();
    pictures.OnTextureLoad(nullptr, nullptr);
    EXPECT_EQ(loads, 1);
    FeskSystemSharingManager::Share("Look!", "picture.png", "https://example.com");
    EXPECT_EQ(FeskSwipeHandlerManager::PopHistory(), "");
}
