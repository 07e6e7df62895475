/*
 * Sets off rockets, bombs, seekers and lightnings alone and in pairs, and checks what they hit,
 * what they create and that the board comes to rest afterwards. Many tests use a board full of
 * blockers whose lost health shows how often each cell was hit; others use chips, where falling
 * and refilling matter. Settings are changed in the rules before a player is built from them. The
 * usual path is a tap or swipe, a wait until the board is at rest, and a comparison of the cells.
 */
#include "match3/rules/blockers/Tiles.h"
#include "match3/rules/kinds/Dart.h"
#include "match3/rules/mechanisms/BasketballField.h"
#include "match3/rules/pieces/Cargo.h"
#include "match3/rules/pieces/ColorLightning.h"
#include "match3/rules/pieces/Helicopter.h"
#include "match3/rules/pieces/Rocket.h"
#include "match3/rules/playing/PreGame.h"
#include "tests/match3/rules/pieces/Blasts.h"

#include <gtest/gtest.h>

#include <algorithm>

using namespace Play;

// Rows and hits are both written from the top, and a blank in the hits marks a cell that held a
// special piece instead of a blocker. A bomb reaches two cells in every direction, so it clears a
// square of 5 * 5. Pairs are centred on the cell swiped to: bomb and rocket swiped to (3, 2) clear
// the columns 2 to 4 and the rows 1 to 3.
TEST(Pieces, HitTheirLinesOrSquares) {
    struct {
        const char *rows, *hits;
        CellPosition from, to; // the same cell: a tap
    } const blasts[] = {
        {".....\n..r..\n.....\n", "00000\n11 11\n00000\n", {2, 1}, {2, 1}},
        {".....\n..R..\n.....\n", "00100\n00 00\n00100\n", {2, 1}, {2, 1}},
        {".......\n.......\n...b...\n.......\n.......\n",
         "0111110\n0111110\n011 110\n0111110\n0111110\n",
         {3, 2},
         {3, 2}},
        {".....\n..rR.\n.....\n", "00010\n11  1\n00010\n", {2, 1}, {3, 1}},
        {".......\n.......\n.......\n..br...\n.......\n.......\n",
         "0011100\n0011100\n1111111\n11  111\n1111111\n0011100\n",
         {2, 2},
         {3, 2}},
    };
    for (auto& blast : blasts) {
        SCOPED_TRACE(blast.rows);
        BlastPlayer player(blast.rows);
        player.Play(blast.from, blast.to);
        EXPECT_EQ(player.Hits(), blast.hits);
        // Taps and swipes cost one of the nine moves, however many pieces take part.
        EXPECT_EQ(player.MovesLeft(), 8);
    }
}

TEST(Pieces, HelicoptersFlyToUsefulTargets) {
    struct {
        char second;
        int hits; // around the seeker + by the helicopters that it sends
    } const launches[] = {{'.', 4 + 1}, {'s', 3 + 3}};
    // A lone seeker hits its four neighbours and sends one helicopter, 5 hits in all. In a pair
    // one neighbour is the partner's cell, which has no blocker, so three hits remain around it,
    // plus three helicopters.
    for (auto& launch : launches) {
        BlastPlayer player(std::string(".......\n.......\n.......\n.s") + launch.second +
                           "....\n.......\n.......\n.......\n");
        // Without a special piece beside it both positions are equal, which makes this a tap.
        player.Play({1, 3}, {launch.second == '.' ? 1 : 2, 3});
        EXPECT_EQ(player.CountHits(), launch.hits) << player.Hits();
    }
}

