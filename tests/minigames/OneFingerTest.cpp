/*
 * Lets a simulated player make the objects that the game's configs ask for, and fails if one is
 * not completed. The tests read the configs of quests, gifts or environments and pass each object
 * to Make, which enters the craft and lets the finger act until the craft is over or 80 actions
 * are used up. One finger serves a whole test, so its hand stays the same until it is set again.
 * Its frames run through a callback, which also takes the picture of a finished object.
 */
#include "tests/minigames/OneFinger.h"

#include "engine/content/Json.h"
#include "engine/drawing/PictureStrip.h"
#include "engine/files/Files.h"
#include "tests/minigames/CraftOnScreen.h"

#include <set>

using namespace QuonMinigames;

namespace {

/// Makes all objects that the game asks for. Set ONLY to the name of one object to make only that.
struct OneFingerInCrafts : CraftOnScreen {
    std::shared_ptr<Engine::Texture> finishedPicture;
    // Runs for every frame that the finger plays. Once the craft is over, one picture is taken,
    // and finishedPicture, no longer null, keeps later frames from taking another.
    OneFinger finger{app, [this] {
                         if (finger.IsOver() && !finishedPicture && !PictureFolder().empty())
                             finishedPicture = Snapshot();
                         Frame();
                     }};

    std::shared_ptr<Engine::Texture> Snapshot() {
        app.drawing.isOn = true;
        app.RunFrame(1 / 60.0);
        app.drawing.isOn = false;
        return window->Device().Read();
    }

    /// Parameters with which the game starts crafts. Gifts always have a tutorial, and can be left but not skipped.
    /// Crafts of quests can't be left, but skipped, except for sculptures.
    static MinigameParams Gift() { return {.TutorialEnabled = true, .DisableSkipButton = true}; }
    static MinigameParams Quest(const Engine::Json& action) {
        return {.TutorialEnabled = action["TutorialEnabled"].Bool(),
                .DisableSkipButton = action["MinigameType"].Text() == "DIGIT",
                .DisableCloseButton = true};
    }
    /// Makes the object that an action in the game's configs asks for.
    void Make(const Engine::Json& action, const MinigameParams& params) {
        static const std::map<std::string, std::string> crafts = {
            {"SCREWS", "Repair"},   {"POTTER", "Pottery"},    {"DIGIT", "Sculpting"},
            {"FLORIST", "Bouquet"}, {"PENDULUM", "Pendulum"}, {"STRING_PULL", "StringPull"}};
        // Throws for a type that is not in the map, so a new kind of craft in the configs fails
        // the test instead of being passed over.
        Make(crafts.at(action["MinigameType"].Text()), action["EnvironmentId"].Text(), params);
    }
    void Make(const std::string& craft, const std::string& object, const MinigameParams& params) {
        if (const char* only = std::getenv("ONLY"); only && object != only) return;
        minigame = nullptr;
        result.reset();
        Enter(craft, object, params);
        finger.Begin(*minigame);
        std::string actions = object + " by a hand that is " + std::string(Base::NameOf(finger.hand)), lastState;
        for (int i = 0; i < 80 && !finger.IsOver(); ++i) {
            // The exchange stores the new name while comparing, so this part runs once on entering
            // a step, and at the first one too because lastState starts empty.
            if (const std::string state = State(); std::exchange(lastState, state) != state) {
                actions += "\n" + state + ":";
                if (params.TutorialEnabled) explainedSteps.insert(craft + state);
                if (!finger.IsHasty()) finger.Play(1);
                const bool canFinish =
                    finger.IsOver() || minigame->Panel().buttonApply->IsShown(); // needs no explanation
                // Strict mode depends on the order of the configs: a step is fine if it has a
                // tutorial now or had one in an earlier object of the same craft. With ONLY, the
                // earlier objects are left out, so the check is off.
                EXPECT_TRUE(!isStrict || std::getenv("ONLY") || canFinish || explainedSteps.contains(craft + state))
                    << object << ": no tutorial for the first step " << state;
                if (!PictureFolder().empty() && !finger.IsOver()) TakePicture(object + "-" + state);
            }
            actions += " " + finger.Act();
            if (!finger.IsOver() && !finger.IsHasty()) finger.Play(0.7);
        }
        if (std::getenv("TRACE")) std::puts(actions.c_str());
        // Cleared here, because the finger goes on to the next object and would otherwise carry
        // this wait over to it.
        const double waited = std::exchange(finger.longestWait, 0);
        const bool mustBeHelped = params.TutorialEnabled && finger.hand == Hand::Careful;
        EXPECT_TRUE(!mustBeHelped || waited <= 5)
            << "for more than 5 seconds, nothing showed the player what to do: " << actions;
        // A craft that is still open after all actions is aborted first, as the checks below need
        // a result to look at.
        if (!finger.IsOver()) minigame->Abort();
        Play(0.1);
        ASSERT_TRUE(result) << actions;
        EXPECT_EQ(result->ResultType, TypeOfMinigameResult::Completed) << actions;
        result->DestroyAction();
        Play(0.1);
    }
    static Engine::Json Config(const std::string& name) {
        return *Engine::Json::Parse(Engine::Files::Read("content/configs/" + name + ".json").value());
    }
    void MakeObjectsOfRooms() {
        OpenWindow();
        const Engine::Json quests = Config("meta/QuestTaskDataConfig");
        for (const Engine::Json& quest : quests["items"].Entries())
            if (const Engine::Json& action = quest["QuestActionData"]; action["MinigameType"].IsText())
                Make(action, Quest(action));
    }
    void MakeGiftsForFriends() {
        OpenWindow();
        const Engine::Json gifts = Config("features/minigamesincore/MinigamesInCoreConfig");
        std::set<std::string> made; // the game offers most gifts several times
        for (const Engine::Json& gift : gifts["Minigames"].Entries())
            if (made.insert(gift["Data"]["EnvironmentId"].Text()).second) Make(gift["Data"], Gift());
    }
    // Names of craft and step joined, for steps entered with a tutorial. Each test gets its own
    // fixture, so the set starts empty.
    std::set<std::string> explainedSteps;
    bool isStrict = false; // each step needs a tutorial when it comes first
};

struct HandsInCrafts : OneFingerInCrafts, testing::WithParamInterface<Hand> {};

} // namespace

