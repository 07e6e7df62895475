#include "engine/scene/Scenes.h"
#include "sdk/services/ServiceRoot.h"
#include "spare/sdk/native/FeskCalls.h"
#include "spare/sdk/native/SystemManagers.h"
#include "tests/TestApplication.h"

#include <gtest/gtest.h>

using namespace Modules::General;

TEST(SystemManagers, ReturnDefaultsWithoutAPhone) {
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

TEST(SystemManagers, MessagesNeedAnInitializedManager) {
    using Popups = FeskSystemPopupManager;
    TestApplication application;
    ServiceRoot root;
    EXPECT_THROW(Popups::ShowPopupWithoutButtons({}, "Wait"), std::logic_error);
    EXPECT_THROW(Popups::ShowPopUp("Title", "Text", "OK"), std::logic_error);
    Popups::Initialize();
    Popups::ShowPopupWithoutButtons({}, "Wait");
    const auto& shown = Services::GetRequiredService<SystemPopupService>();
    EXPECT_EQ(shown.Shown()->title + shown.Shown()->message, "Wait");
    Popups::HidePopupWithoutButtons();
    EXPECT_FALSE(shown.Shown());

    int calls = 0;
    const std::string name = Popups::CheckCallback([&] { ++calls; });
    EXPECT_EQ(name.size(), 36u);
    for (int i = 0; i < 2; ++i) Popups::PopUpManagerCallback(name);
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(Popups::CheckCallback({}), "");
}

namespace {

struct Torch {
    struct FeskLight {};
};

} // namespace

TEST(FeskAndroidJava, CallsClassesByNameAndReceivesCallbacks) {
    TestApplication application;
    using Light = FeskAndroidJavaSingletone<Torch::FeskLight>;
    using Lamp = FeskAndroidJavaSingletone<Torch>;
    EXPECT_EQ(FeskAndroidJavaSingletone<FeskActivity>::CallStatic<bool>("IsThere"), false)
        << "without Java all results are default values";

    JavaArguments received;
    application.The<AndroidJava>().callStatic = [&](const std::string& name, const std::string& method, auto& args) {
        received = args;
        return JavaValue(name + " " + method);
    };
    EXPECT_EQ(Light::CallStatic<std::string>("On"), "com.fesklibset.FeskLight.FeskLight On");
    Light::RegisterClassName("TooLate");
    EXPECT_EQ(Light::Instance(), "com.fesklibset.FeskLight.FeskLight");
    Lamp::RegisterClassName("X", "P");
    EXPECT_EQ(Lamp::Instance(), "com.fesklibset.P.X");
    EXPECT_THROW(Lamp::CallStatic<bool>("IsOn"), std::bad_variant_access);

    std::string calls;
    const auto record = [&](const std::string& text, int number) { calls += text + std::to_string(number) + " "; };
    const std::function<void()> emptyCallback;
    Light::CallStatic("Watch", {FeskAndroidJavaCallback::ProxyCallback(record, -1),
                                FeskAndroidJavaCallback::ProxyCallback(record, 0.5f),
                                FeskAndroidJavaCallback::ProxyCallback(emptyCallback, -1)});
    const auto callBack = [&](std::size_t index, const JavaArguments& args) {
        std::get<std::shared_ptr<const FeskAndroidCallback>>(received.at(index))->OnCallback(args);
    };
    callBack(0, {"now", 1});
    callBack(1, {"later", 2});
    callBack(2, {});
    EXPECT_THROW(callBack(0, {"now"}), std::invalid_argument);
    EXPECT_THROW(callBack(0, {1, "now"}), std::bad_variant_access);
    application.RunFrame(0.4);
    EXPECT_EQ(calls, "now1 ");
    for (int i = 0; i < 2; ++i) application.RunFrame(0.3);
    EXPECT_EQ(calls, "now1 later2 ");
    EXPECT_TRUE(application.scenes.FindObject("AndroidCallbacksDummy"));
}

TEST(FeskCalls, ReachTheirClasses) {
    TestApplication application;
    std::string called;
    JavaArguments received;
    application.The<AndroidJava>().callStatic = [&](const std::string& name, const std::string& method, auto& args) {
        called = name + " " + method;
        received = args;
        return JavaValue();
    };
    const auto none = [](auto&&...) {};
    const std::pair<std::function<void()>, const char*> calls[] = {
        {[&] { FeskCalls::FeskActivity::ShowToast("Hello"); }, "FeskActivity.FeskActivity FeskActivityShowToast"},
        {[&] { FeskCalls::FeskNetworkReachability::Init(none); },
         "FeskNetworkReachability.FeskNetworkReachability FeskNetworkReachabilityInit"},
        {[&] { FeskCalls::FeskLocalUserGPGS::Authenticate(none); },
         "FeskSocialGPGS.FeskLocalUserGPGS FeskLocalUserGPGSAuthenticate"},
        {[&] { FeskCalls::FeskSocialGPGS::SubmitScore(7, "board", none); },
         "FeskSocialGPGS.FeskSocialGPGS FeskSocialGPGSSubmitScore"},
        {[&] { FeskCalls::FeskSavedGamesGPGS::SetCallbacks(none, none); },
         "FeskSocialGPGS.FeskSavedGamesGPGS FeskSavedGamesGPGSSetCallbacks"},
        {[&] { FeskCalls::Utilities::GetMetaDataInt("key"); }, "Utilities.Utilities UtilitiesGetMetaDataInt"},
        {[&] { FeskCalls::FeskIndependentSound::Play("a.wav"); }, "FeskIndependentSound.FeskIndependentSound Play"}};
    for (auto& [call, method] : calls) {
        call();
        EXPECT_EQ(called, std::string("com.fesklibset.") + method);
    }
    FeskCalls::FeskActivity::ShowPopup("Title", "Text", false, {"OK", "", "Later"}, none, {}, none, true);
    ASSERT_EQ(received.size(), 8u);
    EXPECT_EQ(received[5], JavaValue()) << "an empty callback is passed as null: there is no second button";
    EXPECT_EQ(received[7], JavaValue(true));
}
