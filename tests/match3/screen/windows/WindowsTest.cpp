/*
 * Opens the windows of a level through the same chain of factories and checks what they show,
 * which callbacks they call and when they close. The fixture holds an application with a hidden
 * window, a canvas, a started game and a host whose lives, losses and boosters a test can change,
 * and it also serves assets and texts to the factories. A test constructs a window, sets it up,
 * shows it, lets frames pass and then presses buttons. Much depends on time, because windows
 * ignore early presses, close with a delay or reuse the same object when they open again.
 */
#include "engine/content/Config.h"
#include "engine/content/Content.h"
#include "engine/content/JsonFields.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/GraphicsDevice.h"
#include "engine/drawing/PictureFile.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/Texture.h"
#include "engine/files/Files.h"
#include "engine/input/EventDispatcher.h"
#include "engine/input/Hand.h"
#include "engine/input/Input.h"
#include "engine/scene/Copy.h"
#include "engine/scene/Scenes.h"
#include "engine/sound/Haptics.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Build.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/window/Window.h"
#include "match3/rules/composition/LevelText.h"
#include "match3/rules/composition/Rules.h"
#include "match3/rules/composition/RulesSettings.h"
#include "match3/rules/objectives/Objective.h"
#include "match3/screen/boosters/BoosterItemView.h"
#include "match3/screen/goals/GoalItemView.h"
#include "match3/screen/host/MetaGame.h"
#include "match3/screen/windows/Match3GameUI.h"
#include "match3/screen/windows/RegisterWindows.h"
#include "match3/screen/windows/SettingsItemView.h"
#include "match3/screen/windows/TextGlyphAnimation.h"
#include "match3/screen/windows/TextSubstrateSizeFilter.h"
#include "match3/screen/windows/TooltipsController.h"
#include "match3/screen/windows/UIConfig.h"
#include "match3/screen/windows/UIWindowSorter.h"
#include "match3/screen/windows/WindowControls.h"
#include "match3/screen/windows/WindowFactories.h"
#include "match3/session/Assets.h"
#include "match3/session/Localization.h"
#include "match3/session/levels/FileBasedRepositoryBackend.h"
#include "match3/view/binding/ViewContext.h"
#include "match3/view/pieces/ObjectIconFactory.h"
#include "puzzle/game/Game.h"
#include "puzzle/levels/LevelRepository.h"
#include "serializer/DataClasses.h"
#include "tests/TestApplication.h"
#include "widgets/Counter.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <stdexcept>

using namespace Puzzle;
using namespace Puzzle::Match3;
using Engine::Button;
using Engine::Text;

namespace {

std::shared_ptr<Engine::Sprite> LoadSprite(const char* name) {
    return Engine::App().content.Load<Engine::Sprite>(name);
}

/// Fixture that opens the windows of a level as its screen does. Set SHOWCASE to a folder to get pictures of them.
struct Windows : testing::Test, IObjectAssetRepository, ILocalizationSource {
    // The members are built in this order and the later ones use the earlier ones: the window
    // needs the application, the canvas needs the camera, and the factories need the canvas, the
    // host and each other. Keep the order when adding members.
    TestApplication app{"build/content"};
    Engine::Window window{app, {.width = 562, .height = 1218, .hidden = true}};
    Engine::Camera& camera = app.scenes.Add("Camera").Add<Engine::Camera>();
    // The canvas has about twice the size of the window in each direction, so one pixel covers
    // about two canvas units.
    Engine::Canvas& canvas = Engine::AddCanvas("UI", &camera, {1125, 2436}, 1);
    struct Host : MetaGame {
        using MetaGame::MetaGame;
        bool hasEndlessLives = false;
        std::vector<LevelLoss> losses;
        // While this is empty, the real state of MetaGame is used. Once set, the same status is
        // given for each type of booster.
        std::optional<StartBoosterStatus> boosters;
        bool HasEndlessLives() const override { return hasEndlessLives; }
        std::vector<LevelLoss> GetLosses() const override { return losses; }
        StartBoosterStatus GetStartBoosterStatus(StartBoosterType type) const override {
            return boosters.value_or(MetaGame::GetStartBoosterStatus(type));
        }
    } host{std::make_shared<MetaGameSettings>()};
    ObjectIconFactory icons;
    Match3UIWindowFactory levelWindows{canvas.Object(), host, *this, *this};
    // The null pointer stands for a host without windows of its own, so requests go to the level's
    // factory.
    CompositeUIWindowFactory composite{nullptr, levelWindows};
    SorterUIWindowFactoryDecorator sorted{composite};
    IUIWindowFactory& factory = sorted;
    // Many tests rely on the first goal being 12 red pieces, for example in "0/12", and on there
    // being two goals.
    Puzzle::Game game{ConstructRules(std::make_shared<RulesSettings>()),
                      ReadLevelText("moves 20\ngoal 12 red\ngoal 9 blue\nboard\n*****\n.....\n.....\n.....\n.....")};

    Windows() {
        // Has to come before the first window is constructed, because loading a window needs its
        // component types.
        RegisterWindows(app.content);
        app.scenes.Add("EventSystem").Add<Engine::EventDispatcher>();
        auto& garden = Engine::AddChild<Engine::Image>(canvas.Object(), "Garden", {1125, 2436});
        garden.SetSprite(LoadSprite("levels/Garden"));
        game.Start();
        game.Tick(DeltaTime(20));
    }

    /// Sets the current level by its index. Start boosters are available from index 7 on.
    void ChooseLevel(int index) {
        // A second call destroys the former repository, so the host is given the new one right
        // after. Purchases made in the host stay.
        levels.emplace(std::make_shared<FileBasedRepositoryBackend>("build/content/levels", false),
                       DataSerializer(classes));
        host.SetupLevelRepository(*levels, "test");
        host.SetCurrentLevelIndex(index);
    }
    OrderedSerializer::DataClasses classes;
    std::optional<LevelRepository> levels;

