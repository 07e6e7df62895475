#include "tests/minigames/OneFinger.h"

#include "engine/content/Json.h"
#include "engine/drawing/PictureStrip.h"
#include "engine/files/Files.h"
#include "tests/minigames/CraftOnScreen.h"

#include <set>

using namespace QuonMinigames;

namespace {

/// Makes all that there is to make. Set ONLY to look at the making of one thing, and HAND to one of the hands.
struct OneFingerInCrafts : CraftOnScreen {
    std::shared_ptr<Engine::Texture> last; // that was seen of a craft
    OneFinger finger{app, [this] {
                         if (finger.IsOver() && !last && !Folder().empty()) last = Snapshot();
                         Frame();
                     }};

    std::shared_ptr<Engine::Texture> Snapshot() {
        app.drawing.isOn = true;
        app.RunFrame(1 / 60.0);
        app.drawing.isOn = false;
        return window->Device().Read();
    }

    /// Makes the thing that an action of the game's configs begins.
    void Make(const Engine::Json& action, bool isTaught) {
        static const std::map<std::string, std::string> crafts = {
            {"SCREWS", "Repair"},   {"POTTER", "Pottery"},    {"DIGIT", "Sculpting"},
            {"FLORIST", "Bouquet"}, {"PENDULUM", "Pendulum"}, {"STRING_PULL", "StringPull"}};
        Make(crafts.at(action["MinigameType"].Text()), action["EnvironmentId"].Text(), isTaught);
    }
    void Make(const std::string& craft, const std::string& thing, bool isTaught) {
        if (const char* only = std::getenv("ONLY"); only && thing != only) return;
        minigame = nullptr;
        result.reset();
        Enter(craft, thing, {.TutorialEnabled = isTaught});
        finger.Begin(*minigame);
        std::string deeds = thing + " by a hand that is " + std::string(Base::NameOf(finger.hand)), before;
        for (int i = 0; i < 80 && !finger.IsOver(); ++i) {
            if (const std::string state = State(); std::exchange(before, state) != state) {
                deeds += "\n" + state + ":";
                if (isTaught) shownSteps.insert(craft + state);
                if (!finger.IsHasty()) finger.Play(1);
                const bool isClear = finger.IsOver() || minigame->Panel().buttonApply->IsShown(); // it is done already
                EXPECT_TRUE(!isStrict || std::getenv("ONLY") || isClear || shownSteps.contains(craft + state))
                    << thing << ": nobody has shown him " << state;
                if (!Folder().empty() && !finger.IsOver()) Look(thing + "-" + state);
            }
            deeds += " " + finger.Act();
            if (!finger.IsOver() && !finger.IsHasty()) finger.Play(0.7);
        }
        if (std::getenv("TRACE")) std::puts(deeds.c_str());
        EXPECT_LE(std::exchange(finger.longestWait, 0), 5) << "nobody has helped him: " << deeds;
        if (!finger.IsOver()) minigame->Abort();
        Play(0.1);
        ASSERT_TRUE(result) << deeds;
        EXPECT_EQ(result->ResultType, TypeOfMinigameResult::Completed) << deeds;
        result->DestroyAction();
        Play(0.1);
    }
    static Engine::Json Config(const std::string& name) {
        return *Engine::Json::Parse(Engine::Files::Read("content/configs/" + name + ".json").value());
    }
    void MakeWhatRoomsWant() {
        OpenWindow();
        const Engine::Json quests = Config("meta/QuestTaskDataConfig");
        for (const Engine::Json& quest : quests["items"].Entries())
            if (const Engine::Json& action = quest["QuestActionData"]; action["MinigameType"].IsText())
                Make(action, action["TutorialEnabled"].Bool());
    }
    std::set<std::string> shownSteps;
    bool isStrict = false; // each step is shown to him when he comes to it for the first time
};

struct HandsInCrafts : OneFingerInCrafts, testing::WithParamInterface<Hand> {};

} // namespace

TEST_F(OneFingerInCrafts, MakesWhatTheRoomsAskForWithoutReading) {
    isStrict = true;
    MakeWhatRoomsWant();
}

TEST_P(HandsInCrafts, MakeWhatTheRoomsAskFor) {
    finger.hand = GetParam();
    MakeWhatRoomsWant();
}
INSTANTIATE_TEST_SUITE_P(Other, HandsInCrafts,
                         testing::Values(Hand::Child, Hand::Hasty, Hand::Trembling, Hand::Tapping),
                         [](const auto& hand) { return std::string(Base::NameOf(hand.param)); });

TEST_F(OneFingerInCrafts, DrawsCirclesAsTheHandDoes) {
    OpenWindow();
    Enter("Pendulum", "Mandala");
    finger.Begin(*minigame);
    while (State() != "swing") finger.Act(), Play(0.7);
    finger.patience = 100;
    const auto isDone = [this] { return minigame->Targets().IsCompleted(TargetID::Second); };
    EXPECT_EQ(finger.Act(), "hand");
    for (int i = 0; i < 32 && !isDone(); ++i) Play(0.5);
    Look("circles");
    EXPECT_TRUE(isDone());
}

