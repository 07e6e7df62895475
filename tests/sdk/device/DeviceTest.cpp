/*
 * Tests the services between the game and the device: popups, the developers' menu, device ids,
 * number formats, the availability check and screen rotation. Each test builds its own
 * TestApplication and changes its simulated device, preferences or focus to see how the service
 * reacts. Popups are operated through Touch(), which finds a text in the scene and taps it with
 * the mouse, so the tests run a frame between showing a popup and touching it.
 */
#include "engine/app/Device.h"

#include "engine/files/Preferences.h"
#include "engine/input/Input.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Text.h"
#include "sdk/abtests/AbTestRecords.h"
#include "sdk/abtests/IAbTestService.h"
#include "sdk/device/AdvertisingIdentifierService.h"
#include "sdk/device/AutoRotationLock.h"
#include "sdk/device/Culture.h"
#include "sdk/device/DeviceInfo.h"
#include "sdk/device/SystemPopupService.h"
#include "sdk/device/TargetSettings.h"
#include "sdk/log/CustomGUI.h"
#include "sdk/native/FeskActivity.h"
#include "sdk/services/ServiceRoot.h"
#include "sdk/services/Services.h"
#include "sdk/startup/RemoteAvailabilityService.h"
#include "sdk/utilities/HashUtilities.h"
#include "tests/TestApplication.h"

#include <gtest/gtest.h>

using namespace Modules::General;

namespace {

/// Taps the text `label`.
void Touch(TestApplication& application, const std::string& label) {
    for (auto* text : application.scenes.FindAll<Engine::Text>()) {
        if (text->GetText() != label) continue;
        // The tap goes to the centre of the text, whatever lies there, so a label inside a button
        // presses that button.
        application.input.MoveMouse(text->Object().LocalToWorld(text->Rectangle().OwnRect().Center()).XY());
        application.input.PressMouse();
        // Press and release need a frame each, so that the application sees both states.
        application.RunFrame(0.1);
        application.input.ReleaseMouse();
        // Returns at once, because the tap may have closed the popup and the other pointers from
        // the search may no longer be valid.
        return application.RunFrame(0.1);
    }
    ADD_FAILURE() << "there is no text " << label;
}

} // namespace

TEST(SystemPopupService, ShowsPopupsOneAfterAnotherAndCallsBack) {
    TestApplication application;
    SystemPopupService popups;
    std::string pressed;
    // `name` is captured by value, as the parameter is gone by the time a button is pressed.
    const auto press = [&](const char* name) { return [&, name] { pressed += name; }; };
    // Three popups are requested at once, but only the first is shown. Each of the others has to
    // wait until the one before it is closed.
    popups.ShowPopUpWithTwoButtons("Exit", "Really?", {"Yes", press("yes ")}, {"No", press("no ")});
    popups.ShowPopupWithoutButtons("Wait", "");
    popups.ShowPopUp("Done", "", "OK", press("ok "));
    EXPECT_EQ(popups.Shown()->title, "Exit");
    application.RunFrame(0.1);
    Touch(application, "Really?"); // the message is no button
    Touch(application, "No");
    EXPECT_EQ(popups.Shown()->title, "Wait");
    // The popup has no buttons, so even index 0 is out of range. Only HidePopupWithoutButtons()
    // lets the queue go on.
    EXPECT_THROW(popups.Press(0), std::out_of_range);
    popups.HidePopupWithoutButtons();
    application.RunFrame(0.1);
    Touch(application, "OK");
    EXPECT_EQ(popups.Shown(), nullptr);
    EXPECT_EQ(pressed, "no ok ");
    EXPECT_EQ(application.scenes.FindObject("SystemPopup"), nullptr);
}

