/*
 * Checks which hits blockers take, how much health these cost and how the editor's tools change
 * that health. BoardWith() puts one element in the middle of a small board, HitMiddle() strikes it
 * there, and HealthAt() shows what is left. A new Damage counts as a new hit, while a log or a
 * hydrant refuses a Damage that it has already taken.
 */
#include "match3/rules/blockers/Breakables.h"
#include "match3/rules/blockers/FireHydrant.h"
#include "match3/rules/blockers/Sculpture.h"
#include "match3/rules/composition/Rules.h"
#include "match3/rules/composition/RulesSettings.h"
#include "match3/rules/elements/Health.h"
#include "tests/match3/rules/playing/Play.h"

#include <gtest/gtest.h>

using namespace Play;

namespace {

/// Starts a game on a board of 3 x 3 cells with the element in the middle.
Player BoardWith(const std::string& element) {
    return Player(ReadLevelText("seeds 1\nmoves 9\ngoal 99 red\nx = " + element + "\nboard\n...\n.x.\n...\n"));
}

// Gives null if nothing with health is left in the cell, which the tests take as a sign that the
// blocker is broken.
const IHealthCellObjectComponent* HealthAt(Cell& cell) {
    return cell.FindObjectComponent<IHealthCellObjectComponent>();
}

// Makes a new Damage on each call, so two calls are two separate hits. The result tells whether
// the blocker took the hit.
bool HitMiddle(Player& player, DamageType type, Color color = {}) {
    return Hit(&player.At(1, 1), Damage(player.game, type, 1, nullptr, {.Color = color}));
}

} // namespace

TEST(Blockers, TakeDamageOnlyFromTheirTypesOfHits) {
    const Color red = ColorEnum::Red, blue = ColorEnum::Blue;
    struct {
        const char* element;
        // The last two columns are hits by a match next to the blocker, a blue one and a red one.
        // They differ only for the red colorbox, which needs its own colour.
        bool byExplosion, byMatch, byNeighbour, byRedNeighbour;
    } const blockers[] = {
        {"box 5", true, false, true, true},
        {"colorbox red 3", true, false, false, true},
        {"egg", true, true, true, true},
        {"oyster", true, true, true, true},
        {"bottle", true, true, true, true},
        {"vase", true, true, true, true},
        {"watermelon", true, true, true, true},
        {"nut", true, false, false, false},
        {"sculpture 3", true, false, false, false},
        {"log", true, false, true, true},
        {"ice 2, chip red", true, true, false, false},
        {"chain 2, chip red", true, true, false, false},
        {"tile 2", true, true, false, false},
        {"grass 2", true, false, true, true},
        {"growingice", true, false, true, true},
        {"ironchain", true, false, false, false},
        {"gembox", true, false, false, false},
        {"hydrant", true, true, true, true},
        {"flower 3", true, false, true, true},
    };
    for (auto& blocker : blockers) {
        SCOPED_TRACE(blocker.element);
        const auto isHurtBy = [&](DamageType type, Color color) {
            Player player = BoardWith(blocker.element);
            return HitMiddle(player, type, color);
        };
        EXPECT_EQ(isHurtBy(DamageType::Explosion, {}), blocker.byExplosion);
        EXPECT_EQ(isHurtBy(DamageType::Match, red), blocker.byMatch);
        EXPECT_EQ(isHurtBy(DamageType::MatchSibling, blue), blocker.byNeighbour);
        EXPECT_EQ(isHurtBy(DamageType::MatchSibling, red), blocker.byRedNeighbour);
    }
}

TEST(Blockers, BreakWhenTheirHealthIsUsedUp) {
    Player player = BoardWith("box 2");
    EXPECT_EQ(HealthAt(player.At(1, 1))->Health(), 2);
    HitMiddle(player, DamageType::Explosion);
    HitMiddle(player, DamageType::Explosion);
    EXPECT_FALSE(HealthAt(player.At(1, 1)));
}

TEST(Blockers, MatchesBreakAGemBoxOnlyOnceItIsCracked) {
    Player player = BoardWith("gembox");
    // The table above shows that a whole gem box ignores matches. The explosion cracks it, and the
    // match next to it then takes the last health.
    HitMiddle(player, DamageType::Explosion);
    EXPECT_TRUE(HitMiddle(player, DamageType::MatchSibling));
    EXPECT_FALSE(HealthAt(player.At(1, 1)));
}

TEST(Blockers, GoalFollowsTheGemBoxesInTheEditor) {
    Game game(MakeRules(), ReadLevelText("moves 9\ngoal 9 red\nboard\n...\n"), {.IsEditorMode = true});
    const auto& objectives = *game.Board().GetComponent<ILevelObjectivesBoardComponent>();
    // The objective is looked up again at each call, because the tool creates it with the first
    // box and removes it with the last.
    const auto goal = [&] {
        return objectives.GetLevelWinObjectiveByTypeId<CollectNCellObjectsObjectiveData>(
            BoxWithGemCellObjectData::Name);
    };
    const auto tool = BoxWithGemCellObjectFeature().GetEditorControls(game).at(0).CellActions;
    for (const int x : {0, 1, 2}) EXPECT_TRUE(tool->Increment(*game.Board().GetCell({x, 0})));
    // A cell that already has a box refuses another, and the goal must stay at 3.
    EXPECT_FALSE(tool->Increment(*game.Board().GetCell({0, 0})));
    ASSERT_TRUE(goal());
    EXPECT_EQ(goal()->NumberToCollect, 3);
    for (const int x : {0, 1, 2}) EXPECT_TRUE(tool->Decrement(*game.Board().GetCell({x, 0})));
    EXPECT_FALSE(goal());
}

