/*
 * Tests the start of a game, which runs in parts, and the updates that a game sends out on each
 * tick. A part of the start runs until it calls the callback it was given, so the tests keep that
 * callback and choose when the part ends. Nothing moves by itself here: StartGameplay sets the
 * parts going, and Tick carries out queued commands and updates the clocks.
 */
#include "match3/rules/playing/GameStartItem.h"
#include "match3/rules/playing/GameStartManager.h"
#include "match3/rules/playing/PreGame.h"
#include "match3/rules/playing/TimeFlow.h"
#include "tests/match3/rules/playing/Play.h"

#include <gmock/gmock.h>

namespace Play {
namespace {

using testing::ElementsAre;

template <int number>
class StarterData : public BoardComponentData<StarterData<number>> {
public:
    // The sum is a digit only for numbers from 0 to 9, so 3 gives "3". Each such number has a name
    // of its own, which lets several parts stand in one set of rules.
    static constexpr char Digits[] = {'0' + number, 0};
    static constexpr std::string_view Name = Digits;
};

/// Part of the game's start that has to end before the first move. Its priority is half of its number.
template <int number>
class Starter : public BoardComponent<StarterData<number>>, public IGameStartItem {
public:
    using BoardComponent<StarterData<number>>::BoardComponent;
    // Whole division makes ties: 3 and 2 both give 1, while 4 gives 2 and 6 gives 3.
    int Priority() const override { return number / 2; }
    void ProcessOnGameStart(std::function<void()> onProcessEnd) override { End = std::move(onProcessEnd); }

    // Empty until the part is started, so the tests also read it as a flag.
    std::function<void()> End;
};

template <int number>
class StarterFeature : public BoardComponentFeature<StarterFeature<number>, Starter<number>> {};

TEST(GameStartTest, RunsStepsInOrderOfPriority) {
    auto rules = std::make_shared<GameRules>();
    rules->Add<GameStartManagerBoardComponentFeature>();
    // Added from the highest number down, so that the order of adding cannot pass for the order of
    // priority.
    rules->Add<StarterFeature<4>>();
    rules->Add<StarterFeature<3>>();
    rules->Add<StarterFeature<2>>();
    Game game(rules, MakeLevel({"r"}));
    const auto& first = *game.Board().GetComponent<Starter<3>>();
    const auto& second = *game.Board().GetComponent<Starter<2>>();
    const auto& last = *game.Board().GetComponent<Starter<4>>();
    EXPECT_FALSE(first.End);
    game.Board().StartGameplay();
    ASSERT_TRUE(first.End && second.End) << "parts with the same priority have to start together";
    second.End();
    // The other part with priority 1 is still running, so priority 2 has to wait.
    EXPECT_FALSE(last.End);
    first.End();
    EXPECT_TRUE(last.End);
    last.End();
    last.End();
}

TEST(GameStartTest, PreparesRequestedPiecesBeforehand) {
    auto rules = std::make_shared<GameRules>();
    rules->Add<GameStartManagerBoardComponentFeature>();
    rules->Add<PregameInitializeFeature>();
    rules->Add<StarterFeature<6>>();
    Game game(rules, MakeLevel({"r"}));
    game.Start();
    std::string prepared;
    for (const char* what : {"a", "b"})
        game.Action(std::make_shared<PregameInitializeScheduleCommand>([&prepared, what] { prepared += what; }));
    game.Tick(DeltaTime(10));
    // The tick has taken in the commands, but their work waits for the start of play.
    EXPECT_EQ(prepared, "");
    game.Board().StartGameplay();
    EXPECT_EQ(prepared, "ab");
    EXPECT_TRUE(game.Board().GetComponent<Starter<6>>()->End) << "the next part of the start has to run";
}

class Clock final : public ITimeFlowComponent {
public:
    void DoUpdate(DeltaTime dTime) override {
        ++Updates;
        if (OnUpdate) OnUpdate();
        EXPECT_EQ(dTime, DeltaTime(10));
    }

    int Updates = 0;
    std::function<void()> OnUpdate;
};

TEST(TimeFlowTest, ComponentsCanBeAddedAndRemoved) {
    auto rules = std::make_shared<GameRules>();
    rules->Add<TimeFlowBoardComponentFeature>();
    Game game(rules, MakeLevel({"r"}));
    game.Start();
    auto& flow = *game.Board().GetComponent<ITimeFlowBoardComponent>();
    Clock a, b, c, late;
    a.OnUpdate = [&] {
        flow.RemoveComponent(a);
        flow.AddComponent(late);
    };
    for (Clock* clock : {&a, &b, &c}) flow.AddComponent(*clock);
    const auto updates = [&] {
        game.Tick(DeltaTime(10));
        return std::vector{a.Updates, b.Updates, c.Updates, late.Updates};
    };
    // The list a, b, c turns into b, c, late while its first place is being updated. The second
    // place is then c, so b is passed over, and late is still reached in the same tick.
    EXPECT_THAT(updates(), ElementsAre(1, 0, 1, 1)) << "when `a` removes itself, `b` misses this tick";
    EXPECT_THAT(updates(), ElementsAre(1, 1, 2, 2));
}

} // namespace
} // namespace Play
