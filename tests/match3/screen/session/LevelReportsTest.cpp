/*
 * Plays levels without a view and checks which events LevelReports sends to the host and in what
 * order. A recording host turns each event it knows into a few words, and the tests compare the
 * whole text, so an extra or missing event shows as well. LevelReports already reports the start
 * while it is constructed and may report the end in its destructor; therefore the scopes in the
 * tests and the moments at which the text is cleared matter.
 */
#include "match3/screen/session/LevelReports.h"

#include "base/Text.h"
#include "match3/rules/composition/LevelText.h"
#include "match3/rules/composition/Rules.h"
#include "match3/rules/composition/RulesSettings.h"
#include "match3/rules/guide/Guide.h"
#include "match3/rules/playing/Commands.h"
#include "puzzle/data/LevelData.h"
#include "puzzle/game/Game.h"

#include <gtest/gtest.h>

#include <stdexcept>

using namespace Puzzle;
using namespace Puzzle::Match3;

namespace {

/// Host that records its notifications in `events`, except for those about single pieces.
struct ListeningHost : IMetaGame {
    std::string events;
    // Makes every notification throw, to try out a host that fails.
    bool fails = false;

    // Events of types not asked for here leave no trace. Only the first goal is written, for
    // example "LevelStart red Chip 9; " for nine red chips at the start.
    void Notify(const IMatch3Event& event) override {
        if (fails) throw std::runtime_error("the host is not well");
        if (auto* start = dynamic_cast<const StartLevelEvent*>(&event))
            events += Base::Format("start {0}; ", start->TurnsAtStart);
        if (dynamic_cast<const EndPreGameActivity*>(&event)) events += "begun; ";
        if (dynamic_cast<const SwipeInputEvent*>(&event)) events += "swipe; ";
        if (auto* move = dynamic_cast<const MoveSpentEvent*>(&event))
            events += Base::Format("moves {0}; ", move->MovesLeft);
        if (auto* progress = dynamic_cast<const GoalProgressEvent*>(&event))
            events += Base::Format("{0} {1} {2}; ", std::string(Base::NameOf(progress->Type)),
                                   progress->Goals[0].Feature, progress->Goals[0].Value);
        if (auto* finish = dynamic_cast<const FinishLevelEvent*>(&event))
            events += Base::Format("finish {0} {1} {2} {3}; ", finish->LevelResult, finish->ReasonExit,
                                   finish->TurnsLeft, finish->Targets.begin()->second.first);
        const std::pair<std::string_view, bool> guide[] = {{"guide; ", Is<ActivateGuideEvent>(event)},
                                                           {"step; ", Is<ActivateGuideStepEvent>(event)},
                                                           {"done; ", Is<FinishedGuideStepEvent>(event)},
                                                           {"end; ", Is<FinishedGuideEvent>(event)}};
        for (auto& [word, isMeant] : guide)
            if (isMeant) events += word;
    }
    template <class T>
    static bool Is(const IMatch3Event& event) {
        return dynamic_cast<const T*>(&event) != nullptr;
    }
    LevelMetaData CurrentLevelData() const override { return {}; }
    LevelMetaData GetLevelData(const std::string&) const override { return {}; }
    void CompleteCurrentLevel() override {}
    void SetCurrentLevel(const std::string&) override {}
    void ResetCurrentLevel() override {}
};

} // namespace

