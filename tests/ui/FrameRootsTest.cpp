/*
 * Checks when the canvas and camera of a frame root are on, when content follows its canvas, and
 * how UI services are set by name. The first two tests build small scenes and report changes by
 * direct calls or frames; the third uses the shared instance of the services.
 */
#include "ui/frames/FrameRoots.h"

#include "engine/scene/Scenes.h"
#include "tests/TestApplication.h"
#include "ui/frames/UiServicesProvider.h"

using namespace Dodi;

TEST(FrameRoots, DrawOnlyWhileAFrameIsShown) {
    TestApplication app;
    auto& top = app.scenes.Add("top");
    // Stays inactive until the camera is assigned and the children exist, so that activation meets
    // the complete tree.
    top.SetActive(false);
    auto& listener = top.Add<UIFrameRootsListener>();
    auto& camera = top.Add<Engine::Camera>();
    listener.OwnCamera = &camera;
    auto& rootObject = top.AddChild("root");
    rootObject.Add<UIFrameRoot>();
    auto& canvas = *rootObject.Get<Engine::Canvas>();
    auto &first = rootObject.AddChild("first").Add<Engine::Canvas>(),
         &second = rootObject.AddChild("second").Add<Engine::Canvas>();
    auto& inner = first.Object().AddChild("inner").Add<Engine::Canvas>();
    top.SetActive(true);
    EXPECT_FALSE(canvas.IsEnabled() || camera.IsEnabled());

    UIFrameRoot* const root = UIFrameRoot::Above(first);
    ASSERT_TRUE(root);
    EXPECT_FALSE(UIFrameRoot::Above(inner)) << "`inner` must belong to the nearer canvas `first`";
    // Reports the same canvas as shown twice, then as hidden once. A plain counter would stay
    // above zero at the end, so a repeated report must count once.
    for (int i = 0; i < 2; ++i) root->OnChildUiItemStateChanged(first, true);
    root->OnChildUiItemStateChanged(second, true);
    root->OnChildUiItemStateChanged(first, false);
    EXPECT_TRUE(canvas.IsEnabled() && camera.IsEnabled());
    root->OnChildUiItemStateChanged(second, false);
    EXPECT_FALSE(canvas.IsEnabled() || camera.IsEnabled());
}

TEST(CanvasContentChecker, ContentIsInactiveWhileItsCanvasIsOff) {
    TestApplication app;
    auto& tab = app.scenes.Add("tab");
    auto& content = tab.AddChild("content");
    auto& checker = tab.Add<CanvasContentChecker>();
    *static_cast<Engine::Ref<Engine::SceneObject>*>(Base::FindField(checker, "content").field) = &content;
    for (const bool isShown : {false, true}) {
        // The checker gets no call here, so it must notice the changed canvas by itself within the
        // next frame.
        tab.Get<Engine::Canvas>()->SetEnabled(isShown);
        app.RunFrame(0.1);
        EXPECT_EQ(content.IsActive(), isShown);
    }
    checker.ActiveChangeHandle(false);
    EXPECT_FALSE(content.IsActive()) << "the content must be switched off within this call";
}

TEST(UiServicesProvider, ServicesAreSetByName) {
    struct Silence : IUISoundManager {
        void Play(const std::string&) override {}
    } silence;
    TestApplication app;
    auto& services = UiServicesProvider::Instance();
    // Neither call may set the sound service: the first name lacks the ending "UI", and the second
    // belongs to another service, which takes a different type.
    services.SetProperty("SoundManager", &silence);
    services.SetProperty("CoroutineRunnerUI", &silence);
    EXPECT_EQ(services.SoundManagerUI, nullptr);
    services.SetProperty("SoundManagerUI", &silence);
    services.SetProperty("CoroutineRunnerUI", &app.scenes.routines);
    EXPECT_EQ(services.SoundManagerUI, &silence);
    EXPECT_EQ(services.CoroutineRunnerUI, &app.scenes.routines);
}
