/*
 * Checks how a hit turns into lost health, from single applicators up to a whole cell. An
 * applicator gets the health and the hit, lowers both and answers whether the hit was applied and
 * whether it goes on. A cell hands the hit to its objects from the highest priority down, so what
 * one object leaves over reaches the next. The tests use hits whose value outlasts an object, and
 * compare the forecasts of the dry calls with what the real ones do.
 */
#include "tests/match3/rules/elements/Things.h"

#include <gtest/gtest.h>

#include <ostream>

namespace Puzzle::Match3 {

// GoogleTest finds PrintTo by argument-dependent lookup, so it has to stand in the namespace of
// DamageResult and not in the unnamed one below.
void PrintTo(DamageResult result, std::ostream* out) {
    *out << (result.DamageApplied ? "applied" : "refused") << (result.DamageStopped ? ", stopped" : ", goes on");
}

} // namespace Puzzle::Match3

namespace {

using namespace Things;
using enum DamageType;

constexpr DamageResult Applied = DamageResult::DamageNormalyApplied, Stopped = DamageResult::DamageAppliedAndStopped,
                       Refused = DamageResult::DamageNotApplied, Passed = DamageResult::DamagePassThrought;

// A marker to attach to a hit. In the case "by kind" it turns the answer for an otherwise equal
// hit from Applied into Stopped.
struct StopHere : IDamageStopPropagationCustomData {
    std::string_view CustomTypeName() const override { return "StopHere"; }
};

TEST(Damage, FollowsItsApplicator) {
    const StopHere stopHere;
    const DamageInflictor red{.Color = ColorEnum::Red}, blue{.Color = ColorEnum::Blue};
    const ColorVulnerability ofRed{Explosion, MatchSibling, ColorEnum::Red};

    struct Step {
        Damage Hit; // id, type, value …
        DamageResult Result;
        int Health, Remaining; // health of the object and value of the hit afterwards
    };
    struct Case {
        const char* Name;
        std::shared_ptr<IDamageApplicator> Applicator;
        int Health;
        // The steps share one applicator and one running health, so their order matters: ids that
        // were seen and locks that were set by one step affect the next.
        std::vector<Step> Steps;
    };
    // In "any hit" the first hit takes health 3 to 1 and is used up, while the third needs 1 of
    // its 3 for the last point and goes on with 2. In "no hit twice" even a refused hit uses up
    // its id: the Tap with id 2 makes the Match with id 2 fail. "Until locked" takes at most 2
    // from a hit of 3 and then refuses. In "locked in god mode" the Tap is refused but opens the
    // way for the Explosion, which is then used up without costing health.
    const std::vector<Case> cases{
        {"any hit",
         std::make_shared<DamageApplicator>(),
         3,
         {{{1, Tap, 2}, Applied, 1, 0},
          {{2, Tap, 0}, Refused, 1, 0},
          {{3, Tap, 3}, Applied, 0, 2},
          {{4, Tap, 0}, Passed, 0, 0}}},
        {"by kind",
         std::make_shared<DefaultDamageApplicator>(Explosion | Match, Fragility{false, false}),
         5,
         {{{1, Tap, 1}, Refused, 5, 1}, {{2, Match, 1}, Applied, 4, 0}, {{3, Match, 1, &stopHere}, Stopped, 3, 0}}},
        {"spent hits stop",
         std::make_shared<DefaultDamageApplicator>(Match),
         2,
         {{{1, Match, 1}, Stopped, 1, 0}, {{2, Match, 3}, Applied, 0, 2}}},
        {"fragile",
         std::make_shared<DefaultDamageApplicator>(Match, Fragility{true, false}),
         1,
         {{{1, Match, 0}, Stopped, 0, 0}, {{2, Match, 0}, Passed, 0, 0}}},
        {"no hit twice",
         std::make_shared<WithoutSourceDuplicationDamageApplicator>(Match),
         3,
         {{{1, Match, 1}, Stopped, 2, 0},
          {{1, Match, 1}, Refused, 2, 1},
          {{2, Tap, 1}, Refused, 2, 1},
          {{2, Match, 1}, Refused, 2, 1}}},
        {"until locked",
         std::make_shared<LockableDamageApplicator>(2),
         5,
         {{{1, Tap, 3}, Applied, 3, 1}, {{2, Tap, 1}, Refused, 3, 1}}},
        {"blocking",
         std::make_shared<SingleSourceAndBlockingDamageApplicator>(Explosion),
         5,
         {{{1, Explosion, 3}, Stopped, 2, 0}, {{1, Explosion, 1}, Refused, 2, 1}, {{2, Match, 1}, Refused, 2, 1}}},
        {"locked in god mode",
         std::make_shared<UnLockableDamageApplicator>(Tap, Explosion, true),
         2,
         {{{1, Explosion, 1}, Refused, 2, 1}, {{2, Tap, 1}, Refused, 2, 1}, {{3, Explosion, 1}, Stopped, 2, 0}}},
        {"endless",
         std::make_shared<InfinityHealthDamageApplicator>(Match),
         1,
         {{{1, Match, 2}, Applied, 1, 1}, {{2, Match, 1}, Stopped, 1, 0}, {{3, Tap, 1}, Refused, 1, 1}}},
        {"one colour",
         std::make_shared<SingleColorDamageApplicator>(ofRed, Fragility{false, false}),
         5,
         {{{1, Explosion, 1}, Applied, 4, 0},
          {{1, Explosion, 1}, Refused, 4, 1},
          {{2, MatchSibling, 1, nullptr, red}, Applied, 3, 0},
          {{2, MatchSibling, 1, nullptr, red}, Applied, 2, 0},
          {{3, MatchSibling, 1, nullptr, blue}, Refused, 2, 1},
          {{4, MatchSibling, 1}, Refused, 2, 1}}},
        {"one colour, no hit twice",
         std::make_shared<SingleColorWithIdDamageApplicator>(ofRed),
         5,
         {{{1, MatchSibling, 1}, Refused, 5, 1},
          {{1, MatchSibling, 1, nullptr, red}, Refused, 5, 1},
          {{2, MatchSibling, 1, nullptr, red}, Stopped, 4, 0}}},
    };
    for (const Case& c : cases) {
        int health = c.Health;
        for (std::size_t i = 0; i < c.Steps.size(); ++i) {
            SCOPED_TRACE(std::string(c.Name) + ", hit " + std::to_string(i));
            const Step& step = c.Steps[i];
            int dryHealth = health;
            Damage dryHit = step.Hit, hit = step.Hit;
            EXPECT_EQ(c.Applicator->DryApply(dryHealth, dryHit), step.Result); // must not change the applicator
            // Runs after the dry call, so that a dry call with side effects shows up here: if it
            // recorded id 1, "no hit twice" would refuse the real hit.
            EXPECT_EQ(c.Applicator->Apply(health, hit), step.Result);
            EXPECT_EQ(health, step.Health);
            EXPECT_EQ(dryHealth, step.Health);
            EXPECT_EQ(hit.Value, step.Remaining);
        }
    }
}

TEST(Damage, FollowsTheFirstRuleThatFitsTheHealth) {
    // At health 2 only a Match counts, at 1 only an Explosion. The sequence below goes from 2 to 1
    // to 0, where neither predicate holds, and the last hit must be refused for lack of a rule.
    PredicateCompositeDamageApplicator rules;
    rules.Add([](int health) { return health > 1; }, std::make_shared<DefaultDamageApplicator>(Match))
        .Add([](int health) { return health == 1; }, std::make_shared<DefaultDamageApplicator>(Explosion));
    int health = 2;
    for (const auto& [type, result] :
         {std::pair(Explosion, Refused), std::pair(Match, Stopped), std::pair(Match, Refused),
          std::pair(Explosion, Stopped), std::pair(Match, Refused)}) {
        Damage hit(1, type, 1);
        EXPECT_EQ(rules.Apply(health, hit), result);
    }
}

std::shared_ptr<ICellObjectComponentData> Health(int value, DamageType vulnerability) {
    return With<IHealthCellObjectComponent>(value, DefaultDamageApplicator(vulnerability));
}

TEST(Damage, PassesThroughACellFromTheTopDown) {
    TestBoard testBoard;
    auto& below = *testBoard.Put(1, 1, 1, {Health(3, Match)}).GetComponent<IHealthCellObjectComponent>();
    Thing& upper = testBoard.Put(1, 1, 5, {Health(2, Match)});
    auto& above = *upper.GetComponent<IHealthCellObjectComponent>();
    auto& cell = *testBoard.At(1, 1).GetComponent<IHealthCellComponent>();
    std::vector<int> received, applied;
    const auto a = cell.DamageReceived.Subscribe([&](const Damage& hit) { received.push_back(hit.Value); });
    const auto b = cell.DamageApplied.Subscribe([&](const Damage& hit) { applied.push_back(hit.Value); });

    // Of the 4 points, 2 go to the upper object and the other 2 take the lower one from 3 to 1.
    // The forecast lists them in that order and leaves the real health alone.
    const auto forecast = cell.DryApplyDamage(Damage(testBoard.game, Match, 4));
    ASSERT_EQ(forecast.size(), 2u);
    EXPECT_EQ(forecast[0].CellObject, &upper);
    EXPECT_EQ(forecast[0].HealthAfter, 0);
    EXPECT_EQ(forecast[1].HealthAfter, 1);
    EXPECT_EQ(above.Health(), 2);

    const auto lock = std::make_shared<ReleasableLock>();
    above.LockStack.AddLock(lock);
    // The locked object is passed over rather than shielding the cell: the hit goes to the lower
    // one, which drops from 3 to 2.
    EXPECT_TRUE(testBoard.Hit(1, 1, Match, 1));
    EXPECT_EQ(above.Health(), 2);
    EXPECT_EQ(below.Health(), 2);
    lock->Release();

    EXPECT_TRUE(testBoard.Hit(1, 1, Match, 3));
    EXPECT_TRUE(upper.IsDead());
    EXPECT_EQ(above.Data().HealthValue, 1) << "the stored health must not fall below 1";
    EXPECT_EQ(below.Health(), 1);

    testBoard.At(1, 1).LockByDelay(DeltaTime(50));
    EXPECT_FALSE(testBoard.Hit(1, 1, Match));
    EXPECT_TRUE(cell.DryApplyDamage(Damage(testBoard.game, Match, 1)).empty());
    EXPECT_FALSE(testBoard.Hit(2, 2, Match));
    // Just the two hits that found a target are reported, so neither the locked cell nor the empty
    // one adds an entry. DamageReceived shows the value on arrival, DamageApplied what is left of
    // it, here 0 both times.
    EXPECT_EQ(received, (std::vector{1, 3}));
    EXPECT_EQ(applied, (std::vector{0, 0}));
}

TEST(Damage, CausedByAHandlerDoesNotInterruptTheFirst) {
    TestBoard testBoard;
    Thing& upper = testBoard.Put(1, 1, 5, {Health(1, Match | Explosion)});
    auto& below = *testBoard.Put(1, 1, 1, {Health(5, Match | Explosion)}).GetComponent<IHealthCellObjectComponent>();
    // The handler hits the same cell while the first hit still has 2 points to deal. Both must
    // arrive below: 5 - 2 for the Match and - 1 for the Explosion leave 2.
    const auto blast = upper.Died.Subscribe([&] { testBoard.Hit(1, 1, Explosion); });
    testBoard.Hit(1, 1, Match, 3);
    EXPECT_EQ(below.Health(), 2);
}

} // namespace
