/*
 * Plays mechanisms such as slot machines, conveyors, drills and large fields, and checks what
 * their views show while the rules already move on. Levels are given as text whose last row is y =
 * 0, and Play advances rules and views together. Most timing checks come in pairs, one shortly
 * before an effect is due and one after it, so changed durations in the views can break them.
 * Views are held by Ref because they may be destroyed or go back to a pool during a test.
 */
#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/scene/ReferenceField.h"
#include "engine/text/Text.h"
#include "match3/rules/mechanisms/BasketballField.h"
#include "match3/rules/mechanisms/Conveyor.h"
#include "match3/rules/mechanisms/JumpingFrog.h"
#include "match3/rules/mechanisms/SlotMachine.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/Objective.h"
#include "match3/rules/pieces/Bomb.h"
#include "match3/view/bonuses/LightningRays.h"
#include "match3/view/elements/ConveyorView.h"
#include "match3/view/elements/SlotMachineView.h"
#include "match3/view/feedback/Feedback.h"
#include "match3/view/pieces/CellObjectView.h"
#include "puzzle/data/EntityTypeId.h"
#include "puzzle/data/LevelData.h"
#include "tests/match3/view/ElementsOnScreen.h"

using namespace Puzzle;
using namespace Puzzle::Match3;

namespace {

struct MechanismViews : ElementsOnScreen {
    // The address serves only to tell whether the picture has changed.
    const void* PictureAt(int x, int y) {
        return ViewAt(x, y)->Object().GetBelow<Engine::SpriteRenderer>()->sprite.get();
    }
    int CountDeparted() { return view.Board().GetBoardComponent<GoalTarget>()->departed; }
};

TEST_F(MechanismViews, UncoveredArtifactsFlyToTheirGoal) {
    Open("seeds 1\ngoal 1 artifact\nA = artifact 2, receiver\nR = chip, receiver\nboard\n.....\n.....\nAR...\n");
    Play(0.2);
    const Engine::Ref<CellObjectView> artifact(ViewAt<CellObjectView>(0, 0));
    const void* coveredSprite = PictureAt(0, 0);
    // No second hit follows: the uncovered artifact leaves by itself from its receiver cell.
    Hit(0, 0);
    Play(0.3);
    EXPECT_NE(PictureAt(0, 0), coveredSprite);
    Play(2);
    EXPECT_EQ(CountDeparted(), 1);
    EXPECT_FALSE(artifact && artifact->Object().IsActive());
}

TEST_F(MechanismViews, ReelsStopAtThePrize) {
    Open("seeds 1\npreset prizes = bomb\nm = slotmachine prizes\nboard\n.....\n.m...\n.....\n");
    Play(0.2);
    const auto& machine = ViewAt(1, 1)->Object();
    // Collected anew at each call, since opening the machine adds renderers. Index 0 is the
    // machine itself, so the three reels are at 1 to 3.
    const auto reels = [&] { return machine.GetAllBelow<Engine::SpriteRenderer>(); };
    EXPECT_EQ(reels().size(), 1u) << "a closed machine has no reels";
    Hit(1, 1);
    Play(0.6);
    EXPECT_EQ(reels().size(), 4u);
    Hit(1, 1);
    Play(1.5);
    // Only the first reel has to show the prize; the other two agree with each other on a
    // different picture.
    EXPECT_EQ(reels()[1]->sprite, app.content.Load<Engine::Sprite>("boosters/Bomb"));
    EXPECT_EQ(reels()[2]->sprite, reels()[3]->sprite);
    EXPECT_NE(reels()[2]->sprite, reels()[1]->sprite);

    // Raising the event by hand resets the view without another hit. The first reel must keep its
    // old picture at that moment, and match the second one a second later.
    const auto& machineObject = static_cast<const ISlotMachineCellObject&>(*At(1, 1).FindTopObject());
    machineObject.GradeReset.Raise(machineObject.SpawnData());
    EXPECT_EQ(reels()[1]->sprite, app.content.Load<Engine::Sprite>("boosters/Bomb"))
        << "the old prize has to be seen until it has rolled away";
    Play(1);
    EXPECT_EQ(reels()[1]->sprite, reels()[2]->sprite);
}

TEST_F(MechanismViews, BrokenSlotMachineReleasesItsPrizesVisibly) {
    Open("seeds 1\npreset prizes = bomb\nm = slotmachine prizes\nboard\n......\n......\n.m....\n......\n......\n");
    Play(0.2);
    const Engine::Ref<SlotMachineView> machine(ViewAt<SlotMachineView>(1, 2));
    const auto bomb = app.content.Load<Engine::Sprite>("boosters/Bomb");
    // Searches the whole view, not just the machine, because the flying prizes have to outlive it.
    const auto countPrizes = [&] {
        return std::ranges::count(view.Object().GetAllBelow<Engine::ParticleEffect>(), bomb,
                                  &Engine::ParticleEffect::sprite);
    };
    Hit(1, 2);
    Play(0.6);
    Hit(1, 2, DamageType::Explosion, 4);
    // Steps through at most 300 x 0.02 = 6 seconds, until the rules have emptied the cell. No
    // prize may be visible before that.
    for (int i = 0; i < 300 && At(1, 2).FindTopObject(); ++i) {
        EXPECT_EQ(countPrizes(), 0);
        Play(0.02);
    }
    Play(0.04);
    EXPECT_FALSE(machine && machine->Object().IsActive());
    EXPECT_EQ(countPrizes(), 3);
    Play(3);
    EXPECT_EQ(countPrizes(), 0);
}

TEST_F(MechanismViews, LevelContinuesWithMissingPartsInTemplates) {
    // Finds a field of the template's view by its name and sets it to null. The template itself
    // changes, so this has to happen before Open creates views from it. A failed ASSERT leaves
    // just this lambda, not the test.
    const auto clearReference = [this](const char* view, const char* part) {
        const Base::FoundField field =
            Base::FindField<Engine::Component>(*app.content.Load<Engine::SceneObject>(view)->Get<ViewBinding>(), part);
        ASSERT_TRUE(field) << part;
        static_cast<const Engine::ReferenceType*>(field.type)->Set(field.field, nullptr);
    };
    clearReference("match3/CellObjectSlotMachine", "damageVfx");
    for (const char* part : {"picture", "shade", "shadow"}) clearReference("match3/BorderObjectWall", part);
    Open("seeds 1\npreset prizes = bomb\nm = slotmachine prizes\nw = chip, wall right\n"
         "board\n.w....\n......\n.m....\n......\n......\n");
    Play(0.2);
    int prizes = 0;
    // Counts bombs as the rules add them to the board, so the three prizes are proved to exist
    // independently of the damaged views.
    const auto watch = game->Board().CellObjectObserverAdded.Subscribe(
        [&](const ICellObject& piece) { prizes += piece.TypeId().Id == "ColorlessBomb"; });
    Hit(1, 2);
    Play(0.6);
    Hit(1, 2, DamageType::Explosion, 4);
    Play(4);
    EXPECT_EQ(prizes, 3);
}

TEST_F(MechanismViews, TeslaCoilHoldsThePiecesItRecolours) {
    Open("seeds 1\nt = tesla 1\nr = chip red\ng = chip green\nboard\nrg..r\ngrt.g\nrgrgr\n");
    Play(0.2);
    const Engine::Ref<CellObjectView> coil(ViewAt<CellObjectView>(2, 1));
    // Rays belong to the whole view and exist only for a while: five 1.2 seconds after the hit,
    // none two seconds later.
    const auto countRays = [&] { return view.Object().GetAllBelow<LineBuilder>().size(); };
    Hit(2, 1);
    Play(1.2);
    EXPECT_EQ(countRays(), 5u);
    Play(2);
    EXPECT_EQ(countRays(), 0u);
    EXPECT_FALSE(coil && coil->Object().IsActive());
}

TEST_F(MechanismViews, EndsAreHeardOnceWhenTheyAreSeen) {
    struct Heard : IFeedback {
        int ends = 0;
        void Play(std::string_view) override {}
        void Play(const EntityTypeId& kind, std::string_view moment) override {
            // Chips are left out because their own ends would be added to the one sound expected
            // from the element.
            ends += moment == "Destroy" && kind.Id != "Chip";
        }
    } heard;
    feedback = &heard;
    // Both times are played one after the other: the coil must be silent for 0.4 seconds and heard
    // once by 0.4 + 1 = 1.4 seconds, the lamps by 0.26 and the cups by 2.1.
    const struct {
        const char* element;
        double silence, wait; // seconds after the hit without a sound, and until it was heard
    } cases[] = {{"tesla 1", 0.4, 1}, {"lamps 1 1", 0.06, 0.2}, {"cups", 0.1, 2}};
    for (const auto& each : cases) {
        heard.ends = 0;
        // From the second pass on, the level of the previous element has to go before the next one
        // opens.
        if (shown) view.Destroy();
        Open("seeds 1\ngoal 1 cups\ne = " + std::string(each.element) + "\nboard\n....\n.e..\n....\n....\n");
        game->Board().StartGameplay();
        Play(2);
        Hit(1, 2);
        Play(each.silence);
        EXPECT_EQ(heard.ends, 0) << each.element;
        Play(each.wait);
        EXPECT_EQ(heard.ends, 1) << each.element;
    }
}

TEST_F(MechanismViews, LettersAreHeardAtStartAndArrival) {
    struct LetterRecorder : FeedbackRecorder {
        bool HasMoment(const EntityTypeId& kind, std::string_view) const override { return kind.Id == "Letter"; }
    } heard;
    feedback = &heard;
    Open("seeds 1\ngoal 1 mailbox\nm = mailbox\nboard\n....\n.m..\n....\n");
    Play(2);
    Hit(1, 1);
    // Compares whole names, unlike a search for a beginning, so "Letter Collected" isn't counted
    // as "Letter Collect".
    const auto count = [&](const char* moment) { return std::ranges::count(heard.moments, moment); };
    while (!count("Letter Collect")) Play(0.02);
    EXPECT_EQ(count("Letter Collected"), 0);
    Play(2);
    EXPECT_EQ(count("Letter Collected"), 1);
    EXPECT_EQ(count("Letter Collect"), 1);
}

TEST_F(MechanismViews, ConveyorMovesItsParcelsAndDisappearsWithTheLast) {
    Open("seeds 1\nmoves 9\ncolors green blue\nr = chip red\ny = chip yellow\nv = chip violet\n"
         "c = conveyor right right\ns = chip\nboard\nryrv\nyryv\nvyvy\ncsss\n");
    const Engine::Ref<ConveyorView> belt(ViewAt<ConveyorView>(0, 0));
    const auto parcels = belt->Object().GetAllBelow<ConveyorParcelView>();
    ASSERT_EQ(parcels.size(), 2u);
    const auto positions = [&] {
        return std::vector{parcels[0]->Object().LocalPosition().x, parcels[1]->Object().LocalPosition().x};
    };
    EXPECT_EQ(positions(), (std::vector{0.0f, 1.0f}));
    // The swap completes two rows at once: "ryrv" becomes "rrrv" and "yryv" becomes "yyyv". This
    // valid move sets the conveyor going.
    Swipe({1, 3}, {1, 2});
    while (positions().front() == 0) Play(0.02);
    // The hit comes while the parcels are still moving, since the loop before it stops at the
    // first change of position.
    Hit(1, 0);
    const auto* splinters = view.Object().FindDescendant("Splinters(Clone)");
    ASSERT_TRUE(splinters);
    EXPECT_EQ(splinters->LocalPosition().x, 1) << "the splinters have to be where the parcel is";
    Play(3);
    // The belt has two cells, so the first parcel advances from 0 to 1 and the second returns from
    // 1 to 0.
    EXPECT_EQ(positions(), (std::vector{1.0f, 0.0f}));
    // With the hit during the movement these make four, enough for both parcels. The belt is still
    // there after 0.05 seconds and gone after 0.55.
    for (const int x : {0, 1, 1}) Hit(x, 0);
    Play(0.05);
    EXPECT_TRUE(belt);
    Play(0.5);
    EXPECT_FALSE(belt);
}

TEST_F(MechanismViews, CoveredConveyorLeavesNoHiddenPartsToLaterLevels) {
    Open("seeds 1\nc = ironchain, conveyor right right right right right\nboard\n.....\nc....\n.....\n");
    Play(0.5);
    // The conveyor shares its cell with the chain, so its view is looked up through its own rule
    // object.
    const auto* covered = view.Board().FindCellObject(*At(0, 1).GetFirstObject<IConveyorCellObject>());
    ASSERT_FALSE(covered->Object().GetBelow<Engine::SpriteRenderer>()->IsEnabled());
    // Ends the first level while parts of its conveyor are still hidden. Every renderer of the two
    // conveyors in the next level must be enabled, even if it was one of those parts.
    view.Destroy();
    Open("seeds 1\nc = conveyor right right\nboard\n.....\nc....\nc....\n");
    Play(0.2);
    for (const int y : {0, 1})
        for (const auto* picture : ViewAt<ConveyorView>(0, y)->Object().GetAllBelow<Engine::SpriteRenderer>())
            EXPECT_TRUE(picture->IsEnabled()) << picture->Object().Name() << " of the conveyor in row " << y;
}

TEST_F(MechanismViews, ConveyorsAreDrawnForEachDirection) {
    // Works on a copy, so the directions set here don't change the loaded template.
    auto& belt = Engine::Copy(*app.content.Load<ConveyorBeltView>("match3/parts/ConveyorBelt"));
    const auto& arrow = *belt.Object().GetBelow<Engine::SpriteRenderer>();
    belt.SetDirection(Direction::Right);
    const auto right = arrow.sprite;
    belt.SetDirection(Direction::Left);
    // Left reuses the picture for right and mirrors it, so both the sprite and flipX matter.
    EXPECT_EQ(arrow.sprite, right);
    EXPECT_TRUE(arrow.flipX);
    belt.SetDirection(Direction::None);
    EXPECT_FALSE(arrow.sprite);
    EXPECT_EQ(arrow.Object().LocalPosition(), Base::Vector3(-0.5f, 0));

    auto& gate = Engine::Copy(*app.content.Load<ConveyorTeleportView>("match3/parts/ConveyorTeleport"));
    const auto mirrored = [&](Direction direction) {
        EXPECT_TRUE(gate.SetDirection(direction));
        const auto& picture = *gate.Object().GetBelow<Engine::SpriteRenderer>();
        return std::pair(picture.flipX, picture.flipY);
    };
    EXPECT_EQ(mirrored(Direction::Left), std::pair(true, false));
    EXPECT_EQ(mirrored(Direction::Up), std::pair(false, true));
    // These come after Up, which set flipY, so they also prove that a new direction clears the old
    // mirroring.
    for (const Direction direction : {Direction::Right, Direction::Bottom})
        EXPECT_EQ(mirrored(direction), std::pair(false, false));
    EXPECT_FALSE(gate.SetDirection(Direction::None));
}

TEST_F(MechanismViews, ConveyorWithoutADirectionIsHarmless) {
    Open("seeds 1\nmoves 9\nb = bomb\nc = conveyor\nboard\n....\n.b..\n....\nc...\n");
    Play(0.2);
    // The tap sets off the bomb as a move, with a conveyor on the board that has nowhere to go.
    // The level has to survive it, and the bomb has to be gone.
    Action(std::make_shared<TapCommand>(CellPosition(1, 2)));
    Play(3);
    EXPECT_FALSE(At(1, 2).GetFirstObject<IColorlessBombCellObject>());
}

TEST_F(MechanismViews, PiecesFlyToTheElementThatNeedsThem) {
    Open("seeds 1\nd = drill right red 3\nr = chip red\ng = chip green\nb = chip blue\nboard\nrgrr\nd.gb\ngbgb\n");
    Play(0.2);
    const Engine::Ref<CellObjectView> drill(ViewAt<CellObjectView>(0, 1));
    const auto& number = *drill->Object().GetBelow<Engine::Text>();
    Hit(0, 2);
    Hit(2, 2);
    // Two of the three red chips are hit, yet no time has passed. The number drops to 3 - 2 = 1
    // once they arrive.
    EXPECT_EQ(number.GetText(), "3") << "the number has to wait for the flying pieces";
    Play(2);
    EXPECT_EQ(number.GetText(), "1");
    EXPECT_EQ(CountDeparted(), 0) << "pieces for the drill must not fly to a goal";
    Hit(3, 2);
    Play(8);
    EXPECT_FALSE(drill && drill->Object().IsActive());
}

/// The field covers 2 x 2 cells and needs one red chip.
TEST_F(MechanismViews, CompletedFieldFliesToItsGoal) {
    const auto level =
        ReadLevelText("seeds 1\nmoves 9\ngoal 9 green\nf = basketball 2 2 red 1, chip blue\nr = chip red\n"
                      "b = chip blue\ny = chip yellow\nboard\nrbyb\nbybb\nyfby\nbyyb\n");
    BoardData& board = *level->GameData->BoardData;
    // The goal is built from the field's own data, which is the first object in its cell because
    // the legend names it before the blue chip. It is added to the objectives before the level
    // opens.
    const auto goal = std::make_shared<CellObjectGroupData>(std::vector{board.GetCellDataAt(1, 1).Objects.front()});
    for (auto& component : board.BoardComponents)
        if (const auto objectives = std::dynamic_pointer_cast<LevelObjectivesBoardComponentData>(component))
            objectives->ObjectivesToWin.push_back(std::make_shared<CollectNCellObjectsObjectiveData>(1, goal));
    Open(level);
    Play(0.2);
    const Engine::Ref<CellObjectView> field(ViewAt<CellObjectView>(1, 1));
    Hit(0, 3);
    // At 2.4 seconds the field has departed but is still visible, so it is on its way. Two seconds
    // later it must be gone.
    Play(2.4);
    EXPECT_EQ(CountDeparted(), 1);
    ASSERT_TRUE(field && field->Object().IsActive());
    Play(2);
    EXPECT_FALSE(field && field->Object().IsActive());

    const auto explosion = app.content.Load<Engine::SceneObject>("match3/BigExplosion"); // used by other pieces, too
    const auto colorsOf = [](const Engine::SceneObject& effect) {
        std::vector<Base::Color> colors;
        for (const auto* part : effect.GetAllBelow<Engine::ParticleEffect>()) colors.push_back(part->colorFrom);
        return colors;
    };
    // Checked first, because only a used effect from the pool can show whether its colours were
    // restored; a fresh copy would match the template anyway.
    EXPECT_TRUE(pool.HasInPool(explosion->Id()));
    EXPECT_EQ(colorsOf(pool.GetObject(*explosion)), colorsOf(*explosion))
        << "a pooled effect must not keep the colours of its last use";
}

/// The pieces that one bomb hits start one after the other, here all of them after the death of the field.
TEST_F(MechanismViews, FieldWaitsForAllPiecesThatABombHits) {
    Open("seeds 1\nmoves 9\nf = basketball 2 1 red 3, chip blue\nr = chip red\ng = chip green\nb = chip blue\n"
         "x = bomb\nboard\ngbgbg\nbgbgr\nbgxbg\ngbgbr\nbgbgr\nfbggb\n");
    Play(0.2);
    const Engine::Ref<CellObjectView> field(ViewAt<CellObjectView>(0, 0));
    const auto& number = *field->Object().GetBelow<Engine::Text>();
    Action(std::make_shared<TapCommand>(CellPosition(2, 3)));
    std::vector<int> shown{3};
    // Ends after 200 x 0.02 = 4 seconds at the latest. The view is checked before each reading
    // because the number belongs to it.
    for (int i = 0; i < 200 && field && field->Object().IsActive(); ++i) {
        // Notes each change once. The list 3, 2, 1, 0 therefore means that no piece was skipped
        // and that zero was still seen before the field left.
        if (const int count = std::stoi(number.GetText()); count != shown.back()) shown.push_back(count);
        Play(0.02);
    }
    EXPECT_EQ(shown, (std::vector{3, 2, 1, 0}));
    EXPECT_FALSE(field && field->Object().IsActive());
}

/// The map covers 2 x 2 cells and needs four bottles.
TEST_F(MechanismViews, CompletedMapFliesToItsGoalAfterItsElementIsGone) {
    const char* const level = "seeds 1\ngoal 1 treasuremap\nm = treasuremap 2 2, bottle\nB = bottle 1\nr = chip red\n"
                              "g = chip green\nboard\nBgrB\nBrgB\n..gr\nm.rg\n";
    Open(level);
    Play(0.2);
    const Engine::Ref<CellObjectView> map(ViewAt<CellObjectView>(0, 0));
    const auto countPieces = [&] { return map->Object().GetAllBelow<Engine::SpriteRenderer>().size(); };
    // The number of renderers before any hit serves as the base: each piece that arrives adds one.
    const auto covered = countPieces();
    Hit(0, 3);
    Hit(3, 3);
    Play(2);
    EXPECT_EQ(countPieces(), covered + 2);
    Hit(0, 2);
    Hit(3, 2);
    Play(1.9);
    EXPECT_EQ(countPieces(), covered + 4) << "the last pieces of the map have to arrive, too";
    Play(0.2);
    // The map is found through the interface of the basketball field. Its rule object is gone here
    // while its view remains to fly to the goal.
    EXPECT_EQ(At(0, 0).GetFirstObject<IBasketballFieldCellObject>(), nullptr);
    EXPECT_TRUE(map && map->Object().IsActive());
    Play(3);
    EXPECT_FALSE(map && map->Object().IsActive());
    EXPECT_EQ(CountDeparted(), 1);

    view.Destroy();
    Open(level); // with the same view, from the pool
    Play(0.2);
    // The reused view must have dropped the four pieces added in the first round.
    EXPECT_EQ(ViewAt<CellObjectView>(0, 0)->Object().GetAllBelow<Engine::SpriteRenderer>().size(), covered);
}

} // namespace
