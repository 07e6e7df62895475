#include "ui/frames/UiManager.h"

#include "engine/app/Completion.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/drawing/Camera.h"
#include "engine/files/Files.h"
#include "engine/input/EventDispatcher.h"
#include "engine/input/Input.h"
#include "engine/scene/PartOf.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Build.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/window/Screen.h"
#include "match3/screen/windows/UIWindowControlBase.h"
#include "sdk/device/SystemPopupService.h"
#include "sdk/services/ServiceRoot.h"
#include "tests/TestApplication.h"
#include "tests/ui/UiOnScreen.h"
#include "ui/widgets/Buttons.h"

#include <gmock/gmock.h>

using namespace Dodi;
using enum ShowingQueueType;

namespace {

// Shared by all the test frames, which the manager creates itself. The fixture clears it, so that
// no calls of an earlier test remain.
std::string frameCalls; // calls of the frames: '*' OnInitialize, '+' OnShow, '-' OnHide

/// Frame that logs its calls. The back button closes it, unless it is called "Quiet".
class TestFrame final : public BaseFrame {
public:
    std::function<void()> OnCloseRequestedByBackButton() override {
        // An empty function means that this frame has nothing to do for the back button, and the
        // press goes on to the frame below it.
        if (Type() == "Quiet") return nullptr;
        return [this] { Ui().HideActiveFrame(*this); };
    }

protected:
    // Only the star is logged, without a name, so the log tells that a frame was created but not
    // which one.
    void OnInitialize() override { frameCalls += '*'; }
    void OnShow() override { frameCalls += '+' + Type(); }
    void OnHide() override { frameCalls += '-' + Type(); }
};

struct UiManagerTest : testing::Test, IUISoundManager {
    TestApplication app;
    // The manager belongs to its scene object, so the fixture does not delete it. Tests that
    // destroy that object must not use this pointer afterwards.
    UiManager* ui = nullptr;
    std::string sounds;