TEST(LevelReportsTest, HostReceivesAllEventsOfALevel) {
    ListeningHost host;
    Game game(ConstructRules(std::make_shared<RulesSettings>()),
              ReadLevelText("r = chip red\nb = chip blue\ng = chip green\nmoves 1\ngoal 9 red\n"
                            "board\ngbgb\nbgbg\ngbgb\nrrbr"));
    game.Start();
    const auto play = [&](int ticks) {
        // Each tick is a step of 20, so five ticks are enough for the events of the start and two
        // hundred let a move play out.
        for (int i = 0; i < ticks; ++i) game.Tick(DeltaTime(20));
    };
    {
        // The block ends the life of the reports, so the check after it also covers what the
        // destructor sends.
        LevelReports reports(host, game, {.Course = true, .Player = true, .Input = true});
        game.Board().StartGameplay();
        play(5);
        // Takes the text and empties it in one step, so each check sees only the events since the
        // one before.
        EXPECT_EQ(std::exchange(host.events, ""), "start 1; LevelStart red Chip 9; ");
        reports.Pause(true);
        reports.Pause(false);
        // The pause is reported as a possible exit, with one move and nine chips left. Going on
        // adds no event.
        EXPECT_EQ(std::exchange(host.events, ""), "finish -1 pause 1 9; ");
        play(110); // waits until the player can move
        game.Action(std::make_shared<SwipeCommand>(CellPosition(2, 0), CellPosition(3, 0)));
        // The swipe turns "rrbr" into "rrrb". Those three reds bring the goal from 9 to 6, the
        // number in the finish event below.
        play(200);
        // The progress of the goal follows.
        EXPECT_EQ(std::exchange(host.events, "").substr(0, 23), "begun; swipe; moves 0; ");
        reports.FailLevel(false);
        EXPECT_EQ(std::exchange(host.events, ""), "finish 0 game 0 6; ");
    }
    EXPECT_EQ(host.events, "") << "the end must be reported only once";
    {
        LevelReports reports(host, game);
        // The options are left at their defaults here. The pause sends its finish event, which is
        // then cleared, so the text stays empty only if the destructor adds none.
        reports.Pause(true);
        host.events = "";
    }
    EXPECT_EQ(host.events, "") << "a level that ends with the game has been reported by its pause";

    {
        const LevelReports quiet(host, game, {.Course = false, .Player = false});
        game.Action(std::make_shared<SwipeCommand>(CellPosition(0, 0), CellPosition(0, 1)));
        play(200);
    }
    EXPECT_EQ(host.events, "") << "without the options, nothing but pieces may be reported";

    // Declared last, so it is destroyed first, while `host` and `game` still exist. Destructors
    // are noexcept by default: an exception that left this one would end the whole program.
    const LevelReports lastReports(host, game);
    host.fails = true; // `lastReports` has to report the end to a host that throws: this must only be logged
}

TEST(LevelReportsTest, HostReceivesTheStepsOfTheGuide) {
    ListeningHost host;
    Game game(ConstructRules(std::make_shared<RulesSettings>()),
              ReadLevelText("guide Goal\nguide Moves\nmoves 9\ngoal 9 red\nboard\n....\n....\n...."));
    game.Start();
    const LevelReports reports(host, game);
    game.Board().StartGameplay();
    // Drops the start event, so the text begins with what the ticks bring.
    host.events = "";
    for (int i = 0; i < 300; ++i) {
        // Clicks at ticks 99, 199 and 299, which leaves each step time to appear before it is
        // finished. Both lines with "guide" belong to one guide with two steps, and "begun; " has
        // to wait for its end.
        if (i % 100 == 99) game.Action(std::make_shared<ClickTutorialCommand>());
        game.Tick(DeltaTime(20));
    }
    EXPECT_EQ(host.events, "LevelStart red Chip 9; guide; step; done; step; done; end; begun; ");
}

TEST(LevelReportsTest, OnlyBankLevelsAreReportedByTheirVault) {
    for (const bool isBank : {false, true}) {
        ListeningHost host;
        // The levels differ only in the line "kind bank". The vault is there both times, so it
        // alone must not change which goal is reported.
        Game game(ConstructRules(std::make_shared<RulesSettings>()),
                  ReadLevelText(std::string(isBank ? "kind bank\n" : "") +
                                "v = vault 60\nmoves 9\ngoal 9 red\nboard\n****\n....\n....\nv...\n"));
        game.Start();
        const LevelReports reports(host, game);
        host.events = "";
        game.Board().StartGameplay();
        for (int i = 0; i < 5; ++i) game.Tick(DeltaTime(20));
        // The goal of red chips must be absent in the bank level and present in the other one.
        EXPECT_EQ(host.events.find("red Chip 9") == std::string::npos, isBank) << host.events;
    }
}

TEST(LevelReportsTest, StrongElementsAreReportedByTheirRemainingHealth) {
    ListeningHost host;
    Game game(ConstructRules(std::make_shared<RulesSettings>()),
              ReadLevelText("s = sandcastle 3\nmoves 9\ngoal 2 sandcastle\nboard\n....\n....\ns.s."));
    game.Start();
    const LevelReports reports(host, game);
    host.events = "";
    game.Board().StartGameplay();
    for (int i = 0; i < 5; ++i) game.Tick(DeltaTime(20));
    // Two sandcastles with a health of 3 each are reported as 2 * 3 = 6, not as the 2 of the goal.
    // The start event is missing because it was sent before the text was cleared.
    EXPECT_EQ(host.events, "LevelStart Sandcastle 6; ");
}
