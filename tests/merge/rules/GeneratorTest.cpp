/*
 * Checks when generators give items, pause, change their stage or disappear, by tapping them on
 * small boards and comparing what happens with short texts. A test first adds its chains to the
 * configuration, then opens a board from rows of text, and then moves the clock and taps. Time,
 * energy and coins come from the host, so a test can set them directly. A restart is played by
 * changing the host's clock and opening the saved board again, which shows whether pauses and
 * progress survive in the saved data.
 */
#include "tests/merge/rules/TestBoard.h"

using namespace MergeGame;

namespace {

// Play expects the generator in the middle of a board of three by three cells, where the eight
// cells around it leave space for what a tap gives.
struct Generators : TestBoard {
    /// Taps a generator after each of these pauses, in seconds. Returns the number of items that each tap has given,
    /// followed by 'x' if the generator has disappeared after it, or by '+' if it has reached another stage. '!' stands
    /// for a tap for which there was no generator any more.
    std::string Play(const std::vector<int>& pauses) {
        std::string given;
        for (const int pause : pauses) {
            // The sweets of earlier taps go first, so that the count below belongs to this tap
            // alone and the board doesn't fill up. The loop runs backwards because each deletion
            // shortens the list that it walks through.
            for (std::size_t i = board->ObjectsList().size(); i-- > 0;)
                if (board->ObjectsList()[i]->Type == Sweets) board->DeleteObject(*board->ObjectsList()[i], {});
            AdvanceTime(pause);
            // The cell is kept rather than its item, because the tap may remove or replace the
            // item. That is why ChildObject is read anew after the tap.
            CellLogic& cell = *board->GetCell(1, 1);
            if (!cell.ChildObject) return given + "!";
            board->Tap(*cell.ChildObject);
            given += std::to_string(std::ranges::count(board->ObjectsList(), Sweets, [](auto& i) { return i->Type; }));
            if (!cell.ChildObject)
                given += 'x';
            else if (cell.ChildObject->Stage() != 0)
                given += '+';
        }
        return given;
    }
};

TEST_F(Generators, GiveAndPauseByTheirType) {
    // Each digit belongs to the pause at the same place. With a maximum of 3 and 2 items for each
    // use, the first tap gives 2 and the second only the remaining 1, so "21x". In the first
    // rechargeable case, two items start the pause of 60 seconds, and one more item starts that of
    // 100: after 61 seconds nothing comes, after 61 + 40 = 101 the fourth item does. The last
    // iteration then repeats, and the fifth item reaches 'spawnToDestroy'.
    struct {
        // The settings are a piece of JSON that continues the addon's own object, hence the comma
        // at the beginning.
        const char *type, *settings;
        std::vector<int> pauses;
        // In the last case, the first item empties the generator. The 200 seconds that follow
        // cover 60 + 120, so it reaches the third entry and gives 3 items in a row. After that, 11
        // seconds bring back just one.
        const char* given;
    } const cases[] = {
        {"SpawnerAddonConfig", ", 'maxSpawnCount': 3", {0, 0, 0}, "111x"},
        {"SpawnerAddonConfig", ", 'maxSpawnCount': 3, 'spawnCountPerUse': 2", {0, 0}, "21x"},
        {"DelayedSpawnerAddonConfig", "", {0, 59, 2, 0}, "0011x"},
        {"SpawnerRechargeableAddonConfig",
         ", 'iterationsData': [{'maxSpawnCount': 2, 'cooldown': 60}, {'maxSpawnCount': 1, 'cooldown': 100}], "
         "'spawnToDestroy': 5",
         {0, 0, 0, 61, 0, 61, 40, 0, 101},
         "110100101x"},
        {"SpawnerRechargeableAddonConfig",
         ", 'iterationsData': [{'maxSpawnCount': 1}], 'increaseFirstSpawnCount': true, 'increasedFirstSpawnCount': 3",
         {0, 0, 0, 0, 11, 0},
         "111010"},
        {"SpawnerRechargeableAddonConfig", // a pause that has begun keeps its length
         ", 'iterationsData': [{'maxSpawnCount': 1, 'cooldown': 10}, {'maxSpawnCount': 1, 'cooldown': 200}], "
         "'shouldResetIterations': true, 'resetIterationsSeconds': 50",
         {0, 11, 60, 20, 20},
         "11000"},
        {"SpawnerRechargeableLimitedAddonConfig", ", 'totalSpawnLimit': 4", {0, 0, 0, 11, 0}, "11011x"},
        {"SpawnerRechargeableLimitedAccumulativeAddonConfig",
         ", 'stagesInfo': [{'BaseSpawnCount': 1, 'AccumulatedSpawnCount': 2, 'SecondsToAccumulate': 300}]",
         {0, 11, 0, 400, 0, 0},
         "110110"},
        {"SpawnerRechargeableAccumulativeAddonConfig",
         ", 'stagesInfo': [{'SpawnCount': 1, 'SecondsToAccumulate': 60}, {'SpawnCount': 2, 'SecondsToAccumulate': "
         "120}, "
         "{'SpawnCount': 3}]",
         {0, 0, 200, 0, 0, 0, 11, 0},
         "10111010"},
    };
    for (auto& [type, settings, pauses, given] : cases) {
        // Keeps the first chain and drops the generator of the previous case, so that only one is
        // configured at a time.
        config.ObjectStagesConfigs.resize(1);
        AddGenerator(type, settings);
        // The same pauses must give the same text whether the board runs through them or is closed
        // during each of them.
        for (const bool isClosedMeanwhile : {false, true}) {
            Open({".. .. ..", ".. g0 ..", ".. .. .."});
            if (!isClosedMeanwhile) {
                EXPECT_EQ(Play(pauses), given) << type;
                continue;
            }
            std::string allGiven;
            for (const int pause : pauses) {
                const MergeSaveData save = board->CollectSaveData();
                // Only the clock moves here, without a running board, so the time away must be
                // worked out from the saved data when the board opens.
                host.now += Base::TimeSpan::FromSeconds(pause);
                Open(save);
                allGiven += Play({0});
            }
            EXPECT_EQ(allGiven, given) << type << ", with a restart between the taps";
        }
    }
}

TEST_F(Generators, ReadyOnesStayReadyThoughTheClockIsWrong) {
    for (const char* type :
         {"DelayedSpawnerAddonConfig", "SpawnerMultiMergeableAddonConfig", "SpawnerRechargeableAddonConfig",
          "SpawnerRechargeableLimitedAddonConfig", "SpawnerRechargeableLimitedAccumulativeAddonConfig",
          "SpawnerRechargeableAccumulativeAddonConfig"}) {
        config.ObjectStagesConfigs.resize(1);
        AddGenerator(type, "");
        for (const bool isClosedMeanwhile : {false, true}) {
            Open({".. .. ..", ".. g0 ..", ".. .. .."});
            // Lets the time pass either on the running board or between closing and opening it.
            const auto pass = [&](double seconds) {
                if (!isClosedMeanwhile) return AdvanceTime(seconds);
                host.now += Base::TimeSpan::FromSeconds(seconds);
                Reopen();
            };
            pass(100); // some are not ready at the beginning
            const Base::DateTime now = host.now, yesterday = now - Base::TimeSpan::FromDays(1);
            // The clock falls back, loses its date, is right again and falls back once more. A
            // generator that compared its saved time with the clock in a simple way would begin to
            // wait again at one of these steps.
            for (const Base::DateTime shown : {yesterday, Base::DateTime(1970, 1, 1), now, yesterday}) {
                host.now = shown;
                pass(0);
            }
            // Only the first character counts, since some of these types may disappear or change
            // their stage with this tap, which adds another character.
            EXPECT_EQ(Play({0})[0], '1') << type << (isClosedMeanwhile ? ", closed meanwhile" : "");
        }
    }
}

TEST_F(Generators, GrowAsUsualAfterTheClockWasSetBack) {
    AddGenerator("SpawnerRechargeableLimitedAccumulativeAddonConfig",
                 ", 'stagesInfo': [{'BaseSpawnCount': 1, 'AccumulatedSpawnCount': 2, 'SecondsToAccumulate': 300}]");
    Open({".. .. ..", ".. g0 ..", ".. .. .."});
    // One day back. If the generator still counted from its old time, the 301 seconds below would
    // not be enough to accumulate the 2 items of "110".
    AdvanceTime(-24 * 60 * 60);
    EXPECT_EQ(Play({301, 0, 0}), "110");
}

/// After its battery was empty, a device may show a date long ago until it reaches a network.
TEST_F(Generators, AreNotRechargedBecauseTheDateWasLost) {
    AddGenerator("SpawnerRechargeableLimitedAddonConfig", ", 'coolDownTimeInSeconds': 600");
    Open({".. .. ..", ".. g0 ..", ".. .. .."});
    EXPECT_EQ(Play({0, 0, 0}), "110");
    const Base::DateTime now = host.now;
    // The jump from 1970 to the present looks like a pause of decades, but must not count as one.
    for (const Base::DateTime shown : {Base::DateTime(1970, 1, 1), now}) {
        host.now = shown;
        Reopen();
        EXPECT_EQ(Play({0}), "0") << shown.ToText();
    }
    // The clock is right again and no real time has passed since the pause began, so the full 600
    // seconds are still needed.
    EXPECT_EQ(Play({601}), "1");
}

TEST_F(Generators, BecomeTheFirstStageOfTheirChainWhenUsedUp) {
    AddChain(R"({'ObjectType': 'Generator22', 'Stages': [{}, {'addonConfigs': [
        {'$type': 'SpawnerMultiMergeableAddonConfig', 'objectWeightsList': [{'objectType': 'DefaultObject3Sweets'}]}]}]})");
    // The two free cells are just enough for the two items that the generator gives before it
    // changes.
    Open({".. g1 .."});
    AdvanceTime(61);
    board->Tap(Item(1, 0));
    board->Tap(Item(1, 0));
    EXPECT_EQ(Row(0), "s0 g0 s0");
    board->Tap(Item(1, 0)); // this stage gives nothing; the tap must do no harm
}