    std::string LocaleName() const override { return "en"; }
    std::optional<std::string> TryGetText(const LocalizationId& id) const override {
        const std::string* text = app.languages.Find(id.Id);
        return text ? std::optional(*text) : std::nullopt;
    }
    std::optional<std::string> GetBinaryAsset(const AssetId&) override { return std::nullopt; }
    // Ignores the bundle and looks in the match3 folder: the id "UIConfig" loads
    // "match3/UIConfig".
    std::shared_ptr<void> Find(Base::TypeKey kind, const AssetBundleId&, const AssetId& id) override {
        return app.content.Load(kind, "match3/" + id.Id);
    }
    const ILevelObjectivesBoardComponent& Goals() const {
        // The const view of the board selects the const overload of GetComponent.
        return *std::as_const(game.Board()).GetComponent<ILevelObjectivesBoardComponent>();
    }
    void Play(double seconds) {
        // Runs whole frames of 0.05 seconds until the time is reached, so Play(0.12) runs three
        // frames and Play(0) none.
        for (double time = 0; time < seconds; time += 0.05) app.RunFrame(0.05);
    }
    void TakePicture(const std::string& name, double after = 0.7) {
        // The time passes even if no picture is wanted. Tests count on it, so a TakePicture can't
        // be removed without putting a Play in its place.
        Play(after);
        if (const char* folder = std::getenv("SHOWCASE"))
            Engine::Files::Write(std::string(folder) + "/" + name + ".png", ToPng(*window.Device().Read()));
    }
    template <class T, class... Args>
    T& Open(Args&&... args) {
        // May return a window that was constructed before, which is then set up again. A missing
        // window throws, because a reference has to be returned and gtest reports the exception as
        // a failure.
        T* opened = factory.Construct<T>();
        if (!opened) throw std::runtime_error("no window");
        opened->Setup(std::forward<Args>(args)...);
        opened->Show();
        return *opened;
    }
    static void Press(IUIWindowControl& opened, const char* button) {
        // Calls the button directly, without a finger, so it works even where the button is
        // covered or still moving. Use Tap when the place or the timing of the touch matters. The
        // name has to exist below the root.
        opened.Root()->FindDescendant(button)->Get<Button>()->Press();
    }
    /// Taps with a finger where the button is at this moment, several times if wanted. `interval` in seconds.
    void Tap(const Engine::SceneObject& button, int count = 1, double interval = 0.2) {
        // Measured once before the first tap: if the button moves away in between, the later taps
        // still go to the old place.
        const auto place = Engine::Hand::PlaceOf(button);
        // A failure here leaves only this helper; the calling test records it and continues.
        ASSERT_TRUE(place);
        for (int tap = 0; tap < count; ++tap) {
            app.input.BeginTouch(1, *place);
            Play(0.05);
            app.input.EndTouch(1, *place);
            // `interval` runs from one touch to the next, including the 0.05 seconds the finger is
            // down.
            Play(interval - 0.05);
        }
    }
    static std::string TextOf(IUIWindowControl& opened, const char* part) {
        return opened.Root()->FindDescendant(part)->GetBelow<Text>()->GetText();
    }
};

} // namespace

TEST_F(Windows, AreCreatedOnceAndKeepTheirOrder) {
    auto* gift = factory.Construct(IStartBoosterPresentWindowControl::Name);
    ASSERT_TRUE(gift);
    // Both kinds of gift share one window, so asking for the second name returns the object that
    // is already there.
    EXPECT_EQ(gift, factory.Construct(IInGameBoosterPresentWindowControl::Name));
    std::vector<UIWindowState> states;
    const auto listening = gift->ChangeState.Subscribe([&](UIWindowState state) { states.push_back(state); });
    gift->Show();
    EXPECT_EQ(gift->Root()->Get<UIWindowSorter>()->Order(), 30);
    gift->Destroy();
    // The second call must not raise another event: the list below has exactly one Destroyed.
    gift->Destroy();
    EXPECT_EQ(states, (std::vector{UIWindowState::Visible, UIWindowState::Destroyed}));
    EXPECT_NE(gift, factory.Construct(IStartBoosterPresentWindowControl::Name));

    // An unknown name gives null instead of an error.
    EXPECT_FALSE(factory.Construct("quitlevelwindow"));
    // The name exists, but its window has another type than the one asked for, which gives null as
    // well.
    EXPECT_FALSE(factory.Construct<IQuitWindowControl>(IVictoryWindowControl::Name));
    EXPECT_EQ(UIWindowOrderCollection::GetOrder(ITooltipWindowControl::Name), 100);
    EXPECT_EQ(UIWindowOrderCollection::GetOrder("unknown"), 0);
}