    UiManagerTest() {
        frameCalls.clear();
        app.content.components.Add<TestFrame>();
        for (const char* name : {"A", "B", "C", "Quiet", "MetaScreen", "BankScreen", "Shop"})
            app.content.standIns.Add<TestFrame>(std::string("Frames/") + name);
        app.scenes.Create("Game");
        ui = &UiManager::Create(&app.scenes.Add("Camera").Add<Engine::Camera>(), *this);
    }
    void Play(const std::string& name) override { sounds += name + ' '; }
    void Wait(double seconds = 0.1) {
        for (double time = 0; time < seconds; time += 0.02) app.RunFrame(0.02);
    }
    /// Returns and forgets the calls of the frames.
    std::string TakeFrameCalls() { return std::exchange(frameCalls, ""); }
    /// Returns the name of the open window, or "" without one.
    std::string Served() const { return ui->Windows->Served() ? ui->Windows->Served()->Type() : ""; }
    /// Moves a finger. The points are fractions of the screen.
    void Drag(Base::Vector2 from, Base::Vector2 to, double seconds, bool ends = true) {
        const Base::Vector2 size = app.screen.Size();
        app.input.BeginTouch(1, from * size);
        constexpr int steps = 5;
        // The time passes before each move, so the finger arrives exactly after the given seconds.
        // A drag from 0.5 to 0.7 in 0.1 s reports 0.54, 0.58, 0.62, 0.66 and 0.7, one every 0.02
        // s.
        for (int i = 1; i <= steps; ++i) {
            app.RunFrame(seconds / steps);
            app.input.MoveTouch(1, (from + (to - from) * (float(i) / steps)) * size);
        }
        // This very short frame handles the last move while the finger is still down and adds
        // almost nothing to the duration.
        app.RunFrame(0.001);
        if (ends) app.input.EndTouch(1, to * size);
        app.RunFrame(0.001);
    }
    /// Moves a finger while a slow frame lasts, so that the whole movement is reported at once.
    void DragInOneFrame(Base::Vector2 from, Base::Vector2 to) {
        const Base::Vector2 size = app.screen.Size();
        // No frame runs between the beginning and the end of the touch, so the first frame below
        // meets all three events together.
        app.input.BeginTouch(1, from * size);
        app.input.MoveTouch(1, to * size);
        app.input.EndTouch(1, to * size);
        app.RunFrame(0.1);
        app.RunFrame(0.1);
    }
};

TEST_F(UiManagerTest, WindowsTakeTurns) {
    struct {
        ShowingQueueType type;
        const char *shown, *afterwards; // served after Show("B") while A is open and C waits, and after Hide()
    } const cases[] = {
        {ReplaceServed, "B", "C"}, {OutOfQueue, "B", "A"}, {FirstInQueue, "A", "B"}, {EndOfQueue, "A", "C"}};
    // ReplaceServed drops A, so C follows B. OutOfQueue puts A aside and brings it back before C.
    // FirstInQueue leaves A open but lets B overtake C, and EndOfQueue keeps the order of the
    // calls.
    for (auto& test : cases) {
        SCOPED_TRACE(static_cast<int>(test.type));
        ui->Windows->Show("A");
        Wait();
        ui->Windows->Show("C", EndOfQueue);
        ui->Windows->Show("B", test.type);
        Wait();
        EXPECT_EQ(Served(), test.shown);
        EXPECT_FALSE(ui->UiInput->IsLockSwipes()) << "a waiting window must not lock the input";
        ui->Windows->Hide();
        Wait();
        EXPECT_EQ(Served(), test.afterwards);
        // Removes whatever still waits, so that each case starts without windows.
        ui->HideAllFrames();
        Wait();
        EXPECT_EQ(Served(), "");
    }
}

TEST_F(UiManagerTest, HideAllFramesAlsoCancelsTheLoadingWindow) {
    for (const bool hidesAll : {false, true}) {
        ui->Windows->Show("A");
        ui->Windows->Show("B", EndOfQueue);
        // Both requests are still loading here. HideAllFrames() must drop them, while ClearQueue()
        // lets them go on: A opens and B then waits behind it. Only the second ClearQueue(), after
        // the wait, finds B in the queue and removes it.
        if (hidesAll)
            ui->HideAllFrames();
        else
            ui->Windows->ClearQueue();
        Wait();
        EXPECT_EQ(Served(), hidesAll ? "" : "A");
        EXPECT_EQ(ui->Windows->IsInQueue("B"), !hidesAll);
        ui->Windows->ClearQueue();
        EXPECT_FALSE(ui->Windows->IsInQueue("B"));
        // Destroys A so that the next round has to load it again. In the second round no window is
        // open, and the call must cope with that.
        ui->Windows->Hide(DisableTypes::Destroy);
    }
}

TEST_F(UiManagerTest, CallbacksAreDroppedWhenTheGameEnds) {
    int calls = 0;
    ui->Windows->Show(
        "A", ReplaceServed, [&](BaseFrame*) { ++calls; }, [&] { ++calls; });
    // No frame has run since Show(), so the window is still loading and both callbacks are
    // pending.
    ui->Object().DestroyNow();
    Wait();
    EXPECT_EQ(calls, 0);
}

TEST_F(UiManagerTest, FrameIsFilledEachTimeItIsShown) {
    int fillings = 0;
    ui->Windows->Show("A", [&](BaseFrame*) { ++fillings; });
    EXPECT_TRUE(ui->UiInput->IsLockAllInput()) << "the input must be locked while a window is loaded";
    Wait();
    // B covers A for a while. When B is gone, A is shown again and its callback must fill it a
    // second time.
    ui->Windows->Show("B", OutOfQueue);
    Wait();
    ui->Windows->Hide(DisableTypes::Destroy);
    Wait();
    EXPECT_EQ(fillings, 2);
    // A is created and shown, B is created, A makes way for B, then B is hidden and A returns. A
    // has no second star, as it was kept and not created anew.
    EXPECT_EQ(TakeFrameCalls(), "*+A*-A+B-B+A");
    ui->Windows->Show("B");
    Wait();
    EXPECT_EQ(TakeFrameCalls(), "*-A+B") << "B was destroyed, so it must be created and initialized again";
}

TEST_F(UiManagerTest, InputIsLockedUntilAllLayersAreLoaded) {
    bool isLocked = false;
    // The callback runs when the window is shown, which is the moment between the loading of the
    // two layers.
    ui->Windows->Show("A", [&](BaseFrame*) { isLocked = ui->UiInput->IsLockAllInput(); });
    ui->Popups->Show("B");
    Wait();
    EXPECT_TRUE(isLocked) << "the input must stay locked, as the popup is loaded after the window";
    EXPECT_FALSE(ui->UiInput->IsLockAllInput());
}

TEST_F(UiManagerTest, RenderingOfAFrameCanBePaused) {
    // Without a served frame the call must do nothing, not fail, and must not keep A from being
    // shown later.
    ui->Windows->SetActiveRenderingFrame(false); // no frame is served yet
    ui->Windows->Show("A");
    ui->Windows->Show("B", EndOfQueue);
    for (const char* tab : {"MetaScreen", "Shop"}) ui->Tabs->AddTab(tab);
    Wait();
    ui->Tabs->ShowTab("MetaScreen", true);
    // Forgets the calls made while the frames were set up, so that the loop sees only those caused
    // by pausing.
    TakeFrameCalls();
    for (const bool isActive : {false, true}) {
        // The casts give both layers the common type that the list needs. Windows come first,
        // which sets the order of the names in the log.
        for (FrameLayer* layer :
             {static_cast<FrameLayer*>(ui->Windows.get()), static_cast<FrameLayer*>(ui->Tabs.get())})
            layer->SetActiveRenderingFrame(isActive);
        Wait();
        EXPECT_EQ(TakeFrameCalls(), isActive ? "+A+MetaScreen" : "-A-MetaScreen");
        EXPECT_EQ(ui->GetFrame("MetaScreen")->IsActive(), isActive);
        // A paused window still counts as served, so B must go on waiting in the queue.
        EXPECT_EQ(Served(), "A");
    }
}

TEST_F(UiManagerTest, MissingFrameIsAnsweredImmediately) {
    auto config = std::make_shared<UiConfig>();
    // One name is known to the configuration but has no frame behind it, the other is not known at
    // all. Both must be answered with a null frame, so callbacks have to check for null.
    config->framesContainer = {{"Undefined", ""}};
    ui->Config = config;
    int failures = 0;
    for (const char* name : {"Nowhere", "Undefined"})
        ui->Windows->Show(name, EndOfQueue, [&](BaseFrame* frame) { failures += !frame; });
    // The failed requests must not block the queue or leave the input locked, or A could not open.
    ui->Windows->Show("A", EndOfQueue);
    Wait();
    EXPECT_EQ(failures, 2);
    EXPECT_EQ(Served(), "A");
    EXPECT_FALSE(ui->UiInput->IsLockSwipes());
}

TEST_F(UiManagerTest, FramesArePreparedOneAfterAnother) {
    FrameLayer& windows = *ui->Windows;
    bool isPaused = true;
    const auto preload = [&](std::vector<std::string> loaded, std::vector<std::string> created) {
        // The lists are copied into the routine, as the parameters end with this call. The flag is
        // taken by reference, so that the test can end the pause later.
        return app.scenes.routines.Start([&windows, &isPaused, loaded, created] {
            return windows.PreloadFramesAsync(loaded, created, [&isPaused] { return isPaused; });
        });
    };
    // With nothing to prepare, the routine must be over at once, without a frame.
    EXPECT_FALSE(preload({}, {}).IsRunning());
    // The unknown frame comes first in the list, so the test also shows that it does not stop the
    // ones after it.
    const auto preparing = preload({"A"}, {"Nowhere", "B", "C"});
    Wait(1);
    EXPECT_FALSE(windows.Find("B"));
    isPaused = false;
    // Runs single frames to stop right after the one in which B appears; a longer wait would miss
    // whether C came with it. The limit of 50 frames ends the loop if B does not come.
    for (int frames = 0; !windows.Find("B") && frames < 50; ++frames) app.RunFrame(0.02);
    EXPECT_FALSE(windows.Find("C")) << "C must not be created in the same frame as B";
    Wait(1);
    EXPECT_FALSE(preparing.IsRunning());
    EXPECT_TRUE(windows.Find("C"));
    EXPECT_FALSE(windows.Find("A")) << "A must only be loaded, not created";
    // Two stars stand for B and C: both were initialized, and neither was shown.
    EXPECT_EQ(TakeFrameCalls(), "**");
}

TEST_F(UiManagerTest, CallbacksOfAQueuedWindowAreDroppedWhenTheGameEnds) {
    int calls = 0;
    ui->Windows->Show("A");
    ui->Windows->Show("B", EndOfQueue, FrameLayer::FrameCallback(), Engine::Completion<>([&] { ++calls; }));
    Wait();
    // B has waited in the queue behind A. No frame runs before the check, so the destruction
    // itself must not call the completion.
    ui->Object().DestroyNow();
    EXPECT_EQ(calls, 0) << "nobody may be called after the end of the game";
}

TEST_F(UiManagerTest, ConfigExtensionsAddFrames) {
    Engine::Files::Write(
        app.settings.contentFolder + "/configs/UiConfigExtension/Own.json",
        R"({"$type": "UiConfigExtension", "frames": [{"key": "Own", "address": "Frames/A", "disableType": "Destroy"}]})");
    // A second manager is created because the one of the fixture was made before the file existed.
    const UiData data = UiManager::Create(nullptr, *this).Config->GetFrameData("Own");
    EXPECT_EQ(data.address, "Frames/A");
    EXPECT_EQ(data.disableType, DisableTypes::Destroy);
}

TEST_F(UiManagerTest, BackButtonClosesTheTopmostFrame) {
    Modules::General::ServiceRoot services;
    int unhandled = 0;
    const auto connection = ui->OnBackButtonPressed.Subscribe([&] { ++unhandled; });
    ui->Screens->Show("C");
    ui->Windows->Show("A");
    ui->Popups->Show("Quiet");
    Wait();
    TakeFrameCalls();
    // Frames run between pressing and releasing, so the key is seen as held down before it is let
    // go.
    const auto press = [&] {
        app.input.PressKey(Engine::Key::Escape);
        Wait();
        app.input.ReleaseKey(Engine::Key::Escape);
        Wait();
    };
    auto& messages = Modules::General::Services::GetOrCreateService<Modules::General::SystemPopupService>();
    messages.Show({.title = "Cookies?", .isCancelable = true});
    messages.ShowPopupWithoutButtons("Wait", "until it is done");
    // Two presses meet two messages. The one without buttons must withstand them, and no frame may
    // react meanwhile.
    press();
    press();
    EXPECT_EQ(messages.Shown()->title, "Wait");
    EXPECT_EQ(TakeFrameCalls(), "") << "the back button must not close frames behind a message of the device";
    messages.HidePopupWithoutButtons();
    int skipped = 0;
    const auto skipping = ui->UiInput->OnSkipTap.Subscribe([&] { ++skipped; });
    ui->UiInput->Lock("test", InputManager::LockLevel::LockSwipes);
    press();
    EXPECT_EQ(TakeFrameCalls(), "");
    EXPECT_EQ(skipped, 1) << "while swipes are locked, the back button must count as a tap that skips";
    ui->UiInput->RemoveLocker("test");
    // The popup "Quiet" lies on top but does not answer, so the press closes the window A below it
    // and the next one the screen C. After that no open frame answers, and the event for unhandled
    // presses must be raised once.
    press();
    EXPECT_EQ(TakeFrameCalls(), "-A");
    press();
    EXPECT_EQ(TakeFrameCalls(), "-C");
    press();
    EXPECT_EQ(unhandled, 1);
}

TEST_F(UiManagerTest, WindowThatLacksAPartCanBeClosed) {
    struct GiftWindow final : BaseFrame {
        Engine::Ref<Engine::Button> takeButton, laterButton;
        // The fields of the base class have to be described as well, because this override
        // replaces its method.
        void Describe(Base::Fields& f) override { BaseFrame::Describe(f), FIELDS(f, takeButton, laterButton); }
        void OnInitialize() override {
            // laterButton is empty, so using it throws and the initialization ends here.
            connections += laterButton->Clicked.Subscribe([] {});
        }
    };
    app.content.components.Add<GiftWindow>();
    // The template sets neither field. takeButton is a direct child of the window, while
    // laterButton lies deeper, inside the panel; only the latter is expected to stay empty.
    Engine::Files::Write(app.settings.contentFolder + "/templates/Frames/GiftWindow.json",
                         R"({"GiftWindow": {}, "children": {
                                "Panel": {"children": {"closeButton": {"Button": {}}, "laterButton": {"Button": {}}}},
                                "takeButton": {"Button": {}}}})");
    std::string errors;
    const auto connection = Engine::Log::Written().Subscribe([&](auto kind, auto&, const std::string& where) {
        // Collects only exceptions, so that other messages in the log do not disturb the
        // comparison.
        if (kind == Engine::LogKind::Exception) errors += where;
    });
    ui->Windows->Show("GiftWindow");
    Wait();
    EXPECT_THAT(errors, testing::EndsWith(".OnInitialize; empty fields: laterButton"));
    // Nothing in GiftWindow subscribes to closeButton, so closing has to work without its help and
    // in spite of the failed initialization.
    Engine::PartOf<Engine::Button>(ui->Windows->Served()->Object(), "closeButton").Press();
    Wait();
    EXPECT_EQ(Served(), "");
}