TEST_F(Generators, NeedEnergyAndSpace) {
    // One tap costs 3 energy here: 5 - 3 leaves 2, too little for the second tap. With the 20 that
    // are won later, 22 - 3 = 19 remain, because the tap refused for lack of space is free.
    AddGenerator("SpawnerAddonConfig", ", 'maxSpawnCount': 100");
    host.money[CurrencyType::Energy] = 5;
    Open({"g0 .. .."});
    board->Tap(Item(0, 0));
    board->Tap(Item(0, 0));
    EXPECT_EQ(Row(0), "g0 s0 ..");
    EXPECT_EQ(refusals, std::vector{Refusal::OutOfEnergy});
    board->Energy.AddReserved(20, "won", false);
    board->Tap(Item(0, 0)); // the energy is still on its way
    EXPECT_EQ(refusals.size(), 2u);
    board->Energy.ReleaseReservedAmount(20);
    board->Tap(Item(0, 0));
    board->Tap(Item(0, 0));
    EXPECT_EQ(refusals, (std::vector{Refusal::OutOfEnergy, Refusal::OutOfEnergy, Refusal::NoSpace}));
    EXPECT_EQ(host.money[CurrencyType::Energy], 19);

    // Just enough for one tap. The board is full, so the event must come although these 3 are not
    // spent.
    host.money[CurrencyType::Energy] = 3;
    bool isWarned = false;
    const auto listening = board->Happened.Subscribe(
        [&](EventType event, const ObjectLogic*) { isWarned |= event == EventType::OutOfEnergy_start; });
    board->Tap(Item(0, 0));
    EXPECT_TRUE(isWarned) << "the player must be told that the energy is used up, even if the board is full";
    EXPECT_EQ(host.money[CurrencyType::Energy], 3);
}