TEST(Blockers, EditorToolRestoresFullHealth) {
    // Full health is 3, 2 and 1 here. The vase starts full with 1, so Increment() has nothing to
    // change and returns false.
    const struct {
        const char *element, *name;
        int health;
    } cases[] = {{"oyster 1", "Oyster", 3}, {"bottle 1", "ScrollBottle", 2}, {"vase 1", "Vase", 1}};
    for (auto& [element, name, health] : cases) {
        Player player = BoardWith(element);
        const auto tool = player.game.Rules().CellObjectFeatures.Find(name)->GetEditorControls(player.game).at(0);
        EXPECT_EQ(tool.CellActions->Increment(player.At(1, 1)), health > 1) << element;
        EXPECT_EQ(HealthAt(player.At(1, 1))->Health(), health) << element;
    }
}

TEST(Blockers, EditorToolRemovesOneHealthPointAtATime) {
    const std::pair<const char*, const char*> cases[] = {{"egg 2", "Egg"}, {"nut 2", "Nut"}};
    for (auto& [element, name] : cases) {
        Player player = BoardWith(element);
        const auto tool = player.game.Rules().CellObjectFeatures.Find(name)->GetEditorControls(player.game).at(0);
        // Health goes from 2 to 1, and the next call removes the element instead of leaving it
        // with 0.
        tool.CellActions->Decrement(player.At(1, 1));
        ASSERT_TRUE(HealthAt(player.At(1, 1))) << element;
        EXPECT_EQ(HealthAt(player.At(1, 1))->Health(), 1) << element;
        tool.CellActions->Decrement(player.At(1, 1));
        EXPECT_FALSE(HealthAt(player.At(1, 1))) << element;
    }
}

TEST(Blockers, LogTakesEachHitOnlyOnce) {
    Player player = BoardWith("log");
    // The same Damage object is used twice on purpose: it stands for one match that reaches the
    // log from several cells. The log starts with 3 health and ends with 2.
    const Damage hit(player.game, DamageType::MatchSibling, 1);
    EXPECT_TRUE(Hit(&player.At(1, 1), hit));
    EXPECT_FALSE(Hit(&player.At(1, 1), hit));
    EXPECT_EQ(HealthAt(player.At(1, 1))->Health(), 2);
}

TEST(Blockers, FireHydrantsExplodeAround) {
    const auto settings = std::make_shared<RulesSettings>();
    settings->FireHydrant->ExplosionRadius = 2;
    settings->FireHydrant->DoubleExplodeDelayMs = 150;
    // The hydrant has 2 health and covers 2 x 2 cells, from (2, 2) to (3, 3): rows count from the
    // bottom, so the fourth of six lines is y = 2.
    Player player(ReadLevelText("seeds 1\nmoves 9\ngoal 9 red\nh = hydrant 2\n"
                                "board\n......\n......\n......\n..h...\n......\n......\n"),
                  ConstructRules(settings));
    // Pieces are kept by pointer, as others may move into these cells after the explosion.
    // Distance is counted in steps from (2, 2): (3, 1) is 1 + 1 = 2 and is reached, (4, 3) is 2 +
    // 1 = 3 and is spared.
    std::vector<const ICellObject*> reached, spared;
    for (const CellPosition cell : {CellPosition(0, 2), {4, 2}, {2, 0}, {2, 4}, {1, 1}, {3, 1}})
        reached.push_back(player.At(cell.X, cell.Y).FindTopObject());
    for (const CellPosition cell : {CellPosition(0, 0), {4, 3}, {3, 4}, {5, 2}})
        spared.push_back(player.At(cell.X, cell.Y).FindTopObject());
    const Damage hit(player.game, DamageType::MatchSibling, 1);
    EXPECT_TRUE(Hit(&player.At(2, 2), hit));
    EXPECT_FALSE(Hit(&player.At(3, 3), hit)) << "one match must not hit the hydrant twice";
    EXPECT_TRUE(Hit(&player.At(3, 3), Damage(player.game, DamageType::Explosion, 1)));
    player.Run(50);
    EXPECT_TRUE(player.At(2, 2).GetFirstObject<IFireHydrantCellObject>())
        << "the hydrant has to stay until its explosion is over";
    player.Run(600);
    EXPECT_FALSE(player.At(2, 2).GetFirstObject<IFireHydrantCellObject>());
    for (const ICellObject* piece : reached) EXPECT_TRUE(piece->IsDead()) << "the explosion has to reach this cell";
    for (const ICellObject* piece : spared) EXPECT_FALSE(piece->IsDead());
}

TEST(Blockers, SculpturesShareTheirCellWithNothingSolid) {
    Player player = BoardWith("sculpture");
    const auto canShareCell = [&](std::shared_ptr<ICellObjectData> data) {
        ICellObject* object = player.game.Factory().Build(*data);
        const bool canAttach = player.At(1, 1).CanAttach(*object);
        // The object was built without being put on the board, so it has to be released here.
        object->Release();
        return canAttach;
    };
    EXPECT_FALSE(canShareCell(std::make_shared<ChipCellObjectData>(ColorEnum::Red)));
    EXPECT_FALSE(canShareCell(std::make_shared<SculptureCellObjectData>()));
}