TEST(CustomGUI, BlocksTouchesOfTheGameAndOutlivesItsScene) {
    TestApplication application;
    auto& gui = application.scenes.Add("gui").Add<CustomGUI>();
    *static_cast<bool*>(Base::FindField(gui, "shouldStopTouches").field) = true;
    const auto press = [&](int button) {
        application.input.PressMouse(button);
        application.RunFrame(0.1);
        // Must be read while the button is down: it tells whether the press gets through to the
        // game.
        const bool isGameTouched = application.input.IsHeld();
        application.input.ReleaseMouse(button);
        application.RunFrame(0.1);
        return isGameTouched;
    };
    int shown = 0;
    const auto connection = CustomGUI::OnDebugGUI().Subscribe([&] { ++shown; });
    EXPECT_TRUE(press(0));
    EXPECT_EQ(shown, 0);
    press(1); // the right mouse button opens the developers' menu
    EXPECT_TRUE(CustomGUI::NeedShowDebugGui());
    EXPECT_FALSE(press(0));
    // The open menu must not depend on this component, so a new one in another object has to draw
    // it without another right click.
    gui.Object().Destroy();
    application.RunFrame(0.1);
    application.scenes.Add("next").Add<CustomGUI>();
    // Earlier frames with the open menu have raised the counter. From zero, one frame with one
    // component must give exactly one call.
    shown = 0;
    application.RunFrame(0.1);
    EXPECT_EQ(shown, 1);
}

TEST(FeskActivity, ShowsMessagesAboveTheGame) {
    TestApplication application;
    // FeskActivity is static and shows its popups through the service of the current root, so a
    // root must exist.
    ServiceRoot root;
    using enum FeskAndroidButtonOnPopup::ButtonIndex;
    int pressed = 0;
    const auto press = [&](int number) { return [&pressed, number] { pressed = number; }; };
    FeskActivity::ShowPopup("Terms", "", true,
                            {{"Accept", press(1), Positive}, {"Old", press(2), Neutral}, {"More", press(3), Neutral}},
                            true);
    const auto& popups = *Services::SystemPopupService();
    ASSERT_EQ(popups.Shown()->buttons.size(), 2u) << "of several neutral buttons only the last one must be shown";
    // "Accept" is passed first but comes second, so the buttons are ordered by their kind and not
    // by their place in the list.
    EXPECT_EQ(popups.Shown()->buttons[1].title, "Accept");
    application.RunFrame(0.1);
    Touch(application, "More");
    EXPECT_EQ(pressed, 3);

    FeskActivity::ShowPopup("Terms", "", true, {}, false);
    application.RunFrame(0.1);
    application.input.MoveMouse({5, 5}); // beside the message
    application.input.PressMouse();
    application.RunFrame(0.1);
    application.input.ReleaseMouse();
    application.RunFrame(0.1);
    EXPECT_EQ(popups.Shown(), nullptr);

    FeskActivity::ShowToast("Saved");
    EXPECT_TRUE(application.scenes.FindObject("Toast"));
    // 25 frames of 0.1 make 2.5 seconds, by which time the toast must have removed itself.
    for (int i = 0; i < 25; ++i) application.RunFrame(0.1);
    EXPECT_FALSE(application.scenes.FindObject("Toast"));
}

TEST(DeviceInfo, KeepsTheFirstCreatedId) {
    TestApplication application;
    application.device.id = "ABC";
    TargetSettings::Instance().deviceIdHashSalt = "123";
    const std::string id = DeviceInfo::RequestDeviceId();
    // The identifier is put into lower case and the salt is appended before hashing: "ABC" and
    // "123" become "abc123".
    EXPECT_EQ(id, HashUtilities::Sha1Hash("abc123"));
    application.device.id = "another";
    EXPECT_EQ(DeviceInfo::RequestDeviceId(), id);

    // Deletes the stored id, as otherwise the first one would be returned again, whatever the
    // device reports.
    application.preferences.DeleteAll();
    application.device.id = "";
    const std::string unnamed = DeviceInfo::RequestDeviceId();
    EXPECT_NE(unnamed, HashUtilities::Sha1Hash("123")) << "devices without an identifier must get different ids";
    // An id created without an identifier must be stored as well, or the player would get a new
    // one at each request.
    EXPECT_EQ(DeviceInfo::RequestDeviceId(), unnamed);
}