TEST_F(UiManagerTest, AllButtonsOfAFrameClick) {
    auto config = std::make_shared<UiConfig>();
    config->buttonSounds = {{ButtonSoundTypes::Default, "click"}, {ButtonSoundTypes::Purchase, "buy"}};
    ui->Config = config;
    ui->Windows->Show("A");
    Wait();
    Engine::SceneObject& window = ui->Windows->Served()->Object();
    // The button is added while the window is already open, so the sound cannot depend on a search
    // for buttons when the window is shown. A sound other than the default is set before the
    // button is pressed.
    const auto press = [](Engine::SceneObject& parent, ButtonSoundTypes sound) {
        Engine::SceneObject& object = parent.AddChild("late");
        if (sound != ButtonSoundTypes::Default) object.Add<ButtonPlaySound>().SoundType = sound;
        object.Add<Engine::Button>().Press();
    };
    press(window, ButtonSoundTypes::Default);
    press(window, ButtonSoundTypes::Purchase);
    press(window, ButtonSoundTypes::None);
    // This button belongs to no frame, so it must stay silent, just like the one with None before
    // it. Two of the four presses are heard.
    press(app.scenes.Add("a level"), ButtonSoundTypes::Default);
    EXPECT_EQ(sounds, "click buy ");
    struct LevelWindow final : Puzzle::Match3::UIWindowControlBase {};
    // A window of a level is not a frame of the manager either, yet buttons below such a component
    // must click.
    press(app.scenes.Add("its window").Add<LevelWindow>().Object(), ButtonSoundTypes::Default);
    EXPECT_EQ(sounds, "click buy click ");
    sounds.clear();
    Engine::PointerEvent touch;
    // A toggle is no button but must click like one. It is called directly, as no event dispatcher
    // exists in this test.
    window.AddChild("tab").Add<Engine::Toggle>().OnClick(touch);
    EXPECT_EQ(sounds, "click ");
}

