/*
 * Exercises services that stand between a game and its device: the rotation lock, the queue of
 * system popups, and the check whether the game is offered to the player. They are driven through
 * a simulated device, through presses on popup buttons and through a small fake of the A/B test
 * service. The availability check reports its refusal through the same kind of popup queue that
 * the second test covers.
 */
#include "engine/app/Device.h"

#include "sdk/abtests/AbTestRecords.h"
#include "sdk/abtests/IAbTestService.h"
#include "sdk/device/AndroidAutoRotationLock.h"
#include "sdk/device/SystemPopupService.h"
#include "sdk/services/ServiceRoot.h"
#include "sdk/services/Services.h"
#include "sdk/startup/RemoteAvailabilityService.h"
#include "tests/sdk/TestApplication.h"

#include <gtest/gtest.h>

using namespace Modules::General;

TEST(AndroidAutoRotationLock, FollowsThePlayersSetting) {
    TestApplication application;
    auto& device = application.device;
    device.allowsAutorotation = false;
    {
        // With a single bit in the mask the value is 1 even though the player's setting is off.
        // The scope ends this service before the next one is made.
        const AndroidAutoRotationLockService ofPortraitGame;
        EXPECT_EQ(device.autorotateTo, 1);
    }
    device.autorotateTo = 0b1100;
    const AndroidAutoRotationLockService lock;
    // With several directions allowed, the lock clears the mask and must remember 0b1100 for
    // later.
    EXPECT_EQ(device.autorotateTo, 0);
    device.allowsAutorotation = true;
    // A changed setting has no effect by itself; it is looked at when the application regains
    // focus.
    EXPECT_EQ(device.autorotateTo, 0);
    application.FocusGained.Raise();
    EXPECT_EQ(device.autorotateTo, 0b1100);
}

TEST(SystemPopupService, ShowsOneAfterAnotherAndCallsBack) {
    SystemPopupService popups;
    std::string pressed;
    int changes = 0;
    const auto connection = popups.ShownChanged.Subscribe([&] { ++changes; });
    // The inner lambda copies the pointer `name`, because the parameter is gone when a button is
    // pressed.
    const auto press = [&](const char* name) { return [&, name] { pressed += name; }; };
    popups.ShowPopUpWithTwoButtons("Exit", "Really?", {"Yes", press("yes ")}, {"No", press("no ")});
    popups.ShowPopupWithoutButtons("Wait", "");
    popups.ShowPopUp("Done", "", "OK", press("ok "));
    EXPECT_EQ(popups.Shown()->title, "Exit");
    popups.Press(1);
    EXPECT_EQ(popups.Shown()->title, "Wait");
    // This popup has no button 0. It stays until HidePopupWithoutButtons() lets the next one
    // follow.
    EXPECT_THROW(popups.Press(0), std::out_of_range);
    popups.HidePopupWithoutButtons();
    popups.Press(0);
    EXPECT_EQ(popups.Shown(), nullptr);
    EXPECT_EQ(pressed, "no ok ");
    // Exit appears, Wait replaces it, Done replaces that, and finally nothing is shown. Adding a
    // popup behind another isn't a change.
    EXPECT_EQ(changes, 4);
}

TEST(RemoteAvailabilityService, StopsTheStartWhereTheGameIsNotOffered) {
    struct AbTests : IAbTestService {
        RemoteAvailabilityAbTestData data;
        // Gives the same data for every key, so it suits callers that look up
        // RemoteAvailabilityAbTestData and no others.
        const void* FindTestData(Base::TypeKey) const override { return &data; }
    } abTests;
    ServiceRoot root;
    SystemPopupService popups;
    root.services.AddSingletonService<SystemPopupService>(popups);
    const auto start = [&] {
        // Read right after the call, so a service that hadn't answered by then would show up as
        // None.
        auto answer = InitializationStatus::None;
        RemoteAvailabilityService().InitializeService(
            root.services, ServiceStart([&](auto status) { answer = status; }, InitializationStatus::None));
        return answer;
    };
    // Without any A/B test service the game counts as available.
    EXPECT_EQ(start(), InitializationStatus::Success);
    root.services.AddSingletonService<IAbTestService>(abTests);
    EXPECT_EQ(start(), InitializationStatus::Success);
    EXPECT_EQ(popups.Shown(), nullptr);
    abTests.data.IsApplicationEnabled = false;
    EXPECT_EQ(start(), InitializationStatus::Failed);
    EXPECT_EQ(popups.Shown()->message, "Sorry, this game is unavailable in your country");
}