TEST_F(Windows, LettersAppearOneByOneOnAnArc) {
    auto& text = Engine::AddChild<Text>(canvas.Object(), "Letters", {900, 200});
    text.SetText("HHHHH");
    // Letter n begins 0.2 seconds after the one before it and needs 0.1 seconds to become opaque.
    // The arc allows up to 90 degrees, but five letters at no more than 4 degrees each take only
    // 20.
    auto& letters = text.Object().Add<TextGlyphAnimation>();
    const auto read = Engine::FromJsonText(R"({
        "runsByItself": true, "showInterval": 0.2, "show": {"alpha": [[0, 0], [0.1, 1]]}, "hide": {"scale": [[0, 1], [0.1, 0]]},
        "hideInterval": 0, "arc": {"radius": 1000, "arcDegrees": 90, "maxDegreesPerLetter": 4}
    })",
                                           letters);
    ASSERT_TRUE(read);
    // At 0.25 seconds the first letter is done, the second is 0.05 seconds into its 0.1 and so
    // about half visible, and the third would start at 0.4.
    app.RunFrame(0.25);
    EXPECT_EQ(text.PoseOf(0).alpha, 1);
    EXPECT_NEAR(text.PoseOf(1).alpha, 0.5f, 0.2f);
    EXPECT_EQ(text.PoseOf(2).alpha, 0);
    // Neighbours differ by 4 degrees around the middle, so the rotations are 8, 4, 0, -4 and -8.
    EXPECT_NEAR(text.PoseOf(0).rotation, 8, 1) << "the first of five letters on an arc of 20 degrees";
    EXPECT_NEAR(text.PoseOf(2).rotation, 0, 0.1f);
    // On a radius of 1000, a letter 8 degrees from the middle lies 1000 * (1 - cos 8°), or about
    // 9.7, lower. That is clearly more than the 5 demanded here.
    EXPECT_LT(text.PoseOf(4).offset.y, text.PoseOf(2).offset.y - 5);
    letters.Hide();
    // With a hide interval of 0 the letters shrink together within 0.1 seconds, so this leaves
    // time to spare.
    Play(0.3);
    EXPECT_EQ(text.PoseOf(0).scale.x, 0);
}

TEST_F(Windows, BackgroundOfATextFollowsItsSize) {
    auto& plate = Engine::AddChild<Engine::Image>(canvas.Object(), "Plate", {500, 90});
    auto& text = Engine::AddText(plate.Object(), "");
    auto& filter = plate.Object().Add<TextSubstrateSizeFilter>();
    filter.textComponent = &text;
    filter.padding = {20, 10};
    const auto sizeFor = [&](TextSubstrateSizeFilter::Mode mode) {
        // Each mode has to start from the same size, because an axis that isn't controlled keeps
        // what the plate had.
        plate.Rectangle().SetSize({500, 90});
        filter.controlAxes = mode;
        Base::Vector2 size;
        filter.SetTextAndResize("Some words that are said", [&](Base::Vector2 newSize) { size = newSize; });
        return size;
    };
    using enum TextSubstrateSizeFilter::Mode;
    const Base::Vector2 wanted = sizeFor(Both);
    // The padding is added once per axis, as a total and not per side: the width grows by 20 and
    // the height by 10.
    EXPECT_EQ(wanted, text.PreferredSize() + filter.padding);
    EXPECT_EQ(sizeFor(Horizontal), Base::Vector2(wanted.x, 90));
    EXPECT_EQ(sizeFor(Vertical), Base::Vector2(500, wanted.y));
    EXPECT_EQ(sizeFor(None), Base::Vector2(500, 90));
}

TEST_F(Windows, WindowsOfTheHostComeFirst) {
    // Plays the host's factory and its only window at once, which is why Construct can return
    // `this`.
    struct Factory : IUIWindowFactory, IUIWindowControl {
        Engine::SceneObject* root = nullptr; // null until it is shown
        IUIWindowControl* Construct(std::string_view name) override {
            return name == IBankWindowControl::Name ? this : nullptr;
        }
        UIWindowState CurrentState() const override {
            return root ? UIWindowState::Visible : UIWindowState::Constructed;
        }
        void Show() override {
            // The root has to be set before the event is raised. The sorting decorator puts its
            // UIWindowSorter on the root, and before Show there is none.
            root = &Engine::App().scenes.Add("Bank");
            ChangeState.Raise(UIWindowState::Visible);
        }
        void Destroy() override {}
        Engine::SceneObject* Root() const override { return root; }
    } hostWindows;
    CompositeUIWindowFactory combined(&hostWindows, levelWindows);
    SorterUIWindowFactoryDecorator inOrder(combined);
    auto* bank = inOrder.Construct(IBankWindowControl::Name);
    EXPECT_EQ(bank, &hostWindows);
    bank->Show();
    EXPECT_EQ(bank->Root()->Get<UIWindowSorter>()->Order(), 20);
    // The host's factory answers null for this name, so the request falls through to the windows
    // of the level.
    EXPECT_TRUE(inOrder.Construct(IQuitWindowControl::Name));
}

TEST_F(Windows, LevelStartsAfterTheGoalsWereShown) {
    auto& context = app.scenes.Add("context").Add<ViewContext>();
    bool isClosed = false;
    // Nobody presses anything in this test; the window has to close by itself. It is still open
    // after the 0.7 seconds of the picture and gone after five more.
    auto& preview = Open<IGoalsPreviewWindowControl>(context, icons, Goals());
    const auto ending =
        preview.ChangeState.Subscribe([&](UIWindowState state) { isClosed = state == UIWindowState::Destroyed; });
    EXPECT_EQ(TextOf(preview, "counter"), "12");
    TakePicture("Preview");
    EXPECT_FALSE(isClosed);
    Play(5);
    EXPECT_TRUE(isClosed);
}