TEST_F(UiManagerTest, RecognisesGestures) {
    std::string gestures;
    Base::Connections connections;
    connections += ui->UiInput->OnTap.Subscribe([&] { gestures += 't'; });
    connections += ui->UiInput->OnSkipTap.Subscribe([&] { gestures += 's'; });
    // The number of the swipe picks its letter: 1 gives u for up, 2 d, 3 l and 4 r. A question
    // mark would reveal the value 0.
    connections +=
        ui->UiInput->OnSwipe.Subscribe([&](SwipeType swipe) { gestures += "?udlr"[static_cast<int>(swipe)]; });
    // A finger that moves by only a hundredth of the width still counts as a tap.
    Drag({0.5f, 0.5f}, {0.51f, 0.5f}, 0.1);
    Drag({0.5f, 0.5f}, {0.7f, 0.5f}, 0.1);
    Drag({0.5f, 0.5f}, {0.4f, 0.45f}, 0.1); // too steep for a swipe to the left, too short for one down
    Drag({0.5f, 0.5f}, {0.5f, 0.3f}, 0.1);
    // The same distance as the second drag, but in 0.5 s instead of 0.1 s, which is too slow for a
    // swipe.
    Drag({0.5f, 0.5f}, {0.7f, 0.5f}, 0.5);
    DragInOneFrame({0.5f, 0.5f}, {0.3f, 0.5f});
    EXPECT_EQ(gestures, "trdl")
        << "there must be a tap, and swipes to the right, down and to the left; the last but one is too slow";
    ui->UiInput->Lock("test", InputManager::LockLevel::LockSwipes);
    // While swipes are locked, a movement that would be a swipe must count as a tap that skips,
    // and as nothing else.
    Drag({0.5f, 0.5f}, {0.7f, 0.5f}, 0.1);
    EXPECT_EQ(gestures, "trdls");
}

