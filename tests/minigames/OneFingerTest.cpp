#include "tests/minigames/OneFinger.h"

#include "engine/content/Json.h"
#include "engine/files/Files.h"
#include "tests/minigames/CraftOnScreen.h"

#include <set>

using namespace QuonMinigames;

namespace {

/// Makes all that there is to make. Set ONLY to look at the making of one thing.
struct OneFingerInCrafts : CraftOnScreen {
    OneFinger finger{app, [this] { Frame(); }};

    /// Makes the thing that an action of the game's configs begins.
    void Make(const Engine::Json& action, bool isTaught) {
        if (const char* only = std::getenv("ONLY"); only && action["EnvironmentId"].Text() != only) return;
        static const std::map<std::string, std::string> crafts = {
            {"SCREWS", "Repair"},   {"POTTER", "Pottery"},    {"DIGIT", "Sculpting"},
            {"FLORIST", "Bouquet"}, {"PENDULUM", "Pendulum"}, {"STRING_PULL", "StringPull"}};
        const std::string& craft = crafts.at(action["MinigameType"].Text());
        const std::string& thing = action["EnvironmentId"].Text();
        minigame = nullptr;
        result.reset();
        Enter(craft, thing, {.TutorialEnabled = isTaught});
        finger.Begin(*minigame);
        std::string deeds = thing, before;
        for (int i = 0; i < 80 && !finger.IsOver(); ++i) {
            if (const std::string state = State(); std::exchange(before, state) != state) {
                deeds += "\n" + state + ":";
                if (isTaught) shownSteps.insert(craft + state);
                EXPECT_TRUE(finger.isHasty || std::getenv("ONLY") || shownSteps.contains(craft + state))
                    << thing << ": nobody has shown him " << state;
                if (!finger.isHasty) Play(1);
                if (!Folder().empty() && !finger.IsOver()) Look(thing + "-" + state);
            }
            deeds += " " + finger.Act();
            if (!finger.IsOver() && !finger.isHasty) Play(0.7);
        }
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
};

} // namespace

TEST_F(OneFingerInCrafts, MakesWhatTheRoomsAskForWithoutReading) { MakeWhatRoomsWant(); }

TEST_F(OneFingerInCrafts, MakesItAlsoWhenHeTapsTooEarly) {
    finger.isHasty = true;
    MakeWhatRoomsWant();
}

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

TEST_F(OneFingerInCrafts, MakesWhatFriendsGetWithoutReading) {
    OpenWindow();
    const Engine::Json gifts = Config("features/minigamesincore/MinigamesInCoreConfig");
    for (const Engine::Json& gift : gifts["Minigames"].Entries()) Make(gift["Data"], true);
}