TEST_F(OneFingerInCrafts, ObjectsOfRoomsCanBeMadeWithoutReading) {
    isStrict = true;
    MakeObjectsOfRooms();
}

TEST_P(HandsInCrafts, MakeAllObjectsOfRooms) {
    finger.hand = GetParam();
    MakeObjectsOfRooms();
}
TEST_P(HandsInCrafts, MakeAllGiftsForFriends) {
    finger.hand = GetParam();
    MakeGiftsForFriends();
}
// The careful hand is left out, as it is the default in the tests without parameters. The lambda
// puts the hand's name into the test's name, as in MakeAllObjectsOfRooms/Child.
INSTANTIATE_TEST_SUITE_P(Other, HandsInCrafts,
                         testing::Values(Hand::Child, Hand::Hasty, Hand::Trembling, Hand::Tapping),
                         [](const auto& hand) { return std::string(Base::NameOf(hand.param)); });

TEST_F(OneFingerInCrafts, GiftsForFriendsCanBeMadeWithoutReading) { MakeGiftsForFriends(); }

/// Saves all objects as each hand has made them, on sheets of pictures, for developers who change crafts. PICTURES is
/// the folder. Set HAND to the name of a hand to get only its sheets.
TEST_F(OneFingerInCrafts, Pictures) {
    if (PictureFolder().empty()) GTEST_SKIP();
    constexpr int columns = 7, rows = 4, width = 240, height = 520;
    // Nearly the same proportions as a cell of 240 by 520, so pictures shrink without visible
    // distortion.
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
            for (auto& [object, address] : config["environments"].Members()) {
                // Must be null again, or the callback would take no picture and the one of the
                // previous object would be put on the sheet.
                finishedPicture = nullptr;
                Make(craft, object, Gift());
                if (!finishedPicture) continue;
                // Cells fill from the left, and the first row has the greatest y. When made is 8,
                // the column is 1 and the row is 1, so the corner is (240, 1040).
                const Base::Vector2 corner(float(made % columns * width), float((rows - 1 - made / columns) * height));
                Engine::PutPart(*finishedPicture, {0, 0, float(finishedPicture->width), float(finishedPicture->height)},
                                sheet, {corner.x, corner.y, width, height});
                ++made;
            }
        }
        Engine::Files::Write(PictureFolder() + "/hand-" + std::string(Base::NameOf(hand)) + ".png", ToPng(sheet));
    }
}