TEST_F(UiManagerTest, PlayerSwipesThroughTheTabs) {
    for (const char* tab : {"BankScreen", "MetaScreen", "Shop"}) {
        ui->Tabs->AddTab(tab);
        // Lets each tab load before the next is added, so that their indices are 0, 1 and 2 and
        // the scroll values 0, 0.5 and 1.
        Wait();
    }
    TakeFrameCalls();
    int tab = -1;
    const auto changes = ui->Tabs->OnChangedTab.Subscribe([&](int index) { tab = index; });
    // No frame runs before the checks, so with true the tab must be reached at once and not by
    // scrolling.
    ui->Tabs->ShowTab("MetaScreen", true);
    EXPECT_EQ(TakeFrameCalls(), "+MetaScreen");
    EXPECT_NEAR(ui->Tabs->ScrollValue(), 0.5f, 0.01f);
    // A quick swipe changes the tab although it covers only 0.3 of the width.
    Drag({0.8f, 0.5f}, {0.5f, 0.5f}, 0.1);
    EXPECT_EQ(tab, 2);
    Wait(2);
    EXPECT_NEAR(ui->Tabs->ScrollValue(), 1, 0.01f);
    // This drag is slower but covers 0.95 - 0.3 = 0.65 of the width, so its length decides and not
    // its speed.
    Drag({0.3f, 0.5f}, {0.95f, 0.5f}, 0.4);
    EXPECT_EQ(tab, 1) << "a drag over more than half of the screen must change the tab";
    Wait(2);
    EXPECT_NEAR(ui->Tabs->ScrollValue(), 0.5f, 0.01f);
    EXPECT_FALSE(ui->GetFrame("Shop")->IsActive()) << "a tab outside of the screen must be inactive";
    ui->GameplayCamera = &app.scenes.Add("Camera").Add<Engine::Camera>();
    ui->GameplayCamera->Object().SetPosition({3, 4, -5});
    ui->Tabs->ResetCameraPosition();
    // Only x and y return to 0; the distance of the camera, z = -5, must remain.
    EXPECT_EQ(ui->GameplayCamera->Object().Position(), Base::Vector3(0, 0, -5));
    ui->Tabs->HideAllTabs();
    EXPECT_FALSE(ui->FindActiveFrame("MetaScreen"));
}