TEST_F(Generators, PausesCanBeShortenedByCoinsAndAccelerators) {
    AddGenerator("DelayedSpawnerAddonConfig", ", 'delayInSecondsBeforeSpawn': 3600, 'maxSpawnCount': 9");
    AddChain(R"({'ObjectType': 'DefaultObject7Accelerators', 'Stages': [
        {'addonConfigs': [{'$type': 'RechargeAcceleratorAddonConfig', 'seconds': 1800}]}]})");
    Open({"g0 g0b .. .."});
    auto& timer = *Item(0, 0).Get<TimedGeneratorAddon>();
    AdvanceTime(30);
    // 3570 seconds are left, so 60 minutes have begun. The accelerator takes off 1800, which
    // leaves 1770 seconds or 30 begun minutes, and 30 * 8 = 240 coins.
    EXPECT_EQ(timer.GetCurrentRechargeCost(), 480); // 8 coins for each minute that has begun
    ObjectLogic& accelerator = board->SpawnAt({0, ObjectType::DefaultObject7Accelerators, {}}, *board->GetCell(3, 0));
    board->Tap(accelerator);
    EXPECT_EQ(board->GetCell(3, 0)->ChildObject, nullptr);
    EXPECT_EQ(timer.GetCurrentRechargeCost(), 240);
    // The generator in the box has not started its time, so the accelerator must pass it by. For
    // the same reason the second accelerator below finds nothing to shorten.
    EXPECT_EQ(Item(1, 0).Get<TimedGeneratorAddon>()->GetState(), GeneratorAddon::State::ForceDisabled);
    EXPECT_TRUE(timer.Recharge());
    EXPECT_EQ(host.money[CurrencyType::Coins], 760);
    EXPECT_EQ(timer.GetState(), GeneratorAddon::State::Active);
    board->Tap(board->SpawnAt({0, ObjectType::DefaultObject7Accelerators, {}}, *board->GetCell(3, 0)));
    EXPECT_EQ(refusals, std::vector{Refusal::NothingToAccelerate});

    board->RemoveBlockerLayer(*board->GetCell(1, 0)->ChildBlocker, 1, *board->GetCell(1, 0));
    EXPECT_EQ(Item(1, 0).Get<TimedGeneratorAddon>()->Progress(), 0.1f); // the time begins when the box is open
}