TEST(Culture, FollowsTheLocaleOfTheDevice) {
    struct LocaleCase {
        const char *locale, *id, *number, *wholeNumber;
    };
    // "en-IN" groups the last three digits and then pairs, so 12345678 becomes 1 23 45 678.
    // Fractions get two decimals, whole numbers none. The id is the language part of the locale,
    // with "Def" if there is none.
    for (const auto& [locale, id, number, wholeNumber] : {LocaleCase{"ru-RU", "ru", "-1 234 567,50", "12 345 678"},
                                                          LocaleCase{"de-CH", "de", "-1 234 567.50", "12 345 678"},
                                                          LocaleCase{"en-IN", "en", "-12 34 567.50", "1 23 45 678"},
                                                          LocaleCase{"", "Def", "-1 234 567.50", "12 345 678"}}) {
        // A new application for each case, so that nothing derived from the previous locale
        // remains.
        TestApplication application;
        application.device.locale = locale;
        EXPECT_EQ(Dodi::CountryCodeRegister::CountryId(), id);
        EXPECT_EQ(Dodi::NumbersExtensions::ToStringSeparateThousands(-1234567.5), number) << locale;
        EXPECT_EQ(Dodi::NumbersExtensions::ToStringSeparateThousands(12345678), wholeNumber) << locale;
        EXPECT_EQ(Dodi::NumbersExtensions::ToStringSeparateThousands(999), "999") << locale;
    }
}

TEST(AdvertisingIdentifierService, AsksTheDeviceOnceUnlessReset) {
    TestApplication application;
    AdvertisingIdentifierService service;
    const auto requestId = [&](bool shouldReset) {
        std::string received;
        service.GetAdvertisingIdentifier([&](const std::string& id) { received = id; }, shouldReset);
        // Relies on the callback being called before GetAdvertisingIdentifier() returns.
        // `received` is local, so a later call would write to a dead variable.
        return received;
    };
    EXPECT_EQ(requestId(false), DeviceInfo::DefaultAdvertisingId);
    application.device.advertisingId = "new";
    // The device already has another id, but the first answer is kept until a reset is asked for.
    EXPECT_EQ(requestId(false), DeviceInfo::DefaultAdvertisingId);
    EXPECT_EQ(requestId(true), "new");
}

TEST(RemoteAvailabilityService, StopsTheStartWhereTheGameIsNotAvailable) {
    TestApplication application;
    struct AbTests : IAbTestService {
        RemoteAvailabilityAbTestData data;
        const void* FindTestData(Base::TypeKey) const override { return &data; }
    } abTests;
    ServiceRoot root;
    SystemPopupService popups;
    root.services.AddSingletonService<SystemPopupService>(popups);
    const auto start = [&] {
        // Stays None if the service doesn't answer during the call, which would fail the
        // expectations below.
        auto result = InitializationStatus::None;
        RemoteAvailabilityService().InitializeService(
            root.services, ServiceStart([&](auto status) { result = status; }, InitializationStatus::None));
        return result;
    };
    // Without an A/B test service there is nothing that could forbid the start, so it must
    // succeed.
    EXPECT_EQ(start(), InitializationStatus::Success);
    root.services.AddSingletonService<IAbTestService>(abTests);
    EXPECT_EQ(start(), InitializationStatus::Success);
    EXPECT_EQ(popups.Shown(), nullptr);
    abTests.data.IsApplicationEnabled = false;
    EXPECT_EQ(start(), InitializationStatus::Failed);
    EXPECT_EQ(popups.Shown()->message, "Sorry, this game is unavailable in your country");
}

TEST(AutoRotationLock, KeepsTheOrientationIfThePlayerLocksIt) {
    TestApplication application;
    ServiceRoot root;
    auto& rotation = ScreenRotation::Instance();
    root.queue.AddService<AndroidAutoRotationLockService>().Apply();
    EXPECT_FALSE(application.scenes.Find<AndroidAutoRotationLock>()) << "a game that never turns must have no lock";

    rotation.autorotateToLandscapeLeft = true;
    // Runs the same queue again, now that the game can turn.
    root.queue.Apply();
    const auto comeBack = [&](bool isAllowedByPlayer) {
        // The player can change the setting only outside the game, so it changes between losing
        // and regaining focus.
        application.FocusLost.Raise();
        rotation.isAllowedByPlayer = isAllowedByPlayer;
        application.FocusGained.Raise();
        return rotation.OrientationCount();
    };
    EXPECT_EQ(comeBack(false), 0);
    EXPECT_EQ(comeBack(true), 2);
    // Locking must not lose the game's own setting, or the rotation couldn't come back once the
    // player allows it.
    EXPECT_TRUE(rotation.autorotateToLandscapeLeft);
}