TEST(Pieces, BoosterAddsHelicopters) {
    struct {
        char second;
        int sent, boosted, loaded; // helicopters: without the booster, with it, and with cargo
    } const launches[] = {{'.', 1, 2, 0}, {'s', 3, 5, 0}, {'b', 1, 2, 1}};
    for (auto& launch : launches)
        for (const bool isBoosted : {false, true}) {
            SCOPED_TRACE(launch.second);
            BlastPlayer player(std::string(".......\n.......\n.......\n.s") + launch.second +
                               "....\n.......\n.......\n.......\n");
            player.board.GetComponent<PreBoostersBoardComponent>()->ColorSeekerBoosterIsActive = isBoosted;
            int sent = 0, loaded = 0;
            // Counts helicopters as they are added to the board, because they are gone once it has
            // settled. With a bomb as partner the booster sends a second helicopter, but just one
            // of the two carries cargo.
            const Base::Connection counting = player.board.CellObjectAdded.Subscribe([&](ICellObject& object) {
                const auto* helicopter = dynamic_cast<IHelicopter*>(&object);
                sent += helicopter != nullptr;
                loaded += helicopter && helicopter->Cargo();
            });
            player.Play({1, 3}, {launch.second == '.' ? 1 : 2, 3});
            EXPECT_EQ(sent, isBoosted ? launch.boosted : launch.sent);
            EXPECT_EQ(loaded, launch.loaded);
        }
}

// In the first board the tapped rocket flies along the row and hits another that points the same
// way. If it can turn, that one fires along column 3; otherwise it fires along the same row, whose
// blockers are then hit twice. In the second board the rocket is hit across its line, so the
// setting makes no difference.
TEST(Pieces, RocketsTurnWhenHitAlongTheirLineIfConfigured) {
    struct {
        const char *rows, *turned, *straight;
        CellPosition tap;
    } const hits[] = {
        {".....\nr..r.\n.....\n", "00010\n 11 1\n00010\n", "00000\n 22 2\n00000\n", {0, 1}},
        {"..R..\n.....\n..r..\n", "00 00\n00100\n11 11\n", "00 00\n00100\n11 11\n", {2, 2}},
    };
    for (auto& hit : hits)
        for (const bool canTurn : {true, false}) {
            const auto rules = MakeRules();
            auto* rocket = const_cast<ICellObjectFeature*>(rules->CellObjectFeatures.Find("ColorlessRocket"));
            // The cast to a reference throws if the feature is of another type, so a wrong id
            // can't pass unnoticed.
            dynamic_cast<ColorlessRocketCellObjectFeature&>(*rocket).CanBeRotated = canTurn;
            BlastPlayer player(hit.rows, rules);
            player.Play(hit.tap, hit.tap);
            EXPECT_EQ(player.Hits(), canTurn ? hit.turned : hit.straight);
        }
}

namespace {

class PostData : public CellObjectData<PostData> {
public:
    static constexpr std::string_view Name = "Post", Guid = "7C0F4B1A-6A35-4E0B-8B0E-3B1B5F2F7A0F";
};
/// Object at which rockets end.
class Post : public CellObject<PostData>, public IStopColorlessRocket {
public:
    explicit Post(const Origin& origin) : CellObject(origin, 20) {}
};
class PostFeature : public CellObjectFeature<PostFeature, Post> {};

} // namespace

TEST(Pieces, RocketsEndAtBlockingObjects) {
    const auto rules = MakeRules();
    rules->Add<PostFeature>();
    BlastPlayer player("r......\n", rules);
    // The post shares the cell with a blocker that is already there.
    player.At(3, 0).Attach(*player.game.Factory().Build(PostData()));
    player.Play({0, 0}, {0, 0});
    // The rocket still hits the cell of the post, x = 3, and nothing behind it.
    EXPECT_EQ(player.Hits(), " 111000\n");
}