TEST_F(Generators, AcceleratorsAffectTheTimerThatIsRunning) {
    // The settings close the first addon and open a second one, so a single item carries two
    // timers.
    AddGenerator("SpawnerRechargeableAddonConfig", "}, {'$type': 'DelayedSpawnerAddonConfig', "
                                                   "'delayInSecondsBeforeSpawn': 3600, 'maxSpawnCount': 9");
    AddChain(R"({'ObjectType': 'DefaultObject7Accelerators', 'Stages': [
        {'addonConfigs': [{'$type': 'RechargeAcceleratorAddonConfig', 'seconds': 1800}]}]})");
    Open({"g0 .. .."});
    // Makes sure that the timer found first is idle. Otherwise the test would not show that the
    // accelerator looks further, to the delayed one.
    ASSERT_FALSE(Item(0, 0).Get<TimedGeneratorAddon>()->CooldownActive());
    board->Tap(board->SpawnAt({0, ObjectType::DefaultObject7Accelerators, {}}, *board->GetCell(2, 0)));
    EXPECT_EQ(refusals, std::vector<Refusal>());
    EXPECT_EQ(board->GetCell(2, 0)->ChildObject, nullptr);
}

TEST_F(Generators, FollowTheirScriptAndWeights) {
    AddGenerator("SpawnerAddonConfig", R"(, 'maxSpawnCount': 100, 'scriptedIndexerId': 'a', 'scriptedOrder': [
        {'objectType': 'DefaultObject3Sweets', 'objectStage': 2}, {'objectType': 'DefaultObject3Sweets', 'objectStage': 1}])");
    Open({"g0 .. .. .."});
    board->Tap(Item(0, 0));
    // The position in the script must survive the restart: stage 1 follows, not stage 2 again.
    // After its last entry the script starts over, which gives the final "s2".
    Reopen();
    board->Tap(Item(0, 0));
    board->Tap(Item(0, 0));
    EXPECT_EQ(Row(0), "g0 s2 s1 s2");

    const std::vector<ObjectWeights> weights{{1, Sweets, 0}, {0, Sweets, 1}, {3, Sweets, 2}};
    // Only type and stage are compared, so the weight of 5 doesn't matter, and an entry of weight
    // 0 is found as well.
    EXPECT_TRUE(ObjectWeights(5, Sweets, 1).Contains(weights));
    EXPECT_FALSE(ObjectWeights(1, Sweets, 3).Contains(weights));
    int counts[3] = {};
    for (int i = 0; i < 100; ++i) ++counts[board->Chance.Pick(weights)->objectStage];
    // The weights add up to 4, so the first entry gets exactly 1 / 4 of 100 picks. Independent
    // random numbers would not hit 25 reliably; Pick has to keep the shares even.
    EXPECT_EQ(counts[0], 25);
    EXPECT_EQ(counts[1], 0);
    EXPECT_EQ(board->Chance.Pick({}), nullptr);
}

} // namespace