TEST_F(Windows, BoostersAreSelectedOrBoughtBeforeTheLevel) {
    ChooseLevel(7);
    // Makes the first booster an owned one, while the second stays unowned. The two presses below
    // depend on this difference.
    host.BuyStartBooster(StartBoosterType::Bomb);
    std::string result;
    const auto setUp = [&](IRestartLevelWindowControl& window) {
        window.Setup(
            Goals(), icons, [&] { result = "restart"; }, [&] { result = "quit"; },
            [&](StartBoosterType type) { result = Base::NameOf(type); });
        window.Show();
    };
    // Constructed by hand instead of with Open, since Setup is to run twice on the same window.
    auto& window = *factory.Construct<IRestartLevelWindowControl>();
    setUp(window);
    setUp(window); // replaces the first content
    Play(0.1);
    // Two goals and three boosters: a second Setup that only added its content would give four and
    // six.
    EXPECT_EQ(window.Root()->GetAllBelow<GoalItemView>().size(), 2);
    const auto boosters = window.Root()->GetAllBelow<BoosterItemView>();
    ASSERT_EQ(boosters.size(), 3);
    // The index counts from 0 and the title from 1, so index 7 is "Level 8".
    EXPECT_EQ(TextOf(window, "title"), "Level 8");

    boosters[0]->Object().Get<Button>()->Press();
    EXPECT_TRUE(boosters[0]->IsSelected());
    TakePicture("Restart");
    // None of this type is owned, so the press reports the type to buy and closes the window
    // rather than selecting it.
    boosters[1]->Object().Get<Button>()->Press();
    EXPECT_EQ(result, "Rocket");
    EXPECT_EQ(window.CurrentState(), UIWindowState::Destroyed);

    auto& reopened = *factory.Construct<IRestartLevelWindowControl>();
    setUp(reopened);
    Play(0.5);
    Press(reopened, "playButton");
    EXPECT_EQ(result, "restart");
}

TEST_F(Windows, DoubleTapOnALockedBoosterExplainsIt) {
    // Index 0 is below 7, where start boosters begin, so the booster is locked.
    ChooseLevel(0);
    auto& window = Open<IRestartLevelWindowControl>(Goals(), icons, nullptr, nullptr, nullptr);
    Play(1);
    const Engine::SceneObject& booster = window.Root()->GetAllBelow<BoosterItemView>().front()->Object();
    const Engine::SceneObject& hint = *booster.FindChild("hint");
    // Uses real touches, because the second tap must not hide the hint that the first one opened.
    Tap(booster, 2);
    Play(0.5);
    EXPECT_TRUE(hint.IsActive());
    // A touch elsewhere, here on the title, puts the hint away.
    Tap(*window.Root()->FindDescendant("title"));
    Play(0.5);
    EXPECT_FALSE(hint.IsActive());
}

TEST_F(Windows, BoostersBeforeTheLevelShowTheirState) {
    using Parts = std::set<std::string>;
    // Opens the window for a level and returns its first booster, the Bomb. An empty status means
    // the real state of the host, so purchases and selections of earlier calls show up in later
    // ones.
    const auto openFirstBooster = [&](int level, std::optional<StartBoosterStatus> status) {
        ChooseLevel(level);
        host.boosters = std::move(status);
        auto& window = Open<IRestartLevelWindowControl>(Goals(), icons, nullptr, nullptr, nullptr);
        EXPECT_EQ(window.Root()->FindDescendant("hint")->IsActive(), level > 0)
            << "the hint is shown only if there are start boosters";
        return window.Root()->GetAllBelow<BoosterItemView>().front();
    };
    // Collects the names of the active direct children, so a comparison finds missing parts as
    // well as those that should be hidden.
    const auto partsOf = [](const BoosterItemView& booster) {
        Parts parts;
        for (const auto& part : booster.Object().Children())
            if (part->IsActive()) parts.insert(part->Name());
        return parts;
    };
    EXPECT_EQ(partsOf(*openFirstBooster(0, {})), (Parts{"backDisabled", "lockPoint"}));
    EXPECT_EQ(partsOf(*openFirstBooster(7, {})), (Parts{"backEnabled", "icon", "addPoint"}));
    // From here the host's own state changes step by step: one owned gives the counter, and
    // selecting it replaces the counter with the mark.
    host.BuyStartBooster(StartBoosterType::Bomb);
    EXPECT_EQ(partsOf(*openFirstBooster(7, {})), (Parts{"backEnabled", "icon", "counterPoint"}));
    host.SelectStartBooster(StartBoosterType::Bomb, true);
    EXPECT_EQ(partsOf(*openFirstBooster(7, {})), (Parts{"backSelected", "icon", "selectedPoint"}));
    // The fields are the number, whether it is endless, and the time left as text. The text
    // decides whether a timer is shown.
    EXPECT_EQ(partsOf(*openFirstBooster(7, StartBoosterStatus{0, true, "5m"})),
              (Parts{"backSelected", "icon", "endlessPoint", "endlessTimer"}));
    auto* endless = openFirstBooster(7, StartBoosterStatus{0, true}); // never ends, so it has no timer
    EXPECT_EQ(partsOf(*endless), (Parts{"backSelected", "icon", "endlessPoint"}));
    EXPECT_FALSE(endless->Object().Get<Button>()->CanBeUsed());
    // Called directly because the button takes no press here. The selection goes away, but the
    // endless mark stays.
    endless->Tap();
    EXPECT_FALSE(endless->IsSelected());
    EXPECT_EQ(partsOf(*endless), (Parts{"backEnabled", "icon", "endlessPoint"}));

    // The window stays open while the host's answer changes, which shows that the view asks the
    // host again as frames pass.
    const auto* ending = openFirstBooster(7, StartBoosterStatus{0, true, "1s"});
    host.boosters = StartBoosterStatus{0, true}; // for less than a second
    Play(0.1);
    // The time text is empty now, but a timer that was already shown must stay instead of
    // vanishing early.
    EXPECT_TRUE(partsOf(*ending).contains("endlessTimer"));
    // Back to the real state, in which the Bomb bought above is still owned; hence the counter.
    host.boosters.reset();
    Play(0.1);
    EXPECT_EQ(partsOf(*ending), (Parts{"backEnabled", "icon", "counterPoint"}));
}