TEST_F(UiManagerTest, SwipeOverAControlDoesOnlyOneThing) {
    // The fixture has no event dispatcher, and without one the buttons of this test would not
    // receive touches.
    app.scenes.Add("EventSystem").Add<Engine::EventDispatcher>();
    for (const char* tab : {"MetaScreen", "Shop"}) {
        ui->Tabs->AddTab(tab);
        Wait();
    }
    ui->Tabs->ShowTab("MetaScreen", true);
    std::string events;
    const auto tabs = ui->Tabs->OnChangedTab.Subscribe([&](int index) { events += std::to_string(index); });
    const auto swipe = [&](bool isSlowFrame = false) {
        const Base::Vector2 from(0.8f, 0.5f), to(0.5f, 0.5f);
        if (isSlowFrame)
            DragInOneFrame(from, to);
        else
            Drag(from, to, 0.1);
        // Gives the tabs time to finish scrolling, so that the next swipe starts from rest.
        Wait(2);
        return std::exchange(events, "");
    };
    const Base::Vector2 large(3000, 3000); // wherever a swipe begins
    Engine::SceneObject& home = ui->GetFrame("MetaScreen")->Object();
    Engine::AddButton(home, "Play", large, [&] { events += 'p'; });

    ui->Windows->Show("A");
    Wait();
    Engine::AddButton(ui->Windows->Served()->Object(), "Close", large, [&] {
        // The window goes away while the touch is still being handled. The same movement must not
        // count for the tabs that it uncovers.
        ui->Windows->Hide();
        events += 'a';
    });
    EXPECT_EQ(swipe(), "a") << "a swipe that closes a window must not change the tab behind it";

    for (const bool isSlowFrame : {false, true}) {
        // ShowTab() reports index 0 even if that tab is already open, and the swipe then reports
        // 1, hence "01". A p would mean that the button was pressed too.
        ui->Tabs->ShowTab("MetaScreen", true);
        EXPECT_EQ(swipe(isSlowFrame), "01")
            << "a swipe that changes the tab must not press the button on which it begins";
    }
}