/// Flights end, too, when settings give them a lifetime of 0.
TEST(Pieces, FlightsAlwaysEnd) {
    const auto rules = MakeRules();
    auto* rocket = const_cast<ICellObjectFeature*>(rules->CellObjectFeatures.Find("ColorlessRocket"));
    dynamic_cast<ColorlessRocketCellObjectFeature&>(*rocket).LifetimeTimeout = DeltaTime::Zero;
    Player player(ReadLevelText("seeds 1\nmoves 9\ngoal 99 red\nr = rocket across\nboard\n*****\n..r..\n.....\n"),
                  rules);
    player.Tap({2, 1});
    // Runs for a fixed time, at the end of which the flight must no longer hold the board.
    player.Run(5'000);
    EXPECT_TRUE(player.stability.IsStable());
}

TEST(Pieces, RocketTargetsAreCountedUpToTheNextHole) {
    Player player(ReadLevelText("seeds 1\nmoves 9\ngoal 9 red\nboard\n.......\n.#...#.\n"));
    std::string columns;
    // The range is a function from a start cell to the cells that the cargo would reach.
    const auto across = RangeOfCargo(ColorlessSeekerCargoRocketCellObjectData());
    for (const Cell* cell : across(player.At(3, 0))) columns += std::to_string(cell->Position().X);
    std::ranges::sort(columns);
    // The holes at x = 1 and x = 5 bound the range, so 2 to 4 remain, including the start cell.
    // The cells are sorted because their order doesn't matter here.
    EXPECT_EQ(columns, "234");
}

TEST(Pieces, KeepTheirCellsUntilTheirExplosion) {
    for (const std::string pair : {"bb", "rr", "br"}) {
        SCOPED_TRACE(pair);
        Player player(ReadLevelText("seeds 1\nmoves 9\ngoal 99 red\nr = rocket across\nb = bomb\n. = chip Green\n"
                                    "B = chip Blue\nS = chip Red, spawner\nboard\nSSSS\n.B.B\nB.B.\n." +
                                    pair + "B\nB.B.\n"));
        player.Swipe({1, 1}, {2, 1});
        // At this moment the pieces have not finished exploding. A chip in either cell would mean
        // that the column above has already fallen into it.
        player.Run(330);
        for (const int x : {1, 2}) EXPECT_FALSE(player.At(x, 1).GetFirstObject<IChipCellObject>()) << "column " << x;
        player.Settle();
        // A dot stands for a cell without a chip, so finding none means that the spawners in the
        // top row have refilled the whole board.
        EXPECT_EQ(player.Rows().find('.'), std::string::npos);
    }
}

TEST(Pieces, TriggeringHitAlsoDamagesTheTileBelow) {
    for (const char* piece : {"bomb", "rocket upright", "seeker"}) {
        SCOPED_TRACE(piece);
        Player player(ReadLevelText("seeds 1\nmoves 9\ngoal 99 red\nx = tile 2, " + std::string(piece) +
                                    "\nr = rocket across\n. = chip Green\nB = chip Blue\nboard\n.BxB.B\nB.r.B.\n"));
        Cell& cell = player.At(2, 1);
        Hit(&cell, Damage(player.game, DamageType::Explosion, 1));
        const auto* tile = cell.GetFirstObject<ITileCellObject>();
        // Ends the test here, since the next line needs the tile.
        ASSERT_TRUE(tile);
        // Of 2 health exactly 1 has to be left: the hit passes through to the tile once, and the
        // explosion that it triggers must not damage the same tile again.
        EXPECT_EQ(tile->GetComponent<IHealthCellObjectComponent>()->Health(), 1);
    }
}

TEST(Pieces, SeekersCarryOtherSpecialPieces) {
    BlastPlayer bomb(".........\n.........\n.........\n.sb......\n.........\n.........\n.........\n");
    bomb.Play({1, 3}, {2, 3});
    // Three hits around the seeker, plus the bomb where it is dropped. Its square has 25 cells but
    // is cut off at the edge of the board, where 5 * 3 = 15 remain, so this is a lower bound.
    EXPECT_GE(bomb.CountHits(), 3 + 15);
    BlastPlayer rocket(".........\n.........\n.........\n.sr......\n.........\n.........\n.........\n");
    // Swiped the other way round, from the rocket to the seeker. The 7 is the height of the board,
    // the shorter of the two lines that a rocket could clear.
    rocket.Play({2, 3}, {1, 3});
    EXPECT_GE(rocket.CountHits(), 3 + 7) << rocket.Hits();
}

TEST(Pieces, LightningClearsTheColourItIsSwappedWith) {
    Player player(ReadLevelText("seeds 1\nmoves 9\ngoal 99 red\nr = chip Red\ng = chip Green\nb = chip Blue\n"
                                "l = lightning\nboard\nrgbrgb\ngbrlbr\nrgbrgb\n"));
    // The lightning shows as a dot because it is not a chip.
    EXPECT_EQ(player.Rows(), "rgbrgb/gbr.br/rgbrgb");
    player.Swipe({3, 1}, {4, 1});
    player.Settle();
    // The lightning was swapped with a blue chip, so all blue chips are gone, while the red ones
    // show that the rest of the board was not cleared. The level text sets no spawner that could
    // bring new chips.
    EXPECT_EQ(player.Rows().find('b'), std::string::npos) << player.Rows();
    EXPECT_NE(player.Rows().find('r'), std::string::npos);
    EXPECT_EQ(player.MovesLeft(), 8);
}

TEST(Pieces, BoardComesToRestIfThePartnerOfALightningSurvives) {
    auto level = ReadLevelText("seeds 1\nmoves 9\ngoal 99 red\ng = chip Green\nr = chip Red\nl = lightning\n"
                               "d = dart Blue\nboard\nrgrrgr\ngrglrd\nrgrrgr\n");
    // Puts a dart in place of the red chip beside the lightning. With 2 health it can outlast a
    // single hit, so the lightning must finish without waiting for its partner to disappear.
    auto& cell = level->GameData->BoardData->GetCellDataAt(4, 1);
    auto dart = std::make_shared<DartCellObjectData>(ColorEnum::Blue);
    dart->Health = 2;
    cell.Objects = {dart};
    Player player(level);
    player.Swipe({3, 1}, {4, 1});
    player.Settle();
    EXPECT_TRUE(player.stability.IsStable());
    EXPECT_EQ(player.MovesLeft(), 8);
}

TEST(Pieces, LightningTurnsAColourIntoItsPartner) {
    Player player(ReadLevelText("seeds 1\nmoves 9\ngoal 99 red\nr = chip Red\ng = chip Green\nb = chip Blue\n"
                                "l = lightning\nR = rocket across\nboard\nggrggbrr\nrrggrrgg\nggrlRgrr\nrrggbrgg\n"));
    int rockets = 0;
    // Subscribed before the swipe, so that rockets made while the lightning works are counted even
    // though they explode before the board is at rest.
    const auto added = player.board.CellObjectAdded.Subscribe(
        [&](const ICellObject& object) { rockets += object.TypeId().Id == "ColorlessRocket"; });
    player.Swipe({3, 1}, {4, 1});
    player.Settle();
    // The board has 15 green and 13 red chips, so the bound holds for either colour and leaves
    // some room.
    EXPECT_GE(rockets, 12) << "a rocket for each chip of the colour, and one for itself";
}

TEST(Pieces, LightningSkipsLargeAndNewPieces) {
    Player player(ReadLevelText("seeds 1\nmoves 9\ngoal 99 red\nr = chip Red\ng = chip Green\nb = chip Blue\n"
                                "l = lightning\nR = rocket across\nboard\nggrggbrr\nrrggrrgg\nggrlRgrr\nrrggbrgg\n"));
    // The test has to act while the lightning is at work, so it waits in two steps: first for the
    // event that announces the start, then for a lock on the chip in the top left corner.
    bool hasBegun = false;
    const auto begin = player.At(3, 1).GetFirstObject<IColorLightningCellObject>()->BeforeInfect.Subscribe(
        [&](auto&) { hasBegun = true; });
    player.Swipe({3, 1}, {4, 1});
    while (!hasBegun && player.game.CurrentTime() < Time(9000)) player.Run(10);
    while (!player.At(0, 3).GetFirstObject<IChipCellObject>()->GetComponent<IMoveCellObjectComponent>()->IsLocked())
        player.Run(10);
    // Covers the corner with an object of 2 * 2 cells after the lightning has locked a chip there.
    // The object must survive, and the board must still come to rest.
    player.At(0, 2).Attach(*player.game.Factory().Build(
        BasketballFieldCellObjectData(2, 2, Order::For(std::make_shared<ChipCellObjectData>(ColorEnum::Green), 99))));
    player.Settle();
    EXPECT_TRUE(player.stability.IsStable());
    EXPECT_TRUE(player.At(0, 2).GetFirstObject<IBasketballFieldCellObject>());
}

TEST(Pieces, TwoLightningsHitTheWholeBoard) {
    BlastPlayer player("......\n..ll..\n......\n");
    player.Play({2, 1}, {3, 1});
    // Each blocker is hit exactly once, although two lightnings are involved.
    EXPECT_EQ(player.Hits(), "111111\n11  11\n111111\n");
}

TEST(Pieces, NegativeDelaysOfStoredRocketsBecomeZero) {
    ColorlessRocketBulletCellObjectData stored;
    stored.Lifetime = DeltaTime(1000);
    stored.DamageDelay = stored.OffsetDelay = stored.ShakeDelay = DeltaTime(-2'000'000'000);
    // Writing and reading the object back is what turns the negative delays into 0; setting the
    // fields leaves them as they are.
    const auto read = OrderedSerializer::CopyClass(stored);
    for (const DeltaTime delay : {read->DamageDelay, read->OffsetDelay, read->ShakeDelay})
        EXPECT_EQ(delay, DeltaTime::Zero) << "negative delays would let the rocket hit millions of cells at once";
}

TEST(Pieces, ShakeOnlyPiecesBesideTheirPath) {
    for (const std::string piece : {"bomb", "rocket across"}) {
        SCOPED_TRACE(piece);
        Player player(
            ReadLevelText("seeds 1\nmoves 9\ngoal 99 red\nx = " + piece + "\nn = nut 3\nboard\nnnnnn\nnnxnn\nnnnnn\n"));
        int shaken = 0;
        Base::Connections events;
        // Subscribes before the tap to each piece that can shake. The connections are kept
        // together so that they last until the board has settled.
        for (Cell& cell : player.board.AllCells())
            if (const auto* shakable = cell.FindObjectComponent<IShakableCellObjectComponent>())
                events += shakable->Shaked.Subscribe([&](auto&) { ++shaken; });
        player.Tap({2, 1});
        player.Settle();
        // A bomb must shake nothing, while a rocket has to shake at least one nut beside its row.
        EXPECT_EQ(shaken > 0, piece != "bomb");
    }
}

// The swipes complete four different shapes of red chips: a row of four for the rocket, a row of
// five for the lightning, a square of 2 * 2 for the seeker, and a row and a column of three that
// cross for the bomb.
TEST(Pieces, AreCreatedByTheShapesOfMatches) {
    struct {
        const char *rows, *piece;
        CellPosition from, to;
    } const matches[] = {
        {"rrgr\nggrb\n", "ColorlessRocket", {2, 0}, {2, 1}},
        {"rrgrr\nggrbb\n", "ColorLightning", {2, 0}, {2, 1}},
        {"rrg\nrgr\n", "ColorlessSeeker", {2, 0}, {1, 0}},
        {"grg\nbrb\nrgr\ngrb\n", "ColorlessBomb", {1, 0}, {1, 1}},
    };
    for (auto& match : matches) {
        Player player(ReadLevelText("seeds 1\nmoves 9\ngoal 99 blue\nr = chip Red\ng = chip Green\nb = chip Blue\n"
                                    "board\n" +
                                    std::string(match.rows)));
        player.Swipe(match.from, match.to);
        player.Settle();
        bool isCreated = false;
        // Searches the whole board, so the test doesn't depend on the cell in which the new piece
        // appears.
        for (const Cell& cell : player.board.AllCells())
            for (const ICellObject* object : cell.Objects()) isCreated |= object->TypeId().Id == match.piece;
        EXPECT_TRUE(isCreated) << match.piece;
    }
}

TEST(Pieces, PairsActAlikeWhicheverPieceWasMoved) {
    const auto hits = [](CellPosition from, CellPosition to) {
        BlastPlayer player(".......\n.......\n.......\n..rb...\n.......\n.......\n");
        player.Play(from, to);
        return player.Hits();
    };
    // Compares the numbers of cells hit, not the patterns, because the blast is centred on the
    // cell swiped to and so shifts by one column. The cross fits on the board in both positions,
    // with 28 blockers hit once.
    EXPECT_EQ(std::ranges::count(hits({2, 2}, {3, 2}), '1'), std::ranges::count(hits({3, 2}, {2, 2}), '1'));
}