TEST_F(Windows, VictoryLeadsHomeOrToTheNextLevel) {
    ChooseLevel(1);
    std::string result;
    const auto open = [&]() -> IUIWindowControl& {
        return Open<IVictoryWindowControl>(
            120, 1, [&] { result = "home"; }, [&] { result = "on"; });
    };
    auto& victory = open();
    EXPECT_TRUE(victory.Root()->FindDescendant("Hint")->IsActive());
    TakePicture("Victory", 2);
    Press(victory, "playNextLevelButton");
    EXPECT_EQ(result, "on");
    auto& reopened = open();
    Play(1);
    // The touch goes through the input system at the hint's place on the screen, so it also
    // notices anything that lies in front of the hint.
    const Base::Vector2 hintPosition = camera.WorldToScreen(reopened.Root()->FindDescendant("Hint")->Position()).XY();
    app.input.BeginTouch(1, hintPosition);
    Play(0.1);
    app.input.EndTouch(1, hintPosition);
    Play(0.1);
    EXPECT_EQ(result, "home") << "a touch on the hint has to lead home, too";
}

TEST_F(Windows, QuitWindowShowsTheLossAndCanBeClosed) {
    // Only quitButton leaves the level; the other two resume it. Appending to `result` would
    // reveal a callback that ran twice.
    for (const char* button : {"closeButton", "playButton", "quitButton"}) {
        std::string result;
        auto& quit = Open<IQuitWindowControl>(
            Goals().ObjectivesToWin(), icons, [&] { result += "quit"; }, [&] { result += "play"; });
        EXPECT_EQ(TextOf(quit, "progressText"), "0/12");
        // The first pass has lives to lose, and the end of that pass switches to endless ones. So
        // the life is shown only for closeButton.
        EXPECT_NE(quit.Root()->FindDescendant("Life")->IsActive(), host.hasEndlessLives)
            << "the window has to show the life that leaving costs";
        TakePicture("Quit");
        Play(0.5);
        Press(quit, button);
        EXPECT_EQ(result, button == std::string_view("quitButton") ? "quit" : "play");
        EXPECT_EQ(quit.CurrentState(), UIWindowState::Destroyed);
        EXPECT_TRUE(canvas.Object().FindChild("Dark")) << "the dimming has to stay for the next window";
        host.hasEndlessLives = true;
    }
    // Without a following window the dimming may fade out, which takes less than half a second.
    Play(0.5);
    EXPECT_FALSE(canvas.Object().FindChild("Dark"));

    host.losses = {{.Amount = "x2"}};
    // With endless lives the losses come first and one press quits. With a life at stake, the
    // first press only turns from the main page to the losses and the second one quits.
    for (const bool isEndless : {true, false}) {
        host.hasEndlessLives = isEndless;
        bool hasQuit = false;
        auto& quit = Open<IQuitWindowControl>(
            Goals().ObjectivesToWin(), icons, [&] { hasQuit = true; }, nullptr);
        const auto& main = *quit.Root()->FindDescendant("Main");
        EXPECT_NE(main.IsActive(), isEndless) << "without a life to lose, the other losses have to be shown at once";
        if (!isEndless) Press(quit, "quitButton");
        EXPECT_FALSE(main.IsActive() || hasQuit);
        // Time has to pass before the second press counts, because the page with the losses must
        // be readable first.
        Play(1);
        Press(quit, "quitButton");
        EXPECT_TRUE(hasQuit);
    }
}

TEST_F(Windows, QuickTapsDoNotPassTheWarningAboutLosses) {
    host.losses = {{.Amount = "x2"}};
    bool hasLeft = false;
    const auto leave = [&] { hasLeft = true; };
    // The button chooses the window: quitButton belongs to the quit window, closeButton to the one
    // for running out of moves.
    const auto open = [&](std::string_view button) -> IUIWindowControl& {
        if (button == "quitButton") return Open<IQuitWindowControl>(Goals().ObjectivesToWin(), icons, leave, nullptr);
        return Open<IOutOfMovesWindowControl>(Goals().ObjectivesToWin(), icons, leave, nullptr, nullptr);
    };
    // The intervals reach from a hasty double tap to two separate taps, and in none of them may
    // the second tap leave.
    for (const double interval : {0.15, 0.25, 0.4})
        for (const char* button : {"closeButton", "quitButton"}) {
            SCOPED_TRACE(std::string(button) + " " + std::to_string(interval));
            IUIWindowControl& opened = open(button);
            Play(1);
            const Engine::SceneObject& leaving = *opened.Root()->FindDescendant(button);
            Tap(leaving, 2, interval);
            Play(0.6);
            ASSERT_FALSE(hasLeft) << "the player must be able to read what they would lose";
            // After the pause a single tap is enough, so the protection delays leaving but doesn't
            // block it.
            Tap(leaving);
            Play(0.6);
            // Reads and resets the flag in one step, so the next pass starts with false.
            EXPECT_TRUE(std::exchange(hasLeft, false));
        }
}