TEST_F(UiManagerTest, WindowsFitOnAnyScreen) {
    ui->Tabs->AddTab("MetaScreen");
    ui->Tabs->AddTab("BankScreen");
    Wait();
    // The second tab is chosen because its place depends on the width of the tabs: after a change
    // of size it has to be moved to stay in the middle.
    ui->Tabs->ShowTab("BankScreen", true);
    for (const Base::Vector2 screen : {Base::Vector2(1125, 2436), {1536, 2048}, {1920, 1080}, {750, 1334}}) {
        SCOPED_TRACE(screen.x);
        app.screen.SetSize(screen);
        Wait(0.5);
        const Base::Vector2 size = ui->Object().Rectangle()->Size();
        // The UI must offer at least 1125 by 2150 units on each screen, less a small tolerance. At
        // an even scale, a screen of 1920 by 1080 then needs 2150 * 1920 / 1080, or about 3822
        // units of width.
        EXPECT_GE(size.x, 1124.9f);
        EXPECT_GE(size.y, 2149.9f);
        const auto& tab = *ui->Tabs->Served()->Object().Rectangle();
        EXPECT_NEAR(tab.Width(), size.x, 0.1f);
        EXPECT_NEAR(tab.Object().Position().x, ui->Object().Position().x, 1);
    }
}

TEST_F(UiManagerTest, FadesOutUnlessLocked) {
    const auto& group = *ui->Object().Get<Engine::CanvasGroup>();
    // One entry in this set is enough to make DisableUi() do nothing.
    ui->UiSwitchLockers.insert("tutorial");
    ui->DisableUi();
    EXPECT_TRUE(ui->IsShown());
    ui->UiSwitchLockers.clear();
    ui->DisableUi();
    Wait();
    EXPECT_TRUE(group.Alpha() > 0 && group.Alpha() < 1);
    Wait(0.3);
    EXPECT_FALSE(group.takesTouches);
    ui->EnableUi();
    Wait();
    // Touches must be accepted only when the UI is fully visible again, not already during the
    // fade.
    EXPECT_TRUE(group.Alpha() > 0 && group.Alpha() < 1 && !group.takesTouches);
    EXPECT_TRUE(group.IsInteractable()) << "buttons must not look disabled while they fade in";
    Wait(0.3);
    EXPECT_TRUE(group.takesTouches && group.Alpha() == 1);
    // The lock is given to the first caller only and is released by the passing of time: it must
    // be free again after 0.4 s, without a call to unlock it.
    EXPECT_TRUE(ui->TryToLockChannel());
    EXPECT_FALSE(ui->TryToLockChannel());
    Wait(0.4);
    EXPECT_TRUE(ui->TryToLockChannel());
}

TEST_F(UiOnScreen, NoButtonReactsWhileAllInputIsLocked) {
    auto& lifted = ui.Windows->Root().AddChild("Lifted");
    lifted.Add<Engine::RectTransform>().Stretch();
    lifted.Add<Engine::HitTester>();
    // Its own drawing order lifts this button out of the order of the windows, so it tests whether
    // the lock also reaches such parts.
    lifted.Get<Engine::Canvas>()->SetOwnOrder(190);
    lifted.Add<Engine::Image>();
    int presses = 0;
    const auto pressed = lifted.Add<Engine::Button>().Clicked.Subscribe([&] { ++presses; });
    app.scenes.routines.Start([this]() -> Engine::Routine {
        // The lock is released by its destructor. When the routine throws below, the stack is
        // unwound and the lock ends with it.
        const InputLock lock(ui, "Test", InputManager::LockLevel::LockAllInput);
        co_await Engine::Seconds(1);
        throw std::runtime_error("a fault in a routine");
    });
    // The tap takes about 0.08 s, well within the second for which the routine holds the lock.
    Tap({0.5f, 0.5f});
    EXPECT_EQ(presses, 0);
    EXPECT_TRUE(ui.HandlesBackButton()) << "a level that is still covered must not react to the back button";
    // Together with the time of the tap this passes the end of the routine, so the same tap must
    // now press the button.
    Wait(1);
    EXPECT_FALSE(ui.HandlesBackButton()) << "the lock must end with its routine, even if that fails";
    Tap({0.5f, 0.5f});
    EXPECT_EQ(presses, 1);
}

} // namespace
