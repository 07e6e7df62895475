/*
 * Drives one screen through loading, drawing, clicking, copying and animating. Open copies the
 * loaded screen below root, the test then works on it through the fields of its components, and
 * TakePicture moves the clock on and checks that something was drawn. The steps build on each
 * other: the twin is copied from the live host, and the clip lights that twin. The second test
 * throws from a hook, a routine, a tween and a click, and expects each error in the log.
 */
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/drawing/GraphicsDevice.h"
#include "engine/drawing/PictureFile.h"
#include "engine/drawing/Texture.h"
#include "engine/files/Files.h"
#include "engine/motion/Animations.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/text/Text.h"
#include "engine/window/Window.h"
#include "tests/engine/UiFixture.h"

#include <cstdlib>
#include <stdexcept>

using namespace Engine;

namespace {

struct VisitorCard : Component {
    Ref<Text> name;
    Ref<Image> lamp;
    float glow = 0;
    int timesLit = 0;

    void Lit() { ++timesLit; }
    void Describe(Base::Fields& f) override {
        f("name", name)("lamp", lamp)("glow", glow);
        f.Action<&VisitorCard::Lit>("Lit", this);
    }
    // The clip writes only glow, and this hook carries the value over to the lamp. Glow 1 gives
    // the colour {1, 1, 0, 1} that the test expects.
    void FieldsChanged() override { lamp->SetColor({1, glow, 0, 1}); }
};

struct VisitorsFrame : Component {
    Ref<Text> title;
    Ref<Image> portrait;
    Ref<Button> greet;
    Ref<VisitorCard> host;
    std::vector<Ref<VisitorCard>> visitors;

    void Describe(Base::Fields& f) override {
        f("title", title)("portrait", portrait)("greet", greet)("host", host)("visitors", visitors, {.count = 3});
    }
};

/// Plays a screen that uses many parts of the engine together. Set SHOWCASE to a folder to get a picture of each step.
struct Showcase : UiTest {
    Window window{app, {.width = 400, .height = 800, .hidden = true}};

    VisitorsFrame& Open() {
        camera.background = {0.75f, 0.9f, 1, 1};
        canvas.SetReferenceSize({1125, 2436}, 1);
        app.content.components.Add<VisitorCard, VisitorsFrame>();
        app.content.standIns.Add<VisitorsFrame>("Frames/Visitors");
        return *Copy(*app.content.Load<SceneObject>("Frames/Visitors"), &root).Get<VisitorsFrame>();
    }

    /// Draws a frame, and saves it if SHOWCASE is set.
    void TakePicture(const std::string& step) {
        // Each picture takes 0.1 s of engine time, which the waits in the test have to count in.
        app.RunFrame(0.1);
        const auto picture = window.Device().Read();
        EXPECT_GT(window.Device().GetStatistics().vertices, 100) << step;
        if (const char* folder = std::getenv("SHOWCASE"))
            Files::Write(std::string(folder) + "/" + step + ".png", ToPng(*picture));
    }
};

} // namespace

TEST_F(Showcase, ScreenOfEnginePartsWorks) {
    VisitorsFrame& frame = Open();
    frame.title->SetText("Гости · Visitors");
    frame.host->name->SetText("Хозяйка Ёлка");
    for (std::size_t i = 0; i < frame.visitors.size(); ++i)
        frame.visitors[i]->name->SetText("Visitor " + std::to_string(i + 1));
    TakePicture("1 opened");

    // A press starts a routine, which waits for a tween.
    frame.greet->Clicked
        .Subscribe([&] {
            frame.StartRoutine([&]() -> Routine {
                // The tween takes 0.3 s. The picture after the click uses 0.1 s of it, so the
                // title is still the old one. Four more frames make 0.5 s, and the routine has
                // gone on.
                co_await ScaleTo(frame.portrait->Object(), {0.5f, 0.5f, 1}, 0.3f);
                frame.title->SetText("Привет! Hello!");
            });
        })
        .Release();
    Click(*frame.greet);
    TakePicture("2 greeting");
    EXPECT_EQ(frame.title->GetText(), "Гости · Visitors");
    for (int i = 0; i < 4; ++i) app.RunFrame(0.1);
    EXPECT_EQ(frame.title->GetText(), "Привет! Hello!");
    TakePicture("3 greeted");

    // Copies a live card: its references to parts of the original become references to the copied parts.
    VisitorCard& twin = Copy(*frame.host, &frame.Object());
    twin.Object().Rectangle()->SetAnchoredPosition({0, -900});
    twin.name->SetText("Twin");
    EXPECT_EQ(frame.host->name->GetText(), "Хозяйка Ёлка");
    // If the copy still pointed to the host's lamp, the clip would light the wrong card.
    EXPECT_TRUE(twin.lamp->Object().IsBelow(twin.Object()));
    TakePicture("4 copied");

    // A clip finds its field by name and calls an action at its end.
    auto clip = std::make_shared<Clip>();
    clip->length = 0.5f;
    // Glow rises evenly from 0 to 1 within 0.5 s, so at 0.1 s the curve gives 0.2.
    clip->tracks = {{"", "glow", Base::Curve::Linear({0, 0}, {0.5f, 1}), {}}};
    clip->events = {{0.5f, "Lit"}};
    auto& player = twin.Object().Add<ClipPlayer>();
    player.Add("light", clip);
    player.Play("light");
    TakePicture("5 half lit");
    // Together with the pictures before and after, these are seven frames or 0.7 s. The clip is
    // past its end at 0.5 s by then, and its event must have come once, not once a frame.
    for (int i = 0; i < 5; ++i) app.RunFrame(0.1);
    TakePicture("6 lit");
    EXPECT_EQ(twin.timesLit, 1);
    EXPECT_EQ(twin.lamp->GetColor(), (Base::Color{1, 1, 0, 1}));
    EXPECT_EQ(frame.host->timesLit, 0);
}

TEST_F(Showcase, ErrorsEndOnlyTheirOwnCall) {
    struct Broken : Component {
        void Update() override { throw std::runtime_error("hook"); }
    };
    std::vector<std::string> errors;
    const auto listening = Log::Written().Subscribe([&](LogKind kind, const std::string& text, const std::string&) {
        if (kind == LogKind::Exception) errors.push_back(text);
    });
    const auto fail = [](const char* where) { throw std::runtime_error(where); };
    Button& button = AddButton(root, "button", {100, 100}, [&] { fail("click"); });
    MoveLocalTo(button.Object(), {}, 0.1f).OnComplete([&] { fail("tween"); });
    button.StartRoutine([&]() -> Routine {
        co_await NextFrame();
        fail("routine");
    });
    auto& broken = app.scenes.Add("broken").Add<Broken>();
    app.RunFrame(0.1);
    // Update throws in each frame, so the component has to go before the click, whose error is
    // expected to be the last.
    broken.Object().DestroyNow();
    // This is also the order within a frame: components update, routines resume, tweens complete.
    // The tween lasts exactly as long as the single frame.
    EXPECT_EQ(errors, (std::vector<std::string>{"hook", "routine", "tween"}));
    Click(button);
    EXPECT_EQ(errors.back(), "click");
}