TEST_F(Windows, MoreMovesCannotBeBoughtBeforeTheOfferHasArrived) {
    // Enough for the offer, so that lack of money can't be the reason why a tap buys nothing.
    host.GiveMoney(5000);
    std::string result;
    const auto open = [&]() -> const Engine::SceneObject& {
        auto& offer = Open<IOutOfMovesWindowControl>(
            Goals().ObjectivesToWin(), icons, [&] { result = "close"; }, [&] { result = "bought"; }, nullptr);
        return *offer.Root()->FindDescendant("purchaseButton");
    };
    const Engine::SceneObject& price = open();
    while (!Engine::Hand::PlaceOf(price)) Play(0.05);
    Tap(price); // the player is still tapping the board
    Play(1);
    EXPECT_EQ(result, "");
    // Kept as a plain position, since the taps below begin before the next window exists.
    const Base::Vector2 place = Engine::Hand::PlaceOf(price).value();
    Tap(price);
    Play(1);
    EXPECT_EQ(std::exchange(result, ""), "bought");

    const auto tapBoard = [&](int count) {
        for (int tap = 0; tap < count; ++tap) {
            app.input.BeginTouch(1, place);
            Play(0.05);
            app.input.EndTouch(1, place);
            Play(0.15);
        }
    };
    // The taps keep one rhythm before and during the opening, as from a player who hasn't noticed
    // the window yet.
    tapBoard(3);
    open();
    tapBoard(4); // the price arrives after the second one
    Play(1);
    EXPECT_EQ(result, "");
}

TEST_F(Windows, MoreMovesAreSoldForTheirPrice) {
    std::string result;
    const auto open = [&]() -> IUIWindowControl& {
        return Open<IOutOfMovesWindowControl>(
            Goals().ObjectivesToWin(), icons, [&] { result = "close"; }, [&] { result = "bought"; },
            [&](int missing) { result = "missing " + std::to_string(missing); });
    };
    auto& plain = open();
    Play(1);
    EXPECT_EQ(TextOf(plain, "movesCountText"), "+5");
    EXPECT_FALSE(plain.Root()->FindDescendant("bonusPlus")->IsActive());
    // The 8 is what remains of the goal: 12 - 8 = 4, shown as "4/12".
    game.Board().GetComponent<ILevelObjectivesBoardComponent>()->ObjectivesToWin()[0]->SetProgressExternal(8, true);
    EXPECT_EQ(TextOf(plain, "progressText"), "4/12") << "pieces can still arrive while the window is open";
    // The price is 900, so 899 coins lack exactly one.
    host.GiveMoney(899);
    Press(plain, "purchaseButton");
    Play(0.5); // the window closes first
    EXPECT_EQ(result, "missing 1");
    host.GiveMoney(1);
    auto& affordable = open();
    Play(1);
    Press(affordable, "purchaseButton");
    Play(0.1);
    // The callback hasn't run yet and Money() still holds the full sum. With 900 coins the counter
    // already shows 0, so the player sees the payment before the window leaves.
    EXPECT_EQ(affordable.Root()->GetBelow<Dodi::MetaScreenStatisticsContainer>()->Count(), host.Money() - 900)
        << "the counter must leave with the new sum";
    Play(0.6);
    EXPECT_EQ(result, "bought");

    // Several purchases lead to a later, larger offer. It opens with "+5" like the first and
    // counts up to "+15" while it is shown.
    for (int i = 0; i < 5; ++i) host.BuyCurrentAdditionalStepsLot();
    auto& generous = open();
    EXPECT_EQ(TextOf(generous, "movesCountText"), "+5");
    Play(3);
    EXPECT_EQ(TextOf(generous, "movesCountText"), "+15") << "the additional moves have to be counted up";
    EXPECT_EQ(TextOf(generous, "number"), "x2");
    TakePicture("OutOfMoves");
    Press(generous, "closeButton");
    // `result` still holds the value from the purchase above, so an early callback would overwrite
    // it and be noticed.
    EXPECT_EQ(result, "bought") << "the callback has to wait until the window has closed";
    Play(0.5);
    EXPECT_EQ(result, "close");
}

TEST_F(Windows, MovesAreOfferedAgainAfterTheShop) {
    host.losses = {{.Amount = "x2"}};
    std::string result;
    // `isKnown`: the player has seen this offer before.
    const auto open = [&](bool isKnown) -> IUIWindowControl& {
        return Open<IOutOfMovesWindowControl>(
            Goals().ObjectivesToWin(), icons, [&] { result += "closed"; }, nullptr, [&](int) { result += "bank "; },
            isKnown);
    };
    auto& window = open(false);
    const auto &panel = *window.Root()->FindChild("Panel"), &offer = *panel.FindChild("Gift");
    Play(0.3);
    Press(window, "closeButton"); // does nothing while the window is still falling in
    Play(0.5);
    // The resting place, taken once the window has fallen in; the loop uses it to tell a moving
    // panel from one that has arrived.
    const Base::Vector3 position = panel.LocalPosition();
    for (const bool isKnown : {false, true}) {
        // The same object is set up again, so nothing may remain from the visit before: the panel
        // starts away from its place and the gift is visible again.
        EXPECT_EQ(&open(isKnown), &window);
        EXPECT_NE(panel.LocalPosition(), position);
        EXPECT_TRUE(offer.IsActive());
        Play(0.7);
        EXPECT_EQ(panel.LocalPosition(), position);
        if (!isKnown) Press(window, "closeButton"); // first shows what the player would lose
        Play(0.5);
        // For a new offer the press above has swapped the gift for the losses. A known offer got
        // no press and still shows the gift.
        EXPECT_EQ(offer.IsActive(), isKnown);
        EXPECT_TRUE(panel.FindChild("Hint")->IsLive()) << "the player has to know what the price is for";
        EXPECT_EQ(result, isKnown ? "bank " : "");
        // The first pass buys without money and is sent to the bank. The second closes with one
        // press although there are losses, because the player already knows the offer.
        Press(window, isKnown ? "closeButton" : "purchaseButton");
        Play(0.5);
    }
    EXPECT_EQ(result, "bank closed");
}

