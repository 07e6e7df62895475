/*
 * Puts elements into places, numbers and files that no sensible level has, and checks that games
 * survive them. Most tests go through the shared list of elements, build a small level around each
 * one, and play or hit it with a fixed seed so that a failure can be repeated. The last test
 * serializes such levels before and after play and hands the bytes to the fuzzer.
 */
#include "fuzz/Fuzz.h"
#include "match3/rules/board/Chip.h"
#include "match3/rules/composition/ElementWords.h"
#include "match3/rules/kinds/ShootingRange.h"
#include "match3/rules/mechanisms/Shredder.h"
#include "match3/rules/movement/Mass.h"
#include "match3/rules/pieces/Rocket.h"
#include "match3/rules/spawning/GlobalEmitConfigure.h"
#include "match3/rules/spawning/Spawner.h"
#include "puzzle/diagnostics/Debug.h"
#include "puzzle/levels/DataSerializer.h"
#include "serializer/DataClasses.h"
#include "tests/match3/rules/composition/EveryElement.h"
#include "tests/match3/rules/composition/SeededPlayer.h"

#include <gtest/gtest.h>

namespace Puzzle::Match3 {
namespace {

// Rows count from the bottom, so (0, 6) is the top left cell of the seven rows that LevelWith
// creates. The reference lets a test replace the objects of that cell.
CellData& CornerOf(LevelData& level) { return level.GameData->BoardData->GetCellDataAt(0, 6); }

} // namespace

TEST(DamagedLevels, ElementsInImpossiblePlacesAreIgnored) {
    // Errors that are reported through this event do not have to reach the caller, so
    // EXPECT_NO_THROW alone could miss them.
    const Base::Connection errors =
        Debug::OnException.Subscribe([](const std::exception& error) { ADD_FAILURE() << error.what(); });
    for (const std::string element : Elements) {
        SCOPED_TRACE(element);
        Game game(GameLevelRules(), LevelWith(element), {.RandomSeed = 1});
        EXPECT_NO_THROW(StartAndPlay(game));
    }
}

TEST(Elements, AreAllTested) {
    // Only the first word of an entry counts: "box 2" covers "box", and an entry without a space
    // is compared whole. A new element word fails here until the list has an entry for it.
    for (const std::string& name : ElementWords().Names())
        EXPECT_TRUE(std::ranges::any_of(
            Elements, [&](std::string_view element) { return element.substr(0, element.find(' ')) == name; }))
            << "Elements in tests/match3/rules/composition/EveryElement.h lacks \"" << name << '"';
}

/// Gravity sleeps while the board is at rest. An element that disappears then has to wake it.
TEST(Elements, LeaveNoGapWhenRemovedFromAStableBoard) {
    for (const std::string element : Elements) {
        const auto level = ReadLevelText("seeds 1\nmoves 9\ngoal 9 Red\npreset all = bomb\ne = " + element +
                                         "\nboard\n*****\n.....\n.....\n.e...\n.....\n.....\n");
        Game game(GameLevelRules(), level, {.RandomSeed = 1});
        game.Start();
        game.Board().StartGameplay();
        // 50 ticks of 20 ms make one second of game time.
        const auto run = [&](int seconds) {
            for (int tick = 0; tick < seconds * 50; ++tick) game.Tick(DeltaTime(20));
        };
        // The board has to come to rest first, otherwise gravity would still be awake and would
        // fill the gap anyway.
        run(3);
        // With six rows counted from the bottom, the "e" in the fourth row of the text is at {1,
        // 2}.
        Cell& cell = *game.Board().GetCell({1, 2});
        // The objects are collected before the first hit, because hits and deaths change the list
        // of the cell. Whole() leads from the part in this cell to the complete object.
        std::vector<ICellObject*> objects;
        for (ICellObject* object : cell.Objects()) objects.push_back(&object->Whole());
        for (ICellObject* object : objects) {
            // Some elements take several hits, so up to 12 are tried with 2 seconds after each,
            // until the object has left its cell.
            for (int hit = 0; hit < 12 && object->Owner(); ++hit) {
                Hit(&cell, Damage(game, DamageType::Explosion, 1));
                run(2);
            }
            // What hits cannot remove dies directly, so elements that resist damage are tested for
            // gaps as well.
            if (!object->IsReleased()) object->Die();
        }
        run(10);
        // Every cell must hold something with mass in the end. The positions are gathered so that
        // one failure names all gaps.
        std::string gaps;
        for (const Cell& boardCell : game.Board().AllCells())
            if (!boardCell.FindObjectComponentObserver<IMassCellObjectComponent>())
                gaps += boardCell.Position().ToString();
        EXPECT_EQ(gaps, "") << element << " has left empty cells";
    }
}

TEST(Elements, LoseOneLayerToAHitOnAllTheirCells) {
    for (const std::string element : Elements) {
        const auto level = ReadLevelText("seeds 1\nmoves 9\ngoal 9 Red\ne = " + element +
                                         "\nboard\n*****\n.....\n.....\n.e...\n.....\n");
        Game game(GameLevelRules(), level, {.RandomSeed = 1});
        game.Start();
        game.Board().StartGameplay();
        const ICellObject* top = game.Board().GetCell({1, 1})->FindTopObject();
        const auto* health = top ? top->Whole().GetComponent<IHealthCellObjectComponent>() : nullptr;
        // An empty cell or an element without health has no layers to lose.
        if (!health) continue;
        // A large element occupies the cell of its main object and those of its slaves.
        std::vector<CellPosition> cells{top->Whole().Owner()->Position()};
        for (const ICellObject* part : top->Whole().Slaves()) cells.push_back(part->Owner()->Position());
        const int before = health->Health();
        // One Damage serves all cells, which makes the calls below a single hit. An element with 3
        // layers on 4 cells is reached four times and must keep at least 2.
        const Damage damage(game, DamageType::Explosion | DamageType::MatchSibling, 1);
        for (const CellPosition cell : cells) Hit(game.Board().GetCell(cell), damage);
        EXPECT_GE(health->Health(), before - 1)
            << element << " must not lose a layer for each cell that the same hit reaches";
    }
}

TEST(DamagedLevels, ExtremeNumbersAreHandled) {
    constexpr std::int32_t largest = std::numeric_limits<std::int32_t>::max();
    const auto level = LevelWith("target");
    CornerOf(*level).Objects = {std::make_shared<ShredderCellObjectData>(largest, Direction::Up)};
    const auto range = std::make_shared<ShootingRangeBoardComponentData>();
    // Both positions lie outside the board of 7 by 7 cells.
    range->Dictionary[1] = TileGroup(1, {{99, 99}, {-1, 0}});
    level->GameData->BoardData->BoardComponents.push_back(range);
    Game game(GameLevelRules(), level);
    StartAndPlay(game);

    ColorlessRocketBulletCellObjectData bullet;
    bullet.Direction = Direction::Right;
    bullet.Lifetime = DeltaTime(largest);
    bullet.DamageSpeed = Fixed(largest);
    // This replaces the shredder. The level is not played again but written and read back, and the
    // limits are checked on the result.
    CornerOf(*level).Objects = {std::make_shared<ColorlessRocketBulletCellObjectData>(bullet)};
    OrderedSerializer::DataClasses classes;
    AddMatch3Classes(classes);
    const auto read = DataSerializer(classes).Deserialize<LevelData>(DataSerializer::Serialize(level.get()));
    // A bullet that was dropped or read as another type throws here, so the limits cannot pass
    // unchecked.
    const auto& limited = dynamic_cast<const BulletMotion&>(*CornerOf(*read).Objects.at(0));
    EXPECT_LE(limited.DamageSpeed, 1000);
    EXPECT_LE(limited.Lifetime, DeltaTime(60'000));
}

TEST(DamagedLevels, ArePlayedByTheRealRules) {
    const auto level = ReadLevelText("moves 5\ngoal 9 red\ncolors red blue green\n1 = chip, portal in 1\n"
                                     "2 = chip red, portal out 1\n| = chip, wall right, flow right\nB = bank\n"
                                     "board\n***#\n.|1.\n..2B\n");
    // The emit configuration must be the first component that ReadLevelText creates; the cast
    // throws if that changes.
    auto& configuration =
        dynamic_cast<GlobalEmitConfigureBoardComponentData&>(*level->GameData->BoardData->BoardComponents[0]);
    const std::vector<std::shared_ptr<ICellObjectData>> chips{std::make_shared<ChipCellObjectData>(ColorEnum::Red)};
    configuration.Presets = {std::make_shared<EmitCyclicPreset>(chips, true)};
    // The spawner below finds its preset by this id, so both strings must agree.
    configuration.Presets[0]->Id = "a";
    configuration.Limits = {std::make_shared<NObjectsEmitLimit>(std::make_shared<CellObjectGroupData>(chips), 9, 3)};
    level->GameData->BoardData->GetCellDataAt(0, 2).Objects = {
        std::make_shared<SpawnerCellObjectData>(SpawnerMode::Preset, "a", true)};

    std::vector<Fuzz::File> files;
    // Each level yields two files: as it was built, and as saved after six seconds of play, when
    // it also contains the state of a running game.
    const auto add = [&](const std::shared_ptr<LevelData>& valid) {
        files.push_back(DataSerializer::Serialize(valid.get()));
        Game game(GameLevelRules(), valid, {.RandomSeed = 1});
        StartAndPlay(game);
        files.push_back(DataSerializer::Serialize(game.SaveData(false, true).get()));
    };
    add(level);
    for (const char* element : Elements) add(LevelWith(element));
    Fuzz::ReadDamaged(files); // ends the process if a file does harm
}

} // namespace Puzzle::Match3
