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
enum class Taste { First, Cheapest, Dearest, Any };

/// Simulates a player who plays all levels, and spends the stars as soon as possible.
struct StarsOfAllLevels : WholeGame, testing::WithParamInterface<Taste> {
    struct Stay {
        RoomType room;
        int fromLevel, tasks = 0, longest = 0,
                       mostTries = 0; // most levels and attempts between two changes
        int firstCraft = 0;
    };
    Base::Random random{7};
    std::vector<Stay> stays;
    int level = 1, levels = 0, tries = 0; // `levels` and `tries` count since the last change at home

    StarsOfAllLevels() { EnterRoom(); }

    void EnterRoom() {
        stays.push_back({game->meta.CurrentRoomType(), level});
        if (stays.size() > 1)
            EXPECT_GT(game->meta.GetQuestsCountReadyToComplete(), 0)
                << "in a new room the player must be able to pay a task at once";
    }
    const Quest* Choose() {
        std::vector<const Quest*> open;
        for (const Quest* quest : game->meta.Quests().Current())
            if (quest->Price <= game->currencies.GetSoftCurrency()) open.push_back(quest);
        if (open.empty()) return nullptr;
        switch (GetParam()) {
        case Taste::First: return open.front();
        case Taste::Cheapest: return *std::ranges::min_element(open, {}, &Quest::Price);
        case Taste::Dearest: return *std::ranges::max_element(open, {}, &Quest::Price);
        case Taste::Any: return open[std::size_t(random.Integer(0, int(open.size())))];
        }
        return nullptr;
    }
    void Renovate() {
        while (const Quest* quest = Choose()) {
            Stay& stay = stays.back();
            ++stay.tasks;
            stay.longest = std::max(stay.longest, std::exchange(levels, 0));
            stay.mostTries = std::max(stay.mostTries, std::exchange(tries, 0));
            if (!stay.firstCraft && QuonManager::CanPlay(quest->data->Action)) stay.firstCraft = stay.tasks;
            ASSERT_TRUE(game->meta.TryStartQuest(*quest));
            game->meta.CompleteQuest(*quest);
            if (!game->meta.Quests().IsRoomComplete() || !game->meta.IsNextRoomAvailable()) continue;
            game->meta.ChangeCurrentRoom(game->meta.GetNextRoomType());
            EnterRoom();
        }
    }
    /// Wins a level after some attempts: casual players win nine of ten at first, and two of three in the end.
    void WinLevel(int count) {
        const double chance = 0.9 - 0.24 * level / count;
        do ++tries;
        while (random.Float(0.0f, 1.0f) > chance);
        ++level, ++levels;
        game->currencies.AddSoftCurrency(1);
    }
};

TEST_P(StarsOfAllLevels, PayForChangesAtHomeUntilTheLastLevel) {
    int count = 0;
    while (!game->campaign.LevelUid(count + 1).empty()) ++count;
    ASSERT_GT(count, 50);
    for (Renovate(); level < count; Renovate()) WinLevel(count);
    EXPECT_FALSE(game->meta.Quests().IsRoomComplete()) << "there must be tasks left for the stars of the last level";
    WinLevel(count);
    Renovate();
    EXPECT_TRUE(game->meta.Quests().IsRoomComplete());
    EXPECT_EQ(game->meta.GetNextRoomType(), RoomType::None);
    for (const Stay& stay : stays) {
        const std::string room(Base::NameOf(stay.room));
        std::printf("%-13s from level %3d: %2d tasks, a craft with task %d, at most %d levels (%d tries) between two\n",
                    room.c_str(), stay.fromLevel, stay.tasks, stay.firstCraft, stay.longest, stay.mostTries);
        EXPECT_LE(stay.longest, 4) << room;
        if (&stay != &stays.front()) EXPECT_LE(stay.firstCraft, 4) << room;
    }
    EXPECT_LE(stays.at(1).longest, 2) << "in the second room, there must be a change after every two levels";
}
INSTANTIATE_TEST_SUITE_P(OfPlayers, StarsOfAllLevels,
                         testing::Values(Taste::First, Taste::Cheapest, Taste::Dearest, Taste::Any));

} // namespace
} // namespace Dodi