TEST_F(Windows, CompleteWindowCelebratesAndCountsTheReward) {
    std::string result;
    const auto open = [&]() -> ICompleteWindowControl& {
        result.clear();
        // The counting callback adds text only when `count` reaches `total`, so "all" stands for a
        // finished count, however many calls came before.
        return Open<ICompleteWindowControl>([&] { result += "closed"; }, [&] { result += "reward "; },
                                            [&](int count, int total) { result += count == total ? "all " : ""; });
    };
    open();
    TakePicture("Complete", 1.5);
    EXPECT_EQ(result, "");
    Play(10);
    EXPECT_EQ(result, "reward all closed");

    auto& skipped = open();
    Play(1);
    Press(skipped, "backButton");
    // Skipping still gives the reward before the window closes, but the count never reaches its
    // end, so "all" is missing.
    EXPECT_EQ(result, "reward closed");
}

TEST_F(Windows, ToolsAreBoughtWithEnoughMoney) {
    std::string result;
    const int before = host.GetInGameBoosterNumber(InGameBoosterType::Shuffle);
    const int price = host.GetInGameBoosterLotInfo(InGameBoosterType::Shuffle).Price;
    // The amounts add up: the first pass has one coin too few, and the one coin of the second
    // completes the price.
    for (const auto& [money, expected] : {std::pair(price - 1, "missing 1"), {1, "bought"}}) {
        host.GiveMoney(money);
        auto& window = Open<IBuyInGameBoosterWindowControl>(
            InGameBoosterType::Shuffle, [&](InGameBoosterType) { result = "bought"; }, nullptr,
            [&](int missing) { result = "missing " + std::to_string(missing); });
        TakePicture("BuyInGameBooster");
        Press(window, "buyButton");
        Play(0.2);
        // Looks at inactive objects too, so the counter is found even if it isn't active at this
        // moment.
        EXPECT_EQ(window.Root()->GetBelow<Dodi::MetaScreenStatisticsContainer>(Engine::Inactive::Too)->Count(),
                  host.Money())
            << "the player has to see the coins go before the window closes";
        Press(window, "buyButton"); // must not buy again
        Play(0.2);
        EXPECT_EQ(result, expected);
        EXPECT_EQ(window.CurrentState(), UIWindowState::Constructed); // the same window opens again
    }
    // One lot holds three, so + 3 also proves that the second press on buyButton bought nothing.
    EXPECT_EQ(host.GetInGameBoosterNumber(InGameBoosterType::Shuffle), before + 3);
    auto& start = Open<IBuyStartBoosterWindowControl>(StartBoosterType::Bomb, nullptr,
                                                      [&](int missing) { result = std::to_string(missing); });
    // The counter of coins is a button as well and leads to the bank without a missing sum.
    start.Root()->GetBelow<Dodi::MetaScreenStatisticsContainer>()->Button()->Press();
    EXPECT_EQ(result, "-1") << "-1 stands for a visit of the bank without a purchase";

    Press(Open<IBankWindowControl>(nullptr, nullptr), "buyButton1000");
    EXPECT_GE(host.Money(), 1000);
}

TEST_F(Windows, SettingsCanBeSwitchedSeparately) {
    std::vector<bool> music;
    auto& settings = Open<IVerticalSettingsWindowControl>(
        true, true, false, false, nullptr, [&](bool isOn) { music.push_back(isOn); }, nullptr, nullptr);
    const auto config = app.content.Load<Engine::Config>("match3/UIConfig");
    ASSERT_TRUE(config);
    auto& opener = Engine::Copy(*app.content.Load<SettingsItemView>("match3/SettingsButton"), &canvas.Object());
    // The cast is unchecked: the assertion above only proves that some config was loaded, so this
    // name has to stay a UIConfig.
    opener.Init(static_cast<const UIConfig&>(*config).GetSkin(7), [&] { settings.Show(); });
    TakePicture("Settings");
    EXPECT_FALSE(settings.Root()->FindDescendant("Vibration")->IsActive());
    Press(settings, "Music");
    Press(settings, "Music");
    // Music was on at the start, so the first press reports false and the second true.
    EXPECT_EQ(music, (std::vector{false, true}));
    // A press beside the buttons closes the settings. The opener then shows the same window again.
    Press(settings, "touchCatcher");
    EXPECT_FALSE(settings.IsOpened());
    opener.Object().Get<Button>()->Press();
    EXPECT_TRUE(settings.IsOpened());
    Play(1);
    const auto* closer = settings.Root()->FindDescendant("settingsButton");
    EXPECT_TRUE(closer->IsLive());
    // The settings have their own copy of the button. It has to lie exactly over the opener, so
    // that the button seems to stay where it is.
    EXPECT_LT((closer->Position() - opener.Object().Position()).Length(), 0.01f)
        << "the button has to be at the same place, above the dimming";
    Press(settings, "settingsButton");
    EXPECT_FALSE(settings.IsOpened());
}

TEST_F(Windows, SettingsCanHaveAnAdditionalButton) {
    int opened = 0;
    std::vector<bool> sound;
    auto& settings = Open<ISettingsWindowControl>(
        true, true, nullptr, nullptr, [&](bool isOn) { sound.push_back(isOn); }, [&] { ++opened; });
    // Showing this window brings only its button. The settings unfold when "Open" is pressed,
    // which also runs the last callback.
    EXPECT_FALSE(settings.IsOpened());
    Press(settings, "Open");
    EXPECT_TRUE(settings.IsOpened());
    EXPECT_EQ(opened, 1);
    TakePicture("SettingsWithButton");
    Press(settings, "Sound");
    EXPECT_EQ(sound, std::vector{false});
    Press(settings, "ClickBlock");
    EXPECT_FALSE(settings.IsOpened());
}

