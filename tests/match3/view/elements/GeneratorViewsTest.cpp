/*
 * Checks the views of things that bring pieces onto the board or wear down while they are hit:
 * cannon, candy machine, coin maker, coins and spawners. Most tests open a level from text, hit a
 * cell and compare sprites, sizes or flight positions at chosen moments. The last one edits the
 * level's data before the game is built, and therefore sets up the game and its view itself.
 */
#include "match3/view/elements/GeneratorViews.h"

#include "match3/rules/generators/CandyMachine.h"
#include "match3/rules/spawning/GlobalEmitConfigure.h"
#include "match3/rules/spawning/Spawner.h"
#include "match3/view/elements/ShrinkingLineView.h"
#include "match3/view/pieces/ObjectIconFactory.h"
#include "puzzle/data/LevelData.h"
#include "tests/match3/view/ElementsOnScreen.h"

#include <cmath>

using namespace Puzzle;
using namespace Puzzle::Match3;

namespace {

struct GeneratorViewsTest : ElementsOnScreen {
    // Takes the first sprite renderer below the view, so it needs a cell that has a view with a
    // picture.
    Engine::SpriteRenderer& PictureAt(int x, int y) {
        return *ViewAt(x, y)->Object().GetBelow<Engine::SpriteRenderer>();
    }
    auto Sprite(const char* name) { return app.content.Load<Engine::Sprite>(name); }
};

TEST_F(GeneratorViewsTest, ChipsFlyOutOfTheCannon) {
    Open("seeds 1\ncolors green blue yellow\nc = cannon left\nboard\n....\n....\n...c\n");
    Play(0.2);
    // An explosion of strength 2 loads the cannon in one go, which the sprite CannonChips2 shows.
    // The next hit makes it shoot.
    Hit(3, 0, DamageType::Explosion, 2);
    Play(0.4);
    EXPECT_EQ(PictureAt(3, 0).sprite, Sprite("match3/CannonChips2"));
    const ICellObject* shot = nullptr;
    const auto watch = game->Board().CellObjectObserverAdded.Subscribe([&](const ICellObject& chip) {
        if (!shot) shot = &chip;
    });
    // Waits in steps of 0.02 s until the first chip is added, so that the time since the shot is
    // known to within one step.
    Hit(3, 0);
    while (!shot) Play(0.02);
    const auto& flying = view.Board().FindCellObject(*shot)->Object();
    Play(0.04);
    const auto distanceTo = [&](float x, float y) {
        return std::hypot(flying.LocalPosition().x - x, flying.LocalPosition().y - y);
    };
    // The cannon at (3, 0) points left. Just after the shot the chip has to be near its muzzle, to
    // the left and slightly above.
    EXPECT_LT(distanceTo(2.6f, 0.4f), 0.6f);
    Play(1);
    // The rules have already put the chip into its target cell while the view is still flying
    // there, so the target can be read from its owner.
    const CellPosition target = shot->Owner()->Position();
    EXPECT_LT(distanceTo(static_cast<float>(target.X), static_cast<float>(target.Y)), 0.1f);
}

TEST_F(GeneratorViewsTest, CandyMachineEmptiesAndDisappearsWithItsLastCandy) {
    Open("seeds 1\nm = candymachine\nboard\n.....\n.....\n.m...\n.....\n.....\n");
    Play(0.2);
    const Engine::Ref<CandyMachineView> machine(ViewAt<CandyMachineView>(1, 2));
    EXPECT_EQ(PictureAt(1, 2).sprite, Sprite("match3/CandyMachine"));
    Hit(1, 2);
    Play(0.5);
    EXPECT_EQ(PictureAt(1, 2).sprite, Sprite("match3/CandyMachine4"));
    // The first hit left the sprite CandyMachine4, and these four follow 0.04 s apart. The
    // machine's view has to stay until they have been shown.
    for (int i = 0; i < 4; ++i) {
        Hit(1, 2);
        Play(0.04);
    }
    EXPECT_TRUE(machine && machine->Object().IsActive());
    bool hasBurst = false;
    // Looks every 0.05 s for five seconds, because the burst is temporary and a single look at the
    // end could miss it.
    for (int i = 0; i < 100; ++i) {
        Play(0.05);
        const auto* burst = view.Object().FindDescendant("CandyCrash(Clone)");
        hasBurst |= burst && burst->IsActive();
    }
    EXPECT_TRUE(hasBurst);
    EXPECT_FALSE(machine && machine->Object().IsActive());
}

TEST_F(GeneratorViewsTest, CoinMakerShrinksSmoothly) {
    Open("seeds 1\nk = coinmaker right 3\nboard\n....\nk...\n");
    Play(0.2);
    // The bar is the second renderer in the hierarchy. Inactive ones are counted too, so the index
    // does not depend on which are switched on.
    const auto& bar =
        *ViewAt(0, 0)->Object().GetBelow<ShrinkingLineView>()->Object().GetAllBelow<Engine::SpriteRenderer>(
            Engine::Inactive::Too)[1];
    EXPECT_FLOAT_EQ(bar.size.x, 4);
    int settled = 0;
    const auto listening = ViewAt(0, 0)->Object().GetBelow<IMeshAnimator>()->OnAnimationFinished.Subscribe(
        [&](int, const std::string& clip) { settled += clip == "settle"; });
    // A coin maker of 3 has a bar of size 4, and one hit takes it to 3. At 0.1 s the size has to
    // lie strictly between, and the "settle" clip must end just once.
    Hit(0, 0);
    Play(0.1);
    EXPECT_GT(bar.size.x, 3);
    EXPECT_LT(bar.size.x, 4);
    Play(1);
    EXPECT_FLOAT_EQ(bar.size.x, 3);
    EXPECT_EQ(settled, 1);
}

// One explosion strikes three coins. Unlike elements that leave one after the other, all three
// have to be on their way after 0.35 s, with their sprites taken away.
TEST_F(GeneratorViewsTest, CoinsOfOneExplosionFlyTogetherAsGlows) {
    Open("seeds 1\ngoal 3 coin\nc = coin\nboard\n...\nccc\n...\n");
    Play(0.2);
    const std::vector<const Cell*> struck{&At(0, 1), &At(1, 1), &At(2, 1)};
    std::vector<Engine::Ref<Engine::SpriteRenderer>> pictures;
    const Damage blast(*game, DamageType::Explosion, 1, nullptr, {.Damaged = &struck});
    for (const int x : {0, 1, 2}) {
        // The pictures are remembered before the hit, while the coins can still be found by their
        // cells.
        pictures.emplace_back(&PictureAt(x, 1));
        Match3::Hit(&At(x, 1), blast);
    }
    Play(0.35);
    EXPECT_EQ(view.Board().GetBoardComponent<GoalTarget>()->departed, 3);
    for (const auto& picture : pictures) EXPECT_FALSE(picture->sprite);
}

// A spawner starts without a picture. New data with the flag set to true has to add one at once,
// without a frame.
TEST_F(GeneratorViewsTest, OnlySomeSpawnersAreVisible) {
    Open("seeds 1\nboard\n**\n..\n");
    auto& spawner = *At(0, 1).GetFirstObject<SpawnerCellObject>();
    const auto& picture = view.Board().FindCellObject(spawner)->Object().GetBelow<SpawnerView>()->Object();
    EXPECT_FALSE(picture.GetBelow<Engine::SpriteRenderer>());
    spawner.ChangeData(std::make_shared<SpawnerCellObjectData>(SpawnerMode::Preset, "", true));
    EXPECT_TRUE(picture.GetBelow<Engine::SpriteRenderer>());
}

TEST_F(GeneratorViewsTest, NextPiecesOfASpawnerAreVisible) {
    const auto level = ReadLevelText("seeds 1\nmoves 9\ngoal 9 red\nboard\n..\n..\n");
    // The preset emits red and blue in turn. The spawner below refers to it by the Id "two", so
    // the two texts have to agree.
    const auto preset = std::make_shared<EmitCyclicPreset>(IEmitPreset::Objects{
        std::make_shared<ChipCellObjectData>(ColorEnum::Red), std::make_shared<ChipCellObjectData>(ColorEnum::Blue)});
    preset->Id = "two";
    const auto emission = std::make_shared<GlobalEmitConfigureBoardComponentData>();
    emission->DefaultPreset->Chances = {
        std::make_shared<EmitChanceData>(1, std::make_shared<ChipCellObjectData>(ColorEnum::Red))};
    emission->Presets = {preset};
    level->GameData->BoardData->BoardComponents.push_back(emission);
    level->GameData->BoardData->GetCellDataAt(0, 1).Objects = {
        std::make_shared<SpawnerCellObjectData>(SpawnerMode::Preset, "two", true)};
    // The data has to be complete before this, since the game is built from it, and the view in
    // turn from the started game.
    game = std::make_unique<Puzzle::Game>(ConstructRules(std::make_shared<RulesSettings>()), level);
    game->Start();
    shown = game.get();
    ObjectIconFactory icons;
    context.Init(false, *this, factory, pool, nullptr);
    // Has to be in the context before view.Init, because the spawner's view shows its next pieces
    // as icons.
    context.AddCustomObject<IObjectIconFactory>(icons);
    context.UiRootCanvas = camera.CanvasUI();
    view.Init(*game, context);
    view.FinishInit();
    const auto& generator = view.Board().FindCellObject(*At(0, 1).GetFirstObject<SpawnerCellObject>())->Object();
    std::vector<std::shared_ptr<Engine::Sprite>> pictures;
    for (const auto* picture : generator.GetAllBelow<Engine::SpriteRenderer>()) pictures.push_back(picture->sprite);
    // The order counts: the spawner's own picture first, then the preset's pieces in the order
    // they are emitted.
    EXPECT_EQ(pictures, (std::vector{Sprite("match3/Spawner"), Sprite("match3/ChipRed"), Sprite("match3/ChipBlue")}));
}

} // namespace
