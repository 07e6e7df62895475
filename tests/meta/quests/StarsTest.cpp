/*
 * Simulates players who win every level of the campaign and spend their stars on home tasks, to
 * check that prices and the number of levels fit together. WinLevel earns a star after a random
 * number of attempts, and Renovate spends what it can on tasks picked by Choose and moves on to
 * the next room. RoomVisit gathers the longest waits between tasks, which are compared with limits
 * at the end. The whole campaign is repeated for several ways of choosing tasks.
 */
#include "app/economy/Currencies.h"
#include "base/Random.h"
#include "meta/crafts/QuonManager.h"
#include "meta/match3/Campaign.h"
#include "meta/match3/DodiMetaGame.h"
#include "rooms/config/RoomsData.h"
#include "tests/meta/home/WholeGame.h"

#include <algorithm>
#include <cstdio>

namespace Dodi {
namespace {

/// Order in which the player takes the tasks that they can pay.
enum class TaskChoice { First, Cheapest, MostExpensive, Any };

/// Simulates a player who plays all levels, and spends the stars as soon as possible.
struct StarsOfAllLevels : WholeGame, testing::WithParamInterface<TaskChoice> {
    struct RoomVisit {
        RoomType room;
        int fromLevel, tasks = 0;
        int maxLevels = 0, maxAttempts = 0; // between two changes
        int firstCraft = 0;                 // number of the first task with a craft
    };
    // The fixed seed repeats the same attempts and random choices in each run, so a failure can be
    // reproduced.
    Base::Random random{7};
    std::vector<RoomVisit> visits;
    int level = 1, levelsSinceChange = 0, attemptsSinceChange = 0; // since the last change at home

    StarsOfAllLevels() {
        // Only some start flows begin with the first craft, and start it without payment.
        const Quest& firstCraft = game->meta.Quests().All().front();
        EXPECT_EQ(firstCraft.Price, 0) << "all players must need the same number of stars";
        // The first craft is made open again, so the simulation takes it as an ordinary task;
        // being free, it does not change the number of stars needed.
        game->meta.UncompleteQuest(firstCraft);
        EnterRoom();
    }

    void EnterRoom() {
        visits.push_back({game->meta.CurrentRoomType(), level});
        // The visit has just been added, so a size of one means the starting room, where the check
        // does not apply.
        if (visits.size() > 1)
            EXPECT_GT(game->meta.GetQuestsCountReadyToComplete(), 0)
                << "in a new room the player must be able to pay a task at once";
    }
    // Picks among the current tasks that the present stars can pay, or returns null if there is
    // none, which is what ends Renovate. If prices are equal, the cheapest and the dearest choice
    // both take the earlier task.
    const Quest* Choose() {
        std::vector<const Quest*> open;
        for (const Quest* quest : game->meta.Quests().Current())
            if (quest->Price <= game->currencies.GetSoftCurrency()) open.push_back(quest);
        if (open.empty()) return nullptr;
        switch (GetParam()) {
        case TaskChoice::First: return open.front();
        case TaskChoice::Cheapest: return *std::ranges::min_element(open, {}, &Quest::Price);
        case TaskChoice::MostExpensive: return *std::ranges::max_element(open, {}, &Quest::Price);
        case TaskChoice::Any: return open[std::size_t(random.Integer(0, int(open.size())))];
        }
        return nullptr;
    }
    void Renovate() {
        while (const Quest* quest = Choose()) {
            RoomVisit& visit = visits.back();
            ++visit.tasks;
            // The exchange sets the counter to zero with the first task, so further tasks paid at
            // the same time count no wait. After three levels and two affordable tasks, the first
            // gives 3 and the second 0, and the maximum stays 3.
            visit.maxLevels = std::max(visit.maxLevels, std::exchange(levelsSinceChange, 0));
            visit.maxAttempts = std::max(visit.maxAttempts, std::exchange(attemptsSinceChange, 0));
            // Zero stands for "no craft so far", so the number is set once and later crafts leave
            // it alone.
            if (!visit.firstCraft && QuonManager::CanPlay(quest->data->Action)) visit.firstCraft = visit.tasks;
            ASSERT_TRUE(game->meta.TryStartQuest(*quest));
            game->meta.CompleteQuest(*quest);
            // The room changes when its last task is done and another room exists. The loop then
            // goes on there, since stars left over may pay a task at once.
            if (!game->meta.Quests().IsRoomComplete() || !game->meta.IsNextRoomAvailable()) continue;
            game->meta.ChangeCurrentRoom(game->meta.GetNextRoomType());
            EnterRoom();
        }
    }
    /// Wins a level after some attempts: casual players win nine of ten at first, and two of three in the end.
    void WinLevel(int levelCount) {
        // The chance falls evenly with the level: of 100 levels, level 50 has 0.9 - 0.24 * 50 /
        // 100 = 0.78, and level 100 has 0.66.
        const double chance = 0.9 - 0.24 * level / levelCount;
        // The count goes up before the draw, so a level won at once still counts as one attempt.
        do ++attemptsSinceChange;
        while (random.Float(0.0f, 1.0f) > chance);
        ++level;
        ++levelsSinceChange;
        game->currencies.AddSoftCurrency(1);
    }
};

TEST_P(StarsOfAllLevels, PayForChangesAtHomeUntilTheLastLevel) {
    // The campaign gives an empty uid past its end, which is how the number of levels is found.
    int levelCount = 0;
    while (!game->campaign.LevelUid(levelCount + 1).empty()) ++levelCount;
    ASSERT_GT(levelCount, 50);
    // Renovate runs before the first level and after each won one, so stars never wait longer than
    // needed. The loop ends with the last level still to be played, because the next check looks
    // at the state just before its star.
    for (Renovate(); level < levelCount; Renovate()) WinLevel(levelCount);
    EXPECT_FALSE(game->meta.Quests().IsRoomComplete()) << "there must be tasks left for the stars of the last level";
    WinLevel(levelCount);
    Renovate();
    EXPECT_TRUE(game->meta.Quests().IsRoomComplete())
        << "the stars of all levels must pay for all tasks: lower their prices, or add levels";
    EXPECT_EQ(game->meta.GetNextRoomType(), RoomType::None);
    for (const RoomVisit& visit : visits) {
        const std::string room(Base::NameOf(visit.room));
        std::printf("%-13s from level %3d: %2d tasks, a craft with task %d, at most %d levels (%d tries) between two\n",
                    room.c_str(), visit.fromLevel, visit.tasks, visit.firstCraft, visit.maxLevels, visit.maxAttempts);
        EXPECT_LE(visit.maxLevels, 4) << room;
        // The starting room is exempt from this limit, while the limit on levels between two tasks
        // holds there as well.
        if (&visit != &visits.front()) EXPECT_LE(visit.firstCraft, 4) << room;
    }
    EXPECT_LE(visits.at(1).maxLevels, 2) << "in the second room, there must be a change after every two levels";
}
INSTANTIATE_TEST_SUITE_P(OfPlayers, StarsOfAllLevels,
                         testing::Values(TaskChoice::First, TaskChoice::Cheapest, TaskChoice::MostExpensive,
                                         TaskChoice::Any));

} // namespace
} // namespace Dodi