TEST_F(Windows, GiftsAndRewardsNameTheirContents) {
    auto& gift = Open<IInGameBoosterPresentWindowControl>(InGameBoosterType::Shuffle, nullptr);
    EXPECT_EQ(TextOf(gift, "hintText"), GetText({"m3_ingame_booster_4_hint"}));
    TakePicture("Present");
    gift.Destroy();

    bool isDone = false;
    Open<IPiggyBankWindowControl>(PiggyBankFill{120, 800, 1000}, [&] { isDone = true; });
    // Ten seconds of frames pass with the clock stopped, far more than the window stays open, and
    // they must not count towards closing it.
    app.clock.SetStopped(true); // the player sees an ad
    Play(10);
    app.clock.SetStopped(false);
    Play(0.3);
    // A button that is already down must not dismiss the window. With the 0.3 seconds before and
    // the 0.7 of the picture it has been open for about one second, and half a second later it
    // closes by itself.
    app.input.PressMouse(); // as if still held from the game
    TakePicture("PiggyBank");
    EXPECT_FALSE(isDone);
    Play(0.5);
    EXPECT_TRUE(isDone);

    EXPECT_EQ(TextOf(Open<IVictoryWindowControl>(120, 1, nullptr, nullptr), "Coins"), "120");
}

TEST_F(Windows, HostCanGiveToolsAndCoverTheBoard) {
    Match3GameUI ui(
        game.Board(), []() -> IGameController& { throw std::logic_error("nobody plays"); }, factory, icons, host,
        app.scenes.Add("Tooltips").Add<TooltipsController>());
    // The UI doesn't hand out its windows, so they are found by the name of the copied template.
    // Both gifts have the same name, hence the pause between them.
    const auto find = [&](const char* name) { return canvas.Object().FindDescendant(name); };
    int taken = 0;
    ui.ShowStartBoosterPresent(StartBoosterType::Bomb, [&] { ++taken; });
    Press(*find("BoosterPresentWindow(Clone)")->Get<IUIWindowControl>(), "closeButton");
    Play(1);
    ui.ShowInGameBoosterPresent(InGameBoosterType::Single, [&] { ++taken; });
    Press(*find("BoosterPresentWindow(Clone)")->Get<IUIWindowControl>(), "closeButton");
    EXPECT_EQ(taken, 2);
    ui.ShowBoardHide();
    EXPECT_TRUE(find("BoardHide(Clone)"));
    // The cover fades out first and is removed only after that.
    ui.HideBoardHide();
    Play(1);
    EXPECT_FALSE(find("BoardHide(Clone)"));
}

TEST_F(Windows, OfferOfMovesStartsWithItsBanner) {
    // Does nothing, since this test needs a controller to exist but not to act.
    struct : IGameController {
        void Tick(DeltaTime) override {}
        void Action(std::shared_ptr<const ICommand>) override {}
    } controller;
    Match3GameUI ui(
        game.Board(), [&]() -> IGameController& { return controller; }, factory, icons, host,
        app.scenes.Add("Tooltips").Add<TooltipsController>());
    std::vector<std::string> result;
    const auto offering = ui.OutOfMoveShowed.Subscribe([&] { result.emplace_back("offer"); });
    const auto damping =
        ui.MusicDamped.Subscribe([&](bool isDamped) { result.emplace_back(isDamped ? "low" : "high"); });
    const auto& objectives = *game.Board().GetComponent<ILevelObjectivesBoardComponent>();
    ui.ShowOutOfMovesWindow(objectives.ObjectivesToWin(), nullptr, nullptr);
    // `ui` is a plain local object that no scene runs, so the test has to call Update itself, here
    // and after each Play.
    ui.Update();
    EXPECT_EQ(result, (std::vector<std::string>{"offer", "low"}));
    const auto isOffered = [&] { return canvas.Object().FindDescendant("OutOfMovesPanel(Clone)") != nullptr; };
    // The offer has been announced and the music lowered, but at first only the banner is there.
    EXPECT_FALSE(isOffered());
    for (int i = 0; i < 40; ++i) {
        // 0.1f becomes slightly more than 0.1 as a double, so Play runs three frames and not two.
        // The 40 rounds last about six seconds.
        Play(0.1f);
        ui.Update();
    }
    EXPECT_TRUE(isOffered());
    // If the music came back between banner and panel, "high" and another "low" would follow.
    EXPECT_EQ(result.size(), 2u) << "both windows are one offer, without music between them";
}

TEST_F(Windows, BoardCoverFadesIn) {
    auto* cover = factory.Construct(IBoardHideWindowControl::Name);
    cover->Show();
    const auto& image = *cover->Root()->GetBelow<Engine::Image>();
    // No frame has run since Show, so the cover must start fully transparent; otherwise it would
    // flash for one frame.
    EXPECT_EQ(image.Alpha(), 0);
    Play(0.2);
    EXPECT_GT(image.Alpha(), 0);
    EXPECT_LT(image.Alpha(), 1);
    Play(1);
    EXPECT_EQ(image.Alpha(), 1);
}

TEST_F(Windows, TooltipsPointAtTheirTarget) {
    // The target is the middle of the window, 562 / 2 and 1218 / 2, so the tooltip's anchored
    // height is about 0. Here the lower arrow points at the target and the upper one is hidden.
    auto& tooltip = Open<ITooltipWindowControl>(Base::Vector2(281, 609), "Level 15");
    EXPECT_NEAR(tooltip.Root()->Rectangle()->AnchoredPosition().y, 0, 2);
    EXPECT_TRUE(tooltip.Root()->FindDescendant("bottomArrow")->IsActive());
    EXPECT_FALSE(tooltip.Root()->FindDescendant("upArrow")->IsActive());
    TakePicture("Tooltip");
}
