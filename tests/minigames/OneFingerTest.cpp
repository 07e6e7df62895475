#include "engine/content/Json.h"
#include "minigames/framework/ui/UITutorialWidget.h"
#include "tests/minigames/CraftOnScreen.h"

#include <set>

using namespace QuonMinigames;

namespace {

/// Somebody who can't read: he does what a hand does, goes on where a button for that has come, and tries the first
/// picture of a row and the thing before him otherwise. Set ONLY to look at the making of one thing.
struct OneFinger : CraftOnScreen {
    using Way = std::vector<Base::Vector2>;

    bool IsOver() const { return result.has_value(); }
    /// What a hand on the screen does in a second and a half.
    Way WayOfHand() {
        const Engine::SceneObject* hand = nullptr;
        for (const UITutorialWidget* widget : minigame->Panel().Object().GetAllBelow<UITutorialWidget>())
            if (widget->Object().Get<Engine::CanvasGroup>()->Alpha() > 0.9f)
                hand = widget->Object().FindDescendant("Hand");
        Way way;
        if (hand) isTap = true;
        for (int i = 0; i < 90 && hand && !IsOver(); ++i) {
            way.push_back(hand->Position().XY());
            if (hand->FindDescendant("Trail")->IsActive()) isTap = false;
            Frame();
        }
        return way;
    }
    void Follow(const Way& way) {
        for (int i = 0; i < 8 && isTap && !IsOver(); ++i) {
            Drag({way.back()}, 0.05);
            Play(0.2);
        }
        if (isTap || IsOver()) return;
        app.input.MoveMouse(way.front());
        app.input.PressMouse();
        for (const Base::Vector2 place : way) {
            app.input.MoveMouse(place);
            Frame();
        }
        app.input.ReleaseMouse();
        Frame();
    }
    /// The same further to all sides: he sees what he has not come to yet.
    Way Elsewhere() {
        Way way = lastWay;
        const float middle = app.screen.Size().x / 2, up = app.screen.Size().y * 0.045f * float(++sweeps % 9 - 4);
        for (Base::Vector2& place : way)
            if (!isTap) place = {middle + (place.x - middle) * 2.2f, place.y + up};
        return way;
    }
    std::string Act() {
        if (const Way way = WayOfHand(); !way.empty()) return Follow(lastWay = way), agains = 0, "hand";
        if (IsOver()) return "over";
        MainPanel& panel = minigame->Panel();
        if (panel.buttonApply->IsShown()) return Click(*panel.buttonApply), "apply";
        for (const int row : {1, 2})
            if (panel.Group(row).Object().Get<HidingPart>()->IsShown() && panel.Group(row).Selection() < 0)
                return Click(panel.Group(row).Button(0)), "row";
        if (++agains % 3 == 0) return Play(4.5), "wait"; // for the hand
        if (!lastWay.empty()) return Follow(Elsewhere()), "again";
        const Base::Vector2 middle = app.screen.Size() / 2;
        return Drag({middle, middle + Base::Vector2(app.screen.Size().x / 6, 0)}, 0.5), "guess";
    }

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
        std::string deeds = thing, before;
        for (int i = 0; i < 80 && !IsOver(); ++i) {
            if (const std::string state = State(); std::exchange(before, state) != state) {
                deeds += "\n" + state + ":";
                lastWay.clear();
                sweeps = 0;
                if (isTaught) shownSteps.insert(craft + state);
                EXPECT_TRUE(shownSteps.contains(craft + state)) << thing << ": nobody has shown him " << state;
                Play(1);
                if (!Folder().empty() && !IsOver()) Look(thing + "-" + state);
            }
            if (!IsOver()) deeds += " " + Act();
            if (!IsOver()) Play(0.7);
        }
        if (!IsOver()) minigame->Abort();
        Play(0.1);
        EXPECT_EQ(result->ResultType, TypeOfMinigameResult::Completed) << deeds;
        result->DestroyAction();
        Play(0.1);
    }
    static Engine::Json Config(const std::string& name) {
        return *Engine::Json::Parse(Engine::Files::Read("content/configs/" + name + ".json").value());
    }
    std::set<std::string> shownSteps;
    Way lastWay; // of this step
    bool isTap = false;
    int agains = 0, sweeps = 0;
};

} // namespace

TEST_F(OneFinger, MakesWhatTheRoomsAskForWithoutReading) {
    OpenWindow();
    const Engine::Json quests = Config("meta/QuestTaskDataConfig");
    for (const Engine::Json& quest : quests["items"].Entries())
        if (const Engine::Json& action = quest["QuestActionData"]; action["MinigameType"].IsText())
            Make(action, action["TutorialEnabled"].Bool());
}

TEST_F(OneFinger, MakesWhatFriendsGetWithoutReading) {
    OpenWindow();
    const Engine::Json gifts = Config("features/minigamesincore/MinigamesInCoreConfig");
    for (const Engine::Json& gift : gifts["Minigames"].Entries()) Make(gift["Data"], true);
}