/// Somebody who goes on and on with what leads to nothing: he wipes over a stone, taps beside a canvas, and at flowers
/// and vases where there is something to choose.
TEST_F(OneFingerInCrafts, WhoTouchesInVainIsShownWhatToDo) {
    OpenWindow();
    const auto expectHelp = [this](const char* widget, auto touch) {
        const auto* hint = minigame->Panel().Object().FindDescendant(widget);
        const auto* hand = hint->FindDescendant("Hand");
        const auto isSeen = [&] {
            return hint->Get<Engine::CanvasGroup>()->Alpha() > 0.5f && hand->IsActive() &&
                   hand->Get<Engine::CanvasGroup>()->Alpha() > 0.5f;
        };
        const std::string step = State();
        int seen = 0, looked = 0;
        for (double start = app.clock.Now(); app.clock.Now() < start + 10;) {
            touch();
            for (int i = 0; i < 24; ++i, Frame())
                if (app.clock.Now() > start + 5) ++looked, seen += isSeen();
        }
        EXPECT_EQ(State(), step);
        EXPECT_GT(seen, looked * 3 / 4) << "in " << step << ", while he goes on";
    };
    const Base::Vector2 size = app.screen.Size(), middle(size.x / 2, size.y / 2), aside(size.x / 6, 0);
    const auto tap = [&] { Drag({middle}, 0.05); };
    const auto tapBeside = [&] { Drag({{size.x / 2, size.y * 0.93f}}, 0.05); };
    const auto wipe = [&] { Drag({middle - aside, middle + aside}, 0.15); };
    Enter("Sculpting", "Swan");
    Await("Sculpting");
    expectHelp("Knock", wipe);
    minigame->Abort();
    Play(0.5);
    Enter("Bouquet", "Autumn");
    Await("Collecting");
    expectHelp("Tap", tap);
    minigame->Abort();
    Play(0.5);
    Enter("Pendulum", "Triptych");
    Await("background");
    expectHelp("Knock", tapBeside);
    minigame->Abort();
    Play(0.5);
    Enter("Pottery", "Glass");
    Play(1);
    Click(*minigame->Panel().buttonSkip);
    Await("GlassBlowing");
    expectHelp("Drag", tapBeside);
    minigame->Abort();
    Play(0.5);
    for (const char* vase : {"Bowl", "Tournament"}) {
        Enter("Pottery", vase);
        Play(1);
        Click(minigame->Panel().buttonApply->IsShown() ? *minigame->Panel().buttonApply
                                                       : *minigame->Panel().buttonSkip);
        Await("Painting");
        expectHelp("Tap", tap);
        minigame->Abort();
        Play(0.5);
    }
}

TEST_F(OneFingerInCrafts, MakesWhatFriendsGetWithoutReading) {
    OpenWindow();
    const Engine::Json gifts = Config("features/minigamesincore/MinigamesInCoreConfig");
    for (const Engine::Json& gift : gifts["Minigames"].Entries()) Make(gift["Data"], true);
}

/// Each thing as each hand leaves it, on a sheet for each hand, for whoever changes crafts. PICTURES is the folder.
TEST_F(OneFingerInCrafts, Pictures) {
    if (Folder().empty()) GTEST_SKIP();
    constexpr int columns = 7, rows = 4, width = 240, height = 520;
    window.emplace(app, Engine::WindowSettings{.width = 562, .height = 1218, .hidden = true});
    for (const Hand hand : {Hand::Careful, Hand::Child, Hand::Hasty, Hand::Trembling, Hand::Tapping}) {
        const char* only = std::getenv("HAND");
        if (only && Base::NameOf(hand) != only) continue;
        finger.hand = hand;
        finger.patience = hand == Hand::Careful ? 2 : 0;
        Engine::Texture sheet(columns * width, rows * height);
        int made = 0;
        for (const char* craft : {"Pottery", "Sculpting", "Bouquet", "Pendulum", "StringPull", "Repair"}) {
            const Engine::Json config = Config("minigames/" + std::string(craft));
            bool isTaught = true; // as in the game: the first of each craft
            for (auto& [thing, address] : config["environments"].Members()) {
                last = nullptr;
                Make(craft, thing, std::exchange(isTaught, false));
                if (!last) continue;
                const Base::Vector2 corner(float(made % columns * width), float((rows - 1 - made / columns) * height));
                Engine::PutPart(*last, {0, 0, float(last->width), float(last->height)}, sheet,
                                {corner.x, corner.y, width, height});
                ++made;
            }
        }
        Engine::Files::Write(Folder() + "/hand-" + std::string(Base::NameOf(hand)) + ".png", ToPng(sheet));
    }
}
